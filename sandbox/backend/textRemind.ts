/*
 * Turns a sentence of free text into the fields of a reminder, which go back to the caller and are
 * not saved here. The sentence is read against the names of medicines and members, and the names
 * in the resulting plan are then looked up again to find their records.
 */
import type { TextRemindEndpoints } from '../../src/contract/textRemind.ts'
import { knownMedicines } from './catalogue/medicines.ts'
import { addDays, serverDay } from './dates.ts'
import { handlers, Refusal } from './define.ts'
import { medicinesOf } from './medicineStore.ts'
import { readSentence } from './sentence.ts'
import { membersOf } from './takeUserStore.ts'

export default handlers<TextRemindEndpoints>({
  'POST /remind/addTextRemind': ({ body, db, user }) => {
    const chest = medicinesOf(db, user)
    const members = membersOf(db, user)
    const names = [...chest.map(({ medicineName }) => medicineName), ...knownMedicines.map(({ name }) => name)]
    const plan = readSentence(
      body.content ?? '',
      names,
      members.map(({ nickName }) => nickName),
    )
    if (!plan) throw new Refusal(401, '没有读出完整的用药计划')

    const own = chest.find(({ medicineName }) => medicineName === plan.medicineName)
    // A name that fits no member falls to the first in the list; membersOf makes the holder's own
    // record beforehand if there is none.
    const taker = members.find(({ nickName }) => nickName === plan.member) ?? members[0]!
    const remindTime = addDays(serverDay(), plan.startsIn)
    // The first and the last day both count: a plan of 7 days ends 6 days after remindTime, and
    // one without days gets an empty end.
    return {
      medicineName: plan.medicineName,
      medicineId: own?.id ?? '',
      ...(own && { medicineCount: own.medicineCount, medicineChestId: own.medicineChestId }),
      takeTime: plan.times.join(';'),
      dose: plan.dose,
      unit: plan.unit,
      remindTime,
      remindTimeTime: '',
      remindTimeEnd: plan.days ? addDays(remindTime, plan.days - 1) : '',
      remindTimeEndTime: '',
      repeatFrequency: plan.restDays,
      executeFrequency: plan.takeDays,
      repeatWeekFrequency: plan.weekdays.length ? JSON.stringify(plan.weekdays) : '',
      remark: plan.remark,
      takeUserInfo: { id: taker.id, nickName: taker.nickName },
    }
  },
})

/*
 * Holds the form with which a dose of one of the case's medicines is recorded, and stores it. open
 * sets the medicine, fills in defaults and reads the day's plans; once these are there, save
 * either clocks in the planned dose at the form's time (due) or creates an as-needed reminder and
 * ticks that. medicine also says whether the form is open, and answers that arrive after it has
 * changed are dropped. What the user has typed is told from defaults by comparing it with
 * untouched.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { isSuccess, isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Medicine } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import { asNeededRecord } from '@/domain/asNeededRecord.ts'
import type { DayCard } from '@/domain/daySchedule.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { slotToClock } from '@/domain/doseClock.ts'
import { minuteOfDay } from '@/domain/days.ts'
import { isPlan } from '@/domain/plans.ts'
import { $get, $read, BizError } from '@/shell/backend/http.ts'
import { loginHolds } from '@/shell/backend/loginHolds.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { now, today } from '@/shell/time/now.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { failureText, remindAttempts, twice } from '@/shell/records/remindAttempts.ts'
import { announceRemind } from '@/shell/records/remindCreation.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { tickAsNeeded } from '@/widgets/doses/tickAsNeeded.ts'
import { useDoseDay } from '@/widgets/doses/useDoseDay.ts'
import { useDoses } from '@/widgets/doses/useDoses.ts'
import { useChests } from '@/widgets/medicine/useChests.ts'
import type { ShownCase } from '../useCase.ts'
import { isOfCase } from './doseEvents.ts'
import { medUnitOf } from './medUnit.ts'

export type DoseMedicine = Pick<Medicine, 'medicineName'> & { id: Id }
/**
 * Clocking in needs the card as well as the slot, so the two travel together.
 */
interface PlannedDose {
  card: DayCard
  slot: TakeTimeSlot
}

/**
 * Records that a medicine of the case was taken: ticked off where a plan has it open today, else as taken when needed.
 * Until its plans are read nothing can be saved: a planned dose must not count twice.
 */
export function useCaseDose(record: ShownCase, onStored: () => void) {
  const medicine = shallowRef<DoseMedicine>()
  const form = reactive({ dose: '1', unit: '片', time: '' })
  const state = ref<'loading' | 'failed' | 'ready'>('loading')
  const isSaving = ref(false)
  /** Each medicine has its own: a dose whose answer was lost must not give way to one of another medicine. */
  const attempts = new Map<string, ReturnType<typeof remindAttempts>>()
  const chests = useChests()

  const reminds = shallowRef<readonly Remind[]>([])
  const day = useDoseDay(reminds, today, readPlans)
  const doses = useDoses(day, { count: () => 0, tell: () => ToastSuccess('已打卡') })
  // Earliest first: the first entry is what readPlans falls back on, and of two slots at one time
  // due takes the first.
  const planned = computed<PlannedDose[]>(() =>
    day.cards.value
      .flatMap((card) => card.takeTimeList.map((slot) => ({ card, slot })))
      .sort((one, other) => minuteOfDay(one.slot.newTime) - minuteOfDay(other.slot.newTime)),
  )
  /** time of the dose that stands there without the user's having chosen it */
  let proposed = ''

  async function readPlans(): Promise<void> {
    // Kept from before the request: if the medicine was closed or changed meanwhile, neither the
    // plans nor a failure may reach the new form.
    const asked = medicine.value
    const read = await $read('/remind/getRemindList1', { clockDate: today.value })
    if (!asked || asked !== medicine.value) return
    if (!read) return void (state.value = 'failed')
    // Either match is enough, as a plan may carry the medicine's name without the same id.
    const isIts = (remind: Remind) => remind.medicineName === asked.medicineName || sameId(remind.medicineId, asked.id)
    reminds.value = read.filter(
      (remind) => isIts(remind) && isOfCase(remind, record.data!) && isPlan(remind, today.value),
    )
    state.value = 'ready'
    const next = slotToClock(
      planned.value.map(({ slot }) => slot),
      today.value,
      now(),
    )
    // If slotToClock gives no slot of the list, the earliest dose of the day is offered; without
    // plans the defaults stay.
    const offered = planned.value.find(({ slot }) => slot === next) ?? planned.value[0]
    if (offered) offer(offered)
  }

  /** What saving ticks off: it keeps the unit of its plan. */
  const due = computed(() => planned.value.find(({ slot }) => !slot.isSelect && slot.newTime === form.time))
  // Typing a time that meets an open planned dose also switches the unit to that of the plan.
  watch(due, (next) => next?.card.unit && (form.unit = medUnitOf(next.card.unit)))

  // What the form held before anyone touched it; a field that differs from it was entered by the
  // user.
  const untouched = { dose: '', time: '', unit: '' }
  /** What the user has entered while the plans were on their way stays. A dose that is taken only tells the amount. */
  function offer(next: PlannedDose): void {
    // Read before pick overwrites them. Opened at 09:10 with the dose changed to 2, an offer of an
    // open 08:00 slot ends as 08:00 with dose 2.
    const { dose, time } = form
    pick(next)
    // Must follow pick, which clears it.
    proposed = next.slot.newTime
    if (dose !== untouched.dose) form.dose = dose
    // A slot already ticked can't be due again, so its time isn't taken over.
    if (time !== untouched.time || next.slot.isSelect) form.time = time
  }

  async function open(taken: DoseMedicine): Promise<void> {
    medicine.value = taken
    reminds.value = []
    state.value = 'loading'
    Object.assign(untouched, { dose: '1', time: now().toTimeString().slice(0, 5), unit: '片' })
    Object.assign(form, untouched)
    // Not awaited: the plans needn't wait for the chests, and the unit is adjusted whenever they
    // arrive.
    void chests.load().then(() => medicine.value === taken && takeOverUnit(taken))
    await readPlans()
  }

  /** A dose leaves the stock in the unit in which that is counted, unless the user has chosen another one. */
  function takeOverUnit({ id, medicineName }: DoseMedicine): void {
    const own =
      chests.virtualMedicine.find((known) => sameId(known.id, id)) ??
      chests.virtualMedicine.find((known) => known.medicineName === medicineName)
    // untouched moves along with the form, so that the unit from the chest doesn't pass for the
    // user's choice. An open planned dose keeps its own unit.
    if (own?.unit && form.unit === untouched.unit && !due.value) form.unit = untouched.unit = medUnitOf(own.unit)
  }

  // After midnight the entered time would be one of the day to come.
  watch(today, () => medicine.value && !isSaving.value && void open(medicine.value))

  function pick({ card, slot }: PlannedDose): void {
    // "1.5片" gives 1.5; a text without digits leaves the dose as it is.
    const [amount] = /\d+(\.\d+)?/.exec(slot.planDose) ?? []
    proposed = ''
    Object.assign(form, {
      time: slot.newTime,
      unit: card.unit ? medUnitOf(card.unit) : form.unit,
      ...(amount && { dose: amount }),
    })
  }

  async function save(): Promise<void> {
    const taken = medicine.value
    if (isSaving.value || state.value !== 'ready' || !taken) return
    // Empty text counts as 0 and other text as NaN, and neither is above 0.
    if (!(Number(form.dose) > 0)) return ToastError('请填写剂量')
    const planDose = due.value
    // Both are HH:MM, so comparing them as text compares the times. A planned dose may be ticked
    // ahead of its time, one taken as needed may not.
    if (!planDose && form.time > now().toTimeString().slice(0, 5)) return ToastError('服用时间不能晚于现在')
    // "1." and ".5" are what a half typed number looks like.
    form.dose = String(Number(form.dose))
    isSaving.value = true
    // A proposed time that the user left alone is clocked in as 'next', one picked or typed as
    // 'time'. isSaving is released even if storing throws.
    const isStored = await (
      planDose
        ? doses.clockIn(planDose.card, planDose.slot, form.dose, planDose.slot.newTime === proposed ? 'next' : 'time')
        : addAsNeeded(taken)
    ).finally(() => (isSaving.value = false))
    if (!isStored) return
    // Another medicine may have been opened during the saving; its form must stay.
    if (medicine.value === taken) medicine.value = undefined
    onStored()
  }

  /** Null: it is in no chest that the user sees. Undefined: nobody can say. */
  async function findInChest({ id, medicineName }: DoseMedicine): Promise<Medicine | null | undefined> {
    // A refusal by the backend means the medicine isn't there, so null; any other error leaves it
    // open, so undefined.
    const own = await $get('/medicine/findById', { id }, { skipBizToast: true }).then(
      (reply) => (isSuccess(reply) ? reply.data : null),
      (error) => (error instanceof BizError ? null : undefined),
    )
    if (own !== null) return own
    const found = await $read('/medicine/searchByNameDistinct', { drugName: medicineName, page: 1, external: false })
    const same = found?.searchList.find((other) => other.medicineName === medicineName)
    // A search that answered without an exact match gives null; one without an answer hands on its
    // own empty result.
    return same ? $read('/medicine/findById', { id: same.id }) : found && null
  }

  async function addAsNeeded(taken: DoseMedicine): Promise<boolean> {
    const [stored, members] = await Promise.all([findInChest(taken), $read('/remind/takeUserList')])
    // Stops before anything is stored, since without these two neither the stock nor the taker is
    // known.
    if (stored === undefined || !members) {
      if (await loginHolds({ isAction: true })) ToastError('药品或用药人没有读取成功，这次没有记上，请稍后重试', 3000)
      return false
    }
    // The person of the case comes first, the user's own entry second.
    const person =
      members.find(({ id }) => sameId(id, record.data?.caseUser)) ?? members.find(({ isOneself }) => isYes(isOneself))
    if (!person) return (ToastError('没有找到用药人'), false)
    // Fixed here because requests follow: the record and its tick must name the same day even past
    // midnight.
    const day = today.value
    const { image = '', thumbnail = '', picture = '', medicineCount } = stored ?? {}
    const body = asNeededRecord(
      {
        medicineName: taken.medicineName,
        medicine: stored ?? {},
        day,
        time: form.time,
        dose: Number(form.dose),
        unit: form.unit,
        takeUser: person.id,
        image: image || 'medicine_2.png',
        thumbnail,
        picture,
        caseId: record.data!.id,
      },
      (time) => tzAdapterState.stored(time, person.id),
    )
    // Kept after a failure, so that the next try for this medicine goes through the same attempts.
    const own = attempts.get(taken.medicineName) ?? remindAttempts()
    attempts.set(taken.medicineName, own)
    // A medicine found in a chest goes by another route than one known by name alone.
    const creation = await own.create(stored ? '/remind/addRemindMedicine' : '/remind/addRemind', body, false)
    if (creation.outcome !== 'created') return (ToastError(failureText(creation), 3000), false)
    await tickAsNeeded(creation.remind, new Date(`${day}T${form.time}`))
    announceRemind(creation.remind, stored ? chests.chestOf(stored) : undefined)
    refreshWidgetCard()
    // A missing count becomes NaN, and the message then names no remainder.
    const hasStock = stored && !Number.isNaN(Number(medicineCount ?? Number.NaN))
    // Rounded to two decimals and never below 0: 2.3 less 1 would otherwise read
    // 1.2999999999999998 instead of 1.3.
    const left = Math.max(0, Math.round((Number(medicineCount) - Number(form.dose)) * 100) / 100)
    ToastSuccess(hasStock ? `已记下并扣减余量，剩余${left}` : '已记下')
    // The dose is stored by now, so a leftover that couldn't be removed brings a notice and the
    // result stays true.
    if (!(await own.removeOutdated())) await $modalOverlay.alert(twice, '请留意')
    return true
  }

  return reactive({
    medicine,
    form,
    state,
    isSaving,
    planned,
    due,
    open,
    // Clearing the medicine is enough: plans still on their way are then dropped, while a save
    // under way runs on and still calls onStored if it succeeds.
    close: () => (medicine.value = undefined),
    retry: readPlans,
    pick,
    save,
  })
}
export type CaseDose = ReturnType<typeof useCaseDose>

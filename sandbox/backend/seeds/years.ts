/*
 * Inserts a large set of rows for one account, spread evenly over five years and computed without
 * random numbers. Members and medicines come first, because cases, reminders, indicators and
 * notices take their names or ids from them. The newest case then collects a share of the
 * reminders, three indicators, all the case records and the photos.
 */
import { settings } from '../../../src/settings.ts'
import type { Account } from '../accounts.ts'
import { caseFlags, caseRecords, cases } from '../caseStore.ts'
import { presetIndicators } from '../catalogue/indicators.ts'
import { knownMedicines } from '../catalogue/medicines.ts'
import { addDays, serverDay, serverTime } from '../dates.ts'
import type { Db } from '../db.ts'
import { addFlag, addValues } from '../flagStore.ts'
import { addMedicine } from '../medicineStore.ts'
import type { MedicineRow } from '../medicineStore.ts'
import { storeAddress } from '../objectStore.ts'
import { notify } from '../pushMessage.ts'
import { addRemind } from '../remindForm.ts'
import { clocks } from '../remindStore.ts'
import { membersOf, takeUsers } from '../takeUserStore.ts'

const days = 5 * 365
const counts = { members: 12, medicines: 400, reminds: 300, cases: 60, readings: 5000, records: 300, notices: 3000 }
/** How long a medicine was taken: of 300, some eighty still are. */
const course = 500
/** The templates of the fifteen indicators: several people of a family measure the same. */
const measured = [1, 2, 3, 4, 5, 6, 1, 3, 4, 5, 6, 1, 3, 4, 1]

/** What a large family has after five years, to measure how the application bears it. `photo`: a data address. */
export function seedYears(db: Db, account: Account, photo: string): void {
  const today = serverDay()
  const at = (age: number, time = '08:00:00') => `${addDays(today, -age)} ${time}`
  /** Spreads so many things over the years, the oldest first. */
  const ageOf = (place: number, count: number) => Math.ceil(days * (1 - place / count))
  // A count of zero or below gives an empty list, so an account that already has twelve members or
  // more gets no new ones.
  const each = <T>(count: number, make: (place: number) => T) =>
    Array.from({ length: count }, (_, place) => make(place))

  const missing = counts.members - membersOf(db, account).length
  each(missing, (place) =>
    db.insert(takeUsers, {
      nickName: `家人${place + 1}`,
      avatar: 'chengnian.png',
      birthday: `${1950 + place * 6}-01-01`,
      userCategory: 1,
      createBy: account.id,
      isOneself: '0',
    }),
  )
  const members = membersOf(db, account)
  // Deals the members out in turn: with twelve of them, place 14 falls to index 2.
  const memberAt = (place: number) => members[place % members.length]!

  // When the known medicines run out, their names start again with 1, 2 and so on appended; the
  // first round has no suffix, as 0 || '' is ''. Expiry dates run from today to 890 days ahead.
  const chest = each(counts.medicines, (place): MedicineRow => {
    const { name, unit } = knownMedicines[place % knownMedicines.length]!
    return addMedicine(db, account, {
      medicineName: `${name}${Math.floor(place / knownMedicines.length) || ''}`,
      medicineCount: 300,
      unit,
      expirationDate: addDays(today, (place % 90) * 10),
      category: -1,
    })
  })

  const records = each(counts.cases, (place) => {
    const { id: caseUser, nickName } = memberAt(place)
    const time = at(ageOf(place, counts.cases))
    return db.insert(cases, {
      caseName: `${nickName}的第${place + 1}本病历`,
      caseTime: time,
      caseUser,
      nickName,
      modelId: -1,
      casePhoto: '',
      casePhotoName: '',
      createBy: account.id,
      createTime: time,
      updateTime: time,
    })
  })
  /** The one that is opened most: with photos, records, indicators and medicines of all the years. */
  const large = records.at(-1)!

  // Each reminder takes the medicine at its own place, so there must be at least as many medicines
  // as reminders. Every fifteenth, twenty in all, belongs to the large case.
  each(counts.reminds, (place) => {
    const medicine = chest[place]!
    const first = ageOf(place, counts.reminds)
    // Place 0 starts 1825 days ago and ends 1325 days ago. Place 299 starts 7 days ago, so last is
    // -493 and the end lies 493 days ahead: the reminder is still running.
    const last = first - course
    const remind = addRemind(
      db,
      account,
      {
        medicineName: medicine.medicineName,
        takeTime: '08:00',
        dose: '1',
        unit: medicine.unit,
        remindWay: '3',
        remindTime: addDays(today, -first),
        remindTimeEnd: addDays(today, -last),
        remindTimeEndTime: '23:59:59',
        takeUser: memberAt(place).id,
        ...(place % 15 === 0 && { caseId: large.id }),
      },
      medicine,
    )
    remind.createTime = at(first, '07:00:00')
    remind.isCreateStatus = '1'
    // Confirms one dose a day, ten minutes late. The end day and today are left out: place 0 gets
    // 500 clocks, place 299 the seven from age 7 to age 1.
    for (let age = first; age > Math.max(last, 0); age--) {
      const clockDate = addDays(today, -age)
      db.insert(clocks, { remindId: remind.id, clockDate, clockTime: '08:00', createTime: `${clockDate} 08:10:00` })
    }
  })

  // Where a template repeats, it goes to another person: with twelve members, template 1 at places
  // 0, 6, 11 and 14 falls to indexes 0, 6, 11 and 2.
  const flags = measured.map((presetId, place) => {
    const template = presetIndicators.find(({ id }) => id === presetId)!
    const flag = addFlag(db, account, template, { name: `${memberAt(place).nickName}的${template.name}` })
    flag.createTime = at(days, '07:00:00')
    each(counts.readings, (reading) => {
      // The hour cycles through 07:30, 13:30 and 19:30.
      const time = at(ageOf(reading, counts.readings), `${String(7 + (reading % 3) * 6).padStart(2, '0')}:30:00`)
      // The sine keeps each value within the field's fluctuation around its target, to one
      // decimal. Adding row puts the fields of one reading out of step; reading 0 of row 0 is
      // exactly the target.
      const values = template.fieldList.map((field, row) => ({
        ...field,
        fieldVal: Math.round((Number(field.target) + Math.sin(reading + row) * Number(field.fluctuation)) * 10) / 10,
      }))
      addValues(db, flag, values, time)
    })
    return flag
  })

  for (const { id: flagId } of flags.slice(0, 3)) db.insert(caseFlags, { caseId: large.id, flagId })
  each(counts.records, (place) => {
    const time = at(ageOf(place, counts.records), '20:15:00')
    db.insert(caseRecords, {
      caseId: large.id,
      caseContent: `<p>第${place + 1}次记录，头晕比上周少。</p>`,
      recordPhoto: '',
      recordTime: time,
      createTime: time,
      createBy: account.id,
      noteId: '',
    })
  })
  // The text of the data address is encoded once, and the same bytes are stored under all 200
  // keys.
  const bytes = new TextEncoder().encode(photo)
  const photos = each(200, (place) => {
    // The photos lie about nine days apart, so the milliseconds in the key differ for each of
    // them.
    const key = `years/${account.id}-${Date.parse(`${at(ageOf(place, 200)).replace(' ', 'T')}+08:00`)}.png`
    storeAddress(db, settings.userBucket, key, bytes)
    return key
  })
  // Keys and names are two lists joined by ";" that match by position, so both are built from
  // photos in the same order.
  large.casePhoto = photos.join(';')
  large.casePhotoName = photos.map((_, place) => `照片${place + 1}`).join(';')

  // ageOf gives at least 1, so even the newest notice is dated yesterday, at the present time of
  // day.
  each(counts.notices, (place) =>
    notify(db, account, {
      message: `${memberAt(place).nickName}的用药打卡记录已更新，快去看看吧`,
      pushLevel: 3,
      createBy: account.id,
      createTime: at(ageOf(place, counts.notices), serverTime().slice(11)),
      isRead: 1,
    }),
  )
}

import type { Id } from '@/contract/core.ts'
import type { Medicine } from '@/contract/medicine.ts'
import { addMonths } from '@/domain/days.ts'
import { everyWeekday } from '@/domain/repeat.ts'
import { standardMedicinePicture } from '@/shell/pictures/pictures.ts'
import type { Frequency } from './frequency.ts'
import { newRemindWays } from './remindWays.ts'
import type { RemindWays } from './remindWays.ts'
import { firstTakeTimes } from './takeTimes.ts'
import type { TakeDose } from './takeTimes.ts'

/** One medication reminder as the editor's pages hold it: what is typed, in the phone's own time. */

/** What the form is for: a new reminder, a stage of a treatment course that is being put together, or a stored reminder. */
export type FormKind = 'new' | 'stage' | 'stored'

/** The fields that go into the reminder as they stand. Empty: not given. */
export interface ReminderData {
  medicineName: string
  /** medicine of the chest that was picked */
  medicineId: Id
  medicineCount: string | number
  medicineThreshold: string | number | null
  /** "YYYY-MM-DD" */
  expirationDate: string
  category: Id
  /** icon: preset file or picture key, and the key of its small form */
  image: string
  thumbnail: string
  /** picture keys of the photos, joined by ";" */
  picture: string

  takeUser: Id
  caseId: Id
  remark: string
  /** indicator that the reminder belongs to */
  frequency: string

  /** the dose of every take time; with a dose for each, those are in `takeDoseList` */
  dose: string
  /** "单位" stands for none */
  unit: string

  /** take days and rest days of a cycle; an interval has one take day */
  executeFrequency: number | ''
  repeatFrequency: number | ''
  /** first and last day, "YYYY-MM-DD", and from and until when they count, "HH:MM:SS" */
  remindTime: string
  remindTimeTime: string
  remindTimeEnd: string
  remindTimeEndTime: string
}

/** When the medicine is taken. */
export interface TakePlan extends Pick<ReminderData, 'remindTime' | 'remindTimeEnd'> {
  takeTimeList: string[]
  frequency: Frequency
}

export interface RemindForm extends RemindWays {
  kind: FormKind
  /** the phone's day, "YYYY-MM-DD", as the form was opened; a start that is today's goes on with the day */
  today: string
  /** the day from which "长期有效" counts its years: today, or that on which a stored reminder was made */
  since: string
  reminderData: ReminderData
  /** the medicine of the chest that the form was filled from: its further fields travel along */
  medicine: Partial<Medicine>
  takeUserName: string
  isOneselfRelation: boolean

  /** "HH:MM", or `unsetTime`; ascending */
  takeTimeList: string[]
  isSameDose: boolean
  /** the dose of each take time, unless one serves them all */
  takeDoseList: TakeDose[]
  /** the chosen weekdays, 一 to 日; all or none: every day */
  repeatTime: string[]
  /** what the last recognised medicine has made of the plan, and what it was before */
  found?: { plan: TakePlan; before: TakePlan }
}

/** How long a medicine keeps of which nothing is known: a year. */
export const standardExpiry = (today: string): string => addMonths(today, 12)

/** A fresh form. */
export function newRemindForm(today: string, kind: FormKind = 'new'): RemindForm {
  return {
    kind,
    today,
    since: today,
    reminderData: {
      medicineName: '',
      medicineId: '',
      medicineCount: '',
      medicineThreshold: null,
      expirationDate: standardExpiry(today),
      category: '',
      image: standardMedicinePicture,
      thumbnail: '',
      picture: '',
      takeUser: '',
      caseId: '',
      remark: '',
      frequency: '',
      dose: '',
      unit: '单位',
      executeFrequency: '',
      repeatFrequency: '',
      remindTime: today,
      remindTimeTime: '',
      remindTimeEnd: '',
      remindTimeEndTime: '',
    },
    medicine: {},
    takeUserName: '',
    isOneselfRelation: true,
    takeTimeList: [...firstTakeTimes],
    isSameDose: true,
    takeDoseList: [],
    repeatTime: [...everyWeekday],
    ...newRemindWays(),
  }
}

type Stock = string | number | undefined

/** Whether the user has counted what is there. 0 is sent where nobody knows the stock, and changes none. */
export const isCounted = (stock: Stock, before: Stock): boolean =>
  Boolean(Number(stock)) && Number(stock) !== Number(before)

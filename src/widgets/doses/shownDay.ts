import type { Ref } from 'vue'
import type { Remind } from '@/contract/remind.ts'
import type { DayCard, ShownCard } from '@/domain/daySchedule.ts'
import type { StripDay } from '@/domain/dayStatus.ts'

/** The day on a screen, as far as doses and reminders are changed there. */
export interface ShownDay {
  /** the shown day and the present one, YYYY-MM-DD */
  currenTime: Readonly<Ref<string>>
  today: Readonly<Ref<string>>
  /** its cards in their order, and those that the filter leaves */
  baseRemndList: Readonly<Ref<readonly ShownCard[]>>
  remindList: Readonly<Ref<readonly ShownCard[]>>
  weekList: Readonly<Ref<readonly StripDay[]>>
  weekReminds: () => Remind[]
  cardsOf: (day: string) => readonly DayCard[]
  findRemind: (id: number) => Remind | undefined
  replaceRemind: (remind: Remind, clocked?: { day: string; storedTime: string }) => void
  patchCard: (id: number, fields: Partial<ShownCard>) => void
  /** puts the cards into their order again */
  getScreenType: () => void
  getWeekList: (day?: string) => Promise<boolean>
  readAgain: () => Promise<boolean>
}

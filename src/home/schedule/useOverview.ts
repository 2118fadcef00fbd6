import { shallowRef, watch } from 'vue'
import { isYes, sameId } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { clocksOf } from '@/domain/dueDays.ts'
import { $read, postUnseen } from '@/shell/backend/http.ts'
import { whileShown } from '@/shell/screen/whileShown.ts'
import { minute, today } from '@/shell/time/now.ts'
import { hasOwnPicture } from '@/widgets/storage/recordPicture.ts'
import { endingSoon } from '../notices/endingSoon.ts'
import { courseNamesOf } from './courseNames.ts'
import type { DayReminders } from './useDayReminders.ts'

/** It is read behind other screens as well, where nobody expects words of a failure. */
const unseen = { isUnseen: true }

/** On a screen that is left in view, what others have changed shows after this time. */
const longestInView = 5 * 60_000

/** The plans as they stand, and what was taken on a day. */
const stateOn = (reminds: readonly Remind[], day: string): string =>
  reminds
    .map((remind) => {
      const taken = clocksOf(remind, day).map(({ clockTime }) => clockTime)
      return `${remind.id} ${remind.updateTime} ${taken.sort()}`
    })
    .sort()
    .join()

/**
 * What is known beside the shown days: the names of treatment courses, and which reminders are about to end. Reminders
 * without a thumbnail get one, and the phone's own entries follow what has changed on other phones.
 */
export function useOverview(
  { weekReminds, isReading }: Pick<DayReminders, 'weekReminds' | 'isReading'>,
  onOutdated: () => void,
) {
  /** name of the course by the id of its reminders */
  const courseNameMap = shallowRef<Record<string, string>>({})

  /** a reminder runs, whatever the name says; undefined: not known yet */
  const isExitData = shallowRef<boolean>()
  const expirationReminderData = shallowRef<Remind[]>([])

  async function loadCourseNames(): Promise<void> {
    const courses = await $read('/remind/getCourseRemindClockList', {}, unseen)
    if (courses) courseNameMap.value = courseNamesOf(courses)
  }

  let readAt = 0
  async function loadReminds(): Promise<void> {
    readAt = performance.now()
    const [before, day] = [weekReminds(), today.value]
    const reminds = await $read('/remind/getRemindList1', { clockDate: day }, unseen)
    if (!reminds) return
    // Nobody may tick off what another phone has deleted, or give a dose again that was ticked off there.
    const shown = weekReminds()
    const isGone = shown.some(({ id }) => !reminds.some((remind) => sameId(remind.id, id)))
    // What has changed here, or is being read, is newer than this answer.
    const isOlder = () => shown === before && !isReading() && stateOn(shown, day) !== stateOn(reminds, day)
    if (isGone || isOlder()) onOutdated()
    isExitData.value = reminds.some(({ isPause }) => !isYes(isPause))
    expirationReminderData.value = endingSoon(reminds, today.value)
    void import('@/shell/phoneEntries/followRecords.ts')
      .then(({ followRecords }) => followRecords(reminds))
      .catch(() => {})
    const missing = reminds.filter(({ image, thumbnail }) => hasOwnPicture(image) && !thumbnail)
    if (missing.length)
      void postUnseen(
        '/remind/medicineThumbnailChange',
        missing.map(({ id, image }) => ({ id, thumbnail: image! })),
      )
  }

  /** Nobody waits for it, and a failure leaves what is known. */
  function getList(): void {
    for (const load of [loadCourseNames, loadReminds]) load().catch(() => {})
  }

  let isShown = false
  whileShown(
    () => (isShown = true),
    () => (isShown = false),
  )
  watch(minute, () => {
    if (isShown && !document.hidden && performance.now() - readAt >= longestInView) loadReminds().catch(() => {})
  })

  return { courseNameMap, isExitData, expirationReminderData, getList }
}

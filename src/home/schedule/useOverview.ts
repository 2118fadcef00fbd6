import { shallowRef } from 'vue'
import { isYes, sameId } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { $read, postUnseen } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import { hasOwnPicture } from '@/widgets/storage/recordPicture.ts'
import { endingSoon } from '../notices/endingSoon.ts'
import { courseNamesOf } from './courseNames.ts'

/** It is read behind other screens as well, where nobody expects words of a failure. */
const unseen = { isUnseen: true }

/**
 * What is known beside the shown days: the names of treatment courses, and which reminders are about to end. Reminders
 * without a thumbnail get one, and the phone's own entries follow what has changed on other phones.
 */
export function useOverview(shown: () => readonly Remind[], onGone: () => void) {
  /** name of the course by the id of its reminders */
  const courseNameMap = shallowRef<Record<string, string>>({})

  /** a reminder runs, whatever the name says; undefined: not known yet */
  const isExitData = shallowRef<boolean>()
  const expirationReminderData = shallowRef<Remind[]>([])

  async function loadCourseNames(): Promise<void> {
    const courses = await $read('/remind/getCourseRemindClockList', {}, unseen)
    if (courses) courseNameMap.value = courseNamesOf(courses)
  }

  async function loadReminds(): Promise<void> {
    const reminds = await $read('/remind/getRemindList1', { clockDate: today.value }, unseen)
    if (!reminds) return
    // Nobody may tick off what another phone has deleted.
    if (shown().some(({ id }) => !reminds.some((remind) => sameId(remind.id, id)))) onGone()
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

  return { courseNameMap, isExitData, expirationReminderData, getList }
}

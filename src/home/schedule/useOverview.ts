import { shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import { dayOfDate } from '@/domain/days.ts'
import { $get, $post } from '@/shell/http.ts'
import { hasOwnPicture } from '@/widgets/storage/recordPicture.ts'
import { courseNamesOf } from './courseNames.ts'

/**
 * What is known beside the shown days: the names of treatment courses. Reminders without a thumbnail get one, and once a
 * day the phone's own entries follow what has changed on other phones.
 */
export function useOverview() {
  /** name of the course by the id of its reminders */
  const courseNameMap = shallowRef<Record<string, string>>({})

  async function loadCourseNames(): Promise<void> {
    const reply = await $get('/remind/getCourseRemindClockList')
    if (isSuccess(reply)) courseNameMap.value = courseNamesOf(reply.data)
  }

  async function loadReminds(): Promise<void> {
    const reply = await $get('/remind/getRemindList1', { clockDate: dayOfDate(new Date()) })
    if (!isSuccess(reply) || !reply.data) return
    void import('@/shell/phone/followRecords.ts').then(({ followRecords }) => followRecords(reply.data)).catch(() => {})
    const missing = reply.data.filter(({ image, thumbnail }) => hasOwnPicture(image) && !thumbnail)
    if (missing.length) {
      await $post('/remind/medicineThumbnailChange', missing.map(({ id, image }) => ({ id, thumbnail: image! })))
    }
  }

  /** Nobody waits for it, and a failure leaves what is known. */
  function getList(): void {
    for (const load of [loadCourseNames, loadReminds]) load().catch(() => {})
  }

  return { courseNameMap, getList }
}

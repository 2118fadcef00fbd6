/*
 * Reads the list of treatment courses, leaves out shared ones whose whole the user may not open,
 * and works out from the rest those for the chosen day. The list is read through
 * `getCourseParent`; a change of day or of today only filters again what is held.
 */
import { computed } from 'vue'
import type { Ref } from 'vue'
import { isSuccess, isYes } from '@/contract/core.ts'
import type { Reply } from '@/contract/core.ts'
import type { TreatmentCourse } from '@/contract/remind.ts'
import { $get, BizError } from '@/shell/backend/http.ts'
import { useReading } from '@/shell/backend/useReading.ts'
import { today } from '@/shell/time/now.ts'
import { visibleCourseList } from './courses.ts'

/** The treatment courses that run on the chosen day. */
export function useCourses(chosenDay: Readonly<Ref<string>>) {
  const courses = useReading(async () => {
    const reply = await $get('/remind/getCourseRemindClockList')
    if (!isSuccess(reply)) return reply
    // The details are asked for side by side. A denied course becomes an empty array, which `flat`
    // removes, so the others keep their order.
    const mayRead = await Promise.all(
      reply.data.map(async (course) => ((await isCourseReadDenied(course)) ? [] : [course])),
    )
    return { ...reply, data: mayRead.flat() }
  })
  return {
    getCourseParent: courses.read,
    visibleCourses: computed(() => visibleCourseList(courses.data ?? [], chosenDay.value, today.value)),
  }
}

/** Somebody who was given single stages of a course may not see the whole. Any other failure tells nothing about that. */
async function isCourseReadDenied({ id, isShare }: TreatmentCourse): Promise<boolean> {
  if (!id || !isYes(isShare)) return false
  const answer = await $get('/remind/getCourseRemindDetail', { parentId: id }, { skipBizToast: true }).catch(
    (error: unknown) => error,
  )
  // A rejection was caught as a value above, so both outcomes are compared here. A failure without
  // a code gives "undefined" and the course stays.
  const { code, msg } =
    answer instanceof BizError
      ? { code: answer.bizCode, msg: answer.bizMsg || answer.message }
      : (answer as Partial<Reply<unknown>>)
  return String(code) === '8000' && String(msg).includes('没有查看权限')
}

import { shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { withKnownLists } from '@/domain/knownLists.ts'
import type { GetOptions } from '@/shell/backend/http.ts'
import { readWeek } from '@/shell/records/earlyReminds.ts'

/** The reminders with the clock-ins of a span of days. On any other day a taken dose would look open. */
export interface RemindSpan {
  /** first and last day, YYYY-MM-DD */
  begin: string
  end: string
  reminds: Remind[]
  /** place among all requests and changes: what is older never replaces what is newer */
  order: number
}

export const covers = (span: RemindSpan | undefined, day: string): span is RemindSpan =>
  span !== undefined && span.begin <= day && day <= span.end

/** The records behind the home screen. A list that was on its way while a reminder changed is read again. */
export function useReminds(onRefused: (message: string) => void) {
  let count = 0
  let forgotten = 0
  let changed = 0
  /** of the week in the strip, and of the shown day: the strip may have moved on to another week */
  const weekSpan = shallowRef<RemindSpan>()
  const daySpan = shallowRef<RemindSpan>()

  let underWay = 0
  /** Undefined when the backend refuses or can't be reached. */
  const getAllList = (begin: string, end: string, options?: GetOptions): Promise<RemindSpan | undefined> => {
    underWay++
    return readSpan(begin, end, options).finally(() => underWay--)
  }

  async function readSpan(begin: string, end: string, options?: GetOptions): Promise<RemindSpan | undefined> {
    const order = ++count
    const reply = await readWeek(begin, end, options).catch(() => undefined)
    if (order < forgotten || !reply) return undefined
    if (!isSuccess(reply)) {
      if (!options?.isUnseen) onRefused(reply.msg || '请求失败，请稍后重试')
      return undefined
    }
    if (order < changed) return readSpan(begin, end, options)
    return { begin, end, reminds: reply.data.map((remind) => withKnownLists(remind, knownRemind)), order }
  }

  const knownRemind = (id: number) =>
    [daySpan.value, weekSpan.value].flatMap((span) => span?.reminds ?? []).find((remind) => remind.id === id)

  function changeRemind(id: number, change: (remind: Remind) => Remind): void {
    changed = ++count
    const follow = (span: RemindSpan | undefined) =>
      span && { ...span, reminds: span.reminds.map((known) => (known.id === id ? change(known) : known)) }
    const isSame = weekSpan.value === daySpan.value
    weekSpan.value = follow(weekSpan.value)
    daySpan.value = isSame ? weekSpan.value : follow(daySpan.value)
  }

  /** Another account: neither what was read nor what is still on its way is its own. */
  function forget(): void {
    forgotten = ++count
    weekSpan.value = daySpan.value = undefined
  }

  return { weekSpan, daySpan, isReading: () => underWay > 0, getAllList, changeRemind, forget }
}

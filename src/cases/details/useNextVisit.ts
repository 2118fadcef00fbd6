import { computed, reactive, ref, shallowRef } from 'vue'
import type { Consultation } from '@/contract/consultation.ts'
import type { Id } from '@/contract/core.ts'
import { toDate } from '@/domain/dates.ts'
import { dayOfDate, monthDayLabel } from '@/domain/days.ts'
import { $read } from '@/shell/backend/http.ts'
import { minute, now, today } from '@/shell/time/now.ts'
import { earliestFirst } from '../revisits/visitTimes.ts'

/**
 * The re-visits of a case, earliest first, and the next one in words: "3月5日 09:00", "2028年3月5日 09:00". No words mean that
 * none is planned; as long as nobody knows, they say so.
 */
export function useNextVisit(caseId: Id) {
  const visits = shallowRef<readonly Consultation[]>([])
  const unread = ref('正在读取...')

  /** False: it has failed, and they stay as they were. */
  async function read(): Promise<boolean> {
    const read = await $read('/consultation/getShareConsultationList', { caseId })
    if (read) visits.value = earliestFirst(read)
    if (read || unread.value) unread.value = read ? '' : '没有加载出来'
    return Boolean(read)
  }

  const next = computed(() => {
    // The clock of the page turns once a minute.
    const present = Math.max(minute.value.getTime(), now().getTime())
    return visits.value.find(({ consultationTime }) => toDate(consultationTime).getTime() >= present)
  })
  const text = computed(() =>
    next.value ? visitText(toDate(next.value.consultationTime), today.value) : unread.value || undefined,
  )
  return reactive({ visits, next, text, read })
}

function visitText(date: Date, present: string): string {
  const [hour, minutes] = [date.getHours(), date.getMinutes()].map((part) => String(part).padStart(2, '0'))
  return `${monthDayLabel(dayOfDate(date), present)} ${hour}:${minutes}`
}

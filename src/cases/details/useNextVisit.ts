import { computed, reactive, shallowRef } from 'vue'
import type { Consultation } from '@/contract/consultation.ts'
import type { Id } from '@/contract/core.ts'
import { toDate } from '@/domain/dates.ts'
import { $read } from '@/shell/http.ts'
import { minute, now } from '@/shell/now.ts'

/** The re-visits of a case, earliest first, and the next one in words: "3月5日 09:00". */
export function useNextVisit(caseId: Id) {
  const visits = shallowRef<readonly Consultation[]>([])

  async function read(): Promise<void> {
    const read = await $read('/consultation/getShareConsultationList', { caseId })
    if (read) visits.value = [...read].sort((a, b) => timeOf(a) - timeOf(b))
  }

  const next = computed(() => {
    // The clock of the page turns once a minute.
    const present = Math.max(minute.value.getTime(), now().getTime())
    return visits.value.find((visit) => timeOf(visit) >= present)
  })
  const text = computed(() => (next.value ? visitText(toDate(next.value.consultationTime)) : undefined))
  return reactive({ visits, next, text, read })
}

const timeOf = ({ consultationTime }: Consultation) => toDate(consultationTime).getTime()

function visitText(date: Date): string {
  const [hour, minutes] = [date.getHours(), date.getMinutes()].map((part) => String(part).padStart(2, '0'))
  return `${date.getMonth() + 1}月${date.getDate()}日 ${hour}:${minutes}`
}

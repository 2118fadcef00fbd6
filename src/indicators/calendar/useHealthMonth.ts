/*
 * Holds one month of reminders and re-visits around the chosen day and derives from them the rows
 * of that day, their order and the standing of the month's days. Both lists come from their own
 * requests; everything else is computed from them. A change of month drops both and reads anew,
 * while a change of day within the month settles the order again. Ticks write back through
 * `reminds`, so the readings stay the one source.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import type { Ref } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { Reply } from '@/contract/core.ts'
import type { Consultation } from '@/contract/consultation.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayOf, secondNumber } from '@/domain/days.ts'
import { visitorClockNum } from '@/domain/doseClock.ts'
import { withKnownLists } from '@/domain/knownLists.ts'
import { dayStatusAt, monthDays, remindStatuses } from '@/domain/monthStatus.ts'
import { calendarRules } from '@/domain/screenRules.ts'
import type { RemindStatus } from '@/domain/monthStatus.ts'
import { calendarOrder } from '@/domain/nearestOrder.ts'
import { $get } from '@/shell/backend/http.ts'
import { now } from '@/shell/time/now.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { accountId } from '@/shell/user/loginState.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { useReading } from '@/shell/backend/useReading.ts'
import { useDoseDay } from '@/widgets/doses/useDoseDay.ts'

/**
 * An empty message gets the general text too, not just an absent one.
 */
const tellRefusal = ({ msg }: { msg?: string }) => ToastError(msg || '请求失败，请稍后重试')

/** The month of the chosen day: its reminders with their clock-ins, its re-visits, and how each day stands. */
export function useHealthMonth(chosenDay: Readonly<Ref<string>>) {
  /** YYYY-MM */
  const month = computed(() => chosenDay.value.slice(0, 7))
  const days = computed(() => monthDays(month.value))
  /** as these two requests have always named it */
  const ends = () => [days.value[0]!, days.value.at(-1)!].map((day) => day.replaceAll('-0', '-'))

  const medicines = useReading(async (): Promise<Reply<readonly Remind[]>> => {
    // A first day of 2025-03-01 goes out as 2025-3-1, because each "-0" loses its zero; 2025-03-10
    // would stay as it is but for the month.
    const [clockBeginDate = '', clockEndDate = ''] = ends()
    const reply = await $get('/remind/getRemindClockList', { clockBeginDate, clockEndDate })
    if (!isSuccess(reply)) return reply
    // Built after the reply has come, so the lookup sees the reminders held at that moment, with
    // ticks made while the request was under way.
    const known = new Map(reminds.value.map((remind) => [remind.id, remind]))
    return { ...reply, data: reply.data.map((remind) => withKnownLists(remind, (id) => known.get(id))) }
  }, tellRefusal)

  const visits = useReading<readonly Consultation[]>(async () => {
    const [beginTime = '', endTime = ''] = ends()
    const reply = await $get('/consultation/getConsultationListByTime', { beginTime, endTime })
    const inOrder = (a: Consultation, b: Consultation) =>
      secondNumber(a.consultationTime) - secondNumber(b.consultationTime)
    // Sorted by time in a copy. `visitsByDay` relies on this order and does not sort again.
    return isSuccess(reply) ? { ...reply, data: [...reply.data].sort(inOrder) } : reply
  }, tellRefusal)

  // Writing goes into the reading itself. A second list beside it could drift from what the next
  // read brings.
  const reminds = computed({
    get: (): readonly Remind[] => medicines.data ?? [],
    set: (changed) => medicines.change(() => changed),
  })
  const readMedicines = async () => {
    // A failed read leaves the order alone. While it is kept, a successful one does too, unless no
    // places have been given yet: then there is nothing to keep and the rows need their first
    // order.
    if ((await medicines.read()) && !(isOrderKept.value && order.value.size)) settleOrder()
  }
  const day = useDoseDay(reminds, chosenDay, readMedicines, calendarRules)

  /** Doses are being ticked off: the rows keep their places, whatever is read meanwhile. */
  const isOrderKept = ref(false)
  // Turning it on moves nothing; turning it off settles the order at once, with the ticks made
  // meanwhile.
  watch(isOrderKept, (isKept) => isKept || settleOrder(), { flush: 'sync' })
  // Reminder id to place. The map is replaced as a whole, since a shallow ref would not notice an
  // entry set in place.
  const order = shallowRef(new Map<number, number>())
  function settleOrder(): void {
    order.value = new Map(calendarOrder(day.cards.value, now(), accountId() ?? '').map(({ id }, place) => [id, place]))
  }
  const cards = computed(() => {
    // With two known rows at places 0 and 1, a new one gets 2 and comes last. Several new ones
    // tie, and the stable sort leaves them as `day.cards` has them.
    const placeOf = ({ id }: Remind) => order.value.get(id) ?? order.value.size
    return [...day.cards.value].sort((a, b) => placeOf(a) - placeOf(b))
  })

  async function read(): Promise<void> {
    await Promise.all([readMedicines(), visits.read()])
  }

  // Under another month, what was taken in this one would show as missed.
  watch(
    month,
    () => {
      // Emptied before the read starts, and synchronously, so that nothing computed in between
      // pairs the new month with the old lists.
      medicines.forget()
      visits.forget()
      void read()
    },
    { flush: 'sync' },
  )
  watch(chosenDay, settleOrder, { flush: 'sync' })

  /** By reminder: a tick works out one of them, not the month. */
  let worked = new WeakMap<Remind, RemindStatus[]>()
  let workedFor = ''
  const statuses = computed(() => {
    const tz = tzAdapterState.getState()
    // Statuses depend on the days of the month and on the time zone state as well as on the
    // reminder. When either changes, the whole cache goes.
    const mark = `${month.value} ${JSON.stringify(tz)}`
    if (mark !== workedFor) worked = new WeakMap()
    workedFor = mark
    return reminds.value.map((remind) => {
      // The cache goes by object identity: a changed reminder must arrive as a new object, or its
      // old statuses would stay.
      const known = worked.get(remind) ?? remindStatuses(remind, days.value, tz)
      worked.set(remind, known)
      return known
    })
  })
  /** by day; nothing is said of a month that was not read */
  const dayStatuses = computed(
    () =>
      new Map(
        medicines.data ? days.value.map((date, place) => [date, dayStatusAt(statuses.value, place)] as const) : [],
      ),
  )

  const visitsByDay = computed(() => {
    const byDay = new Map<string, Consultation[]>()
    for (const visit of visits.data ?? []) {
      const date = dayOf(visit.consultationTime)
      // Visits are appended in the order read, so those of one day run from early to late.
      byDay.set(date, [...(byDay.get(date) ?? []), visit])
    }
    return byDay
  })

  // Counted when called, not kept up to date. These ends keep their zeros, unlike those sent with
  // the two requests.
  const countClocks = () => visitorClockNum([...reminds.value], days.value[0]!, days.value.at(-1)!)

  return {
    month,
    countClocks,
    day,
    cards,
    isOrderKept,
    reminds,
    medicines,
    visits,
    statuses,
    dayStatuses,
    visitsByDay,
    read,
    readMedicines,
  }
}
export type HealthMonth = ReturnType<typeof useHealthMonth>

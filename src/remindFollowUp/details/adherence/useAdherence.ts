/*
 * Holds the clock-ins of one reminder in a map by month and derives the calendar, the figures and
 * the details of a day from it. Every reading goes through loadArchMonths, which replaces the map,
 * and the computed values follow. A month that is not in the map is pending, which keeps it apart
 * from a month in which nothing was taken. Nothing is read on creation: the caller starts with
 * getArchStats, and asks for the range of the statistics through ensureArchRangeLoaded or
 * pickRange.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Remind, RemindClock } from '@/contract/remind.ts'
import { adherenceOf } from '@/domain/adherence.ts'
import { dayOf } from '@/domain/days.ts'
import { $read } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { buildArchMonth, dotInfoOf, figuresOf, lastOfMonth, monthOf, monthsOf, shiftMonth } from './months.ts'
import type { ArchDay, DotInfo } from './months.ts'

/** Months of each range that the statistics offer; without a number all. */
export const rangeList = [
  { key: 'all', label: '累计', months: undefined },
  { key: '3m', label: '近3个月', months: 3 },
  { key: '6m', label: '近半年', months: 6 },
  { key: '1y', label: '近1年', months: 12 },
] as const
export type StatsRange = (typeof rangeList)[number]['key']

/** The clock-ins of a month, and the request that brought them: a later one knows better. */
interface Known {
  clocks: RemindClock[]
  request: number
}

/**
 * How a reminder's doses were taken, month by month. Only the present month is read at once; every other one when it is
 * shown, or when a range of the statistics needs it.
 */
export function useAdherence(remind: () => Remind | undefined) {
  // A shallow ref notices only a new map, so entries must not be set in place. An empty list of
  // clocks means that the month was read and held none.
  const known = shallowRef<ReadonlyMap<string, Known>>(new Map())
  // Holds ranges such as "2025-01~2025-03", whereas `failed` below holds single months.
  const loading = shallowRef<readonly string[]>([])
  const failed = shallowRef<readonly string[]>([])
  let requests = 0

  const keys = computed(() => monthsOf(remind(), today.value))
  // One judge for all months, fed with the clock-ins of every month read so far in place of the
  // record's own list. It would take an unread month for a missed one, so `build` withholds it
  // there.
  const judge = computed(() => {
    const record = remind()
    const clockList = [...known.value.values()].flatMap(({ clocks }) => clocks)
    return record && adherenceOf({ ...record, clockList }, tzAdapterState.getState())
  })
  const build = (key: string) => buildArchMonth(key, today.value, known.value.has(key) ? judge.value : undefined)

  // Only a wish: when the reminder changes and this month is no longer among its keys, calKey
  // falls back to the latest one.
  const wantedKey = ref(monthOf(today.value))
  /** the month that is shown */
  const calKey = computed(() =>
    keys.value.includes(wantedKey.value) ? wantedKey.value : (keys.value.at(-1) ?? monthOf(today.value)),
  )
  const calMonth = computed(() => build(calKey.value))
  // -1 when the reminder has no months, which turns both directions off.
  const place = computed(() => keys.value.indexOf(calKey.value))
  const calCanPrev = computed(() => place.value > 0)
  const calCanNext = computed(() => place.value >= 0 && place.value < keys.value.length - 1)

  /** Reads the clock-ins from one month to another. After a failure they stay unknown: no day may look missed by that. */
  async function loadArchMonths(first: string, last: string): Promise<void> {
    const range = `${first}~${last}`
    const record = remind()
    // Only the very same range is held back. Overlapping ranges may be under way together, which
    // the request numbers sort out below.
    if (!record || first > last || loading.value.includes(range)) return
    const request = ++requests
    loading.value = [...loading.value, range]
    // With today at 2025-03-05, a range up to 2025-03 ends on that day, and one up to 2025-02 ends
    // on 2025-02-28.
    const clockEndDate = last < monthOf(today.value) ? lastOfMonth(last) : today.value
    const reminds = await $read(
      '/remind/getRemindClockList',
      { clockBeginDate: `${first}-01`, clockEndDate },
      { skipBizToast: true },
    )
    loading.value = loading.value.filter((other) => other !== range)
    // An empty list is an answer; a reply without this reminder or without its list counts as a
    // failure.
    const clocks = reminds?.find(({ id }) => sameId(id, record.id))?.clockList

    const months: string[] = []
    for (let key = first; key <= last; key = shiftMonth(key, 1)) months.push(key)
    failed.value = [...failed.value.filter((key) => !months.includes(key)), ...(clocks ? [] : months)]
    if (!clocks) return
    // Copied after the wait, so that months which another request brought in the meantime are
    // kept.
    const next = new Map(known.value)
    for (const key of months) {
      // If request 1 reads January to March and request 2, for March alone, answers first, then
      // request 1 fills January and February but leaves March as it is.
      if ((next.get(key)?.request ?? 0) > request) continue
      next.set(key, { clocks: clocks.filter(({ clockDate }) => monthOf(dayOf(clockDate)) === key), request })
    }
    known.value = next
  }

  /** After each reading of the reminder. What is shown stays until it is known anew. */
  async function getArchStats(): Promise<void> {
    // The present and the shown month keep their old clock-ins while they are read again. The
    // others are forgotten, and so are pending until something asks for them.
    const current = monthOf(today.value)
    const shown = new Set([current, calKey.value].filter((key) => keys.value.includes(key)))
    known.value = new Map([...known.value].filter(([key]) => shown.has(key)))
    await Promise.all([...shown].map((key) => loadArchMonths(key, key)))
  }
  watch(today, () => void getArchStats())

  const loadShown = () => loadArchMonths(calKey.value, calKey.value)

  function shiftCal(step: -1 | 1): void {
    const key = keys.value[place.value + step]
    // A step back from the first month or on from the last one finds no key and changes nothing.
    if (!key || place.value < 0) return
    wantedKey.value = key
    // calMonth already follows the new wantedKey here, so this asks about the month just turned
    // to.
    if (calMonth.value.pending) void loadShown()
  }

  const statsRange = ref<StatsRange>('3m')
  // The present month is one of the count: three months in March are January to March. A shorter
  // calendar gives all it has.
  const keysOf = (range: StatsRange) =>
    keys.value.slice(-(rangeList.find(({ key }) => key === range)!.months ?? keys.value.length))
  const rangeStats = computed(() => figuresOf(keysOf(statsRange.value).map(build)))
  const unreadOf = (range: StatsRange) => keysOf(range).filter((key) => !known.value.has(key))
  const isRangePending = computed(() => unreadOf(statsRange.value).length > 0)
  // A failure matters only for a month without clock-ins; one whose renewal failed still has its
  // earlier ones.
  const hasRangeFailed = computed(() => unreadOf(statsRange.value).some((key) => failed.value.includes(key)))
  const isRangeLoading = computed(() => loading.value.length > 0)

  async function ensureArchRangeLoaded(range = statsRange.value): Promise<void> {
    const wanted = keysOf(range)
    // A single unread month is enough to read the whole range in one request, which also renews
    // the months already known.
    if (unreadOf(range).length) await loadArchMonths(wanted[0]!, wanted.at(-1)!)
  }
  function pickRange(range: StatsRange): void {
    statsRange.value = range
    // Relies on the range being set first, since the default argument takes it from there.
    void ensureArchRangeLoaded()
  }

  const dotInfo = shallowRef<DotInfo>()
  // `planned` has three states: true opens the details, false says that nothing is due, and null,
  // a pending month, does nothing.
  function showDotInfo(day: ArchDay): void {
    const record = remind()
    const clockList = known.value.get(monthOf(day.date))?.clocks
    if (day.planned && record && clockList)
      dotInfo.value = dotInfoOf({ ...record, clockList }, day, tzAdapterState.getState())
    else if (day.planned === false) ToastSuccess('这天不需要用药')
  }

  return {
    calMonth,
    calCanPrev,
    calCanNext,
    calStats: computed(() => figuresOf([calMonth.value])),
    /** the shown month could not be read */
    hasFailed: computed(() => failed.value.includes(calKey.value)),
    shiftCal,
    loadShown,
    getArchStats,
    statsRange,
    rangeStats,
    isRangeLoading,
    isRangePending,
    hasRangeFailed,
    pickRange,
    ensureArchRangeLoaded,
    dotInfo,
    showDotInfo,
  }
}

/**
 * What the composable returns, not the domain's type of the same name, which judges one day.
 */
export type Adherence = ReturnType<typeof useAdherence>

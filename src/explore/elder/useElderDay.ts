import { computed, shallowRef, watch } from 'vue'
import { isSuccess, isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { minuteOfDate } from '@/domain/days.ts'
import { isOthers } from '@/domain/takerOf.ts'
import { hasLogin } from '@/shell/login/hasLogin.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { $get, $read } from '@/shell/backend/http.ts'
import { minute, now, today } from '@/shell/time/now.ts'
import { followRecords } from '@/shell/phoneEntries/followRecords.ts'
import { onSeenAgain, shortAbsence } from '@/shell/screen/onSeenAgain.ts'
import { isQuiet } from '@/widgets/doses/quietHand.ts'
import { useDoseDay } from '@/widgets/doses/useDoseDay.ts'
import { entriesOf, levelOf, levels, sortedAnew } from './elderDay.ts'
import type { Entry, Level } from './elderDay.ts'
import { recordStops } from './recordStops.ts'

/** On a page that is left in view, what somebody else has ticked off shows after this time. */
const longestInView = 5 * 60_000

/** Other people's plans that were shared with the user stay away; his own show, whoever has made them. */
const isShown = (remind: Remind) => !isOthers(remind, accountId() ?? '')

const tellsStock = ({ medicineCount }: Remind) => medicineCount != null
const stockOf = ({ medicineId, medicineCount, medicineThreshold }: Remind) => ({
  medicineId,
  medicineCount,
  medicineThreshold,
})
const withStock = (remind: Remind, known: Remind | undefined): Remind =>
  tellsStock(remind) || !known ? remind : { ...remind, ...stockOf(known) }

/**
 * The doses of the present day. Yesterday's go at midnight, before the new ones are read. Within a part nothing moves by
 * itself: it is sorted anew only when the user goes there or pulls the list down.
 */
export function useElderDay(explainRefusal: (message: string) => Promise<void>) {
  const reminds = shallowRef<readonly Remind[]>([])
  /** the day of `reminds`; another one shows nothing */
  const readDay = shallowRef('')
  const hasFailed = shallowRef(false)
  const level = shallowRef<Level>(levelOf(minuteOfDate(now())))
  /** the keys of each part in the order in which they were sorted last */
  const order = shallowRef<Record<Level, string[]>>({ 1: [], 2: [], 3: [] })
  let readings = 0
  let changes = 0
  let readAt = 0

  /** reminders of which there was a stock since the page was opened: at 0 it is used up, whatever its threshold */
  const counted = new Set<number>()
  watch(
    reminds,
    (list) => {
      for (const { id, medicineCount } of list) if (Number(medicineCount) > 0) counted.add(id)
    },
    { flush: 'sync' },
  )

  const currenTime = computed(() => today.value)
  const shownReminds = computed({
    get: () => (readDay.value === currenTime.value ? reminds.value : []),
    set: (list) => (reminds.value = list),
  })
  const doseDay = useDoseDay(shownReminds, currenTime, () => read())
  const day: typeof doseDay = {
    ...doseDay,
    changeRemind(...change) {
      changes++
      doseDay.changeRemind(...change)
    },
  }

  const entries = computed(() =>
    entriesOf(day.cards.value).filter(({ card, slot }) => slot.isSelect || !isYes(card.isCutOff)),
  )
  /** What is there no more keeps its place until the hand rests: else the next dose comes under a finger that meant it. */
  const gone = shallowRef<readonly Entry[]>([])
  watch(
    [currenTime, entries],
    ([date, present], [dateBefore, before]) => {
      if (date !== dateBefore || isQuiet.value) return void (gone.value = [])
      const isThere = ({ key }: Entry) => present.some((entry) => entry.key === key)
      gone.value = [...gone.value, ...before.map((entry) => ({ ...entry, isGone: true }))].filter(
        (entry) => !isThere(entry),
      )
    },
    { flush: 'sync' },
  )
  watch(isQuiet, () => (gone.value = []))
  const partOf = (wanted: Level): Entry[] => {
    const own = [...entries.value, ...gone.value].filter((entry) => entry.level === wanted)
    const place = ({ key }: Entry) => order.value[wanted].indexOf(key) + 1 || Infinity
    return own.sort((one, other) => (place(one) === place(other) ? 0 : place(one) - place(other)))
  }
  const lists = computed(() => ({ 1: partOf(1), 2: partOf(2), 3: partOf(3) }))

  const sort = (...wanted: Level[]): void => {
    gone.value = []
    const own = (one: Level) =>
      sortedAnew(
        entries.value.filter((entry) => entry.level === one),
        now(),
      ).map(({ key }) => key)
    order.value = { ...order.value, ...Object.fromEntries(wanted.map((one) => [one, own(one)])) }
  }

  /** False when it could not be read: what was there for this day stays. `isUnseen`: the user has not asked for it. */
  async function read({ isSorted = false, isUnseen = false } = {}): Promise<boolean> {
    const [mine, before] = [++readings, changes]
    if (!(await hasLogin())) {
      hasFailed.value = true
      return false
    }
    const asked = currenTime.value
    const span = { clockBeginDate: asked, clockEndDate: asked }
    const reply = await $get('/remind/getRemindClockList', span, { isUnseen }).catch(() => undefined)
    if (mine !== readings) return !hasFailed.value
    // It may not hold yet what was ticked off while it was on its way.
    if (asked !== currenTime.value || (reply && before !== changes)) return read({ isSorted, isUnseen })
    hasFailed.value = !isSuccess(reply)
    if (!isSuccess(reply)) {
      if (reply) void explainRefusal(reply.msg ?? '')
      return false
    }
    const isFirst = readDay.value !== asked
    const known = new Map(reminds.value.map((remind) => [remind.id, remind]))
    reminds.value = reply.data.filter(isShown).map((remind) => withStock(remind, known.get(remind.id)))
    readDay.value = asked
    readAt = performance.now()
    if (isFirst || isSorted) sort(...levels)
    recordStops(reply.data, asked)
    void followRecords(reply.data).catch(() => {})
    if (!reply.data.every(tellsStock)) void readStock()
    return true
  }

  /** Where the doses of the day come without their stock, it follows: nobody waits for it. */
  async function readStock(): Promise<void> {
    const [mine, before] = [readings, changes]
    const list = await $read('/remind/getRemindList1', { clockDate: currenTime.value }, { isUnseen: true })
    if (!list || mine !== readings) return
    // It may not hold yet what a dose has used up meanwhile.
    if (before !== changes) return readStock()
    const told = new Map(list.map((remind) => [remind.id, remind]))
    reminds.value = reminds.value.map((remind) => ({ ...remind, ...stockOf(told.get(remind.id) ?? remind) }))
  }

  function show(wanted: Level): void {
    if (wanted === level.value) return
    level.value = wanted
    sort(wanted)
  }

  /** The part of the present hour. */
  const showPresent = () => show(levelOf(minuteOfDate(now())))

  watch(currenTime, () => {
    showPresent()
    void read()
  })
  /** Another part of the day has begun, and waits until the hand rests. */
  let isPutOff = false
  watch([() => levelOf(minuteOfDate(minute.value)), minute, isQuiet], ([present], [before]) => {
    isPutOff ||= present !== before
    if (!isQuiet.value) return
    if (isPutOff) {
      isPutOff = false
      showPresent()
      void read()
    } else if (!document.hidden && performance.now() - readAt >= longestInView) void read({ isUnseen: true })
  })
  onSeenAgain((away) => {
    // While the phone sleeps, its own count of time may stand still.
    if (Math.max(away, performance.now() - readAt) < shortAbsence) return
    showPresent()
    void read()
  })

  const isRead = computed(() => readDay.value === currenTime.value)
  return { day, currenTime, reminds: shownReminds, counted, entries, lists, level, isRead, hasFailed, read, show }
}

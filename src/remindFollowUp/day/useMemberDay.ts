import { computed, ref, shallowRef, watch } from 'vue'
import type { Ref } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import type { DayCard } from '@/domain/daySchedule.ts'
import { secondNumber } from '@/domain/days.ts'
import { withKnownLists } from '@/domain/knownLists.ts'
import { memberDayRules } from '@/domain/screenRules.ts'
import { takerOf } from '@/domain/takerOf.ts'
import { $read } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { now } from '@/shell/time/now.ts'
import { useDoseDay } from '@/widgets/doses/useDoseDay.ts'
import { useCardPictures } from '@/widgets/remind/useCardPictures.ts'
import { memberOrder } from '@/domain/nearestOrder.ts'
import type { ShownDay } from './shownDay.ts'

const newestFirst = (a: Remind, b: Remind) => (secondNumber(b.createTime) || 0) - (secondNumber(a.createTime) || 0)

/** What one person takes on a day. The cards keep their places until the day is read anew. */
export function useMemberDay({ takeUser, userId }: Omit<ShownDay, 'day'>, currenTime: Readonly<Ref<string>>) {
  /** everybody's: the reward is for a day on which nobody has a dose left */
  const reminds = shallowRef<readonly Remind[]>([])
  const isKnown = ref(false)
  /** the last reading has failed: what shows, if anything, is older */
  const hasFailed = ref(false)
  let readings = 0
  let changes = 0

  const { withPicture, fetchPictures } = useCardPictures((image, customImg) => {
    reminds.value = reminds.value.map((remind) => (remind.image === image ? { ...remind, customImg } : remind))
  })

  async function getRemindList(): Promise<void> {
    const [reading, before, day] = [++readings, changes, currenTime.value]
    const list = await $read('/remind/getRemindClockList', { clockBeginDate: day, clockEndDate: day })
    if (reading !== readings) return
    // It may not hold yet what has changed while it was on its way.
    if (list && before !== changes) return getRemindList()
    hasFailed.value = !list
    if (!list) return
    const known = new Map(reminds.value.map((remind) => [remind.id, remind]))
    reminds.value = list.map((remind) => withPicture(withKnownLists(remind, (id) => known.get(id)))).sort(newestFirst)
    sortCards()
    isKnown.value = true
    void fetchPictures()
  }

  const day = useDoseDay(reminds, currenTime, getRemindList, memberDayRules)

  function sortCards(): void {
    const places = new Map(memberOrder(day.cards.value, now()).map(({ id }, place) => [id, place]))
    const placeOf = ({ id }: Remind) => places.get(id) ?? places.size
    reminds.value = [...reminds.value].sort((a, b) => placeOf(a) - placeOf(b))
  }

  // On another day the doses of this one would show as taken, or as missed.
  watch(
    currenTime,
    () => {
      reminds.value = []
      isKnown.value = false
      void getRemindList()
    },
    { flush: 'sync' },
  )

  const taker = computed(() => {
    const account = accountId() ?? ''
    const isOneself = reminds.value.some(
      (remind) => sameId(remind.takeUser, takeUser) && takerOf(remind, account) === 'own',
    )
    return takerOf({ isOneself, userId, takeUser }, account)
  })
  const ofPerson = (cards: readonly DayCard[]) =>
    cards.filter((card) => takerOf(card, accountId() ?? '') === taker.value)

  return {
    /** for `useDoses`: the cards of the person */
    day: {
      ...day,
      cardsOf: (shown: string) => ofPerson(day.cardsOf(shown)),
      changeRemind: (...change: Parameters<typeof day.changeRemind>) => {
        changes++
        day.changeRemind(...change)
      },
    },
    remindList: computed(() => ofPerson(day.cards.value)),
    /** everybody's cards */
    baseRemindList: day.cards,
    reminds,
    isKnown,
    hasFailed,
    getRemindList,
  }
}

/*
 * Loads the reminders of the account together with its members and derives the tabs and lists from
 * them. Reminders pass through the stored choices, then the open tab, then the search keyword,
 * each step a computed value on top of the one before. Loading, confirming choices and changing
 * the tab all go through apply, which settles the time range, stores the choices and empties the
 * selection.
 */
import { computed, ref, shallowRef } from 'vue'
import { isSuccess, isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { takerOf } from '@/domain/takerOf.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { today } from '@/shell/time/now.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { localStore } from '@/shell/state/storage.ts'
import { filterRecords, rangeChoices, rangeOf, readChoices } from './recordFilter.ts'
import type { RangeChoice, RecordChoices } from './recordFilter.ts'

/** Every reminder of the account, and those of them that the user wants to see. `member`: whose tab is open at first. */
export function useRecords(member?: string) {
  const baseAllList = shallowRef<readonly Remind[]>()
  const members = shallowRef<readonly TakeUser[]>([])
  const hasFailed = ref(false)

  const choices = shallowRef(readChoices(localStore.readJson('recordList')))
  const activeTime = ref<RangeChoice>(
    rangeChoices.find((choice) => String(choice) === localStore.get('activeTime')) ?? 0,
  )
  /** "全部", or a member's id */
  const activeVal = ref(member || '全部')
  const searchKeyword = ref('')
  const selectRemind = shallowRef<readonly number[]>([])
  /** the tabs tell how many reminders there are, and after that how many pass the filter */
  const isFiltered = ref(false)

  const login = accountId() ?? ''
  const self = computed(() => members.value.find(({ isOneself }) => isYes(isOneself))?.id ?? '')
  // Both the person and the reminder go through takerOf with the same login and self, so that
  // equal keys mean the same taker.
  const belongsTo = ({ id, userId }: TakeUser) => {
    const key = takerOf({ takeUser: id, userId }, login, self.value)
    return (remind: Remind) => takerOf(remind, login, self.value) === key
  }

  const passing = computed(() => filterRecords(baseAllList.value ?? [], choices.value, today.value))
  const filterUserList = computed(() =>
    members.value
      .filter(
        (person) => (person.userCategory || isYes(person.isOneself)) && baseAllList.value?.some(belongsTo(person)),
      )
      .map((person) => ({
        ...person,
        number: (isFiltered.value ? passing.value : baseAllList.value!).filter(belongsTo(person)).length,
      })),
  )
  // A member without reminders has no tab, so this is undefined and the list falls back to
  // everybody's, as it does for "全部".
  const shownMember = computed(() => filterUserList.value.find(({ id }) => String(id) === activeVal.value))
  /** what the choices leave */
  const remindList = computed(() =>
    shownMember.value ? passing.value.filter(belongsTo(shownMember.value)) : passing.value,
  )
  /** what the search leaves of that */
  const reminderList = computed(() => {
    const keyword = searchKeyword.value.trim().toLowerCase()
    return remindList.value.filter(({ medicineName }) => medicineName.toLowerCase().includes(keyword))
  })

  /** What is ticked is always in sight. */
  const clearSelection = () => (selectRemind.value = [])

  function apply(chosen: RecordChoices): void {
    if (activeTime.value === 'time' && !chosen.timeDate.startTime) activeTime.value = 0
    // A choice in months is worked out anew from today on each call, so a stored range doesn't go
    // stale. For 0 it starts at the earliest created reminder, which is why getList sets
    // baseAllList before it calls apply.
    const range =
      activeTime.value === 'time' ? chosen.timeDate : rangeOf(activeTime.value, baseAllList.value ?? [], today.value)
    choices.value = { ...chosen, timeDate: range }
    localStore.writeJson('recordList', choices.value)
    clearSelection()
  }

  let latest = 0
  async function getList(): Promise<void> {
    // Calls may overlap: if a second one begins while the first waits, latest is 2 and the first,
    // holding 1, drops its answer and its failure alike.
    const turn = ++latest
    hasFailed.value = false
    const [people, reply] = await Promise.all([
      $read('/remind/takeUserList'),
      $post('/remind/getAllRemindList').catch(() => undefined),
    ])
    if (turn !== latest) return
    const reminds = isSuccess(reply?.data) ? reply.data.data : undefined
    hasFailed.value = !people || !reminds
    // Without both answers the earlier lists stay as they were, rather than showing new reminders
    // beside old members.
    if (!people || !reminds) return
    members.value = people
    baseAllList.value = reminds
    // apply empties the selection, so the ticks are set aside first; those whose reminders are
    // still in the list come back afterwards.
    const ticked = selectRemind.value
    apply(choices.value)
    selectRemind.value = ticked.filter((id) => reminderList.value.some((remind) => remind.id === id))
    isFiltered.value = false
    refreshWidgetCard()
  }

  return {
    baseAllList,
    hasFailed,
    choices,
    activeTime,
    searchKeyword,
    selectRemind,
    filterUserList,
    shownMember,
    remindList,
    reminderList,
    getList,
    clearSelection,
    screenConfirm(chosen: RecordChoices) {
      isFiltered.value = true
      apply(chosen)
    },
    showMember(value: string) {
      activeVal.value = value
      isFiltered.value = true
      apply(choices.value)
    },
  }
}

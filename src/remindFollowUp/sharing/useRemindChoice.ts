import { computed, ref, shallowRef } from 'vue'
import type { Remind } from '@/contract/remind.ts'
import { secondNumber } from '@/domain/days.ts'
import { canEditRemind } from '@/domain/remindRights.ts'
import { $read } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'

/** The reminders that the user may share, and those that he has chosen. */
export function useRemindChoice() {
  const personnelList = shallowRef<readonly Remind[]>()
  const hasFailed = ref(false)
  const filterName = ref('')
  /** ids, in the order in which they were chosen */
  const selectRemind = shallowRef<readonly number[]>([])
  /** while it is on, each row can be chosen */
  const isAllOperate = ref(true)
  let latest = 0

  const timeOf = ({ updateTime, createTime }: Remind) => secondNumber(updateTime || createTime) || 0
  async function getList(): Promise<void> {
    const turn = ++latest
    hasFailed.value = false
    const reminds = await $read('/remind/getRemindList1', { clockDate: today.value })
    if (turn !== latest) return
    hasFailed.value = !reminds
    if (!reminds) return
    personnelList.value = reminds
      .filter((remind) => remind.nickName && canEditRemind(remind))
      .sort((a, b) => timeOf(b) - timeOf(a))
    selectRemind.value = selectRemind.value.filter((id) => personnelList.value!.some((remind) => remind.id === id))
  }

  const shown = computed(
    () => personnelList.value?.filter(({ medicineName }) => medicineName.includes(filterName.value)) ?? [],
  )
  const isCheckAll = computed(
    () => shown.value.length > 0 && shown.value.every(({ id }) => selectRemind.value.includes(id)),
  )

  const choose = (ids: readonly number[]) => (selectRemind.value = [...new Set([...selectRemind.value, ...ids])])

  return {
    personnelList,
    hasFailed,
    filterName,
    shown,
    selectRemind,
    isAllOperate,
    isCheckAll,
    getList,
    init() {
      isAllOperate.value = true
      selectRemind.value = []
      filterName.value = ''
      return getList()
    },
    handleSelectRemind(id: number) {
      if (selectRemind.value.includes(id)) selectRemind.value = selectRemind.value.filter((other) => other !== id)
      else choose([id])
    },
    /** A long press begins the choice with its row. */
    hold(id: number) {
      isAllOperate.value = true
      choose([id])
    },
    /** What a search hides is not taken along. */
    checkAll() {
      if (isCheckAll.value) selectRemind.value = []
      else choose(shown.value.map(({ id }) => id))
    },
    cancel() {
      isAllOperate.value = false
      selectRemind.value = []
    },
  }
}

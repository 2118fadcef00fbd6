import { computed, ref, shallowRef } from 'vue'
import { getDateTime } from '@/domain/dates.ts'
import { minuteOfDay } from '@/domain/days.ts'
import type { DrinkTime } from '@/domain/water.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { now } from '@/shell/time/now.ts'
import { ToastError } from '@/shell/toast/toast.ts'

/** The drink times in the settings, always in the order of the day. Nothing is stored before the settings are saved. */
export function useDrinkTimes() {
  const timeList = shallowRef<readonly DrinkTime[]>([])
  const remindCount = computed(() => timeList.value.filter(({ isSelect }) => isSelect).length)
  /** each time can be removed */
  const deleteMode = ref(false)
  /** the keypad is open: for this time, or for a new one */
  const keypad = shallowRef<{ value: string; edited?: DrinkTime }>()

  function setTimes(times: readonly DrinkTime[]): void {
    timeList.value = [...times].sort((a, b) => minuteOfDay(a.value) - minuteOfDay(b.value))
  }

  const openAddPanel = () => void (keypad.value = { value: getDateTime(now(), true) })
  const openTimePanel = (time: DrinkTime) => void (keypad.value = { value: time.value, edited: time })

  function timePickConfirm(value: string): void {
    const edited = keypad.value?.edited
    keypad.value = undefined
    if (!value) return ToastError('请选择时间')
    const others = timeList.value.filter((time) => time !== edited)
    if (others.some((time) => time.value === value)) return ToastError('这个时间已经有了')
    setTimes([...others, { value, isSelect: true }])
  }

  async function removeTime(time: DrinkTime): Promise<void> {
    const isSure = await $modalOverlay.confirm('是否确认删除？')
    if (isSure) setTimes(timeList.value.filter((other) => other !== time))
  }

  return {
    timeList,
    remindCount,
    deleteMode,
    keypad,
    setTimes,
    openAddPanel,
    openTimePanel,
    timePickConfirm,
    removeTime,
  }
}

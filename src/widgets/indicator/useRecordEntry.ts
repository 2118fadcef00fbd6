import { reactive, watch } from 'vue'
import type { Id } from '@/contract/core.ts'
import { getDateTime, getSpecificDate, toDate } from '@/domain/dates.ts'
import { now, today } from '@/shell/time/now.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import { settleClock, typeClock } from './recordEntry.ts'
import type { Reading } from './recordEntry.ts'

/** What the record form edits: a value that was stored earlier. */
export interface RecordedValue {
  createTime?: string
  remark?: string
  tagId?: Id
}

/** Date, time, situation and note of the reading in the record form. Each opening begins a new one. */
export function useRecordEntry(form: () => { isOpen: boolean; edited?: RecordedValue | null }, onOpen: () => void) {
  const reading = reactive<Reading>({ date: '', time: '', remark: '', tagId: '' })
  let openedOn = ''
  /** when the edited value was measured: it may keep a time that is still to come here */
  let measuredBefore = ''
  /** what a time that no clock shows goes back to */
  let timeBefore = ''
  let isTimeRefused = false

  watch(
    () => form().isOpen,
    (isOpen) => isOpen && begin(),
    { immediate: true },
  )
  // By content: a screen may pass the same record anew while the user is typing.
  watch(
    () => JSON.stringify(Object.values(form().edited ?? {})),
    () => form().isOpen && fill(),
  )

  function begin() {
    openedOn = today.value
    measuredBefore = ''
    Object.assign(reading, { date: openedOn, time: '', seconds: '', remark: '', tagId: '' })
    fill()
    onOpen()
  }

  function fill() {
    const { edited } = form()
    if (!edited) return
    const { createTime, remark, tagId } = edited
    if (createTime && getSpecificDate(createTime)) {
      const at = toDate(createTime)
      const seconds = getSpecificDate(at, 'time_1').slice(16)
      Object.assign(reading, { date: getSpecificDate(at), time: getDateTime(at, true), seconds })
      measuredBefore = measured()
    }
    Object.assign(reading, { remark: remark ?? '', tagId: tagId ?? '' })
  }

  function measured(): string {
    return `${reading.date} ${reading.time}`.trim()
  }

  function enterTime() {
    timeBefore = reading.time
  }

  function typeTime({ target }: Event) {
    const input = target as HTMLInputElement
    reading.time = input.value = typeClock(input.value)
  }

  function leaveTime() {
    const time = settleClock(reading.time)
    if (time === undefined && reading.time !== timeBefore) {
      ToastSuccess('时间格式不正确，如 08:22')
      isTimeRefused = true
    }
    reading.time = time ?? timeBefore
  }

  return {
    reading,
    openedOn: () => openedOn,
    enterTime,
    typeTime,
    leaveTime,
    /** A new touch or key: the user has seen what became of the time. */
    touch: () => (isTimeRefused = false),
    /**
     * False when the very tap on the save button ended the typing of a time that no clock shows: the user takes the
     * reading for one of that time. On iOS a button leaves the focus where it is, so the typing may end only here.
     */
    isTimeSettled() {
      leaveTime()
      return !isTimeRefused
    },
    /** Nothing was measured yet at a time to come: at 2:00, 23:10 is that of the evening before. */
    isAhead: () => measured() !== measuredBefore && measured() > getSpecificDate(now(), 'time'),
    setDate(date: string | undefined) {
      if (date) reading.date = date
    },
    setTime(time: string | undefined) {
      if (time) reading.time = timeBefore = time.slice(0, 5)
    },
  }
}

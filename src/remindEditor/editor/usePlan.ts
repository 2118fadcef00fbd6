/*
 * Lets the user set how often a reminder comes, its start and end, and the medicine's expiry date,
 * writing each answer straight into the form. One date sheet serves three questions:
 * `periodSheetTarget` decides what `periodSheet` shows and which field a confirmed date lands in,
 * and clearing it ends the question. A confirmed frequency and a changed start day are also passed
 * on to `ways`, after the form has been written, because its rules read the form.
 */
import { computed, ref, watch } from 'vue'
import { dayOfDate } from '@/domain/days.ts'
import { getDateTime1 } from '@/domain/dates.ts'
import { isLongTerm, longTermEnd } from '@/domain/remindTerms.ts'
import { today } from '@/shell/time/now.ts'
import { readFrequencyChoice, toggleWeekday } from '../form/frequency.ts'
import type { Frequency, FrequencyChoice } from '../form/frequency.ts'
import { dayCount } from '../form/period.ts'
import type { RemindForm } from '../form/remindForm.ts'
import type { RemindWaysEditor } from './useRemindWays.ts'

export type PeriodTarget = 'start' | 'end' | 'expire'

/** On which days the reminder comes, from when until when, and how long the medicine keeps. */
export function usePlan(form: RemindForm, ways: RemindWaysEditor) {
  // The three values lie in two places: `repeatTime` on the form itself, the other two in
  // `reminderData`. `setFrequency` splits them up again.
  const frequency = (): Frequency => ({ ...form.reminderData, repeatTime: form.repeatTime })
  function setFrequency({ repeatTime, executeFrequency, repeatFrequency }: Frequency) {
    form.repeatTime = repeatTime
    Object.assign(form.reminderData, { executeFrequency, repeatFrequency })
  }

  const frequencySheetVisible = ref(false)
  function onFrequencyConfirm(choice: FrequencyChoice) {
    frequencySheetVisible.value = false
    setFrequency(readFrequencyChoice(choice))
    ways.changeCheckVal()
  }

  const isLongEffect = computed(() => isLongTerm(form.reminderData.remindTimeEnd, form.since))
  const dayTotal = computed(() => {
    const { remindTime, remindTimeEnd } = form.reminderData
    // A long-term reminder counts as 0 days, not as the span up to its stored end.
    return isLongEffect.value ? 0 : dayCount(remindTime, remindTimeEnd)
  })

  /** What the date sheet is asking for. */
  const periodSheetTarget = ref<PeriodTarget>()
  const periodSheet = computed(() => {
    const { remindTime, remindTimeTime, remindTimeEnd, remindTimeEndTime, expirationDate } = form.reminderData
    if (periodSheetTarget.value === 'start') return { value: `${remindTime} ${remindTimeTime || '00:00:00'}` }
    if (periodSheetTarget.value === 'expire') {
      return { value: expirationDate || form.today, showTime: false, isUnset: !expirationDate }
    }
    // A long-term end counts as unset too, so the sheet opens on today at 23:59 and not on the
    // stored end day.
    const isUnset = !remindTimeEnd || isLongEffect.value
    const value = isUnset ? `${form.today} 23:59` : `${remindTimeEnd} ${remindTimeEndTime || '23:59:59'}`
    // Only a stored reminder with `isSwithRecord` on is not offered the long-term choice.
    const hasLongTerm = form.kind !== 'stored' || !form.isSwithRecord
    return { value, isUnset, extraText: hasLongTerm ? '长期有效' : undefined, countFrom: remindTime }
  })

  function setStart(day: string, time = form.reminderData.remindTimeTime) {
    // The time is kept before the day is compared: going from 08:00 to 09:00 on the same day is
    // saved, but does not trigger `afterStartChange`.
    form.reminderData.remindTimeTime = time
    if (form.reminderData.remindTime === day) return
    form.reminderData.remindTime = day
    ways.afterStartChange()
  }

  /** the user has set the start himself */
  let isStartChosen = false
  // A form that is begun before midnight and saved after it would begin yesterday.
  watch(today, (day, before) => {
    if (form.kind === 'stored' || isStartChosen || form.reminderData.remindTime !== before) return
    // Must precede `setStart`, whose `afterStartChange` compares against conditions that contain
    // `form.today`.
    form.today = day
    setStart(day)
  })

  // For a stored reminder the end time is cut to its first five characters, so "21:30:00" becomes
  // "21:30".
  function onPeriodSheetConfirm(date: Date) {
    const [day, time] = [dayOfDate(date), getDateTime1(date)]
    if (periodSheetTarget.value === 'start') {
      isStartChosen = true
      setStart(day, time)
    } else if (periodSheetTarget.value === 'expire') form.reminderData.expirationDate = day
    else
      Object.assign(form.reminderData, {
        remindTimeEnd: day,
        remindTimeEndTime: form.kind === 'stored' ? time.slice(0, 5) : time,
      })
    periodSheetTarget.value = undefined
  }

  function applyLongEffectEnd() {
    form.reminderData.remindTimeEnd = longTermEnd(form.since)
    // A stored reminder keeps the end time it has.
    if (form.kind !== 'stored') form.reminderData.remindTimeEndTime = '23:59:59'
    periodSheetTarget.value = undefined
  }

  return {
    frequencySheetVisible,
    onFrequencyConfirm,
    changeRepeat: (day: string) => setFrequency(toggleWeekday(frequency(), day)),
    isLongEffect,
    dayTotal,
    periodSheetTarget,
    periodSheet,
    setStart,
    onPeriodSheetConfirm,
    applyLongEffectEnd,
  }
}

/*
 * Builds the payloads that the bridge page hands to the shell. The calendar, reminder and alarm
 * samples take their moment from the caller and split it once, so the parts of an entry belong to
 * the same instant; the feedback sample reads the stored account instead. Nothing is sent or
 * stored here.
 */
import type { AlarmPayload, CalendarPayload, FeedbackPayload, LocalReminderPayload } from '@/contract/native.ts'
import { accountPicture } from '@/shell/pictures/pictures.ts'
import { localStore } from '@/shell/state/storage.ts'

/** What the bridge page hands to the shell. Every part of a time is a number as it is: 59 minutes and one more are 60. */
function getCurrentDateTime(now: Date) {
  return {
    year: now.getFullYear(),
    month: now.getMonth() + 1,
    day: now.getDate(),
    hour: now.getHours(),
    minute: now.getMinutes(),
    /** 0 is Sunday */
    week: now.getDay(),
  }
}

/**
 * 1 to 12, counted as getCurrentDateTime counts them, so an entry names every month of the year.
 */
const months = Array.from({ length: 12 }, (_, month) => month + 1)

/**
 * Start and end share the day and the hour and lie one minute apart: at 9:58 the entry ends at
 * hour 9, minute 59.
 */
export function sampleCalendar(now: Date): CalendarPayload {
  const { year, month, day, hour, minute } = getCurrentDateTime(now)
  const entry = {
    id: '-1',
    year,
    month,
    day,
    hourOfDay: hour,
    minute,
    title: '坚持用药，防微杜渐',
    description: '坚持用药，防微杜渐',
    months,
    days: [day],
    startYear: year,
    startMonth: month,
    startDate: day,
    startHourOfDay: hour,
    startMinute: minute,
    endYear: year,
    endMonth: month,
    endDate: day,
    endHourOfDay: hour,
    endMinute: minute + 1,
    RemindersMinutes: 0 as const,
    freq: 'FREQ=DAILY;INTERVAL=3',
    drugName: '美酒',
    dosageData: '1单位(U)',
    expirationDate: [year, month, day].join('-'),
  }
  return { webAction: 'addCalendar', calendarData: [entry] }
}

/**
 * The hour is fixed and only the minute follows the clock: called at 9:05, it gives 18:05 of the
 * same day.
 */
export function sampleReminder(now: Date): LocalReminderPayload {
  const { year, month, day, minute } = getCurrentDateTime(now)
  const title = '咖啡:1单位(U)'
  return {
    webAction: 'addSystemReminder',
    data: [
      {
        title,
        hourOfDay: 18,
        hour: 18,
        minute,
        year,
        month,
        day,
        date: day,
        months,
        days: [day],
        description: `"${title}"`,
        id: '-1',
        slotId: 'Vorastel',
      },
    ],
  }
}

export function sampleAlarm(now: Date): AlarmPayload {
  const { year, month, day, hour, minute, week } = getCurrentDateTime(now)
  const entry = { hourOfDay: hour, minute, year, month, day, week: week + 1, description: '弄弄    本人' }
  return { webAction: 'addAlarm', alarmData: [entry] }
}

/**
 * A missing name, 未登录 and 游客 all give an empty nickname. An empty headImgUrl also falls back to
 * accountPicture because of ||, while ?? puts null only in the place of a token that is null or
 * undefined.
 */
export function feedbackPayload(): FeedbackPayload {
  const name = localStore.get('userName') ?? ''
  return {
    webAction: 'feedback',
    imgUrl: localStore.known('headImgUrl') || accountPicture,
    nickname: ['未登录', '游客'].includes(name) ? '' : name,
    token: localStore.known('token') ?? null,
  }
}

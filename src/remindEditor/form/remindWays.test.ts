/*
 * Checks how the chosen ways of a reminder change, which ways are then offered, and what the
 * screen rows derive from both. A few states are built once from the fresh one and shared by three
 * tables: selections with their switches, offers under changed conditions, and rows. Sharing works
 * only because the rules return new objects; one that altered its argument would spoil later
 * cases.
 */
import { expect, test } from 'vitest'
import * as rules from './remindWays.ts'
import type { RemindWays, WayConditions } from './remindWays.ts'

const today = '2026-03-05'
/**
 * The base that offers all four codes: begun today, no cycle, for oneself. Cases spread it and
 * override only what they are about, so a changed value here shifts the expectations of both later
 * tables.
 */
const here: WayConditions = {
  start: today,
  today,
  executeFrequency: '',
  repeatFrequency: '',
  isOneself: true,
  shell: 'Android',
  kind: 'new',
}
const fresh = rules.newRemindWays()
/**
 * The codes keep the order of choosing, so a calendar added to the app gives "3,2 app", while the
 * stored text is sorted to "2,3". Without "3" the channel is empty, which is why "2 " and "0 " end
 * in a blank.
 */
const state = ({ checkVal, remindWay3Channel }: RemindWays) => [checkVal.join(), remindWay3Channel].join(' ')

const calendarOnly = rules.removeRemindWay3(rules.toggleWay(fresh, '2'))
const recordOnly = rules.selectRecordOnly(fresh)
const offline = rules.selectOfflineRemindChannel(fresh)
/**
 * Shows "0" like the record only, but isSwithRecord stays false. That difference lets a later
 * change of conditions preselect the calendar here, while a record only keeps its "0".
 */
const pushOff = rules.withPushStatus(fresh, false)

test.each<[string, RemindWays, string, string, Partial<RemindWays>]>([
  ['calendar besides the app', rules.toggleWay(fresh, '2'), '3,2 app', '2,3', { isIntelligentReminder: true }],
  ['calendar alone', calendarOnly, '2 ', '2', { isIntelligentReminder: false }],
  [
    'nothing left is a record only',
    rules.toggleWay(calendarOnly, '2'),
    '0 ',
    '',
    { isSwithRecord: true, isAuto: true },
  ],
  ['a record only', recordOnly, '0 ', '', { isSwithRecord: true, isAuto: true, isIntelligentReminder: false }],
  ['the alarm ends it', rules.toggleWay(recordOnly, '1'), '1 ', '1', { isSwithRecord: false, isAuto: false }],
  ['local reminders are not smart', offline, '3 offline', '3', { isIntelligentReminder: false }],
  ['pushes that the account has switched off', pushOff, '0 ', '', { isSwithRecord: false, isAuto: false }],
  ['pushes switched on again', rules.withPushStatus(pushOff, true), '3 app', '3', { isIntelligentReminder: true }],
  ['the calendar stays when pushes go', rules.withPushStatus(rules.toggleWay(fresh, '2'), false), '2 ', '2', {}],
  ['local reminders need no push', rules.withPushStatus(offline, false), '3 offline', '3', {}],
])('%s', (_, ways, selection, stored, switches) => {
  expect(state(ways)).toBe(selection)
  expect(rules.remindWayText(ways)).toBe(stored)
  // Only the switches a case names are compared, so the cases with {} check nothing here.
  expect(ways).toMatchObject(switches)
})

/**
 * Two take days make a cycle; a single one with rest days is an interval and still offers all
 * ways.
 */
const cycle = { executeFrequency: 2, repeatFrequency: 1 } as const
const later = { start: '2026-03-06' }
// A later start offers three codes instead of four, so a new reminder falls back to "3" through
// the app. With all four offered, afterStartChange preselects nothing and the choice stays.
test.each<[string, RemindWays, string, string]>([
  ['oneself chosen', rules.changeCheckVal(fresh, here), '1,2,3,0', '2,3 app'],
  [
    'without a shell there is no calendar',
    rules.changeCheckVal(fresh, { ...here, shell: 'unKnow' }),
    '1,2,3,0',
    '3 app',
  ],
  ['somebody else chosen', rules.changeCheckVal(fresh, { ...here, isOneself: false }), '3,0', '3 app'],
  ['a cycle', rules.changeCheckVal(calendarOnly, { ...here, ...cycle }), '3,0', '3 app'],
  [
    'an interval is no cycle',
    rules.changeCheckVal(fresh, { ...here, executeFrequency: 1, repeatFrequency: 2 }),
    '1,2,3,0',
    '2,3 app',
  ],
  ['a later start ends local reminders', rules.afterStartChange(offline, { ...here, ...later }), '2,3,0', '3 app'],
  [
    'an earlier start keeps the choice',
    rules.afterStartChange(calendarOnly, { ...here, start: '2026-03-01' }),
    '1,2,3,0',
    '2 ',
  ],
  ['a record only stays one', rules.changeCheckVal(recordOnly, { ...here, isOneself: false }), '3,0', '0 '],
  ['without pushes only the calendar is left', rules.changeCheckVal(pushOff, here), '1,2,3,0', '2 '],
  ['without pushes a cycle reminds of nothing', rules.changeCheckVal(pushOff, { ...here, ...cycle }), '3,0', '0 '],
])('what is offered and chosen: %s', (_, ways, offered, selection) => {
  expect([ways.reminderMode.join(), state(ways)]).toEqual([offered, selection])
})

// An offline choice stays in the state when the start moves to tomorrow; only its row turns
// inactive. In the explanations "0" is tested before the channel, so a record only reads as
// switched off.
test.each<[string, RemindWays, Partial<WayConditions>, Partial<rules.WayRows>]>([
  [
    'the alarm on Android',
    fresh,
    {},
    { remindModeMoreList: ['1', '2'], isLocalRemindDevice: false, isAppRemindActive: true },
  ],
  [
    'no alarm on iOS',
    fresh,
    { shell: 'IOS' },
    { remindModeMoreList: ['2'], isLocalRemindSupported: true, showCriticalReminderRow: true },
  ],
  ['neither in a browser', fresh, { shell: 'unKnow' }, { remindModeMoreList: [], hasAppRemindOption: true }],
  [
    'no local reminders from tomorrow',
    offline,
    { shell: 'HOM', ...later },
    { isLocalRemindSupported: false, isOfflineRemindActive: false },
  ],
  ['no local reminders at intervals', fresh, { shell: 'IOS', repeatFrequency: 2 }, { isLocalRemindSupported: false }],
  [
    'a record only',
    recordOnly,
    { shell: 'IOS' },
    { isRecordOnlyActive: true, showCriticalReminderRow: false, isSmartReminderLocked: true },
  ],
  ['smart', fresh, {}, { smartReminderSubText: '提前打卡自动取消 · 漏服自动二次提醒' }],
  [
    'not smart',
    { ...fresh, isIntelligentReminder: false },
    {},
    { smartReminderSubText: '开启后可提前打卡自动取消 · 漏服自动二次提醒' },
  ],
  ['local', offline, { shell: 'IOS' }, { smartReminderSubText: '本地提醒不支持智能提醒' }],
  ['calendar', calendarOnly, {}, { smartReminderSubText: '日历提醒不支持智能调度' }],
  ['off', recordOnly, {}, { smartReminderSubText: '已关闭提醒' }],
])('the rows show %s', (_, ways, conditions, rows) => {
  // Rows a case leaves out go unchecked, but a list it names must match in full: [] means that no
  // further way is shown.
  expect(rules.wayRows(ways, { ...here, ...conditions })).toMatchObject(rows)
})

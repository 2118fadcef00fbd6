import { isYes } from '@/contract/core.ts'
import type { PhoneModel } from '@/contract/native.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayNumber } from '@/domain/days.ts'
import { remindWays, remindWaysOf } from '@/domain/remindPhone.ts'
import type { RemindWay } from '@/domain/remindPhone.ts'
import type { FormKind } from './remindForm.ts'

/**
 * How the user is reminded: which ways a reminder can have, which are chosen, and the switches that depend on them.
 * The functions return the changed state and leave what they are given alone.
 */

/** "0": none, a record only */
export type WayCode = RemindWay | '0'
/** The phone does all of it. */
export type PhoneWay = Exclude<RemindWay, '3'>
/** what "3" means: pushed by the server, or kept in the phone */
export type Channel = 'app' | 'offline' | ''

export interface RemindWays {
  /** the ways that are offered now */
  reminderMode: WayCode[]
  /** the ways chosen; "0" alone for none */
  checkVal: WayCode[]
  remindWay3Channel: Channel
  /** "不设提醒": the user wants a record only */
  isSwithRecord: boolean
  isIntelligentReminder: boolean
  isCriticalReminder: boolean
  isAuto: boolean
  /** the account lets the app push medication reminders */
  pushStatus: boolean
}

/** The shells that offer a way. */
const displaySystem: Record<PhoneWay, PhoneModel[]> = {
  1: ['HOM', 'Android'],
  2: ['HOM', 'OpenHarmony', 'IOS', 'Android'],
}
export const phoneWays = remindWays.filter((way) => way !== '3')
const allWays: WayCode[] = [...remindWays, '0']

export const newRemindWays = (): RemindWays => ({
  reminderMode: [...allWays],
  checkVal: ['3'],
  remindWay3Channel: 'app',
  isSwithRecord: false,
  isIntelligentReminder: true,
  isCriticalReminder: false,
  isAuto: false,
  pushStatus: true,
})

type StoredWays = Pick<
  Partial<Remind>,
  'calendarId' | 'localhostId' | 'isRecord' | 'isAuto' | 'isSmart' | 'isAlter'
> & { remindWay?: string | number }

/** The ways of a record. `isLocal`: the phone itself reminds of it, and not the server. */
export function readRemindWays(
  record: StoredWays,
  isLocal = Boolean(record.localhostId),
): Omit<RemindWays, 'reminderMode' | 'pushStatus'> {
  const isSwithRecord = isYes(record.isRecord)
  const stored = remindWaysOf(record)
  const checkVal = remindWays.filter((way) => !isSwithRecord && stored.includes(way))
  const hasApp = checkVal.includes('3')
  const isIntelligentReminder = hasApp && (record.isSmart == null ? !isLocal : isYes(record.isSmart))
  return {
    checkVal: checkVal.length ? checkVal : ['0'],
    remindWay3Channel: !hasApp ? '' : isIntelligentReminder || !isLocal ? 'app' : 'offline',
    isSwithRecord,
    isIntelligentReminder,
    isCriticalReminder: hasApp && isYes(record.isAlter),
    isAuto: isYes(record.isAuto),
  }
}

/** The chosen ways as the reminder keeps them. */
export const remindWayText = ({ checkVal }: Pick<RemindWays, 'checkVal'>): string =>
  [...checkVal]
    .filter((code) => code !== '0')
    .sort()
    .join()

/** Takes a selection over. Record-only begins when nothing is left of it, and ends with any other. */
function select(ways: RemindWays, codes: WayCode[], channel = ways.remindWay3Channel): RemindWays {
  const checkVal = codes.filter((code) => code !== '0')
  if (!checkVal.length) {
    return {
      ...ways,
      checkVal: ['0'],
      remindWay3Channel: '',
      isSwithRecord: true,
      isIntelligentReminder: false,
      isCriticalReminder: false,
      isAuto: true,
    }
  }
  const hasApp = checkVal.includes('3')
  return {
    ...ways,
    checkVal,
    remindWay3Channel: hasApp ? channel : '',
    isSwithRecord: false,
    isIntelligentReminder: hasApp && channel === 'app' && ways.isIntelligentReminder,
    isCriticalReminder: hasApp && ways.isCriticalReminder,
    isAuto: ways.isAuto && !ways.isSwithRecord,
  }
}

const withApp = ({ checkVal }: RemindWays): WayCode[] => [...checkVal.filter((code) => code !== '3'), '3']
const withoutApp = ({ checkVal }: RemindWays): WayCode[] => checkVal.filter((code) => code !== '3')

/** Ask for `pushStatus` first: what is pushed to nobody reminds nobody. */
export const selectAppRemindChannel = (ways: RemindWays): RemindWays =>
  select({ ...ways, isCriticalReminder: false }, withApp(ways), 'app')

export const selectOfflineRemindChannel = (ways: RemindWays): RemindWays =>
  select({ ...ways, isCriticalReminder: false }, withApp(ways), 'offline')

export const removeRemindWay3 = (ways: RemindWays): RemindWays => select(ways, withoutApp(ways))

export const selectRecordOnly = (ways: RemindWays): RemindWays => select(ways, [])

/** Alarm and calendar are chosen and dropped one by one. */
export function toggleWay(ways: RemindWays, code: PhoneWay): RemindWays {
  const { checkVal } = ways
  return select(ways, checkVal.includes(code) ? checkVal.filter((other) => other !== code) : [...checkVal, code])
}

/**
 * Offers other ways and preselects some of them. Who wants a record only keeps that, and without pushes the app is
 * left out: nothing may look chosen that will not remind.
 */
function offer(ways: RemindWays, reminderMode: WayCode[], preselected?: WayCode[]): RemindWays {
  const offered = { ...ways, reminderMode }
  if (!preselected || ways.isSwithRecord) return offered
  const checkVal = preselected.filter((code) => code !== '3' || ways.pushStatus)
  return checkVal.length ? select(offered, checkVal, 'app') : silent(offered)
}

/** Nobody reminds, though the user has not asked for a record only: he still clocks in himself. */
const silent = (ways: RemindWays): RemindWays => ({
  ...ways,
  checkVal: ['0'],
  remindWay3Channel: '',
  isIntelligentReminder: false,
  isCriticalReminder: false,
})

export interface WayConditions {
  /** first day, "YYYY-MM-DD" */
  start: string
  today: string
  /** take days and rest days of a cycle */
  executeFrequency: number | ''
  repeatFrequency: number | ''
  isOneself: boolean
  shell: PhoneModel | null
  kind: FormKind
}

const startsLater = ({ start, today }: WayConditions) => dayNumber(start) > dayNumber(today)
const isCycle = ({ executeFrequency }: WayConditions) => executeFrequency !== '' && executeFrequency !== 1

/** The phone's own ways can't begin later, and know no cycle. */
const waysFrom = (conditions: WayConditions): WayCode[] =>
  isCycle(conditions) ? ['3', '0'] : startsLater(conditions) ? ['2', '3', '0'] : [...allWays]

/** After the first day has changed. What a stored reminder has stays chosen, whatever is offered. */
export function afterStartChange(ways: RemindWays, conditions: WayConditions): RemindWays {
  const offered = waysFrom(conditions)
  return offer(ways, offered, conditions.kind === 'stored' || offered.length === allWays.length ? undefined : ['3'])
}

/** What is offered for a reminder that has its ways already. */
export const waysForRecord = (conditions: WayConditions): WayCode[] =>
  conditions.isOneself ? waysFrom(conditions) : ['3', '0']

/** After another take user or another frequency was chosen. */
export function changeCheckVal(ways: RemindWays, conditions: WayConditions): RemindWays {
  if (isCycle(conditions) || !conditions.isOneself) return offer(ways, ['3', '0'], ['3'])
  const hasCalendar = conditions.shell !== null && displaySystem['2'].includes(conditions.shell)
  return offer(ways, [...allWays], hasCalendar ? ['2', '3'] : ['3'])
}

/** After the account's push switch was read. What the user has chosen stays, unless the switch has changed. */
export function withPushStatus(ways: RemindWays, pushStatus: boolean): RemindWays {
  if (pushStatus === ways.pushStatus) return ways
  const changed = { ...ways, pushStatus }
  if (pushStatus) {
    const isChosen = ways.checkVal.includes('3') || ways.isSwithRecord
    return isChosen ? changed : selectAppRemindChannel({ ...changed, isIntelligentReminder: true })
  }
  if (ways.remindWay3Channel !== 'app') return changed
  const rest = withoutApp(ways)
  return rest.length ? select(changed, rest) : silent(changed)
}

/** Neither an interval nor a cycle, and begun: the phone can remind by itself, and the server needs no plan. */
export const isRemindPush = (conditions: WayConditions): boolean =>
  !conditions.repeatFrequency && !startsLater(conditions)

export interface WayRows {
  isLocalRemindDevice: boolean
  isLocalRemindSupported: boolean
  isAppRemindActive: boolean
  isOfflineRemindActive: boolean
  isRecordOnlyActive: boolean
  hasAppRemindOption: boolean
  remindModeMoreList: PhoneWay[]
  isSmartReminderLocked: boolean
  showCriticalReminderRow: boolean
  smartReminderSubText: string
}

/** What the rows of the screen show. */
export function wayRows(ways: RemindWays, conditions: WayConditions): WayRows {
  const { checkVal, remindWay3Channel: channel, reminderMode } = ways
  const { shell, kind } = conditions
  // What is chosen can be dropped, whatever is offered now. Nobody makes the alarm of a stage.
  const isOffered = (code: WayCode) =>
    (reminderMode.includes(code) || checkVal.includes(code)) && !(code === '1' && kind === 'stage')
  const hasApp = checkVal.includes('3')
  const isLocalRemindDevice = shell === 'IOS' || shell === 'HOM' || shell === 'OpenHarmony'
  const isAppRemindActive = hasApp && channel === 'app'
  const isOfflineRemindActive = hasApp && channel === 'offline' && isRemindPush(conditions)
  return {
    isLocalRemindDevice,
    isLocalRemindSupported: isLocalRemindDevice && isRemindPush(conditions),
    isAppRemindActive,
    isOfflineRemindActive,
    isRecordOnlyActive: ways.isSwithRecord || checkVal.join() === '0',
    hasAppRemindOption: reminderMode.includes('3'),
    remindModeMoreList: phoneWays.filter(
      (code) => isOffered(code) && shell !== null && displaySystem[code].includes(shell),
    ),
    isSmartReminderLocked: checkVal.includes('0') || channel !== 'app',
    showCriticalReminderRow: shell === 'IOS' && (isAppRemindActive || isOfflineRemindActive),
    smartReminderSubText: smartText(ways, isOfflineRemindActive && nameOfLocal(kind)),
  }
}

/** The editor of a stored reminder has its own word in its explanations. */
export const nameOfLocal = (kind: FormKind): string => (kind === 'stored' ? '离线提醒' : '本地提醒')

function smartText(
  { checkVal, remindWay3Channel, isIntelligentReminder }: RemindWays,
  offline: string | false,
): string {
  if (checkVal.includes('0')) return '已关闭提醒'
  if (offline) return `${offline}不支持智能提醒`
  if (remindWay3Channel === 'app') {
    return `${isIntelligentReminder ? '' : '开启后可'}提前打卡自动取消 · 漏服自动二次提醒`
  }
  return checkVal.includes('2') ? '日历提醒不支持智能调度' : '闹钟和日历不支持智能调度'
}

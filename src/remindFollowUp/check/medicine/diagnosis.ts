/*
 * Judges from a reminder, and from facts about the phone that the caller has gathered beforehand,
 * whether it will remind and why not. isFaulty gives a quick yes or no, diagnose the full
 * explanation as lines. Both ask the same domain helpers, but diagnose goes on through the ways,
 * the app's part and what is bound to this phone, and returns early where the rest would say
 * nothing. The texts of the ways also serve as keys between these functions, so wording and logic
 * hang together here.
 */
import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import {
  appReminder,
  isReminding,
  localIdList,
  remindsHere,
  remindWays,
  remindWaysOf,
  scheduleState,
} from '@/domain/remindPhone.ts'
import type { ThisPhone } from '@/domain/remindPhone.ts'
import { canEditRemind } from '@/domain/remindRights.ts'
import type { Status } from '../checkItems.ts'

/** Why one reminder does or does not arrive, line by line. */
export interface DiagnosisLine {
  st: Status
  text: string
}

export interface Facts {
  phone: ThisPhone
  /** a phone that the server's pushes don't reach */
  isUnsupported: boolean
  /** native ids under which this phone should hold it, and those that it lists; null: it does not say */
  expectedIds: string[]
  /**
   * An empty list makes every expected id count as missing, while null counts as nothing missing.
   */
  listedIds: string[] | null
  /** undefined: the phone does not say */
  isAllowed?: boolean
  /**
   * Only diagnose asks for this; isFaulty works without it.
   */
  isPushOff: boolean
}

/** Whether its local reminders can be made again on this phone. */
export const canRegister = (remind: Remind, phone: ThisPhone): boolean =>
  appReminder(remind, phone) === 'phone' && !isYes(remind.isShare) && Boolean(remind.takeTime)

/**
 * The names come in the order of remindWays, whatever the order in the record. diagnose and
 * boundLines look them up by their text, so a name changed here must be changed there too.
 */
export function settingWays(remind: Remind, phone: ThisPhone): string[] {
  const ways = remindWaysOf(remind)
  const isHere = remindsHere(remind, phone.account)
  // For another person's phone appReminder is not asked: local ids left in the record are the sign
  // that it reminds locally.
  const isLocal = isHere ? appReminder(remind, phone) === 'phone' : localIdList(remind.localhostId).length > 0
  const names = { 1: '闹钟', 2: '日历', 3: isLocal ? '本地提醒' : '推送提醒' }
  return remindWays.filter((way) => ways.includes(way)).map((way) => names[way])
}

/** Local reminders that the phone has lost, as far as it says what it holds. */
const missingIn = ({ expectedIds, listedIds }: Pick<Facts, 'expectedIds' | 'listedIds'>): number =>
  listedIds ? expectedIds.filter((id) => !listedIds.includes(id)).length : 0

/** At a glance. */
export function isFaulty(remind: Remind, facts: Omit<Facts, 'isPushOff'>): boolean {
  const { phone, isUnsupported, isAllowed } = facts
  // Any state from scheduleState counts, also 'pending', which diagnose only warns of. This stands
  // before the question of whose phone it is, so a paused reminder of another phone is marked as
  // well.
  if (isYes(remind.isRecord) || isYes(remind.isPause) || scheduleState(remind, phone.today)) return true
  if (!remindsHere(remind, phone.account)) return false
  const reminder = appReminder(remind, phone)
  if (reminder === 'phone' && missingIn(facts)) return true
  // Compared with false on purpose: undefined means that the phone gave no answer, and that is no
  // fault.
  return isAllowed === false || reminder === 'nobody' || (isUnsupported && reminder === 'server')
}

const line = (st: Status, text: string): DiagnosisLine => ({ st, text })

export function diagnose(remind: Remind, facts: Facts): DiagnosisLine[] {
  const { phone, isUnsupported, isAllowed, isPushOff } = facts
  if (isYes(remind.isRecord)) return [line('fail', '仅记录模式：只记录不提醒，不会发送任何通知')]

  // From here on lines are collected in the order in which they are shown, and every early return
  // keeps those already found.
  const lines = [isYes(remind.isPause) ? line('fail', '该提醒已暂停') : line('ok', '提醒未暂停')]
  const state = scheduleState(remind, phone.today)
  if (state === 'stopped') lines.push(line('fail', '已停服，不会再提醒'))
  if (state === 'ended') lines.push(line('fail', '结束日期已过，不会再提醒'))
  if (state === 'pending')
    lines.push(line('warn', `还没到开始日期，到 ${remind.remindTime.split(' ', 1)[0]} 才开始提醒`))

  const ways = settingWays(remind, phone)
  if (!ways.length) return [...lines, line('fail', '未设置任何提醒方式')]
  lines.push(line('ok', `提醒方式：${ways.join('、')}`))
  if (!remindsHere(remind, phone.account)) {
    return [...lines, line('info', '这条由服药人自己的手机提醒，请在那台手机上检查')]
  }
  if (isUnsupported && ways.includes('推送提醒')) {
    lines.push(line('fail', '这台是三星手机，没有三星推送通道，这条推送送不到。请改用日历提醒'))
  }
  // Nothing in the phone is missed by what is paused or over.
  if (isReminding(remind, phone.today)) lines.push(...appLines(remind, facts), ...boundLines(remind, ways))

  // At most one of these lines is added: the push switch is only looked at once the permission is
  // known to be given.
  if (isAllowed === false) lines.push(line('fail', '手机通知权限未开启（影响所有提醒）'))
  else if (isAllowed === undefined) lines.push(line('warn', '通知权限状态未知，可在全面检查里确认'))
  else if (isPushOff) lines.push(line('fail', 'Dosiva内的推送开关已关闭（影响所有提醒）'))
  return lines
}

/**
 * Called by diagnose only for a reminder that belongs to this phone and is still reminding.
 */
function appLines(remind: Remind, facts: Facts): DiagnosisLine[] {
  const { phone, expectedIds, listedIds } = facts
  const reminder = appReminder(remind, phone)
  const isAndroid = phone.shell === 'Android'
  if (reminder === 'nobody') {
    if (!canEditRemind(remind)) return [line('fail', '这条还留着本地编号，服务器不会推送。共享提醒需要创建者改为推送')]
    return [
      line(
        'fail',
        isAndroid
          ? '这条还留着别的手机上的本地编号。安卓收不到本地提醒，服务器也不会推'
          : '这条应按服务器推送，但还留着本地编号，到点不会推送',
      ),
    ]
  }
  if (!reminder || isAndroid) return []
  if (reminder === 'server') return [line('info', '这条走服务器推送，手机上不登记。这里查不到服务器有没有送到')]
  if (!listedIds) return [line('warn', '暂时查不到离线提醒的登记情况')]
  // With the ids a, b and c expected and only a and c listed, one is missing, and the line speaks
  // of 1 out of 3.
  const missing = missingIn(facts)
  if (missing) return [line('fail', `登记缺失：${expectedIds.length} 条时间中 ${missing} 条未登记`)]
  return [line('ok', `已全部登记进系统（${expectedIds.length} 条）`)]
}

function boundLines({ calendarId }: Remind, ways: string[]): DiagnosisLine[] {
  const lines: DiagnosisLine[] = []
  // The way alone is not enough: without a calendarId nothing was written, so the warning follows
  // and the calendar is left out of the closing line.
  const isInCalendar = ways.includes('日历') && Boolean(calendarId)
  if (isInCalendar) lines.push(line('ok', '已写入手机日历'))
  else if (ways.includes('日历')) lines.push(line('warn', '未写入日历，可重设该提醒修复'))
  // Alarm and calendar together give 闹钟和日历; with neither of them the text is empty and no line is
  // added.
  const bound = [...(ways.includes('闹钟') ? ['闹钟'] : []), ...(isInCalendar ? ['日历'] : [])].join('和')
  if (bound) lines.push(line('info', `${bound}写在这台手机上，换机后需要重新保存一次才会出现`))
  return lines
}

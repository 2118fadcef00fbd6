/*
 * Turns what the checks have found into a status and a sentence for the user. The functions here
 * compute from their arguments alone and pass their result through `verdict`. Two of them work in
 * pairs: `diffRegister` counts what `registerVerdict` words, and `silentReminds` picks what
 * `carryVerdict` explains. Inside a function the first branch that fits returns, so the order of
 * the branches is the ranking of the findings.
 */
import { isYes } from '@/contract/core.ts'
import type { PhoneModel } from '@/contract/native.ts'
import type { PushSwitchInfo } from '@/contract/push.ts'
import type { Remind } from '@/contract/remind.ts'
import { latenessText } from '@/domain/lateness.ts'
import { appReminder, scheduleState } from '@/domain/remindPhone.ts'
import type { ThisPhone } from '@/domain/remindPhone.ts'
import { canEditRemind } from '@/domain/remindRights.ts'
import type { Outcome } from '@/shell/phoneEntries/phoneRequests.ts'
import type { Status, Verdict } from './checkItems.ts'
import { isOff } from './pushSwitches.ts'

/** What the full check says to what it has found. Undefined stands for what could not be asked: that is neither good nor bad. */

const verdict = (status: Status, detail: string): Verdict => ({ status, detail })

/**
 * `permissionVerdict` returns this same object when the permission is denied, so the wording
 * stands in one place.
 */
export const permissionMissing = verdict('fail', '通知权限未开启，提醒会全部静默，请先开启')

export function permissionVerdict(isAllowed: boolean | undefined): Verdict {
  if (isAllowed === undefined) return verdict('warn', '暂时查不到权限状态，可到手机设置里确认')
  return isAllowed ? verdict('ok', '通知权限已开启') : permissionMissing
}

/**
 * Without a push channel the switches make no difference, so `isUnsupported` is looked at first.
 */
export function pushVerdict(switches: PushSwitchInfo | null | undefined, isUnsupported: boolean): Verdict {
  if (isUnsupported)
    return verdict('fail', '这台是三星手机，目前没有三星推送通道，服务器推送送不到。用药提醒请改用日历')
  // Both off gives 余量提醒、有效期提醒; neither gives an empty string, which the branches below take as
  // false.
  const closed = [
    ...(isOff(switches?.medicineCountSwitch) ? ['余量提醒'] : []),
    ...(isOff(switches?.medicineExpirationSwitch) ? ['有效期提醒'] : []),
  ].join('、')
  if (isOff(switches?.remindOneSwitch)) {
    return verdict('fail', `推送提醒已被关闭，所有用药提醒都会静默${closed && `；另外${closed}也已关闭`}`)
  }
  // `switches` being null or undefined ends here too, because the optional chaining then yields
  // undefined.
  if (switches?.remindOneSwitch === undefined) return verdict('warn', '暂时查不到推送开关状态')
  return closed ? verdict('warn', `${closed}已关闭，如需要可在推送设置里开启`) : verdict('ok', '推送提醒已开启')
}

const unreadable = verdict('warn', '暂时读不到提醒数据，请检查网络后重新检查')

/** `late`: minutes by which the server reminds later than the phone's clock has it. */
export function dataVerdict(reminds: readonly Remind[] | undefined, today: string, late = 0): Verdict {
  if (!reminds) return unreadable
  if (!reminds.length) return verdict('warn', '没有查到任何提醒数据。如果你设置过提醒，请确认登录的账号是否正确')
  // Paused reminders are left out, so one that is paused and past its end counts only as paused.
  // The count of missing times goes over the whole list.
  const states = reminds.filter(({ isPause }) => !isYes(isPause)).map((remind) => scheduleState(remind, today))
  const count = (state: string) => states.filter((each) => each === state).length
  const faults = [
    [reminds.filter(({ takeTime }) => !takeTime).length, '无服用时间'],
    [count('stopped'), '已停服'],
    [count('ended'), '已过结束日期'],
    [count('pending'), '未到开始日期'],
  ] as const
  // Kept apart from `faults`: pauses are mentioned but don't spoil the status. Three reminders
  // with one paused read 共 3 条提醒（1 条已暂停） and stay 'ok'.
  const paused = [reminds.filter(({ isPause }) => isYes(isPause)).length, '已暂停'] as const
  const found = [paused, ...faults].filter(([number]) => number).map(([number, text]) => `${number} 条${text}`)
  const summary = `共 ${reminds.length} 条提醒${found.length ? `（${found.join('、')}）` : ''}`
  // A shifted clock outranks the faults: the verdict is 'fail' even if every reminder is in order.
  // The summary still lists what was found.
  if (late) {
    const detail = `${summary}，和当地时间对不上，可能${latenessText(late)}`
    return { ...verdict('fail', detail), isOtherZone: true }
  }
  const detail = `${summary}${found.length ? '' : '，数据正常'}`
  return verdict(faults.some(([number]) => number) ? 'warn' : 'ok', detail)
}

/** The reminders that a phone should hold by itself, against those that it lists. */
export interface RegisterResult {
  /** false: the phone's list can't be read */
  isKnown: boolean
  expected: number
  /**
   * Expected ids that the phone does not list. It is also 0 when the list can't be read, so
   * `isKnown` has to be looked at first.
   */
  missing: number
  orphans: number
}

/** `others`: what the phone holds for something else than reminders. */
export function diffRegister(expected: string[], local: string[] | null, others: string[] = []): RegisterResult {
  // With a and b expected, b, c and d on the phone and d among the others, a is missing and c is
  // the one orphan.
  const known = new Set([...expected, ...others])
  return {
    isKnown: local !== null,
    expected: expected.length,
    missing: local ? expected.filter((id) => !local.includes(id)).length : 0,
    orphans: local ? local.filter((id) => !known.has(id)).length : 0,
  }
}

/** `isPushOff`: the user has switched the reminding off, and the phone's own reminders with it. */
export function registerVerdict(
  result: RegisterResult | undefined,
  { isRepaired = false, isPushOff = false } = {},
): Verdict {
  if (!result) return unreadable
  const { isKnown, expected, missing, orphans } = result
  if (!isKnown) {
    return verdict(
      'warn',
      isRepaired ? '暂时查不到已注册的提醒' : '暂时查不到手机上已登记的提醒，这次不能判断本地提醒缺不缺',
    )
  }
  // Stands before the other answers to `missing`: with pushing off, the gap is explained by the
  // switch, whether or not a repair has run.
  if (missing && isPushOff) return verdict('fail', '推送提醒关闭时，本地提醒也一起停了。在推送设置里打开后会自动恢复')
  if (missing) {
    if (isRepaired) return verdict('warn', `仍有 ${missing} 条未注册，可再试一次或反馈客服`)
    // What else the phone holds is no help here.
    return verdict('fail', `应有 ${expected} 条本地提醒，实际只注册了 ${expected - missing} 条，缺失 ${missing} 条`)
  }
  if (!expected) return verdict('info', '这些药走服务器推送，手机上不登记。这里查不到服务器有没有送到')
  if (!orphans) return verdict('ok', `应有 ${expected} 条本地提醒，已全部登记。走服务器推送的不在这次检查里`)
  const detail = isRepaired
    ? `应有 ${expected} 条本地提醒，已全部登记。另外有 ${orphans} 条对不上，到「清理残留提醒」里处理`
    : `应有的本地提醒都已登记。另外有 ${orphans} 条对不上用药记录，到「清理残留提醒」里逐条处理，一键修复不会删它们`
  return { ...verdict('warn', detail), hasLeftovers: true }
}

/** Reminders that come from nobody: their native ids keep the server from pushing, and this phone can't remind by them. */
export const silentReminds = (reminds: readonly Remind[], phone: ThisPhone): Remind[] =>
  reminds.filter((remind) => appReminder(remind, phone) === 'nobody')

export function carryVerdict(reminds: readonly Remind[] | undefined, phone: ThisPhone): Verdict {
  if (!reminds) return unreadable
  const silent = silentReminds(reminds, phone)
  if (!silent.length) return verdict('ok', '没有挡住推送的残留编号')
  const locked = silent.filter((remind) => !canEditRemind(remind)).length
  // Of three silent reminders with one locked the text says 其中 1 条; with all three locked it
  // speaks of all. With none locked it is not used.
  const whose =
    locked === silent.length ? '。这些是共享提醒，需要创建者来改' : `。其中 ${locked} 条是共享提醒，需要创建者来改`
  const what =
    phone.shell === 'Android'
      ? '条还留着别的手机上的本地编号。安卓收不到本地提醒，服务器也不会推'
      : '条应按服务器推送，但还留着本地编号，到点不会推'
  return verdict('fail', `${silent.length} ${what}${locked ? whose : ''}`)
}

export function calendarVerdict(outcome: Outcome): Verdict {
  if (outcome === 'made') return verdict('ok', '日历写入正常（测试事件已自动删除）')
  if (outcome === 'noPermission') return verdict('fail', '没有日历权限，开启「日历提醒」的提醒会失败')
  if (outcome === 'unanswered') return verdict('warn', '日历检测超时，结果未知')
  return verdict('warn', '当前环境无法写入日历（浏览器/旧客户端）')
}

/**
 * A shell of null gets the same hint as a phone that isn't Android.
 */
export const backgroundVerdict = (shell: PhoneModel | null): Verdict =>
  shell === 'Android'
    ? verdict('warn', '安卓手机会为省电清理后台，被清理后收不到提醒，建议按引导设置')
    : verdict('info', '若开启了「专注模式/勿扰模式」，提醒可能被静音')

export const unfinished = verdict('warn', '这一项没能查完，请稍后重新检查')

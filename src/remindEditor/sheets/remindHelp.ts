/*
 * Holds the Chinese help texts that explain the remind ways and their switches, and fits them to
 * the kind of form that asks. The wording lives in one constant table keyed by topic; helpFor()
 * reads a topic from it and, for a stored reminder, hands out reworded copies. Nothing here
 * filters by phone: isLocalOnly is passed along for the screen to act on.
 */
import type { Component } from 'vue'
import IconAlarm from '~icons/ph/alarm-fill'
import IconBell from '~icons/ph/bell-ringing-fill'
import IconRecord from '~icons/ph/note-pencil-fill'
import IconCalendar from '~icons/ph/calendar-check-fill'
import IconCheck from '~icons/ph/check-circle-fill'
import IconPhone from '~icons/ph/device-mobile-speaker-fill'
import IconInfo from '~icons/ph/info-fill'
import IconPackage from '~icons/ph/package-fill'
import IconRepeat from '~icons/ph/repeat-fill'
import IconSiren from '~icons/ph/siren-fill'
import IconFamily from '~icons/ph/users-three-fill'
import type { FormKind } from '../form/remindForm.ts'
import { nameOfLocal } from '../form/remindWays.ts'

/** What the screens explain about the remind ways and their switches. */
export type RemindHelpKind = 'notify' | 'smart' | 'auto' | 'critical'

export interface RemindHelpItem {
  icon: Component
  /**
   * Absent for a closing remark such as the last one of "smart", whose text stands alone.
   */
  name?: string
  tag?: string
  /** plain text with its line breaks; the parts between "**" are set in bold */
  text: string
  /** only for phones that can remind by themselves */
  isLocalOnly?: boolean
}

interface RemindHelp {
  title: string
  items: RemindHelpItem[]
}

/**
 * helpFor() searches these strings for "App 推送" and "本地提醒" and checks whether a tag starts with
 * "iOS". A text that spells them differently, for instance without the space, would keep its
 * wording for stored reminders.
 */
const remindHelp: Record<RemindHelpKind, RemindHelp> = {
  notify: {
    title: '提醒方式说明',
    items: [
      {
        icon: IconBell,
        name: 'App 推送',
        tag: '推荐',
        text: '最常用方式，支持智能调度和复杂用药周期，需联网。保存后可前往通知设置开启横幅和置顶。',
      },
      {
        icon: IconPhone,
        name: '本地提醒',
        tag: 'iOS · 鸿蒙',
        text: '断网也能响，时间固定准时。保存后可选择铃声。不支持智能调度，复杂周期受限。',
        isLocalOnly: true,
      },
      {
        icon: IconAlarm,
        name: '系统闹钟',
        text: '响铃声音最大，不依赖 App。修改用药时间后需手动更新，不支持智能调度。',
      },
      {
        icon: IconCalendar,
        name: '日历提醒',
        text: '用药计划出现在系统日历，适合习惯用日历管理日程的用户。不支持智能调度。',
      },
      {
        icon: IconRecord,
        name: '不设提醒',
        tag: '仅记录',
        text: '不发送通知，并自动打卡。适合给父母算用药，或补记过去的用药。',
      },
    ],
  },
  smart: {
    title: '智能提醒说明',
    items: [
      {
        icon: IconCheck,
        name: '提前打卡，自动取消提醒',
        text: '服药后打卡，当次提醒自动撤销，不再弹出。需服务端实时感知打卡状态，仅 **App 推送**支持。',
      },
      {
        icon: IconRepeat,
        name: '漏服后，自动二次提醒',
        text: '提醒时间过后未打卡，服务端判断可能漏服，稍后再推一次。需联网，仅 **App 推送**支持。',
      },
      { icon: IconInfo, text: '本地提醒、系统闹钟和日历提醒均为静态通知，无法感知打卡状态，不支持以上功能。' },
    ],
  },
  auto: {
    title: '自动打卡说明',
    items: [
      {
        icon: IconCheck,
        name: 'App 自动标记已服用',
        text: '开启后不用自己点打卡。App 会在 10:00、14:00、21:00、23:50 这 4 个时间，按用药设置把对应记录标成已服用。不是到了服药时间立刻标记。',
      },
      { icon: IconPackage, name: '余量会一起扣减', text: '自动打卡和手动打卡一样，会减少余量。' },
      {
        icon: IconFamily,
        name: '适用场景',
        text: '给父母：人不在身边，到点由 App 记下已服用，方便你算药。\n给自己：不想每次点打卡，记录和余量仍会更新。\n给孩子：家长统一查看，不用每次手动标记。',
      },
    ],
  },
  critical: {
    title: '紧急提醒说明',
    items: [
      {
        icon: IconSiren,
        name: '紧急提醒',
        tag: 'iOS 专属',
        text: '在本地提醒的基础上，即使手机处于静音或勿扰模式，也会强制播放声音。适合不能漏服的关键药物，或需要照看的老人。\n\n本质仍为本地通知，不支持智能调度。首次开启需在系统设置中单独授权。',
      },
    ],
  },
}

/** For a stored reminder both ways of the app have other names, and no tag names a phone. */
export function helpFor(type: RemindHelpKind, kind: FormKind): RemindHelp {
  const { title, items } = remindHelp[type]
  // Here the caller gets the table's own items array, not a copy, so changing it would change the
  // help for everyone after.
  if (kind !== 'stored') return { title, items }
  // The two replacements don't touch each other's result. The "**" marks stay where they are: "仅
  // **App 推送**支持" becomes "仅 **App 提醒**支持".
  const reword = (text: string) => text.replaceAll('App 推送', 'App 提醒').replaceAll('本地提醒', nameOfLocal(kind))
  // The title has neither name in it and is passed on as it is. "iOS · 鸿蒙" and "iOS 专属" lose their
  // tag, "推荐" and "仅记录" keep theirs, and a missing name stays undefined.
  return {
    title,
    items: items.map((item) => ({
      ...item,
      name: item.name && reword(item.name),
      tag: item.tag?.startsWith('iOS') ? undefined : item.tag,
      text: reword(item.text),
    })),
  }
}

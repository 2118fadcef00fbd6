/*
 * Describes the entries of the "my" tab as plain data, in the order of the arrays. `open` in
 * `useMenuActions.ts` takes one entry: it counts `record` first, then runs `action` if there is
 * one, and pushes `path` only otherwise. The names of the actions are the keys of a table there
 * that is typed by this union, so a name added here doesn't compile until it has a function.
 */
import type { Component } from 'vue'
import IconWatch from '~icons/fluent-emoji/watch'
import IconCards from '~icons/fluent-emoji/mobile-phone'
import IconElder from '~icons/fluent-emoji/glasses'
import IconWater from '~icons/fluent-emoji/droplet'
import IconPlant from '~icons/fluent-emoji/leaf-fluttering-in-wind'
import IconHelp from '~icons/fluent-emoji/light-bulb'
import IconFeedback from '~icons/fluent-emoji/speech-balloon'
import IconStar from '~icons/fluent-emoji/glowing-star'
import IconWechat from '~icons/ph/chat-circle-dots'
import IconShare from '~icons/fluent-emoji/love-letter'
import IconHouses from '~icons/fluent-emoji/houses'
import IconAbout from '~icons/fluent-emoji/information'
import IconSetting from '~icons/fluent-emoji/gear'
import IconFind from '~icons/fluent-emoji/compass'
import IconFlags from '~icons/fluent-emoji/beating-heart'
import IconFamily from '~icons/fluent-emoji/house-with-garden'
import IconRecords from '~icons/fluent-emoji/clipboard'
import type { PhoneModel } from '@/contract/native.ts'

/** What the "my" tab leads to. */
export interface MenuEntry {
  /**
   * The type demands neither `path` nor `action`, so each new entry has to bring at least one:
   * with neither, `open` would push an empty path.
   */
  name: string
  icon: Component
  /** the screen that it opens ... */
  path?: string
  /** ... or what it does, by the name that the screen knows */
  action?: 'sync' | 'cards' | 'elderMode' | 'water' | 'share' | 'services' | 'rate'
  /** the shells that have it; missing: all */
  shells?: PhoneModel[]
  /** counted as one use */
  record?: string
}

/**
 * These have no `action`, so each opens its `path`. `open` compares with '/findMedicine' literally
 * to clear `findRefresh` first; a path changed only here would silently lose that step.
 */
export const tiles: MenuEntry[] = [
  { name: '发现', icon: IconFind, path: '/findMedicine', record: '发现' },
  { name: '身体指标', icon: IconFlags, path: '/flags', record: '身体指标' },
  { name: '成员管理', icon: IconFamily, path: '/memberFamily' },
  { name: '用药记录', icon: IconRecords, path: '/remindRecord' },
]

/**
 * 长辈模式 has both an action and a path: `open` runs the action and doesn't push the path itself.
 * '/setting' is another path that `open` knows literally, as it adds `?isRefresh=true` when an
 * update is flagged.
 */
export const sections: { title: string; entries: MenuEntry[] }[] = [
  {
    title: '更多功能',
    entries: [
      { name: '手表同步', icon: IconWatch, action: 'sync', shells: ['HOM'] },
      { name: '桌面组件', icon: IconCards, action: 'cards', shells: ['HOM', 'Android', 'OpenHarmony'] },
      { name: '长辈模式', icon: IconElder, action: 'elderMode', path: '/elderMode' },
      { name: '喝水提醒', icon: IconWater, action: 'water', shells: ['HOM'] },
      { name: '植物图鉴', icon: IconPlant, path: '/plantCollection' },
    ],
  },
  {
    title: '其他功能',
    entries: [
      { name: '帮助指南', icon: IconHelp, path: '/helpGuide' },
      { name: '问题反馈', icon: IconFeedback, path: '/questFeedBack/tab1/1' },
      { name: '评分支持', icon: IconStar, action: 'rate' },
      { name: '微信提醒', icon: IconWechat, path: '/wechatReminder' },
      { name: '应用分享', icon: IconShare, action: 'share', shells: ['HOM'] },
      { name: '便民服务', icon: IconHouses, action: 'services', shells: ['HOM'] },
      { name: '关于我们', icon: IconAbout, path: '/aboutUs' },
      { name: '设置', icon: IconSetting, path: '/setting' },
    ],
  },
]

/*
 * Lists the help guides as plain data: each entry pairs a number and a title with the name of its
 * static page and an icon component.
 */
import type { Component } from 'vue'
import IconCase from '~icons/fluent-emoji/clipboard'
import IconElder from '~icons/fluent-emoji/glasses'
import IconLog from '~icons/fluent-emoji/scroll'
import IconMedicine from '~icons/fluent-emoji/pill'
import IconRemind from '~icons/fluent-emoji/alarm-clock'
import IconWater from '~icons/fluent-emoji/droplet'

/** What the guides explain. Each is a page of its own, `public/static/bguide/PAGE.html`, without any script. */
export interface GuideTopic {
  /**
   * Unique within the list, and runs from 1 to 6 in the order of the entries.
   */
  type: number
  title: string
  /**
   * Bare file name, without folder or extension: `water` stands for
   * `public/static/bguide/water.html`.
   */
  page: string
  icon: Component
}

export const topics: GuideTopic[] = [
  { type: 1, title: '版本日志', page: 'version', icon: IconLog },
  { type: 2, title: '添加服药提醒和复诊', page: 'remind', icon: IconRemind },
  { type: 3, title: '创建诊籍更了解病情变化', page: 'case', icon: IconCase },
  { type: 4, title: '如何使用药箱管理功能', page: 'medicine', icon: IconMedicine },
  { type: 5, title: '轻松创建喝水提醒', page: 'water', icon: IconWater },
  { type: 6, title: '一键开启长辈模式', page: 'miniModel', icon: IconElder },
]

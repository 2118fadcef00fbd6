/*
 * Holds the texts that tell users which personal data is collected, why, how long it is kept and
 * how it is protected. Groups contain cards, cards contain rows, and a row carries labelled chips
 * and how far its data is needed. It is constant data without logic, apart from a helper that
 * builds the usual row.
 */
import type { Need } from './NeedTag.vue'

export interface DataRow {
  name: string
  /** key and text of each chip */
  chips: [key: '用途' | '存储' | '说明', text: string][]
  need: Need
}

export interface DataCard {
  /**
   * Icon and title may both be absent, as on the device card, where the group's title is the only
   * heading.
   */
  icon?: string
  title?: string
  rows: DataRow[]
}

/**
 * Purpose comes before storage, and both are plain strings, so the compiler won't notice them
 * swapped. Rows with a 说明 chip don't fit this shape and are written out in full.
 */
const collected = (name: string, purpose: string, storage: string, need: Need): DataRow => ({
  name,
  chips: [
    ['用途', purpose],
    ['存储', storage],
  ],
  need,
})

/**
 * Retention periods such as 90天 are wording only; no value here is computed from them.
 */
export const groups: { title: string; cards: DataCard[] }[] = [
  {
    title: '账号与身份',
    cards: [
      {
        icon: '👤',
        title: '账号信息',
        rows: [
          collected('手机号码', '注册、登录、找回密码', '账号注销后30天删除', 'must'),
          collected(
            '出生日期',
            '根据年龄匹配用药剂量，区分儿童、成人和老年人的用药提醒',
            '删除档案或注销账号后立即删除',
            'optional',
          ),
          collected('昵称、头像', '展示个人资料', '账号注销后立即删除', 'optional'),
        ],
      },
    ],
  },
  {
    title: '健康与用药',
    cards: [
      {
        icon: '💊',
        title: '用药记录',
        rows: [
          collected('药品名称、剂量、服药时间', '核心功能：用药提醒', '加密备份保存，用户删除时清除', 'must'),
          collected(
            '健康指标（血压、血糖等）',
            '分析身体指标的变化趋势',
            '在本机和云端加密存储，用户删除时清除',
            'optional',
          ),
          collected('处方/诊断记录（OCR识别）', '病历功能，建立健康档案', '用户删除后立即清除', 'optional'),
        ],
      },
      {
        icon: '👨‍👩‍👧',
        title: '家庭成员信息',
        rows: [collected('成员姓名、与用户关系', '管理家人用药（可选功能）', '用户删除后立即清除', 'optional')],
      },
    ],
  },
  {
    title: '设备与日志',
    cards: [
      {
        rows: [
          collected('设备型号、操作系统版本', '功能适配、崩溃分析', '90天后自动删除', 'must'),
          collected('设备唯一标识符（OAID/IDFV）', '送达推送通知', '账号注销后30天删除', 'must'),
          collected('操作日志（页面浏览、点击）', '改进产品（已匿名化）', '180天后自动清除', 'must'),
        ],
      },
    ],
  },
  {
    title: '权限使用说明',
    cards: [
      {
        rows: [
          {
            name: '📷 相机 / 相册',
            chips: [
              ['用途', '扫描处方、设置头像，仅在需要时申请'],
              ['说明', '处理完成后不保留原始图片'],
            ],
            need: 'optional',
          },
          { name: '📍 位置信息', chips: [['说明', '当前版本不收集']], need: 'none' },
          { name: '📒 通讯录', chips: [['说明', '不申请、不收集']], need: 'none' },
        ],
      },
    ],
  },
]

/**
 * A flat list apart from the groups: each entry has one text instead of rows and chips.
 */
export const measures = [
  { icon: '🔐', title: '安全存储与传输', text: '健康数据存储在成熟云服务商的服务器上，传输过程采用TLS加密保护。' },
  { icon: '🏠', title: '数据不出境', text: '服务器位于中国境内，您的数据不会离开中国。' },
  { icon: '🛡️', title: '严格访问控制', text: '员工访问个人数据须经审批授权，并保留完整的访问日志。' },
]

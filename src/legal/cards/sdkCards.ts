/*
 * Wording for the cards that tell users which SDKs of other firms the app carries, grouped into
 * push services and stability, along with the promises made about them. It is plain data without
 * logic. Each card's `sdk` ties it to the shared table in texts/sdks.ts, so company names and
 * addresses stay out of here.
 */
import type { SdkName } from '../texts/sdks.ts'

export interface SdkCard {
  /**
   * Has to be a key of `settings.sdks`; any other name fails to compile.
   */
  sdk: SdkName
  name: string
  purpose: string
  /**
   * Worded for the card alone. The policy text has its own list in texts/policy/services.ts, so a
   * change in what an SDK collects has to be made in both.
   */
  data: string[]
  /** text of the link to the provider's privacy statement */
  statement: string
  /** the provider publishes the statement on its site's start page */
  statementOnSite?: boolean
}

export const pushSdks: SdkCard[] = [
  {
    sdk: 'huawei',
    name: '华为推送 SDK',
    purpose: '在华为设备上推送消息，包括用药提醒和其他通知。',
    data: ['AAID', '设备标识符', '设备硬件信息', '系统基本信息', '系统设置', '应用基本信息'],
    statement: 'HMS Core · SDK数据安全说明',
  },
  {
    sdk: 'honor',
    name: '荣耀推送 SDK',
    purpose: '在荣耀设备上推送消息。',
    data: ['AAID', 'PushToken'],
    statement: '荣耀开发者 · SDK数据安全说明',
  },
  {
    sdk: 'xiaomi',
    name: '小米推送 SDK',
    purpose: '在小米设备上推送消息。',
    data: [
      '设备标识符（RegId）',
      '应用包名/版本号/运行状态',
      '设备厂商/型号/内存',
      '操作系统版本',
      '推送SDK版本',
      '设备归属地',
      'SIM卡运营商',
      '网络类型',
      'WiFi状态',
    ],
    statement: '小米开放平台隐私政策',
    statementOnSite: true,
  },
  {
    sdk: 'oppo',
    name: 'OPPO 推送 SDK',
    purpose: '在OPPO设备上推送消息。',
    data: [
      'IMEI',
      'OAID',
      'Serial Number',
      'IMSI',
      'Android ID',
      'Google Advertising ID',
      '设备型号/系统版本/语言',
      '手机Region设置',
      '手机电量',
    ],
    statement: 'OPPO开放平台 · 隐私政策',
  },
  {
    sdk: 'vivo',
    name: 'vivo 推送 SDK',
    purpose: '在vivo设备上推送消息。',
    data: ['appid / appkey', '应用包名/版本号', 'pushSDK版本', 'vpush RegId', '设备类型', '系统类型/版本'],
    statement: 'vivo开放平台 · 推送SDK隐私政策',
  },
]

export const stabilitySdks: SdkCard[] = [
  {
    sdk: 'bugly',
    name: 'Bugly SDK',
    purpose: '查找应用崩溃的原因，使应用运行更稳定。',
    data: ['设备标识信息', '网络类型', '进程名及PID'],
    statement: '腾讯隐私政策 · Bugly专项说明',
  },
]

/**
 * The last promise says that this list is updated when an SDK is added, so a new SDK needs its
 * card above.
 */
export const commitments = [
  { icon: '🔒', title: '最小必要原则', text: '我们只接入实现应用功能所必需的SDK，不接入无关的SDK。' },
  {
    icon: '📋',
    title: '合同约束',
    text: '我们与各提供方签订数据处理协议，明确其保护数据的义务，并禁止将数据用于无关用途。',
  },
  { icon: '🔄', title: '及时更新', text: '接入新的SDK时，我们会同步更新本清单，并在隐私政策中予以说明。' },
]

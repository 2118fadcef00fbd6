import { settings } from '@/settings.ts'

export type SdkName = keyof typeof settings.sdks

const providers: Record<SdkName, { packageId: string; company: string }> = {
  bugly: { packageId: 'com.tencent.bugly', company: '腾讯科技（深圳）有限公司' },
  amap: { packageId: 'com.amap.sdk', company: '高德软件有限公司' },
  huawei: { packageId: 'com.huawei.hms.log', company: '华为软件技术有限公司' },
  honor: { packageId: 'com.hihonor.push.sdk', company: '深圳荣耀软件技术有限公司' },
  xiaomi: { packageId: 'com.xiaomi.push', company: '北京小米移动软件有限公司' },
  oppo: { packageId: 'com.heytap.mcssdk', company: '广东欢太科技有限公司' },
  vivo: { packageId: 'com.vivo.push', company: '维沃移动通信有限公司' },
}

/** What every page says alike about the SDKs of other firms; their names and data are worded page by page. */
export const sdks = Object.fromEntries(
  Object.entries(providers).map(([name, provider]) => [name, { ...provider, ...settings.sdks[name as SdkName] }]),
) as Record<SdkName, { packageId: string; company: string; site: string; statement: string }>

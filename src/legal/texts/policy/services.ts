/*
 * Words the policy section on services of other parties, with the device permissions and, where
 * wanted, the SDKs. `services` turns the permissions of a `Policy` into one running paragraph and
 * puts `details` after it. `sdkDetails` is meant for that place: it is built once on loading, from
 * the wording in `entries` and the provider facts in `sdks`. The caller decides whether to pass
 * it.
 */
import { together } from '../../blocks.ts'
import type { Block, Section } from '../../blocks.ts'
import { sdks } from '../sdks.ts'
import type { SdkName } from '../sdks.ts'
import type { Policy } from './policy.ts'

/** Services of other parties, with the list of device permissions. */
export function services({ permissions, providersTermsApart }: Policy, details: Block[] = []): Section {
  // Joined without a separator, as each entry closes with its own full stop.
  const list = `1、设备权限：${permissions.map(permissionEntry).join('')}`
  return {
    title: '第三方服务',
    blocks: [
      '本服务可能包含或者链接至第三方提供的社交媒体或其他服务（包括网站）。例如：',
      '（一）您利用“分享”按钮将某些内容分享到本服务，或者将本服务的内容分享到第三方服务。这些功能可能会收集您的信息（包括您的日志信息），并可能在您的设备上设置Cookie，以便正常运行；',
      '（二）我们通过广告或者其他方式向您提供链接，使您可以访问第三方的服务或网站；',
      '（三）其他接入第三方服务的情形。例如，我们会接入第三方提供的软件开发工具包（SDK），并与其共享按照本政策收集的部分信息，以便为您提供更好的服务。如果因SDK收集信息，或者因收购等原因，本产品与第三方成为个人信息的共同控制者，我们会通过合同等形式确定各自承担的责任和义务。第三方服务由相应的第三方负责运营，您使用第三方服务（包括您向其提供的任何个人信息），须受其自己的服务条款和隐私声明的约束。我们仅出于正当、必要和特定的目的共享信息，并要求对方承担保密和安全义务。',
      '（四）设备权限列表',
      ...(providersTermsApart ? [list, providersTerms] : [list + providersTerms]),
      ...details,
    ],
  }
}

const providersTerms =
  '以上权限涉及第三方服务的，该服务由相应的第三方负责运营，适用其自己的服务条款和隐私声明，请您在使用前仔细阅读。'

function permissionEntry([name, scenes]: [string, string], index: number): string {
  // Position decides: the first permission is described as the one that no service can do without,
  // so 网络 has to stay at the head of each product's list.
  const off = index === 0 ? '关闭后，将无法使用本产品的任何服务' : '关闭后，仅对应的功能无法使用'
  // Index 0 gives `a`, index 8 gives `i`. Nine letters suit the nine permissions of the present
  // lists; a tenth needs another letter here.
  return `${'abcdefghi'[index]}. ${name}：${scenes}；${off}。`
}

interface SdkEntry {
  sdk: SdkName
  name: string
  category?: string
  purpose: string
  data: string
}

/**
 * The order here is the order in the policy. Adding an SDK also changes the block and link counts
 * expected in texts.test.ts.
 */
const entries: SdkEntry[] = [
  {
    sdk: 'bugly',
    name: 'Bugly SDK',
    category: '崩溃上报与运营统计类',
    purpose: '排查应用崩溃问题，提升应用的稳定性',
    data: '设备标识信息、网络类型、应用运行进程的名称和进程ID',
  },
  {
    sdk: 'amap',
    name: 'AMap SDK',
    category: '位置服务类',
    purpose: '为应用中与位置有关的功能提供地图和定位服务',
    data: '设备位置信息、网络类型、应用运行进程的名称和进程ID、设备标识信息',
  },
  {
    sdk: 'huawei',
    name: '华为推送SDK',
    purpose: '在华为设备上推送消息',
    data: '应用信息（应用基本信息）；设备信息（AAID、设备标识符、设备硬件信息、系统基本信息、系统设置信息）',
  },
  { sdk: 'honor', name: '荣耀推送SDK', purpose: '在荣耀设备上推送消息', data: '设备标识符（AAID、PushToken）' },
  {
    sdk: 'xiaomi',
    name: '小米推送SDK',
    purpose: '在小米设备上推送消息',
    data: '注册ID（RegId）、应用包名、应用版本号和运行状态、设备厂商、型号和内存、操作系统版本、推送SDK版本、设备归属地（国家或地区）、SIM卡运营商、网络类型、WiFi状态',
  },
  {
    sdk: 'oppo',
    name: 'oppo推送SDK',
    purpose: '在OPPO设备上推送消息',
    data: 'IMEI、OAID、设备序列号（Serial Number）、IMSI、User ID、Android ID、Google Advertising ID、手机Region设置、设备型号、手机电量、手机操作系统版本及语言',
  },
  {
    sdk: 'vivo',
    name: 'vivo推送SDK',
    purpose: '在vivo设备上推送消息',
    data: '应用的appid和appkey、应用包名、应用版本号、推送SDK版本、推送注册ID（RegId）、设备类型（手机、平板等）、系统类型和版本',
  },
]

/** The SDKs that the app carries, one block of lines each. */
export const sdkDetails: Block[] = [
  '本产品接入的第三方SDK详情如下：',
  ...entries.flatMap(({ sdk, name, category, purpose, data }) => {
    // Looked up by key, so company and addresses are the same wherever `sdks` is used.
    const { packageId, company, site, statement } = sdks[sdk]
    // Six lines for an SDK, seven when it has a category. Angle brackets mark a link, two for each
    // SDK, which makes the 14 links that the test expects of seven entries.
    return together(
      ...(category ? [category] : []),
      `SDK名称：${name}（${packageId}）`,
      `公司名称：${company}`,
      `SDK官网：<${site}>`,
      `使用目的：${purpose}`,
      `收集的个人信息类型/字段：${data}`,
      `相关协议：<${statement}>`,
    )
  }),
]

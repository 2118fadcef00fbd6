/*
 * Puts together the privacy policies of the app and of the maker's other products as flat lists of
 * blocks. Each exported function describes its product in a `Policy`, lets the section builders
 * word what depends on it, and sets the sections in a frame of dates, welcome, contents, notice
 * and numbered text. One `sections` array feeds both `contents` and `numbered`, so its order
 * decides the numbering and the two can't disagree. The sibling products share their traits and
 * their frame; the app has a frame of its own.
 */
import { settings } from '@/settings.ts'
import { contents, key, numbered, plain, together } from '../blocks.ts'
import type { Block, Section } from '../blocks.ts'
import { collection } from './policy/collection.ts'
import { autoStart, contact, cookies, minors, revisions } from './policy/further.ts'
import { management } from './policy/management.ts'
import { minorsRules } from './policy/policy.ts'
import type { Policy } from './policy/policy.ts'
import { safekeeping } from './policy/safekeeping.ts'
import { sdkDetails, services } from './policy/services.ts'
import { sharing } from './policy/sharing.ts'

/**
 * One day serves as the date of effect and of the last update.
 */
const dates = (date: string) => together(`生效日期：${date}`, `更新日期：${date}`)

/**
 * The product's name enters here alone; the text then defines 本产品 for it, and the section builders
 * are not given the name.
 */
const welcome = (product: string) =>
  `欢迎您使用“${settings.maker.name}”（以下简称“我们”）的产品和服务以及“${product}”（以下简称“本产品”）。我们深知个人信息对您的重要性，并承诺依法保护本产品用户的个人信息。《本产品隐私政策》（以下简称“本政策”）适用于本产品提供的各项服务（以下简称“本服务”），使用本服务的人以下称为“用户”或者“您”。如果您未满十八周岁，除本政策外，本产品的${minorsRules}也适用于您。`

/**
 * Kept apart from the welcome because the app's policy sets it as its own paragraph, while the
 * others append it to the welcome.
 */
const explains = '本政策将向您说明我们收集、使用等处理个人信息的规则，以及您如何访问、更正、删除和保护您的个人信息。'

const leadIn = '本政策的主要内容如下：'

const notice: Block[] = [
  '【特别提示】请您在使用本产品之前，仔细阅读并充分理解本政策；如果您是未成年人，请您和监护人一起阅读。您使用本产品或者相关服务，或者在本政策更新后继续使用，即表示您同意本政策（包括更新后的版本）。',
  '本政策适用于本产品的全部服务。如果某项服务不适用本政策，该项服务会单独作出说明。',
]

/** The app's own policy. The edition for the OpenHarmony shell leaves out the date of birth. */
export function appPolicy({ birthDate, listsSdks }: { birthDate: boolean; listsSdks: boolean }): Block[] {
  // Without `birthDate` the birthday drops out of the profile data and the statement is left out,
  // but the age stays in both editions.
  const policy: Policy = {
    profileData: birthDate ? '昵称、头像、性别、生日、年龄、学校、身份' : '昵称、头像、性别、年龄、学校、身份',
    birthDate: birthDate ? birthDateStatement : [],
    clipboard: true,
    marketing: false,
    voiceFunctions: '语音输入等语音功能',
    profilePath: '“我的”—“我的档案”',
    cancelPath: '“我的”—“我的档案”—“注销账号”',
    permissions: [
      ['网络', '用于登录账号，以及同步用药提醒、药箱、病历和健康记录'],
      ['相册', '用于选择并上传头像、药品、处方和病历的图片'],
      ['摄像头', '用于扫描药品条形码，拍摄药品、处方和病历'],
      ['麦克风', '用于语音输入'],
      ['通知', '用于发送用药、喝水和复诊等提醒'],
      ['日历', '用于将用药和复诊提醒写入手机日历，并在您删除提醒时一并清除'],
      ['位置信息', '用于在您主动使用与位置有关的功能时提供定位'],
      ['存储', '用于缓存图片，以及保存您选择下载的图片和文件'],
      ['设备标识（IMEI、MAC地址、Android ID等）', '用于推送消息和保障账号安全'],
    ],
  }
  // The SDK list hangs on `listsSdks` alone; with an empty list the services section just ends
  // after the permissions.
  const sections = [
    collection(policy),
    sharing,
    safekeeping,
    management(policy),
    autoStart,
    services(policy, listsSdks ? sdkDetails : []),
    minors,
    revisions,
    contact('关于我们'),
  ]
  // `jumps` and `anchors` belong together: the entries of the contents lead to the ids that the
  // headings get.
  return [
    ...dates('2022年4月15日'),
    welcome('Dosiva'),
    explains,
    leadIn,
    ...contents(sections, { jumps: true, mark: 'p_active' }),
    ...notice,
    ...numbered(sections, { anchors: true }),
  ]
}

/**
 * No-break spaces, since HTML by default collapses a run of ordinary ones into one.
 */
const gap = '\u00a0'.repeat(7)

/**
 * Two blocks: the head, and one text whose five lines are joined by line breaks. The test of the
 * two editions counts them as 2.
 */
const birthDateStatement: Block[] = [
  key('出生日期信息收集说明'),
  [
    '您创建个人档案或者家庭成员档案时，我们会收集出生日期。',
    `**${gap}收集目的：**根据年龄自动匹配用药剂量建议，为儿童、成人和老年人提供更准确的用药提醒。`,
    `**${gap}收集方式：**由您在应用内自行填写。`,
    `**${gap}使用范围：**仅用于计算年龄和匹配用药剂量，不对外共享，也不用于商业用途。`,
    `**${gap}存储方式：**存储在您的个人档案中，您可以随时修改或者删除。我们不收集未注册用户的出生日期。`,
  ].join('\n'),
]

/** What the policies of the maker's other products have in common. */
const siblingTraits: Omit<Policy, 'clipboard'> = {
  profileData: '昵称、头像、性别、年龄、学校、身份',
  marketing: true,
  voiceFunctions: '语音翻译、语音评论和录制视频',
  profilePath: '“会员”—“个人主页”—“编辑资料”',
  permissions: [
    ['网络', '用于实现本产品的核心功能'],
    ['相册', '用于发布图片、文字和视频'],
    ['摄像头', '用于发布内容、直播和扫码'],
    ['麦克风', '用于发布视频和直播'],
    ['通知', '用于本产品的消息推送服务'],
    ['日历', '用于直播和活动提醒'],
    ['位置信息', '用于实现本产品的核心功能'],
    ['存储', '用于实现本产品的核心功能'],
    ['设备标识（IMEI、MAC地址、Android ID，以及IDFA等广告标识符）', '用于保障安全、推荐内容和营销推广'],
  ],
}

export function siblingPolicy(product: string, date: string): Block[] {
  // `clipboard` is missing from the shared traits, so the compiler makes each product state it.
  const policy: Policy = { ...siblingTraits, clipboard: false }
  const sections = [
    collection(policy),
    cookies,
    sharing,
    safekeeping,
    management(policy),
    services(policy),
    minors,
    revisions,
    contact('关于我们'),
  ]
  return introducedInOne(product, date, sections, 'p_active')
}

/** Brellix's policy is set without any emphasis. */
export function brellixPolicy(): Block[] {
  const policy: Policy = { ...siblingTraits, clipboard: true, providersTermsApart: true }
  const sections = [
    collection(policy),
    sharing,
    safekeeping,
    management(policy),
    services(policy),
    minors,
    revisions,
    contact('关于我们', { asRule: true }),
  ]
  // Applied last, to the finished list, so that it also reaches the emphasis that comes with the
  // shared sections.
  return plain(introducedInOne('Brellix', '2023年4月18日', sections))
}

/**
 * Sets no jumps or anchors, so the contents here are a plain list of titles.
 */
const introducedInOne = (product: string, date: string, sections: Section[], mark?: 'p_active'): Block[] => [
  ...dates(date),
  welcome(product) + explains,
  leadIn,
  ...contents(sections, { mark }),
  ...notice,
  ...numbered(sections),
]

/** Version of this web bundle. */
export { version as h5Version } from '../package.json'

/**
 * Every setting of a deployment, read from the environment in this one place.
 * `.env.example` describes each one.
 */
const env = import.meta.env as Record<string, string | undefined>

/** One that is left out has its sample value; one that is empty stays empty. */
function text(name: string, sample = ''): string {
  return env[`VITE_${name}`]?.trim() ?? sample
}

/** Addresses about an SDK that the app carries: its provider's site, and the statement on how it treats data. */
const sdk = (name: string) => ({
  site: text(`SDK_${name}_SITE`, `https://${name.toLowerCase()}.sdk.example/`),
  statement: text(`SDK_${name}_STATEMENT`, `https://${name.toLowerCase()}.sdk.example/privacy`),
})

const objectStore = text('OBJECT_STORE', '/objects/{Bucket}')

/** Address of a bucket, without a slash at its end. */
export function bucketAddress(bucket: string, region: string): string {
  const address = objectStore.replace('{Bucket}', bucket).replace('{Region}', region)
  return address.startsWith('/') ? `${globalThis.location?.origin ?? ''}${address}` : address
}

const communityBucket = text('COMMUNITY_BUCKET', 'community-pictures-1250000000')
const communityBucketRegion = text('COMMUNITY_BUCKET_REGION', 'ap-sandbox')
const communityAddress = bucketAddress(communityBucket, communityBucketRegion)

export const settings = {
  /** Where the backend lives; "/api" follows. Empty: where the page comes from. */
  apiBase: text('API_BASE').replace(/\/$/, ''),
  /** Sent as `Token` while no login is stored: a UUID. */
  fallbackToken: text('FALLBACK_TOKEN', '00000000-0000-4000-8000-000000000000'),

  /** Buckets of the object store, named "name-number". Only the community's may be read by everybody. */
  userBucket: text('USER_BUCKET', 'user-pictures-1250000000'),
  userBucketRegion: text('USER_BUCKET_REGION', 'ap-sandbox'),
  communityBucket,
  communityBucketRegion,
  /** Host of the community picture store, and the CDN address that stands in for it. */
  communityHost: text('COMMUNITY_HOST') || communityAddress.replace(/^https?:\/\//, ''),
  communityCdn: text('COMMUNITY_CDN').replace(/\/$/, '') || communityAddress,

  /** Web address that invitation links begin with. */
  inviteBase: text('INVITE_BASE', 'https://invite.example').replace(/\/$/, ''),
  /** Key and initialisation vector of remembered passwords, 16 characters each. */
  passwordKey: text('PASSWORD_KEY', '0123456789abcdef'),
  passwordIv: text('PASSWORD_IV', 'fedcba9876543210'),

  /** Pages about the active ingredients of medicines that every household should keep. Empty: none. */
  ingredientPages: {
    ibuprofen: text('PAGE_IBUPROFEN', 'https://advice.example/ibuprofen'),
    paracetamol: text('PAGE_PARACETAMOL', 'https://advice.example/paracetamol'),
    loratadine: text('PAGE_LORATADINE', 'https://advice.example/loratadine'),
    cetirizine: text('PAGE_CETIRIZINE', 'https://advice.example/cetirizine'),
  },

  /** Huawei's account user-authentication agreement. */
  huaweiAgreement: text('HUAWEI_AGREEMENT', 'https://agreement.example/huawei-account'),
  /** Numbers of the accounts that see which medicines don't go together. */
  interactionAccounts: text('INTERACTION_ACCOUNTS')
    .split(',')
    .map((number) => number.trim())
    .filter(Boolean),
  /** Sound with which the OpenHarmony shell itself tells that a dose was taken. Empty: the application's own. */
  dingSound: text('DING_SOUND'),
  /** The same for a cup of water. */
  waterSound: text('WATER_SOUND'),
  /** Behind the sentence of the day when it is shared, 343 px wide. Empty: the application's own. */
  dailyCardPicture: text('DAILY_CARD_PICTURE'),
  /** Text of the badge that names a magazine on the welcome guide. Empty: no badge. */
  pressBadge: text('PRESS_BADGE', '健康类杂志报道'),

  /** The puzzle gallery: the pictures of its archive, its hall and of every room there, and its music. Empty: the app's own. */
  puzzle: {
    archivePicture: text('PUZZLE_ARCHIVE_PICTURE'),
    hallPicture: text('PUZZLE_HALL_PICTURE'),
    roomPicture: text('PUZZLE_ROOM_PICTURE'),
    music: text('PUZZLE_MUSIC'),
  },

  /** Who signs the messages to relatives, and the person in the example of one. */
  smsSignature: text('SMS_SIGNATURE', 'Dosiva'),
  smsSampleName: text('SMS_SAMPLE_NAME', '李秀兰'),

  /** Pictures of the poster that invites members: its ground, and who stands for an account without a public one. Empty: the application's own. */
  poster: { banner: text('POSTER_BANNER'), avatar: text('POSTER_AVATAR') },

  /** Where people answer questions: a chat in WeChat. */
  customerService: text('CUSTOMER_SERVICE', 'weixin://dl/business/?t=example'),
  /** Tutorials with pictures, on the web: cards on the phone's home screen, and notices on a watch. Empty: none. */
  tutorials: { cards: text('TUTORIAL_CARDS'), watch: text('TUTORIAL_WATCH') },

  /** What the about page shows: where to find and write to the maker, its legal notice, and the app's registrations. An empty one is left out, but for the e-mail address. */
  about: {
    website: text('WEBSITE', 'https://www.maker.example'),
    publicAccount: text('PUBLIC_ACCOUNT', 'Dosiva'),
    email: text('CONTACT_EMAIL', 'hello@maker.example'),
    legalNotice: text('LEGAL_NOTICE', '示例健康科技有限公司 版权所有'),
    registration: text('REGISTRATION', '示例ICP备00000000号-1'),
    registrationIos: text('REGISTRATION_IOS', '示例ICP备00000000号-2'),
  },

  /** What the developer's bridge page opens: a sample picture (empty: the app's icon), the installed app, and its store page. */
  samplePicture: text('SAMPLE_PICTURE'),
  appLinks: {
    ios: text('APP_LINK_IOS', 'dosivak://?parameter1=one&parameter2=two'),
    harmonyService: text('APP_LINK_HARMONY_SERVICE', 'https://app.example/harmony-service'),
    harmony: text('APP_LINK_HARMONY', 'https://app.example/harmony'),
    android: text('APP_LINK_ANDROID', 'https://app.example/android'),
  },
  storePages: {
    ios: text('STORE_PAGE_IOS', 'https://store.example/ios'),
    harmony: text('STORE_PAGE_HARMONY', 'https://store.example/harmony'),
    android: text('STORE_PAGE_ANDROID', 'https://store.example/android'),
  },

  /** What the legal pages name: the maker's full company name and contact e-mail address, and outside addresses. */
  maker: { name: text('MAKER_NAME', '示例健康科技有限公司'), email: text('MAKER_EMAIL', 'privacy@maker.example') },
  sdks: {
    bugly: sdk('BUGLY'),
    amap: sdk('AMAP'),
    huawei: sdk('HUAWEI'),
    honor: sdk('HONOR'),
    xiaomi: sdk('XIAOMI'),
    oppo: sdk('OPPO'),
    vivo: sdk('VIVO'),
  },
  /** Huawei's page about its push service. */
  pushKitPage: text('PUSH_KIT_PAGE', 'https://huawei.sdk.example/push-kit'),
} as const

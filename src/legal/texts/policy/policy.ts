import type { Block } from '../../blocks.ts'

/** What sets one product's privacy policy apart from another's; everything else they share. */
export interface Policy {
  /** optional profile data */
  profileData: string
  /** follows the optional profile data: how a date of birth is used */
  birthDate?: Block[]
  /** the app writes share links to the clipboard */
  clipboard: boolean
  /** the product sends marketing messages, beside notices about the service */
  marketing: boolean
  /** what the microphone serves for */
  voiceFunctions: string
  /** where the user edits his profile */
  profilePath: string
  /** where the user closes his account, when the product has a place of its own for it */
  cancelPath?: string
  /** each device permission with the scenes in which it is used; without the first, no service works */
  permissions: [name: string, scenes: string][]
  /** the remark on the providers' own terms follows the permissions as a paragraph of its own */
  providersTermsApart?: boolean
}

/** The product's own document for users under eighteen, named by several sections. */
export const minorsRules = '《未成年人个人信息保护规则及监护人须知》'

/** Cases in which the law asks for no consent; several lists name them. */
export const exempt = {
  nation: '与国家安全、国防安全直接相关的；',
  public: '与公共安全、公共卫生、重大公共利益直接相关的；',
  vital: '出于维护您或其他个人的生命、财产等重大合法权益，但又很难得到本人同意的；',
  published: '您自行向社会公众公开的个人信息；',
}

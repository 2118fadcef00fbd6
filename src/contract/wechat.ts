export interface WechatEndpoints {
  /** Source of a picture with the code that binds the official account. 401 says why there is none. */
  'GET /wechat/bind': { data: string }
}

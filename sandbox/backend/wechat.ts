/*
 * Gives a registered account a QR code that holds an address with its numberId, as an SVG data
 * URL; visitors are refused before it is drawn.
 */
import type { WechatEndpoints } from '../../src/contract/wechat.ts'
import { handlers, Refusal } from './define.ts'
import { qrCode } from './qrCode.ts'

export default handlers<WechatEndpoints>({
  'GET /wechat/bind': async ({ user }) => {
    if (user.accountSource === 3) throw new Refusal(401, '请先注册账号，再绑定公众号')
    const { svg } = await qrCode(`https://invite.example/wechat/${user.numberId}`)
    return `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
  },
})

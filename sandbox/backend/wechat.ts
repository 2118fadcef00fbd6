import fs from 'node:fs'
import { createRequire } from 'node:module'
import type { WechatEndpoints } from '../../src/contract/wechat.ts'
import { handlers, Refusal } from './define.ts'

/** A picture of the text as a QR code. */
async function qrCode(text: string): Promise<string> {
  // Loaded when it is first needed. Vite's loader of the backend is closed by then.
  const require = createRequire(import.meta.url)
  const { prepareZXingModule, writeBarcode } = require('zxing-wasm/writer') as typeof import('zxing-wasm/writer')
  const wasm = fs.readFileSync(require.resolve('zxing-wasm/writer/zxing_writer.wasm'))
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(wasm).buffer } })
  const { svg } = await writeBarcode(text, { format: 'QRCode', scale: 8 })
  return `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
}

export default handlers<WechatEndpoints>({
  'GET /wechat/bind': ({ user }) => {
    if (user.accountSource === 3) throw new Refusal(401, '请先注册账号，再绑定公众号')
    return qrCode(`https://invite.example/wechat/${user.numberId}`)
  },
})

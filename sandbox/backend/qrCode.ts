import fs from 'node:fs'
import { createRequire } from 'node:module'

/** A QR code that says the text, as a drawing and as the bytes of a PNG. */
export async function qrCode(text: string): Promise<{ svg: string; png: Uint8Array }> {
  // Loaded when it is first needed. Vite's loader of the backend is closed by then.
  const require = createRequire(import.meta.url)
  const { prepareZXingModule, writeBarcode } = require('zxing-wasm/writer') as typeof import('zxing-wasm/writer')
  const wasm = fs.readFileSync(require.resolve('zxing-wasm/writer/zxing_writer.wasm'))
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(wasm).buffer } })
  const { svg, image } = await writeBarcode(text, { format: 'QRCode', scale: 8 })
  return { svg, png: new Uint8Array((await image?.arrayBuffer()) ?? new ArrayBuffer(0)) }
}

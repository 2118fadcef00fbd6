import fs from 'node:fs'
import { createRequire } from 'node:module'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import type { RecognitionResult } from '../../src/contract/remote.ts'
import { findByCode, toRecognition } from './catalogue/lookUp.ts'
import { knownMedicines } from './catalogue/medicines.ts'

let isReady = false

function prepare(): void {
  if (isReady) return
  const file = createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm')
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(fs.readFileSync(file)).buffer } })
  isReady = true
}

/**
 * Stands in for the picture recognition. A box whose bar code can be read is known for certain; for any other
 * picture it offers the same three candidates each time.
 */
export async function recognise(picture: Uint8Array): Promise<RecognitionResult | RecognitionResult[]> {
  prepare()
  const codes = await readBarcodes(picture, { formats: ['EAN-13'], tryHarder: true })
  const medicine = codes.map(({ text }) => findByCode(text)).find(Boolean)
  if (medicine) return toRecognition(medicine)
  const first = picture.reduce((sum, byte) => (sum * 31 + byte) % knownMedicines.length, 0)
  return [0, 1, 2].map((step) => toRecognition(knownMedicines[(first + step) % knownMedicines.length]!))
}

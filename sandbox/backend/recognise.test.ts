/*
 * Draws bar codes into grey pictures to test the recognition with known and unknown codes, and
 * checks the catalogue's own codes by arithmetic.
 */
import { expect, test } from 'vitest'
import { ean13 } from '../phone/barCode.ts'
import { knownMedicines } from './catalogue/medicines.ts'
import { recognise } from './recognise.ts'

/** A grey picture with a bar code of two pixels a module in its middle, as a halved photo has it. */
function photo(code: string): Uint8Array {
  const [width, height] = [480, 360]
  const pixels = new Uint8Array(width * height).fill(240)
  for (const [place, module] of [...ean13(code)].entries()) {
    if (module === '0') continue
    // The 95 modules of an EAN-13 code fill columns 145 to 334, which centres them in the width of
    // 480.
    for (let row = 170; row < 250; row++) pixels.fill(40, row * width + 145 + place * 2, row * width + 147 + place * 2)
  }
  // This is a binary PGM: a text header with size and highest grey, then one byte for each pixel.
  return new Uint8Array([...new TextEncoder().encode(`P5 ${width} ${height} 255\n`), ...pixels])
}

test.each(knownMedicines.slice(0, 4))('a photo of $name tells it by its bar code', async ({ name, code }) => {
  expect(await recognise(photo(code))).toMatchObject({ name })
})

test('any other picture gives the same candidates each time', async () => {
  const candidates = await recognise(photo('6901234567999'))
  expect(candidates).toHaveLength(3)
  expect(await recognise(photo('6901234567999'))).toEqual(candidates)
})

test('every known medicine has a bar code of its own, with the right check digit', () => {
  // Digits weigh 1 and 3 in turn from the left, and the sum must end in 0: 1234567890128 gives
  // 100.
  const isEan = (code: string) =>
    [...code].reduce((sum, digit, place) => sum + Number(digit) * (place % 2 ? 3 : 1), 0) % 10 === 0
  expect(knownMedicines.filter(({ code }) => !isEan(code) || code.length !== 13)).toEqual([])
  expect(new Set(knownMedicines.map(({ code }) => code)).size).toBe(knownMedicines.length)
})

import fs from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'

/** Unknown to Chromium 83 or iOS 14, and no plain form before them helps where a style variable is inside. */
const unknownThere = /aspect-ratio:|color-mix\(/

const files = fs.readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) => /\.(vue|css)$/.test(file))

test('no style depends on what the oldest web views do not know', () => {
  const tooNew = files.filter((file) => {
    const styles = fs
      .readFileSync(path.join('src', file), 'utf8')
      // What is asked for may be anything.
      .replace(/^@supports[^{]*\{[^]*?^\}/gm, '')
    return unknownThere.test(styles)
  })
  expect(tooNew).toEqual([])
})

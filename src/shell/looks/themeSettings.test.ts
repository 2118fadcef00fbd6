/*
 * Checks how stored texts become settings: which key wins, what stands in for a missing, damaged
 * or impossible value, and what is written for the older keys. Storage is emptied before each
 * test. The cases for reading put raw text into it, past the save functions, so that they can also
 * hold what those would refuse. The last tests look at the colours that follow from skin, accent
 * and mode.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import {
  clockToMinutes,
  darkAutoRangeText,
  getThemeVars,
  isInDarkAutoRange,
  listAccents,
  minutesToClock,
  readDarkAutoRange,
  readDisplayModes,
  readFoldClocked,
  readHeaderText,
  readSkinAccent,
  saveDisplayModes,
  saveHeaderText,
  saveSkinAccent,
} from './themeSettings.ts'
import { readAppearance } from './useAppearance.ts'

/**
 * Without a zone the text is read as local time, and the range is compared with local hours, so
 * the results are the same in every time zone.
 */
const at = (clock: string) => new Date(`2024-05-06T${clock}:00`)
const store = (items: Record<string, string>) =>
  Object.entries(items).forEach(([key, text]) => localStorage.setItem(key, text))
beforeEach(() => localStorage.clear())

test('a new device has the classic skin in blue and light', () => {
  expect(readSkinAccent()).toEqual({ skin: 'classic', accent: 'blue' })
  expect(readDisplayModes()).toEqual({ classic: 'light', minimal: 'light' })
  expect(readDarkAutoRange()).toEqual({ start: 1200, end: 390 })
  expect([readHeaderText(), readFoldClocked()]).toEqual(['', true])
})

// Without any stored accent, minimal falls back to the first of its list, green. In the last case
// `[` is no valid JSON and counts as no map; then clay, which classic doesn't offer, gives way to
// blue.
test.each<[string, Record<string, string>, object]>([
  [
    'an unknown skin follows the older key',
    { homeSkin: 'dark', homeTheme: 'minimal' },
    { skin: 'minimal', accent: 'green' },
  ],
  [
    'the accent remembered for the skin',
    { homeSkin: 'classic', homeAccent: 'blue', homeAccentMap: '{"classic":"pink"}' },
    { skin: 'classic', accent: 'pink' },
  ],
  [
    'the last accent where none is remembered',
    { homeSkin: 'minimal', homeAccent: 'clay', homeAccentMap: '{"classic":"pink"}' },
    { skin: 'minimal', accent: 'clay' },
  ],
  [
    'an accent that the skin lacks',
    { homeSkin: 'classic', homeAccent: 'clay', homeAccentMap: '[' },
    { skin: 'classic', accent: 'blue' },
  ],
])('reading skin and accent: %s', (_, items, expected) => {
  store(items)
  expect(readSkinAccent()).toEqual(expected)
})

test('saving keeps an accent for each skin', () => {
  expect(saveSkinAccent('classic', 'clay')).toEqual({ skin: 'classic', accent: 'blue' })
  saveSkinAccent('classic', 'pink')
  expect(saveSkinAccent('minimal', 'blue')).toEqual({ skin: 'minimal', accent: 'blue' })
  // Classic lacks clay, so the pink remembered for it comes back. Saving minimal in between must
  // therefore leave the entry of classic alone.
  expect(saveSkinAccent('classic', 'clay')).toEqual({ skin: 'classic', accent: 'pink' })
  expect(localStorage.getItem('homeTheme')).toBe('classic')
})

// `night` is no known mode and becomes light. `homeDarkAuto` goes before the dark flags and holds
// for both skins, while each dark flag holds for one. The text `7` is valid JSON but no object, so
// the flags decide there.
test.each<[Record<string, string>, string, string]>([
  [{ homeDisplayMode: '{"classic":"auto","minimal":"night"}' }, 'auto', 'light'],
  [{ homeDarkAuto: '1', homeDark: '1' }, 'auto', 'auto'],
  [{ homeDark: '1' }, 'light', 'dark'],
  [{ homeClassicDark: '1', homeDisplayMode: '7' }, 'dark', 'light'],
])('display modes from %j: classic %s, minimal %s', (items, classic, minimal) => {
  store(items)
  expect(readDisplayModes()).toEqual({ classic, minimal })
  // Where only flags were stored, the first reading has written `homeDisplayMode`, so the second
  // takes the other path and must answer the same.
  expect(readDisplayModes()).toEqual({ classic, minimal })
})

test('the flags that earlier versions read follow the display modes', () => {
  // One skin on auto is enough to set `homeDarkAuto`. Auto isn't dark, so `homeClassicDark` is 0.
  saveDisplayModes({ classic: 'auto', minimal: 'dark' })
  expect(['homeDark', 'homeClassicDark', 'homeDarkAuto'].map((key) => localStorage.getItem(key))).toEqual([
    '1',
    '0',
    '1',
  ])
})

// 06:29 is minute 389 and still before the end at 390, while 06:30 is the end itself and outside.
// With equal bounds no minute can be inside.
test.each([
  ['23:00', 1200, 390, true],
  ['06:29', 1200, 390, true],
  ['06:30', 1200, 390, false],
  ['19:59', 1200, 390, false],
  ['08:00', 480, 1080, true],
  ['18:00', 480, 1080, false],
  ['08:00', 480, 480, false],
])('%s in the range from %i to %i: %s', (clock, start, end, inside) => {
  expect(isInDarkAutoRange(at(clock), { start, end })).toBe(inside)
})

// Each bound is judged by itself after rounding: 1439.6 becomes 1440, which is past the last
// minute of a day, and gives way to 1200, while 100.4 is kept as 100. A number written as a string
// isn't converted.
test.each([
  ['{"start":1500,"end":-1}', 1200, 390],
  ['{"start":1439.6,"end":100.4}', 1200, 100],
  ['{"start":"7","end":null}', 1200, 390],
  ['null', 1200, 390],
])('the stored range %s reads as %i to %i', (text, start, end) => {
  store({ homeDarkAutoRange: text })
  expect(readDarkAutoRange()).toEqual({ start, end })
})

test('texts of times and ranges', () => {
  expect(darkAutoRangeText({ start: 1200, end: 390 })).toBe('每天 20:00–次日 06:30 使用深色')
  expect(darkAutoRangeText({ start: 480, end: 1080 })).toBe('每天 08:00–18:00 使用深色')
  expect(darkAutoRangeText({ start: 5, end: 5 })).toBe('开始和结束相同，不会自动切换')
  expect([425, 1440, -1, NaN].map(minutesToClock)).toEqual(['07:05', '00:00', '00:00', '00:00'])
  // The hour may have one digit, the minutes need two up to 59. `24:00` fits the pattern but fails
  // the check of the hour, so the fallback 9 is returned.
  expect(['7:05', '07:05', '24:00', '7', '7:60'].map((text) => clockToMinutes(text, 9))).toEqual([425, 425, 9, 9, 9])
})

test('a header text holds eight characters, however they are encoded', () => {
  // Each emoji takes two UTF-16 units, so a plain cut after eight units would leave only two of
  // them.
  expect(saveHeaderText('按时吃药😀😀😀😀😀')).toBe('按时吃药😀😀😀😀')
  expect(readHeaderText()).toBe('按时吃药😀😀😀😀')
})

describe('colours', () => {
  test('every accent has the same 27 variables', () => {
    // 14 named colours, 11 shades of the ink and 2 shadows make 27; `--ink` comes from two sources
    // but counts once.
    for (const { id } of listAccents()) expect(Object.keys(getThemeVars('classic', id, false))).toHaveLength(27)
    // Every object inherits `constructor`, so a plain lookup would find something; only the
    // object's own keys count as accents.
    expect(getThemeVars('classic', 'constructor', false)).toEqual({})
    expect(getThemeVars('minimal', 'green', false)).toMatchObject({
      '--ink-mid': 'rgba(61, 74, 66, 0.55)',
      '--accent-shadow': 'rgba(47, 125, 90, 0.35)',
      '--shadow': 'rgba(61, 74, 66, 0.06)',
      '--line': '#d5e4db',
    })
  })

  test('dark lies over the light set, in the classic skin only for those who ask for the whole look', () => {
    expect(getThemeVars('minimal', 'pink', true)).toMatchObject({ '--page': '#221e1b', '--accent': '#e7aebc' })
    expect(getThemeVars('classic', 'pink', true)).toEqual(getThemeVars('classic', 'pink', false))
    // No range or accent is stored, so the standard ones apply: 22:00 lies between 20:00 and
    // 06:30, 10:00 doesn't, and the accent is blue.
    store({ homeDisplayMode: '{"classic":"auto"}' })
    expect(readAppearance(at('22:00'))).toMatchObject({
      dark: true,
      vars: { '--page': '#1b2330', '--accent': '#8eb0ff' },
    })
    expect(readAppearance(at('10:00'))).toMatchObject({ dark: false, vars: { '--page': '#f5f8fc' } })
  })
})

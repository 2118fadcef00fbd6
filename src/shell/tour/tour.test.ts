/*
 * Checks the pure parts of the tour: where words and light are placed, how far a page scrolls, and
 * what the sentences say. The geometry cases work on plain boxes on a 375 by 812 screen, so no
 * page is drawn. The sentence cases go through `say`, which hands the same reminder to `fillWords`
 * both as the open form and as the stored record, with a fixed day as today.
 */
import { expect, test } from 'vitest'
import type { RemindBody } from '@/contract/remind.ts'
import { lightOn, placeBubble, scrollIntoRoom } from './geometry.ts'
import { fillWords } from './words.ts'

const phone = { width: 375, height: 812 }
const box = (left: number, top: number, width: number, height: number) => ({ left, top, width, height })

// The words are 100 high here. Above a target at 700 they start at 582, which leaves a gap of 18;
// below one that ends at 48 they start at 66, the same gap.
test.each([
  ['nothing: at the lower edge', undefined, { top: 688, left: 16, width: 343 }],
  [
    'low on the screen: above it',
    box(16, 700, 343, 48),
    { top: 582, left: 37.5, width: 300, tail: 'down', tailX: 150 },
  ],
  ['at the top: below it', box(16, 0, 343, 48), { top: 66, left: 37.5, tail: 'up' }],
  ['at the left edge: its tail keeps off the corner', box(0, 400, 20, 20), { left: 16, tail: 'down', tailX: 22 }],
  ['larger than the screen: inside it all the same', box(0, -100, 375, 1000), { top: 700 }],
])('the words are about %s', (_name, target, expected) => {
  expect(placeBubble(target, phone, 100)).toMatchObject(expected)
})

test('a round button gets a wider ring, and square corners are softened', () => {
  expect(lightOn(box(300, 50, 44, 44), 22, true)).toEqual({ left: 294, top: 44, width: 56, height: 56, radius: 28 })
  expect(lightOn(box(0, 0, 100, 50), 0, false).radius).toBe(24)
})

// The third number is the new scroll position. At 484 the button stands from 416 to 464 in the
// page of 600, which leaves 136 below it for words 100 high.
test.each([
  ['a button stands at the end of the room', box(0, 900, 300, 48), 484],
  ['a section stands in its middle', box(0, 900, 300, 272), 800],
  ['one without enough room begins below the words', box(0, 900, 300, 600), 770],
])('%s', (_name, element, top) => {
  expect(scrollIntoRoom(element, box(0, 0, 375, 600), 0, 100)).toBe(top)
})

const today = '2027-05-01'
const remind: RemindBody = {
  medicineName: '钙片',
  takeTime: '08:15;19:15',
  dose: 1,
  takeUser: 1,
  nickName: '我',
  isOneself: 1,
  remindTime: today,
}
const say = (words: string, fields: Partial<RemindBody>) =>
  fillWords(words, {
    form: { ...remind, ...fields },
    stored: { remind: { ...remind, ...fields } as never },
    today,
    canAllow: true,
  })

// With an end date of today no later day has a dose, so the sentence falls back to today.
test.each<[string, Partial<RemindBody>]>([
  ['明天 8:15 会提醒你吃钙片', {}],
  ['明天 20:00 会提醒你吃钙片', { takeTime: '20:00' }],
  ['5月9日 8:15 会提醒你吃钙片', { remindTime: '2027-05-09' }],
  ['今天 8:15 会提醒你吃钙片', { remindTimeEnd: today }],
  ['明天 8:15 会提醒你给孩子吃钙片', { nickName: '孩子', isOneself: 0 }],
  ['已添加钙片', { isRecord: 1 }],
])('"%s"', (words, fields) => {
  expect(say('{done}', fields)).toBe(words)
})

test('an end that the user has set is his to check, the usual one only named', () => {
  expect(say('{period}', { remindTimeEnd: '2027-05-08' })).toBe('核对用药起止日期')
  expect(say('{period}', { remindTimeEnd: '2038-05-01' })).toBe('用药起止日期用长期有效')
})

/*
 * Checks in a real browser how the root font size follows the width, and that a scrolled-to field
 * stays clear of the bar.
 */
import { afterEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'

afterEach(() => page.viewport(375, 812))

test.each([
  [375, '16px'],
  [360, '15.36px'],
  [700, '16px'],
])('on a view of %d px a rem is %s', async (width, size) => {
  // A narrower view scales down, 360 / 375 * 16px = 15.36px, while 700 stays at 16px.
  await page.viewport(width, 812)
  expect(getComputedStyle(document.documentElement).fontSize).toBe(size)
})

test('a field that gets the focus stands above the buttons at the lower edge', () => {
  const room = '<p style="height: 100vh"></p>'
  document.body.innerHTML = `<main class="screen">${room}<input class="text-field" />${room}<footer class="bottom-bar"><button class="main-button">保存</button></footer></main>`
  const field = document.querySelector('input')!
  // `end` asks for the lower edge, just where the bar would cover the field.
  field.scrollIntoView({ block: 'end' })
  const bar = document.querySelector('.bottom-bar')!.getBoundingClientRect()
  expect(field.getBoundingClientRect().bottom).toBeLessThanOrEqual(bar.top)
})

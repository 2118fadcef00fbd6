/*
 * Compares where words and icons stand with the browser's own flex gaps and with the margins that
 * `keepFlexGaps` gives instead. The wanted places are measured while the module loads, before
 * `keepFlexGaps` starts. Each test then puts its html into the body, lets the observer read the
 * gaps, and only after that sets them to 0. All of them share the body and one style element,
 * which `placesIn` fills anew.
 */
import { expect, test } from 'vitest'
import { keepFlexGaps } from './flexGaps.ts'

/**
 * Three items of 80px with two gaps of 12px take 264px and a fourth would need 356px, so five
 * break into three and two. Three of `.third` with their gaps stay 0.3px short of the line, so
 * that rounding can't push the last one down.
 */
const looks = `
  .box { display: flex; gap: 12px; width: 300px; padding: 8px; font: 16px/20px sans-serif }
  .lines { flex-wrap: wrap; gap: 6px 12px; padding: 16px }
  .lines > * { flex: none; width: 80px }
  .lines > .third { flex: 0 0 calc((100% - 24px) / 3 - 0.1px) }
  .lines > .rest { width: auto; max-width: min(70%, 100% - 184px) }
  .lines > .least { width: auto; max-width: max(50%, 160px); text-align: right }
  .bare { width: auto; padding: 0 }
  .column { flex-direction: column }
  .far { margin-left: auto }
  .same { display: contents }
  .over { position: absolute }
`
const icon = '<svg width="16" height="16"></svg>'
const chips = (count: number, name = '') => `<b class="${name}">片</b>`.repeat(count)
const row = (content: string) => `<div class="box">${content}</div>`
const screens = {
  'an icon before words': row(`${icon}保存`),
  'an icon behind words': row(`更多${icon}`),
  'lines that break in a card': `<div class="box lines">${chips(5)}</div><p>下面</p>`,
  'lines that break among others': `<div class="box column"><div class="box lines bare">${chips(5)}</div><i>下面</i></div>`,
  'three in a line': `<div class="box lines">${chips(7, 'third')}</div>`,
  'what takes the rest of a line': `<div class="box lines"><b>号码</b><b class="rest">${'139'.repeat(9)}</b>${icon}</div>`,
  'what has a width of its own at least': `<div class="box lines"><b>时区</b><b class="least">${'Shanghai '.repeat(5)}</b></div>`,
  'a button at the far end': row('标题<button class="far">更多</button>'),
  'a hidden one, and one that lies over the others': row('<b>一</b><b hidden>二</b><b class="over">三</b><b>四</b>'),
  'what an element without a box holds': row('<b>一</b><div class="same"><b>二</b><b>三</b></div>'),
}

const style = document.head.appendChild(document.createElement('style'))

/** Where each word and icon stands. */
function places(): string[] {
  const found: string[] = []
  const nodes = document.createNodeIterator(document.body)
  for (let node = nodes.nextNode(); node; node = nodes.nextNode()) {
    if (!(node instanceof Text || node instanceof SVGElement)) continue
    // A text node can't be measured by itself, but a range around it can. Hidden words give 0 0 in
    // both runs.
    const range = document.createRange()
    range.selectNode(node)
    const { left, top } = range.getBoundingClientRect()
    found.push(`${node.textContent || 'icon'} ${Math.round(left)} ${Math.round(top)}`)
  }
  return found
}
function placesIn(html: string): string[] {
  style.textContent = looks
  document.body.innerHTML = html
  return places()
}
/** Once this browser, too, knows no gap. */
async function placesWithoutGaps(): Promise<string[]> {
  // The observer's callback was queued when the body changed, so it runs before this goes on.
  // Without the wait the gaps would be gone before they were read.
  await Promise.resolve()
  // This changes the head, and only the body is observed, so the margins already given stay.
  style.textContent += '* { gap: 0 !important }'
  return places()
}

const wanted = new Map(Object.values(screens).map((html) => [html, placesIn(html)]))
const [oneHidden, allShown] = ['none', 'block'].map((display) =>
  row(`<b>一</b><svg width="16" height="16" style="display: ${display}"></svg>三<b>四</b>`),
) as [string, string]
const wantedLater = placesIn(allShown)
keepFlexGaps()

test.each(Object.entries(screens))('margins put %s where a gap would', async (_what, html) => {
  placesIn(html)
  expect(await placesWithoutGaps()).toEqual(wanted.get(html))
})

test('what is shown later gets its room, and gives it back in a box without gaps', async () => {
  placesIn(oneHidden)
  // Lets the row get its margins while the icon is hidden. Otherwise the insertion and the change
  // of `display` would reach the observer in one batch.
  await Promise.resolve()
  const box = document.querySelector('.box')!
  box.querySelector('svg')!.style.display = 'block'
  expect(await placesWithoutGaps()).toEqual(wantedLater)

  box.className = ''
  await Promise.resolve()
  // The children are the two `b` and the icon; the words between them are no element.
  expect([...box.children].map((item) => getComputedStyle(item).margin)).toEqual(['0px', '0px', '0px'])
})

/*
 * Checks the legal texts by their structure, not sentence by sentence. The texts are built once
 * into `texts`, and the tests read them through `marked`, which gives bare strings and tagged
 * blocks one shape, or through `runs`, which picks out inline pieces such as links. The tests
 * count blocks, compare contents with headings, compare the two editions of the app's policy, and
 * follow cross-references and numbering. The counts are fixed numbers, so a deliberate change to a
 * text often means changing them too.
 */
import { expect, test } from 'vitest'
import { settings } from '@/settings.ts'
import { runsOf } from './blocks.ts'
import type { Block, MarkedBlock } from './blocks.ts'
import { appAgreement, siblingAgreement } from './texts/agreements.ts'
import { lumetAgreement } from './texts/lumetAgreement.ts'
import { lumetPolicy } from './texts/lumetPolicy.ts'
import { appPolicy, brellixPolicy, siblingPolicy } from './texts/policies.ts'

/**
 * Built when the module loads and only read afterwards, so the tests don't depend on their order.
 * Tarvo stands for the sibling products: the others made by the same builders differ in name and
 * date only.
 */
const texts: Record<string, Block[]> = {
  app: appPolicy({ birthDate: true, listsSdks: true }),
  openHarmony: appPolicy({ birthDate: false, listsSdks: false }),
  tarvo: siblingPolicy('Tarvo', '2024年12月12日'),
  brellix: brellixPolicy(),
  lumet: lumetPolicy,
  appAgreement: appAgreement(),
  tarvoAgreement: siblingAgreement('Tarvo'),
  lumetAgreement,
}

const marked = (name: string): MarkedBlock[] =>
  texts[name]!.map((block) => (typeof block === 'string' ? { text: block } : block))
/**
 * Inline pieces of one kind across the whole text, for example every `strong` run, in reading
 * order.
 */
const runs = (name: string, kind: string) =>
  marked(name).flatMap(({ text }) => runsOf(text).filter((run) => run.kind === kind))

test.each([
  { name: 'appAgreement', paragraphs: 108, headings: 15, statements: 2, strong: 9 },
  { name: 'tarvoAgreement', paragraphs: 103, headings: 14, statements: 2, strong: 5 },
])('$name keeps its size', ({ name, paragraphs, headings, statements, strong }) => {
  // Called without a tag it counts the blocks whose tag is undefined, that is the ordinary
  // paragraphs.
  const count = (tag?: string) => marked(name).filter((block) => block.tag === tag).length
  expect([count(), count('h3'), count('h4')]).toEqual([paragraphs, headings, statements])
  expect(runs(name, 'strong')).toHaveLength(strong)
})

test.each([
  { name: 'app', sections: 9, jumps: 9, links: 14, strong: 10 },
  { name: 'openHarmony', sections: 9, jumps: 9, links: 0, strong: 6 },
  { name: 'tarvo', sections: 9, jumps: 0, links: 0, strong: 6 },
  { name: 'lumet', sections: 9, jumps: 9, links: 0, strong: 8 },
  { name: 'brellix', sections: 8, jumps: 0, links: 0, strong: 0 },
])('the policy $name lists its sections and leads to them', ({ name, sections, jumps, links, strong }) => {
  const blocks = marked(name)
  const headings = blocks.filter(({ tag }) => tag === 'h3')
  expect(headings).toHaveLength(sections)
  // Each title has to occur exactly twice: once as an entry of the contents and once as the
  // heading itself. A section missing from the contents gives 1, a repeated one 3 or more.
  for (const { text } of headings) expect(blocks.filter((block) => block.text === text)).toHaveLength(2)
  const entries = blocks.filter(({ jump }) => jump)
  expect(entries).toHaveLength(jumps)
  // A jump is `#` and the id of a heading. If no heading has that id, the lookup yields undefined
  // and the comparison fails, as it does when the entry leads to the wrong section.
  for (const { text, jump } of entries) expect(headings.find(({ id }) => `#${id}` === jump)?.text).toBe(text)
  expect(runs(name, 'link')).toHaveLength(links)
  expect(runs(name, 'strong')).toHaveLength(strong)
})

test('the editions of the app’s policy differ in three places only', () => {
  // Blocks can be objects, which `includes` would compare by identity; as JSON they compare by
  // content.
  const [app, openHarmony] = [texts.app!, texts.openHarmony!].map((blocks) =>
    blocks.map((block) => JSON.stringify(block)),
  )
  const added = app!.filter((block) => !openHarmony!.includes(block))
  const removed = openHarmony!.filter((block) => !app!.includes(block))
  // A paragraph that is worded differently counts on both sides, so the profile data is one
  // removed and one added. The sum below comes to 48: six lines for each of seven SDKs make 42,
  // and the other differences make 6.
  expect(removed).toHaveLength(1) // the optional profile data
  // the same with the birthday; the birth-date note and its head; the SDKs: a lead-in, seven entries, two categories
  expect(added).toHaveLength(1 + 2 + 1 + 7 * 6 + 2)
})

const products = ['Dosiva', 'Savorin', 'Tarvo', 'Velkin', 'Brellix', 'Lumet']

test.each([
  { name: 'app', product: 'Dosiva', maker: 1, email: 1 },
  { name: 'openHarmony', product: 'Dosiva', maker: 1, email: 1 },
  { name: 'tarvo', product: 'Tarvo', maker: 1, email: 1 },
  { name: 'brellix', product: 'Brellix', maker: 1, email: 1 },
  { name: 'lumet', product: 'Lumet', maker: 0, email: 1 },
  { name: 'appAgreement', product: 'Dosiva', maker: 1, email: 0 },
  { name: 'tarvoAgreement', product: 'Tarvo', maker: 1, email: 0 },
  { name: 'lumetAgreement', product: 'Lumet', maker: 1, email: 1 },
])('$name speaks of $product only, and says whose it is', ({ name, product, maker, email }) => {
  const whole = marked(name)
    .map(({ text }) => text)
    .join('\n')
  // Fails when another product's name has slipped in through a shared passage, and also when the
  // text's own product is missing.
  expect(products.filter((each) => whole.includes(each))).toEqual([product])
  // Splitting at a word gives one piece more than it has occurrences, hence the minus 1.
  expect([whole.split(settings.maker.name).length - 1, whole.split(settings.maker.email).length - 1]).toEqual([
    maker,
    email,
  ])
})

/** How a text refers to one of its sections, by title or number. */
const references = /(?:通过【|本政策“|本协议第)(.+?)(?:】|”部分|条)/g

test.each(['app', 'openHarmony', 'tarvo', 'brellix', 'lumetAgreement'])(
  'the sections that %s refers to exist',
  (name) => {
    const headings = marked(name)
      .filter(({ tag }) => tag === 'h3')
      .map(({ text }) => text)
    const sections = marked(name).flatMap(({ text }) => [...text.matchAll(references)].map((found) => found[1]!))
    // Without this, a change of wording that the pattern no longer matches would leave nothing to
    // check, and the test would pass.
    expect(sections).not.toEqual([])
    // Headings read number, `、`, title. One such as `三、第三方服务` is found by `三` as well as by
    // `第三方服务`.
    const isThere = (section: string) =>
      headings.some((text) => text.startsWith(`${section}、`) || text.endsWith(`、${section}`))
    expect(sections.filter((section) => !isThere(section))).toEqual([])
  },
)

/** The numbers that open a paragraph, from the outer list to the inner one. */
const levels = [/^（([一二三四五六七八九十]+)）/, /^(\d+)[、.]/, /^[（(](\d+)[）)]/]
/**
 * `Number('三')` is NaN, so the position in the string counts: index 2 gives 3. This reaches to
 * ten; `十一` is not found and gives 0, which fails the test.
 */
const valueOf = (digits: string) => Number(digits) || '一二三四五六七八九十'.indexOf(digits) + 1

test.each(Object.keys(texts))('the numbering of %s has no gap', (name) => {
  // The latest number seen on each of the three levels; 0 means that the next one has to be 1.
  let last = [0, 0, 0]
  for (const { tag, text } of marked(name)) {
    if (tag === 'h3') last = [0, 0, 0]
    // The first `**` is taken out because a number can stand inside bold type, where the patterns,
    // bound to the start, would miss it.
    const level = levels.findIndex((style) => style.test(text.replace('**', '')))
    // Paragraphs without a number are passed over and don't interrupt the count.
    if (tag === 'h3' || level < 0) continue
    const number = valueOf(levels[level]!.exec(text.replace('**', ''))![1]!)
    // The text stands on both sides only so that a failure shows the paragraph concerned.
    expect(`${number} ${text}`).toBe(`${last[level]! + 1} ${text}`)
    // Outer levels keep their number, inner ones start again. From [2, 3, 1], item 4 of the middle
    // level leads to [2, 4, 0].
    last = last.map((value, index) => (index < level ? value : index === level ? number : 0))
  }
})

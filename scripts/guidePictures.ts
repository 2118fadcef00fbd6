import fs from 'node:fs'
import { chromium } from 'playwright-core'
import type { Page } from 'playwright-core'
import { serve } from './bench/serve.ts'
import { findChromium } from './chromium.ts'
import { quickStart, scenes } from './guidePictures/scenes.ts'
import type { Scene } from './guidePictures/scenes.ts'

/**
 * Takes the pictures of the guides anew from the application as it is: `npm run pictures`, and after it a name or several
 * for these alone (`npm run pictures water-day`). Look at them before you commit them.
 */

/** Every run shows the same day: only what has changed on a screen changes its picture. */
const moment = Date.parse('2027-03-10T10:20:00+08:00')
process.env.TZ = 'Asia/Shanghai'
const setClock = (moment: number) => {
  const RealDate = Date
  const shift = moment - RealDate.now()
  globalThis.Date = class extends RealDate {
    constructor(...given: []) {
      super(...(given.length ? given : ([RealDate.now() + shift] as unknown as [])))
    }
    static override now = () => RealDate.now() + shift
  } as DateConstructor
}

/** What a screen chooses by chance, such as the words of its mascot, is the same each time. */
const setChance = () => {
  let last = 7
  Math.random = () => (last = (last * 16807) % 2147483647) / 2147483647
}

const wanted = process.argv.slice(1)
const width = 375

const app = await serve()
setClock(moment)
const browser = await chromium.launch({ executablePath: findChromium() })

/** The application on the phone of somebody with a family, a moment after its screen has come to rest. */
async function openApp({ path, height = 720 }: Scene): Promise<Page> {
  const body = JSON.stringify({ registered: true, family: true })
  const { token, user } = await (await fetch(`${app.url}sandbox-control/account`, { method: 'POST', body })).json()
  const known = {
    token,
    loginUser: String(user.id),
    phone: user.phone,
    userName: '李秀英',
    loginCheckFlag: 'Y',
    isGuide: 'true',
    isViewSelect: 'true',
    cateSideGuideShown: '1',
    timelineIntroSeen: '1',
    trendGestureGuideShown: '1',
  }
  const context = await browser.newContext({
    viewport: { width, height },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    reducedMotion: 'reduce',
  })
  await context.addInitScript(
    `(${setClock})(${moment}); (${setChance})(); Object.assign(localStorage, ${JSON.stringify(known)})`,
  )
  const page = await context.newPage()
  page.setDefaultTimeout(20_000)
  await page.goto(`${app.url}?shell=HOM#${path}`)
  // The sandbox's own phone has a handle at the edge.
  await page.addStyleTag({ content: 'html > div { display: none }' })
  await page.waitForTimeout(2500)
  return page
}

/** As WebP, which the browser itself makes, at the width at which the guides show it. */
async function store(page: Page, file: string, { clip, tallest = Infinity }: Scene): Promise<void> {
  const target = clip ? page.locator(clip).first() : page
  // What lies behind a box would show in its corners.
  if (clip)
    await page
      .locator(clip)
      .first()
      .evaluate((box) => box.style.setProperty('border-radius', '0', 'important'))
  const shot = (await target.screenshot()).toString('base64')
  const small = await page.evaluate(
    async ({ shot, tallest }) => {
      const image = Object.assign(new Image(), { src: `data:image/png;base64,${shot}` })
      await image.decode()
      const scale = 1 / 1.5
      const [width, height] = [image.width * scale, Math.min(image.height, tallest * 2) * scale]
      const canvas = Object.assign(document.createElement('canvas'), { width, height })
      const pen = canvas.getContext('2d')!
      pen.imageSmoothingQuality = 'high'
      pen.drawImage(image, 0, 0, width, image.height * scale)
      return canvas.toDataURL('image/webp', 0.75)
    },
    { shot, tallest },
  )
  const bytes = Buffer.from(small.split(',')[1]!, 'base64')
  fs.writeFileSync(file, bytes)
  console.log(`${file}: ${(bytes.length / 1000).toFixed(0)} kB`)
}

async function take(name: string, scene: Scene, folder: string): Promise<void> {
  if (wanted.length && !wanted.includes(name)) return
  const page = await openApp(scene)
  try {
    await scene.act?.(page)
    await page.waitForTimeout(800)
    await store(page, `${folder}/${name}.webp`, scene)
    if (scene.marks)
      fs.writeFileSync(`${folder}/${name}.json`, `${JSON.stringify(await places(page, scene.marks), undefined, 2)}\n`)
  } catch (error) {
    process.exitCode = 1
    console.error(`${name}: ${(error as Error).message}`)
  }
  await page.context().close()
}

/** Where the marked places are on the picture, in shares of its height and width. */
const places = (page: Page, marks: NonNullable<Scene['marks']>) =>
  Promise.all(
    marks.map(async ([selector, x, y]) => {
      const box = (await page.locator(selector).first().boundingBox())!
      const share = (part: number, whole: number) => Math.round((part / whole) * 1000) / 10
      return {
        top: share(box.y + box.height * y, page.viewportSize()!.height),
        left: share(box.x + box.width * x, width),
      }
    }),
  )

try {
  for (const [name, scene] of Object.entries(scenes)) await take(name, scene, 'public/static/bguide/pictures')
  for (const [name, scene] of Object.entries(quickStart)) await take(name, scene, 'src/account/help/pictures')
} finally {
  await browser.close()
  await app.close()
}

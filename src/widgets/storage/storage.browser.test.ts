/*
 * Runs pictures through saving, showing and removing in a browser, with a backend whose next
 * answer a test can make fail or wait. The pictures are drawn on a canvas, so their width tells
 * later which one has come back. Before each test a registered account is signed in and the list
 * of requests is emptied, so the count of transfers starts at zero and shows what came from a
 * cache. A failure or delay has to be set up just before the step that should meet it, and work
 * that goes on unawaited is polled for.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { settings } from '@/settings.ts'
import { formatReplace } from '@/shell/pictures/uploadAddress.ts'
import { localStore } from '@/shell/state/storage.ts'
import { expireLogin, failNext, holdNext, signInRegistered, signInVisitor } from '../../../tests/setup/account.ts'
import RecordPhotos from '../records/RecordPhotos.vue'
import { cosStorage } from './cosStorage.ts'
import { imageCache } from './imageCache.ts'
import { imageDownscale } from './imageDownscale.ts'
import { findTile, openWhole } from './photos.ts'
import { whilePublic } from './publicPictures.ts'

/**
 * Resource timing names an entry by its full address, so the count looks for this part of it.
 */
const credentials = '/tmpSecret/getTmpSecret'
/** How often the backend was asked for credentials: once for each transfer. */
const transfers = () => performance.getEntriesByType('resource').filter(({ name }) => name.includes(credentials)).length

/**
 * Only the left half is painted, in the canvas's default black. The right half stays transparent
 * in a PNG, which the test of halving relies on.
 */
function drawPicture(width = 8, height = 8, type = 'image/png'): string {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  canvas.getContext('2d')!.fillRect(0, 0, width / 2, height)
  return canvas.toDataURL(type)
}

/**
 * decode() rejects for an address that no longer leads to a picture, so this also proves that one
 * was given up.
 */
async function load(address: string): Promise<HTMLImageElement> {
  const image = Object.assign(new Image(), { src: address })
  await image.decode()
  return image
}

/**
 * Keys of the signed-in user begin with this number; it is set anew for each test.
 */
let phone: string
beforeEach(async () => {
  performance.clearResourceTimings()
  phone = (await signInRegistered()).phone!
})

// Two calls at once for the same key have to share one transfer and one address. The formatter
// changes only what its caller gets, as the stored map still holds the plain address. Once the key
// is removed from the cache, its old address must stop loading, and the next call costs a second
// transfer, hence `before + 2`.
test('a saved picture comes back as it was, and is fetched once to be shown', async () => {
  const picture = drawPicture()
  const key = await imageCache.getTmpSecret(picture)
  expect(key).toMatch(new RegExp(`^${phone}/[0-9a-f]{8}-\\d{13}\\.png$`))
  expect(await imageCache.findPictrue(key)).toBe(picture)

  // Taken after the saving and the plain reading, whose transfers don't count here.
  const before = transfers()
  const [shown, again] = await Promise.all([imageCache.findPictrueWithCache(key), imageCache.findPictrueWithCache(key)])
  expect((await load(shown)).naturalWidth).toBe(8)
  expect(again).toBe(shown)
  expect(await imageCache.findPictrueWithCache(key, { formatter: (address) => `${address}#1` })).toBe(`${shown}#1`)
  expect(transfers()).toBe(before + 1)
  expect(localStore.readJson('image_cache_map')).toMatchObject({ [key]: shown })

  imageCache.removeImageCacheById(key)
  await expect(load(shown)).rejects.toThrow()
  expect(localStore.readJson('image_cache_map')).not.toHaveProperty([key])
  expect(await imageCache.findPictrueWithCache(key)).not.toBe(shown)
  expect(transfers()).toBe(before + 2)
})

// The failure is set up inside the callback: by then the picture is stored, so the next request
// for credentials is the one for its removal. That makes two transfers, one that works and one
// that fails, and the key stays in the list. The 'online' event starts the removal again, and with
// the last key gone the list itself disappears from the store.
test('a picture that was public for a while is removed, if not at once, then when the network is back', async () => {
  let address = ''
  await whilePublic(drawPicture(), async (url) => {
    address = url
    await failNext(credentials, { status: 500 })
  })
  // The removal runs on after `whilePublic` has returned, so its request has to be waited for
  // before the picture is looked at.
  await expect.poll(transfers).toBe(2)
  expect((await fetch(address)).status).toBe(200)
  window.dispatchEvent(new Event('online'))
  await expect.poll(async () => (await fetch(address)).status).toBe(404)
  await expect.poll(() => localStore.has('publicPictures')).toBe(false)
})

// With the clock standing still, three keys made at once must still differ in their time: it moves
// on by one for each, from 1700000000000 to 1700000000002. A JPEG gets the ending "png" all the
// same.
test("keys are unique and say when, but only one's own say whose", async () => {
  const picture = drawPicture(8, 8, 'image/jpeg')
  vi.spyOn(Date, 'now').mockReturnValue(1_700_000_000_000)
  const keys = await Promise.all(
    [picture, picture, 'data:video/mp4;base64,AAAA'].map((base64) => cosStorage.getTmpSecret({ base64 })),
  )
  // The clock runs again before the public picture is stored.
  vi.restoreAllMocks()
  expect(keys.map((key) => key.split('.').pop())).toEqual(['png', 'png', 'mp4'])
  // Which of them is first depends on the answers of the backend.
  const times = keys.map((key) => /(\d{13})\.\w+$/.exec(key)?.[1])
  // Sorted because the calls overlap: which key gets which time is open, but none may occur twice.
  expect(times.sort()).toEqual(['1700000000000', '1700000000001', '1700000000002'])

  const location = await cosStorage.getTmpSecret({ base64: picture, type: 'community' })
  expect(location).toMatch(/community.*\/default\/[0-9a-f]{8}-\d{13}\.png$/)
  const response = await fetch(formatReplace(location))
  // The type comes from the data and not from the key, which ends in "png" here.
  expect(response.headers.get('Content-Type')).toBe('image/jpeg')
  expect((await load(formatReplace(location))).naturalWidth).toBe(8)

  // A key begins with "default/" when no phone number is known, so the stored number has to go as
  // well as the login.
  await signInVisitor()
  localStore.remove('phone')
  expect(await cosStorage.getTmpSecret({ base64: picture })).toMatch(/^default\//)
})

// What is saved here is no image data but an address, and reading gives that same text back. The
// second reading passes host, bucket and key in one string, of which only the key may be used to
// find the object.
test('a stored web address is handed on, and a full location is fetched by its key', async () => {
  const address = 'https://pictures.example/aspirin.jpg'
  const key = await cosStorage.getTmpSecret({ base64: address })
  expect(await imageCache.findPictrueWithCache(key)).toBe(address)
  const { host } = window.location
  expect(await cosStorage.getTmpSecret({ picture: `${host}/objects/${settings.userBucket}/${key}` })).toBe(address)
})

// An empty input ends before any transfer. Reading a key that doesn't exist gives an empty text
// without a message, while a failed saving also shows one. That is why the message is checked to
// be absent first and visible later.
test('a failure gives an empty text, and saving says so', async () => {
  const failure = () => page.getByText('图片保存失败,可保存数据！')
  expect([await imageCache.findPictrueWithCache(''), await imageCache.getTmpSecret('')]).toEqual(['', ''])
  expect(transfers()).toBe(0)

  vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(await imageCache.findPictrueWithCache(`${phone}/gone-1700000000000.png`)).toBe('')
  await expect.element(failure()).not.toBeInTheDocument()

  await failNext(credentials, { status: 500 })
  expect(await imageCache.getTmpSecret(drawPicture())).toBe('')
  await expect.element(failure()).toBeVisible()
  // An expired login must end in the same empty text and not in a rejected promise.
  await expireLogin()
  expect(await imageCache.getTmpSecret(drawPicture())).toBe('')
})

// Half of 101 by 60 is 50.5 by 30, which becomes 50 by 30. The painted part then ends near x = 25,
// so the point at x = 45 lies in what was transparent. JPEG has no transparency, and without a
// white ground that point would come out black.
test('halving drops a fraction of a pixel, keeps a clear ground white, and answers for a broken picture', async () => {
  const half = await imageDownscale(drawPicture(101, 60))
  expect(half).toMatch(/^data:image\/jpeg;base64,/)
  const image = await load(half)
  expect([image.naturalWidth, image.naturalHeight]).toEqual([50, 30])
  const surface = document.createElement('canvas').getContext('2d')!
  surface.drawImage(image, 0, 0)
  // JPEG may shift a colour slightly, so nearly white is enough.
  expect([...surface.getImageData(45, 15, 1, 1).data].every((part) => part > 250)).toBe(true)
  expect(await imageDownscale('data:image/png;base64,AAAA')).toBe('')
})

// The backend holds its answer back, so only the time limit can end the saving.
test('nobody waits longer than 20 seconds for a picture to be stored', async () => {
  const { setTimeout } = window
  const clock = vi.spyOn(window, 'setTimeout')
  clock.mockImplementation(((run: () => void, time: number, ...given: []) =>
    setTimeout(run, time === 20_000 ? 50 : time, ...given)) as typeof setTimeout)
  const release = await holdNext(credentials)
  expect(await imageCache.getTmpSecret(drawPicture())).toBe('')
  await expect.element(page.getByText('图片保存失败,可保存数据！')).toBeVisible()
  clock.mockRestore()
  // The held request is let go, so that it doesn't reach into the next test.
  await release()
})

// The widths run from 500 to 523, so a whole photo is told from its neighbours and from a tile,
// which is 360 wide.
test('of many photos the tiles stay and the last few whole; a tap on any still shows the photo itself', async () => {
  const keys: string[] = []
  for (let at = 0; at < 24; at++) keys.push(await imageCache.getTmpSecret(drawPicture(500 + at, 700)))
  const tiles = await Promise.all(keys.map(findTile))
  for (const tile of tiles) expect((await load(tile)).naturalWidth).toBe(360)

  // A second round over all 24 keys must give the same addresses without a single transfer.
  const before = transfers()
  expect(await Promise.all(keys.map(findTile))).toEqual(tiles)
  expect(transfers()).toBe(before)

  const shown = () => [...document.querySelectorAll<HTMLImageElement>('[aria-label="图片"] img')]
  // It waits for a picture of that width among those in the viewer, as neighbours may be there
  // too.
  const shows = (width: number) => vi.waitFor(() => expect(shown().map((image) => image.naturalWidth)).toContain(width))
  // This promise settles when the viewer is closed, so it is awaited at the very end.
  const closed = openWhole(keys, keys[0]!)
  await shows(500)
  for (let at = 1; at < 6; at++) {
    await page.getByRole('button', { name: '下一张' }).click()
    await shows(500 + at)
  }
  // Six photos have been shown by now, with widths 500 to 505. Fewer than six may remain as
  // images, and going back one must still bring the photo of 504.
  await vi.waitFor(() => expect(shown().length).toBeLessThan(6))
  await page.getByRole('button', { name: '上一张' }).click()
  await shows(504)
  await page.getByRole('button', { name: '关闭' }).click()
  await closed
})

// Two failures in a row are needed: the first leaves an icon where the tile would be, the second
// meets the tap and brings the message. The third request is left to succeed, and it is started by
// the visibility event alone.
test('a photo that could not be fetched says so when it is tapped, and comes when the phone is looked at again', async () => {
  const key = await imageCache.getTmpSecret(drawPicture())
  await failNext(credentials, { status: 500 })
  await render(RecordPhotos, { props: { photos: `${key},` } })
  const photo = page.getByRole('button', { name: '查看第1张照片' })
  await vi.waitFor(() => expect(photo.element().querySelector('svg')).not.toBeNull())

  await failNext(credentials, { code: 401 })
  await photo.click()
  await expect.element(page.getByText('图片没有打开，请检查网络后重试')).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).click()
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(photo.element().querySelector('img')?.naturalWidth).toBeGreaterThan(0))
})

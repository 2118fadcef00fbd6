/*
 * Tests the pictures of a medicine form, from the taking of a photo to the icon cut from it,
 * inside the app's own router. A small form component on its own route hands `record` and
 * `options` to `useMedicinePictures` and leaves the result in `pictures`. The tests tap the
 * buttons or call `pictures.show`, then read what was written into `record`.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, reactive } from 'vue'
import { RouterView } from 'vue-router'
import { installRoutes, router } from '@/shell/navigation/router.ts'
import { failNext, holdNext, signInRegistered } from '../../../tests/setup/account.ts'
import { back } from '../../../tests/setup/back.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { imageCache } from '../storage/imageCache.ts'
import PhotoUpload from '../storage/PhotoUpload.vue'
import MedicineIcons from './MedicineIcons.vue'
import MedicinePhotos from './MedicinePhotos.vue'
import { useMedicinePictures } from './useMedicinePictures.ts'
import type { MedicinePictures, PictureOptions } from './useMedicinePictures.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const credentials = '/tmpSecret/getTmpSecret'
const fresh = () => ({ image: 'medicine_2.png', thumbnail: '', picture: '' })

/**
 * Kept outside the component, as the router creates it without arguments: `record` and `options`
 * must be set before it is mounted, and `pictures` is there after.
 */
let record: ReturnType<typeof fresh>
let pictures: MedicinePictures
let options: PictureOptions
const form = defineComponent(() => {
  pictures = useMedicinePictures(record, options)
  return () =>
    h('main', [
      h(MedicinePhotos, { pictures }),
      h(MedicineIcons, { pictures }),
      h(PhotoUpload, { upload: pictures.upload }),
    ])
})
beforeAll(() =>
  installRoutes([
    { path: '/first', component: { template: '<p />' } },
    { path: '/form', component: form },
  ]),
)
beforeEach(async () => {
  await signInRegistered()
  hostedBy('Android')
  record = reactive(fresh())
})

async function open(given: PictureOptions = {}) {
  options = given
  // By way of another path, so that going back has somewhere to lead: a step back that closes
  // nothing would leave the form.
  await router.push('/first')
  await router.push('/form')
  await render(RouterView, { global: { plugins: [router] } })
}
const chosenIcons = () => page.getByRole('button', { pressed: true }).elements()

test('a photo belongs to the form once it is stored, and a small icon cut from it takes its place', async () => {
  await open()
  await button('添加照片').click()
  await button('确定').click()
  await expect.element(button('查看第1张照片')).toBeVisible()
  expect(record.picture).toMatch(/\.png$/)
  expect(record.thumbnail).toBe(record.picture)
  // The photo's own key is the icon at first; `cutIcon` puts the key of the small picture in its
  // place once that is stored.
  await vi.waitFor(() => expect(record.image).not.toBe(record.picture))
  const icon = Object.assign(new Image(), { src: await imageCache.findPictrue(record.image) })
  await icon.decode()
  expect([icon.naturalWidth, icon.naturalHeight]).toEqual([100, 100])
  expect(chosenIcons()).toHaveLength(1)

  await button('删除照片').click()
  // The icon is a picture of its own in `newIcons`, so it outlives the photo.
  expect(record.picture).toBe('')
  expect(chosenIcons()).toHaveLength(1)
})

test('where a photo can not be stored the user tries again, or goes back to his form without it', async () => {
  await open()
  await button('添加照片').click()
  // Set just before the confirming, which is when the credentials are asked for.
  await failNext(credentials, { status: 500 })
  await button('确定').click()
  await expect.element(page.getByText('图片保存失败,可保存数据！')).toBeVisible()
  await button('重试').click()
  await expect.element(button('查看第1张照片')).toBeVisible()

  await button('添加照片').click()
  const release = await holdNext(credentials)
  await button('确定').click()
  await expect.element(button(/^上传中/)).toBeDisabled()
  // Going back does not break off an upload that is under way; the photo still arrives as the
  // second.
  await back()
  await expect.element(button(/^上传中/)).toBeVisible()
  await release()
  await expect.element(button('查看第2张照片')).toBeVisible()

  await button('添加照片').click()
  await expect.element(button('确定')).toBeVisible()
  await back()
  await expect.element(button('确定')).not.toBeInTheDocument()
  expect(router.currentRoute.value.path).toBe('/form')
  expect(record.picture.split(';')).toHaveLength(2)
})

test("the photos of a record are the form's before they are seen, and offered as its icon", async () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 300, height: 200 })
  const key = await imageCache.getTmpSecret(canvas.toDataURL())
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await open({ chooses: [] })
  // The first key was just stored and the second has nothing behind it. Both are in the record at
  // once, before either is read, so that saving early loses none.
  pictures.show({ image: 'medicine_3.png', picture: `${key};138/gone-1700000000000.png` })
  expect(record.picture).toBe(`${key};138/gone-1700000000000.png`)
  await vi.waitFor(() => expect(pictures.photos.map(({ hasFailed }) => hasFailed)).toEqual([false, true]))

  await expect.element(button('自定义').last()).toBeVisible()
  // Looked at in the same moment: the small picture may be there before a tap from outside returns.
  button('自定义')
    .last()
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }))
  // Both hold the photo's key until the icon is cut; after that `image` alone changes.
  expect([record.image, record.thumbnail]).toEqual([key, key])
  await vi.waitFor(() => expect(record.image).not.toBe(key))
  expect(chosenIcons()).toHaveLength(1)

  // Both photos came with a record, so they go with it; ones the user had added would stay.
  pictures.show({ picture: '' })
  expect(record.picture).toBe('')
})

import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
// The router gives the page its address before anything opens.
import '../navigation/router.ts'
import { openPhotos } from './index.ts'

const pictures = ['red', 'green', 'blue'].map(
  (color) =>
    `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9" fill="${color}"/></svg>`,
)
const closeButton = () => page.getByRole('button', { name: '关闭' })

test('pictures turn by arrows and close by Back, which leaves the screen in place', async () => {
  const address = location.href
  const closed = openPhotos(pictures, 1)
  await expect.element(closeButton()).toBeVisible()
  expect(location.href).toBe(`${address}&look`)

  await expect.element(page.getByRole('img', { name: '第 2 张图片' })).toBeVisible()
  await page.getByRole('button', { name: '下一张' }).click()
  await expect.element(page.getByRole('button', { name: '下一张' })).not.toBeInTheDocument()
  await expect.element(page.getByRole('button', { name: '上一张' })).toBeVisible()

  history.back()
  await closed
  await expect.element(closeButton()).not.toBeInTheDocument()
  expect(location.href).toBe(address)
})

test('closing them by hand takes their step out of the history', async () => {
  const address = location.href
  const closed = openPhotos(pictures)
  await closeButton().click()
  await closed
  await expect.poll(() => location.href).toBe(address)
})

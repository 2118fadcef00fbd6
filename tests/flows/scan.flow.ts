/*
 * Opens the scan page with imitated cameras that show a bar code, and checks that the number is
 * read and can be copied. Meanwhile it gathers the host of each request, to prove that reading the
 * code needs no other server.
 */
import { expect, test } from 'vitest'
import { installCameras } from '../setup/fakeCamera.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

test('the scan page reads a bar code with nothing but its own host', async () => {
  const page = await openApp({ path: '/funTroduce', stored: await newLogin() })
  await page.getByRole('main').waitFor()
  const hosts = new Set<string>()
  page.on('request', (request) => hosts.add(new URL(request.url()).host))
  // The function travels to the page as text, so it can use only its arguments and what the page
  // itself has.
  await page.evaluate(`(${installCameras.toString()})(['front', 'back'], '6901234567892')`)
  await page.evaluate(() => (location.hash = '#/scanCodePage'))
  await page.getByRole('status').getByText('6901234567892').waitFor()
  // Also fails if no request was seen at all.
  expect([...hosts]).toEqual([new URL(page.url()).host])

  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.getByRole('button', { name: '复制' }).click()
  await page.getByText('复制成功').waitFor()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('6901234567892')
})

/*
 * Drives the bar code scanner with fake cameras, first as a bare component and then as a routed
 * screen. `installCameras` has to run before rendering, because the page looks for a camera as
 * soon as it is shown. What it returns tells which cameras were opened and how many still run, so
 * the tests can prove that a camera is released.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { RouterView } from 'vue-router'
import { installRoutes, router } from '@/shell/navigation/router.ts'
import { installCameras } from '../../../tests/setup/fakeCamera.ts'
import ScanCodePage from './ScanCodePage.vue'
import ScanCodeRoute from './ScanCodeRoute.vue'

const code = '6901234567892'
const missing = () => page.getByText('未识别到后置摄像头')

test('the camera at the back reads a bar code until it is turned off', async () => {
  const cameras = installCameras(['camera 1, facing front', 'Back Camera', 'Back Ultra Wide'], code)
  const onGetScanResult = vi.fn()
  const screen = await render(ScanCodePage, { props: { show: true, onGetScanResult } })
  // More than one report is awaited: the component goes on reading after the first code, and
  // stopping it is up to its parent.
  await vi.waitFor(() => expect(onGetScanResult.mock.calls.length).toBeGreaterThan(1), 10_000)
  expect(onGetScanResult.mock.calls.every(([text]) => text === code)).toBe(true)
  expect(cameras.opened()).toEqual(['camera-1'])
  expect(missing().query()).toBeNull()

  await screen.rerender({ show: false })
  expect(cameras.running()).toBe(0)
  const reports = onGetScanResult.mock.calls.length
  // A reading still under way when the camera stopped would report within this pause.
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(onGetScanResult).toHaveBeenCalledTimes(reports)

  await screen.rerender({ show: true })
  await vi.waitFor(() => expect(onGetScanResult.mock.calls.length).toBeGreaterThan(reports), 10_000)
  // Unmounted while `show` is still true, so the camera has to be released without being turned
  // off first.
  await screen.unmount()
  expect(cameras.running()).toBe(0)
})

// Browsers leave camera labels empty until permission is given. No name can then point to the
// back, so the page shows its notice, asks for `environment` instead and still reads the code.
test('before its use was allowed the phone names no camera', async () => {
  const cameras = installCameras(['', ''], code)
  const onGetScanResult = vi.fn()
  await render(ScanCodePage, { props: { show: true, onGetScanResult } })
  await expect.element(missing()).toBeVisible()
  await vi.waitFor(() => expect(onGetScanResult).toHaveBeenCalledWith(code), 10_000)
  expect(cameras.opened()).toEqual(['environment'])
})

test('without a camera the page stays usable, and the back arrow reports itself', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  for (const devices of [undefined, { enumerateDevices: async () => [] }]) {
    // An own property hides the browser's getter on the prototype; `configurable` lets the second
    // round define it again.
    Object.defineProperty(navigator, 'mediaDevices', { configurable: true, value: devices })
    const onOnClose = vi.fn()
    const screen = await render(ScanCodePage, { props: { show: true, onOnClose } })
    await expect.element(screen.getByText('将69开头条形码置于屏幕中，即可识别')).toBeVisible()
    await screen.getByRole('button', { name: '返回' }).click()
    expect(onOnClose).toHaveBeenCalledOnce()
    await screen.unmount()
  }
})

test('a refused camera is said', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  installCameras(['back'], code)
  // Replaces the method on the devices installed just above, so the order matters.
  // `NotAllowedError` is what a browser gives when permission is denied.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('no', 'NotAllowedError'))
  await render(ScanCodePage, { props: { show: true } })
  await expect.element(page.getByText('无法使用相机，请检查相机权限')).toBeVisible()
})

test('as a screen it shows the first code and returns to where it was opened', async () => {
  const cameras = installCameras(['back'], code)
  installRoutes([
    { path: '/tools', component: { template: '<p />' } },
    { path: '/scan', component: ScanCodeRoute },
  ])
  // Gives the history an entry before the scanner, to which the back button can return.
  await router.push('/tools')
  await router.push('/scan')
  await render(RouterView, { global: { plugins: [router] } })
  await expect.element(page.getByText(code)).toBeVisible()
  // Unlike the bare component, the screen turns the camera off after the first code.
  expect(cameras.running()).toBe(0)
  await page.getByRole('button', { name: '返回' }).click()
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/tools'))
})

/*
 * Runs the recognition together with its pop-up in a real browser, against a simulated phone,
 * simulated cameras and a backend whose next answer can be set, failed or held back. A code or a
 * photo goes in, the box shows what was found, and the apply spy tells what would reach the form.
 * Several tests hold an answer back or leave the screen, to check that only the newest look-up of
 * a screen on show has any effect. Prepared answers have to be in place before the look-up that is
 * to receive them.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, KeepAlive, ref } from 'vue'
import { RouterView } from 'vue-router'
import type { RecognitionResult } from '@/contract/remote.ts'
import { installRoutes, router } from '@/shell/navigation/router.ts'
import { answerNext, failNext, holdNext, signInVisitor } from '../../../tests/setup/account.ts'
import { back } from '../../../tests/setup/back.ts'
import { installCameras } from '../../../tests/setup/fakeCamera.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import RecognitionPop from './RecognitionPop.vue'
import { useRecognition } from './useRecognition.ts'
import type { Recognition, RecognitionHooks } from './useRecognition.ts'

const codes = { amlodipine: '6901234567892', aspirin: '6999000100206' }
const byCode = '/remote/queryCode'
const byPhoto = '/remind/recognize'
const photo = 'https://pictures.example/box.jpg'
const button = (name: string) => page.getByRole('button', { name, exact: true })
const choice = (name: string) => page.getByRole('radio', { name })
/**
 * A function, so that the dialog is looked for afresh at each use; it comes and goes within a
 * test.
 */
const box = () => page.getByRole('dialog', { name: '智能识别' })

beforeEach(() => signInVisitor())

/** A screen that recognises medicines for somebody whose age is not known yet. */
async function openScreen(single: RecognitionHooks['single'] = 'show') {
  const apply = vi.fn<RecognitionHooks['apply']>()
  const age = ref<number>()
  const isAway = ref(false)
  // Assigned in the screen's setup, which has run by the time render resolves. The composable
  // registers lifecycle hooks and so has to be called there.
  let recognition!: Recognition
  const screen = defineComponent(() => {
    recognition = useRecognition({ single, apply, age: () => age.value })
    const onHandle = () => {
      // The age has to be set first: queryAgain reads it through the hook at once to build its
      // query.
      age.value = 8
      recognition.queryAgain()
    }
    return () => h('main', [h(RecognitionPop, { recognition, takeUserName: '小宝', ageName: '儿童', onHandle })])
  })
  const other = defineComponent(() => () => h('p', '别的页面'))
  // KeepAlive makes leaving the screen deactivate it instead of unmounting it, so the same
  // recognition is there when isAway turns back.
  await render(defineComponent(() => () => h(KeepAlive, () => h(isAway.value ? other : screen))))
  return { recognition, apply, isAway }
}

test.each(['Android', 'IOS', 'HOM', 'OpenHarmony'] as const)(
  'on %s a scanned medicine waits for a yes',
  async (shell) => {
    const phone = hostedBy(shell)
    const { recognition, apply } = await openScreen()
    // Opening the scanner also installs the callbacks through which the phone hands over the code,
    // so it has to come before the delivery.
    recognition.getScanBarCode()
    phone.deliver()
    await expect
      .element(box())
      .toHaveTextContent(/药名：氨氯地平片用药人：小宝（添加年龄信息）推荐用法：一日1次每次1片/)
    await button('我知道了').click()
    expect(apply).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ name: '氨氯地平片' }), 'scanCode')
    await expect.element(box()).not.toBeInTheDocument()
  },
)

test('once the age is known the use is looked up again', async () => {
  const { recognition, apply } = await openScreen()
  // Hands the code over directly, as the phone's callback would; opening a scanner is not needed
  // for a look-up.
  recognition.getScanBarCodeResulte(codes.aspirin)
  await button('（添加年龄信息）').click()
  await expect.element(box()).toHaveTextContent(/小宝（儿童8岁）推荐用法：一日1次每次？片/)
  await button('我知道了').click()
  // The age is not part of the answer: identData adds it from the hook when the candidate is
  // confirmed.
  expect(apply.mock.lastCall![0]).toMatchObject({ dose: '', age: 8 })
})

test('a phone that may not use its camera finds nothing and says nothing', async () => {
  const phone = hostedBy('Android')
  phone.set({ cameraAllowed: false })
  const { recognition } = await openScreen()
  recognition.getScanBarCode()
  phone.deliver()
  // A look-up that had begun would have shown the box before its first await, since this screen
  // shows single candidates.
  expect(recognition.identVisible).toBe(false)
})

/**
 * The first has a dose for each of its two takes, the second a unit that counts as none, and the
 * third no name, so it is filtered out and only two are offered.
 */
const found: RecognitionResult[] = [
  { name: '甲', takeCount: 2, dose: '1;2', unit: '片', repeat_week_frequency: '六' },
  { name: '乙', unit: '无' },
  { name: '' },
]

test('of several candidates one is taken at a time', async () => {
  const { recognition, apply } = await openScreen()
  await answerNext(byPhoto, found)
  // Not awaited, so that the box can be seen while the answer is still under way.
  void recognition.recognisePhoto(photo)
  await expect.element(page.getByRole('status', { name: '识别中,请稍后' })).toBeVisible()
  expect(box().getByRole('button').query()).toBeNull()
  await expect.element(choice('甲')).toBeChecked()
  expect(
    page
      .getByRole('radio')
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual(['药名：甲用法用量：每周六，一日2次每次1片；2片', '药名：乙用法用量：一日？次每次？'])
  await choice('乙').click()
  await button('确定').click()
  // A candidate from a list carries the photo's web address as img, and is applied without the age
  // that a single one gets.
  expect(apply).toHaveBeenLastCalledWith({ name: '乙', unit: '无', img: photo }, 'imageIdentify')

  // Confirming took 乙 off the list and set the index back to 0, so 甲 is now the chosen one. Once
  // it is confirmed too, the list is empty and reopen shows nothing.
  recognition.reopen()
  await expect.element(choice('甲')).toBeChecked()
  await button('确定').click()
  recognition.reopen()
  expect(recognition.identVisible).toBe(false)
  expect(apply).toHaveBeenCalledTimes(2)
})

test('Back wants none of what was found, and the next look-up shows again', async () => {
  // Two visited addresses give the history something to go back to.
  installRoutes(['/first', '/second'].map((path) => ({ path, component: { template: '<p />' } })))
  await router.push('/first')
  await router.push('/second')
  const { recognition, apply } = await openScreen()
  recognition.getScanBarCodeResulte(codes.aspirin)
  await expect.element(button('我知道了')).toBeVisible()
  await back()
  await expect.element(box()).not.toBeInTheDocument()
  recognition.getScanBarCodeResulte(codes.amlodipine)
  await expect.element(box()).toHaveTextContent('氨氯地平片')
  expect(apply).not.toHaveBeenCalled()
})

test('a photo is public while it is being recognised, and no longer', async () => {
  const phone = hostedBy('Android')
  phone.set({ barCode: codes.aspirin })
  const { recognition, apply } = await openScreen('apply')
  // The phone hands the photo to this global function, so it has to be in place before the
  // delivery below.
  const picture = new Promise<string>((resolve) => Object.assign(window, { takePhotoResult: resolve }))
  ;(window as unknown as { AndroidWebView: Record<string, (json: string) => void> }).AndroidWebView.takePhoto!(
    '{"description":"药品"}',
  )
  phone.deliver()
  const base64 = (await picture).replace(/^["']|["']$/g, '')
  // The spy has to be set before the recognition starts, or the request that carries the picture's
  // address would be missed.
  const asked = vi.spyOn(window, 'fetch')
  // A data address is first published under a temporary web address, and only that one is sent to
  // be recognised.
  await recognition.recognisePhoto(`data:image/png;base64,${base64}`)
  // The sandbox reads the medicine from the picture that it fetches.
  expect(apply.mock.lastCall![0]).toMatchObject({ name: '阿司匹林肠溶片' })
  expect(recognition.identVisible).toBe(false)
  // Fetch may have been called with a Request or with a plain address; the picture's own address
  // is the url parameter of one of those calls.
  const address = asked.mock.calls
    .map(([request]) => new URL(String((request as Request).url ?? request), location.href).searchParams.get('url'))
    .find(Boolean)!
  expect(address).toMatch(/community.*\.png$/)
  // Polled, because the picture may remain reachable for a moment.
  await expect.poll(async () => (await fetch(address)).status).toBe(404)
})

test.each<{ how: string; fault: Parameters<typeof failNext>[1]; message: string; photoMessage?: string }>([
  { how: 'is refused', fault: { code: 401, msg: '不认识' }, message: '未识别出可用信息' },
  {
    how: 'fails',
    fault: { code: 500, msg: '识别服务繁忙' },
    message: '未识别出可用信息',
    photoMessage: '识别服务繁忙',
  },
  { how: 'is lost', fault: { lost: true }, message: '未识别出可用信息', photoMessage: '服务器无响应，请稍后重试' },
  { how: 'finds nothing', fault: { data: [] }, message: '未识别出可用信息' },
  { how: 'finds a medicine without a name', fault: { data: { dose: '1' } }, message: '未识别出可用信息' },
])('a look-up that $how closes the pop-up and fills nothing', async ({ fault, message, photoMessage = message }) => {
  const { recognition, apply } = await openScreen()
  await failNext(byCode, fault)
  recognition.getScanBarCodeResulte(codes.aspirin)
  await expect.element(box()).toBeVisible()
  await expect.element(page.getByText(message)).toBeVisible()
  await expect.element(box()).not.toBeInTheDocument()

  await failNext(byPhoto, fault)
  void recognition.recognisePhoto(photo)
  await expect.element(box()).toBeVisible()
  await expect.element(page.getByText(photoMessage)).toBeVisible()
  await expect.element(box()).not.toBeInTheDocument()
  // Neither call may bring anything back: reopen shows the box only if candidates are left, and
  // confirm does nothing while it is hidden.
  recognition.reopen()
  recognition.confirm()
  expect(apply).not.toHaveBeenCalled()
})

test('the second box inherits nothing, and a late answer about the first is dropped', async () => {
  const { recognition, apply } = await openScreen()
  await answerNext(byPhoto, found)
  await recognition.recognisePhoto(photo)
  // Only the next code look-up is held, so the one for aspirin hangs while the second gets its
  // answer.
  const release = await holdNext(byCode)
  recognition.getScanBarCodeResulte(codes.aspirin)
  await answerNext(byCode, { name: '丙' })
  recognition.getScanBarCodeResulte('1')
  await expect.element(box()).toHaveTextContent(/药名：丙.*一日？次每次？/)
  await release()
  // Gives the released answer time to arrive. Without the pause the test could pass before the
  // late answer had a chance to do harm.
  await new Promise((resolve) => setTimeout(resolve, 200))
  await button('我知道了').click()
  // The full list of calls shows that nothing is left of the photo: no img, no earlier candidate,
  // and scanCode as the type.
  expect(apply.mock.calls).toEqual([[{ name: '丙', age: undefined }, 'scanCode']])
})

test('an answer finds nobody once its screen is left', async () => {
  const { recognition, apply, isAway } = await openScreen('apply')
  const release = await holdNext(byCode)
  recognition.getScanBarCodeResulte(codes.aspirin)
  isAway.value = true
  await expect.element(page.getByText('别的页面')).toBeVisible()
  // A code that arrives while the screen is away starts no look-up at all. The held one was
  // overtaken when the screen was deactivated, because stop raises the look-up counter.
  recognition.getScanBarCodeResulte(codes.amlodipine)
  await release()
  await new Promise((resolve) => setTimeout(resolve, 200))
  expect(apply).not.toHaveBeenCalled()
  isAway.value = false
  await expect.element(page.getByText('别的页面')).not.toBeInTheDocument()
  // Leaving during the loading closed the box, and coming back only listens again.
  expect(recognition.identVisible).toBe(false)
})

test('without a shell the page scans by itself, and going back closes the camera first', async () => {
  const cameras = installCameras(['back'], '')
  let recognition!: Recognition
  const screen = defineComponent(() => {
    recognition = useRecognition({ single: 'show', apply: () => {} })
    return () => h('main', [h(RecognitionPop, { recognition })])
  })
  // A real route is needed here, as the test checks where the router stands after going back.
  installRoutes([
    { path: '/first', component: { template: '<p />' } },
    { path: '/add', component: screen },
  ])
  await router.push('/first')
  await router.push('/add')
  await render(RouterView, { global: { plugins: [router] } })
  // No shell takes the request to scan, so isScanning turns true and the page opens its own
  // camera.
  recognition.getScanBarCode()
  await vi.waitFor(() => expect(cameras.running()).toBe(1))
  router.back()
  await vi.waitFor(() => expect(cameras.running()).toBe(0))
  // The first step back is spent on the scanner: the camera has stopped, but the screen is still
  // the current route.
  expect(router.currentRoute.value.path).toBe('/add')

  installCameras(['back'], codes.aspirin)
  recognition.getScanBarCode()
  await expect.element(box()).toHaveTextContent(/阿司匹林肠溶片/)
  // Receiving a code closes the page's scanner before the look-up starts.
  expect(recognition.isScanning).toBe(false)
})

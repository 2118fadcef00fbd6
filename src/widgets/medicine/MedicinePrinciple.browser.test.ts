/*
 * Tests the sheet that explains how a medicine works, with its interactions and its shared
 * picture, and then the form for reporting an error in it. Replies are prepared, failed or held
 * back before the step that sends the request, so that the order of arrival is in the test's
 * hands. The locators at the top are looked up anew at each use, so they follow the sheet through
 * its changes.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { answerNext, failNext, holdNext, signInVisitor } from '../../../tests/setup/account.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import ErrorFeedBack from './ErrorFeedBack.vue'
import MedicinePrinciple from './MedicinePrinciple.vue'

type Props = InstanceType<typeof MedicinePrinciple>['$props']
type Answer = Parameters<typeof answerNext<'/remote/queryEffect'>>[1]

const aspirin = { id: 1, medicineName: '阿司匹林肠溶片', image: 'medicine_3.png' }
const readTaken = async () =>
  ['阿司匹林肠溶片', '华法林钠片', '布洛芬缓释胶囊'].map((medicineName) => ({ medicineName }))
const effect = (result: string) => ({ id: 1, result, badStatus: 0, goodStatus: 0 })
const button = (name: string) => page.getByRole('button', { name, exact: true })
const lines = page.getByRole('dialog').getByRole('listitem')

const open = (props: Props) =>
  render(MedicinePrinciple, { props: { visible: true, details: aspirin, ...props } as Props })

beforeEach(() => signInVisitor())

test('explains the medicine, and closes by its cross and its mask', async () => {
  const onClose = vi.fn()
  const onFeed = vi.fn()
  // Markup in the answer is shown as plain text, and the second line loses its number "2.". A
  // notice, 温馨提示, is the last item.
  await answerNext('/remote/queryEffect', effect('以下是说明\n1. 每次<b>0.5</b>毫克\n2. 抑制血小板\n请遵医嘱'))
  await open({ onClose, onFeed })
  await expect.element(lines.first()).toHaveTextContent('每次<b>0.5</b>毫克')
  expect(
    lines
      .elements()
      .slice(1)
      .map((line) => line.textContent),
  ).toEqual(['抑制血小板', expect.stringContaining('温馨提示')])
  expect(button('相互作用').query()).toBeNull()
  await button('纠错').click()
  expect(onFeed).toHaveBeenCalledOnce()
  await button('关闭').click()
  // `visible` stays true, since the mock does not change it, so the sheet is still there for the
  // second way of closing.
  document.querySelector<HTMLElement>('.van-overlay')!.click()
  expect(onClose).toHaveBeenCalledTimes(2)
})

test('lists the interactions by gravity and tells the reason of one', async () => {
  await open({ readTaken, isPermission: true })
  await button('相互作用').click()
  const bubble = page.getByRole('region', { name: '阿司匹林肠溶片的相互作用' })
  await expect.element(bubble).toHaveTextContent(/严重：\s*华法林钠片.*中度：\s*布洛芬缓释胶囊/)

  await answerNext('/remote/interactReason', '<i>出血</i>风险\n增加')
  await button('华法林钠片').click()
  const reason = page.getByRole('dialog').filter({ hasText: '阿司匹林肠溶片和华法林钠片的相互作用' })
  await expect.element(reason).toHaveTextContent('<i>出血</i>风险')
  await reason.getByRole('button', { name: '确认' }).click()
  await expect.element(bubble).toBeVisible()
  await lines.first().click({ position: { x: 5, y: 5 } })
  await expect.element(bubble).not.toBeInTheDocument()
})

test('a wait for a reason ends with the sheet that asked', async () => {
  const screen = await open({ readTaken, isPermission: true })
  await button('相互作用').click()
  const release = await holdNext('/remote/interactReason')
  await button('华法林钠片').click()
  await expect.element(page.getByText('正在查询')).toBeVisible()
  await screen.rerender({ visible: false })
  // The reply is still held here: closing the sheet must be enough to end the wait. The release at
  // the end keeps the request from staying open.
  await expect.element(page.getByText('正在查询')).not.toBeInTheDocument()
  await release()
})

test('an answer about another medicine is not shown, and a failed one is asked for again', async () => {
  // The reply about the first medicine is held until the second has been answered, so it arrives
  // last.
  const release = await holdNext('/remote/queryEffect')
  const screen = await open({})
  await answerNext('/remote/queryEffect', effect('无'))
  await screen.rerender({ details: { id: 2, medicineName: '神秘丸' } })
  await expect.element(lines).toHaveTextContent('无法找到名为“神秘丸”')
  await release()
  // Nothing on the page tells when the late reply has been dealt with, so the test gives it 200 ms
  // to show up.
  await new Promise((resolve) => setTimeout(resolve, 200))
  await expect.element(lines).toHaveTextContent('无法找到名为“神秘丸”')

  await failNext('/remote/queryEffect', { status: 500 })
  await screen.rerender({ details: { ...aspirin } })
  await expect.element(page.getByText('服务器内部错误，请稍后重试')).toBeVisible()
  expect(lines.query()).toBeNull()
  await screen.rerender({ visible: false })
  // A failure is not kept as an answer: opening again asks anew.
  await screen.rerender({ visible: true })
  await expect.element(lines.first()).toBeVisible()
})

test('a reply without a text ends the waiting', async () => {
  await answerNext('/remote/queryEffect', {} as Answer)
  await open({})
  await expect.element(page.getByText('暂无作用原理说明')).toBeVisible()
})

test('shares the explanation as a picture', async () => {
  hostedBy('Android')
  const { AndroidWebView } = window as unknown as { AndroidWebView: Record<'wxShareImage', (json: string) => void> }
  const shared = vi.spyOn(AndroidWebView, 'wxShareImage')
  await open({})
  await expect.element(lines.first()).toBeVisible()
  await button('分享').click()
  await vi.waitFor(() => expect(shared).toHaveBeenCalledOnce())
  const picture = new Image()
  picture.src = JSON.parse(shared.mock.calls[0]![0]).base64
  await picture.decode()
  // The whole card, 22 rem wide, in twice its size.
  expect(picture.naturalWidth).toBe(704)
  expect(picture.naturalHeight).toBeGreaterThan(500)
  // The card drawn for the picture leaves the page afterwards.
  expect(document.querySelector('.share-card')).toBeNull()
})

test('an error report goes out once, and keeps what was typed until it has arrived', async () => {
  await signInVisitor()
  const onClose = vi.fn()
  const screen = await render(ErrorFeedBack, { props: { visible: true, name: '药物原理-阿司匹林', onClose } })
  const text = screen.getByRole('textbox')
  const send = button('添加')
  await text.fill('第二条过时')
  await expect.element(send).toBeDisabled()
  // One cause is chosen, then a second, then the first is taken back: what was typed stays, with
  // the line of 未更新 behind it.
  await button('其他').click()
  await button('未更新').click()
  await button('其他').click()

  await failNext('/explore/addWrongDesc', { code: 401, msg: '请稍后再试' })
  await send.click()
  await expect.element(page.getByText('请稍后再试')).toBeVisible()
  await expect.element(text).toHaveValue('第二条过时\n未更新：\n')
  expect(onClose).not.toHaveBeenCalled()

  const release = await holdNext('/explore/addWrongDesc')
  // The failed attempt above is in the timings too; once they are cleared, the list counts just
  // this sending.
  performance.clearResourceTimings()
  const element = send.element() as HTMLElement
  // Both clicks come in one task, before Vue can redraw the button as disabled, so the form itself
  // must hold back the second.
  element.click()
  element.click()
  await release()
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce())
  expect(performance.getEntriesByType('resource').filter(({ name }) => name.includes('addWrongDesc'))).toHaveLength(1)

  await screen.rerender({ visible: false })
  await screen.rerender({ visible: true })
  await expect.element(text).toHaveValue('')
  expect(button('未更新').element().getAttribute('aria-pressed')).toBe('false')
})

/*
 * Takes the indicator screen of a case through pinning, moving, unbinding and recording, and
 * compares the order of the rows after each step. The steps build on one another: every expected
 * order follows from the pins left by the steps before it.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { $get, $post } from '@/shell/backend/http.ts'
import { $routPush, goBack } from '@/shell/navigation/router.ts'
import { failNext, signInMother, signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const message = (text: string) => expect.element(page.getByText(text)).toBeVisible()
const order = () => [...document.querySelectorAll('.health-metric-row strong')].map(({ textContent }) => textContent)
const row = (name: string) => page.getByRole('listitem').filter({ hasText: name })
const inRow = (name: string, action: string) => row(name).getByRole('button', { name: action, exact: true })
/**
 * Rows are redrawn after a tap, so the order is polled and not read once.
 */
const stands = (names: string[]) => vi.waitFor(() => expect(order()).toEqual(names))

test('indicators are pinned, moved and unbound, and stand so at the next visit', async () => {
  await signInRegistered()
  const tagList = ['bodyTemper', 'weight', 'glucose'].map((type) => ({ type }))
  const caseId = String(
    (await $post('/case/addCase', { caseName: '感冒', flagModel: { id: 1, tagList } })).data.data!.id,
  )
  await failNext('/case/caseDetail', { code: 1005 })
  await openScreen('/caseMetrics', { caseId })
  await message('指标加载失败')
  await button('重试').click()
  await button('管理').click()
  // The names are taken from the screen, so the test doesn't depend on the order in which the
  // indicators first stand.
  const [first, second, third] = order() as [string, string, string]

  await inRow(second, '置顶').click()
  // A single pin has no neighbour to change places with, so both directions are closed.
  await expect.element(inRow(second, '上移')).toBeDisabled()
  await expect.element(inRow(second, '下移')).toBeDisabled()
  await inRow(third, '置顶').click()
  // A new pin goes in front of the older ones, and unpinned rows follow.
  await stands([third, second, first])
  await inRow(third, '下移').click()
  await stands([second, third, first])
  // From here only pinned rows are shown, so the first indicator is missing from the next orders.
  await button('已置顶2').click()
  await stands([second, third])

  await failNext('/case/deleteFlag', { code: 401, msg: '稍后再试' })
  await inRow(second, '解除绑定').click()
  await button('确认').click()
  await message('稍后再试')
  // A refused unbinding must leave both the row and its pin.
  await stands([second, third])
  // The backend unbinds but its answer is lost; reading the case again shows that the indicator is
  // gone, which counts as success.
  await failNext('/case/deleteFlag', { lost: true, done: true })
  await inRow(second, '解除绑定').click()
  await button('确认').click()
  await stands([third])

  goBack()
  await isAt('/remindMeds')
  await $routPush({ path: '/caseMetrics', query: { caseId } })
  // The pins are read anew from the device: the third is still pinned, and the first follows
  // unpinned.
  await stands([third, first])
  const { flagList } = (await $get('/case/caseDetail', { id: caseId })).data!
  expect(flagList).toHaveLength(2)
})

test('a value is recorded from its row, by the owner of a case and by the person whom it is about', async () => {
  await signInRegistered({ family: ['cases'] })
  const { id } = (await $get('/case/caseList', { type: 1 })).data!.find(({ caseName }) => caseName === '高血压随访')!
  await openScreen('/caseMetrics', { caseId: String(id) })
  await button(/^记录妈妈的血压/).click()
  await page.getByRole('textbox', { name: '收缩压' }).fill('151')
  await page.getByRole('textbox', { name: '舒张压' }).fill('95')
  await button('添加记录').click()
  await message('151/95')

  goBack()
  // The screen has to be left before the other user signs in, so that it is opened afresh for her.
  await isAt('/remindMeds')
  await signInMother()
  await $routPush({ path: '/caseMetrics', query: { caseId: String(id) } })
  await button(/^记录妈妈的血压/).click()
  await expect.element(button('添加记录')).toBeVisible()
})

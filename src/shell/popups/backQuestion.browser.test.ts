import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { holdNext, signInRegistered } from '../../../tests/setup/account.ts'
import { back } from '../../../tests/setup/back.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'
import { $routPush } from '../navigation/router.ts'

const button = (name: string) => page.getByRole('button', { name, exact: true })

test.each([
  { path: '/addCase', hint: '名称(必填)' },
  { path: '/addRecheck', hint: '复诊内容' },
  { path: '/addVirtualMedicine', hint: '请输入药物名称' },
  { path: '/createTreatment', hint: '例如：糖皮质激素减量方案' },
])(
  'Back from $path asks each time before it drops what was typed, and not after a mere look',
  async ({ path, hint }) => {
    await signInRegistered()
    await openScreen('/my')
    const field = page.getByPlaceholder(hint)
    await $routPush(path)
    await field.click()
    await back()
    await isAt('/my')

    await $routPush(path)
    await field.fill('血压')
    for (const leave of [back, back, () => button('返回').click()]) {
      await leave()
      await button('继续编辑').click()
      await expect.element(field).toHaveValue('血压')
    }
    await back()
    await button('放弃修改').click()
    await isAt('/my')
  },
)

test('what is being saved keeps its user, and is still there when that fails', async () => {
  await signInRegistered()
  await openScreen('/addCase')
  const field = page.getByPlaceholder('名称(必填)')
  await field.fill('血压')
  const release = await holdNext('/case/addCase', { code: 401, msg: '稍后再试' })
  await button('创建诊籍').click()
  await expect.element(button('创建诊籍')).toBeDisabled()
  for (const leave of [back, () => button('返回').click()]) {
    await leave()
    await expect.element(page.getByText('正在保存，请稍候')).toBeVisible()
  }
  await release()
  await expect.element(page.getByText('稍后再试')).toBeVisible()
  await expect.element(field).toHaveValue('血压')
  await back()
  await button('继续编辑').click()
  // Stored, it holds nobody.
  await button('创建诊籍').click()
  await isAt('/medicalRecordDetails')
})

import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { signInRegistered } from '../../../tests/setup/account.ts'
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

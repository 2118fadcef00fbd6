import { expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import type { Case } from '../../src/contract/case.ts'
import type { Remind } from '../../src/contract/remind.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })

test('a case made on the way from a new reminder belongs to its person, and the reminder to the case', async () => {
  const stored = await newLogin({ registered: true, family: ['reminds'] })
  const page = await openApp({ shell: 'Android', path: '/addReminder', stored })
  await page.getByRole('textbox', { name: '药名' }).fill('美林')
  await button(page, /^用药人/).click()
  await button(page, '小宝').click()
  await button(page, /^诊籍/).click()
  await button(page, '+ 新增诊籍').click()

  await page.getByText('儿童发烧').click()
  await page.getByPlaceholder('名称(必填)').fill('小宝发烧')
  expect(await page.locator('.addCase-input').inputValue()).toBe('小宝')
  await button(page, '创建诊籍').click()

  await button(page, '诊籍 小宝发烧').waitFor()
  expect(await page.getByRole('textbox', { name: '药名' }).inputValue()).toBe('美林')
  await page.getByRole('switch', { name: '总览' }).click()
  await page.getByRole('textbox', { name: '每次剂量' }).fill('5')
  await button(page, '保存').click()
  await page.waitForURL((url) => url.hash.startsWith('#/remindMeds'))

  const cases = await api<Case[]>(stored.token!, '/case/caseList?type=1')
  const [made, ...others] = cases.filter(({ caseName }) => caseName === '小宝发烧')
  expect(others).toEqual([])
  expect(made).toMatchObject({ nickName: '小宝', modelId: 1 })
  const reminds = await api<Remind[]>(stored.token!, '/remind/getRemindList1')
  expect(String(reminds.find(({ medicineName }) => medicineName === '美林')?.caseId)).toBe(String(made!.id))
})

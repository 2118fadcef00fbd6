/*
 * Turns typed sentences into reminders. One that is too short is sent back to be entered again, a
 * full one is saved from its preview and compared with the record on the server, and a third goes
 * on to the editor, which must have taken over its name and weekdays.
 */
import { expect, test } from 'vitest'
import type { Remind } from '../../src/contract/remind.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

test('a sentence becomes a reminder, and what it left out is set in the editor', async () => {
  const login = await newLogin({ family: true, registered: true })
  const page = await openApp({ shell: 'HOM', path: '/remindMeds', stored: login })
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const say = async (sentence: string) => {
    await button('添加用药提醒').tap()
    await button('一句话添加').tap()
    await page.getByRole('textbox', { name: '用药安排' }).fill(sentence)
    await button('继续').tap()
  }

  // A name alone says neither when nor how much, so the sheet asks for more.
  await say('叶酸')
  await page.getByText('信息有点少').waitFor()
  await button('重新输入').tap()
  await page.getByRole('textbox', { name: '用药安排' }).fill('给妈妈吃叶酸，隔天早上8点一片，吃两周')
  await button('继续').tap()
  // Looks only inside the preview, as the same words also stand in the sentence that was typed.
  for (const text of ['叶酸', '妈妈', '隔天一次', '08:00']) await page.locator('.plan').getByText(text).waitFor()
  await button('确认并保存').tap()
  await page.getByText('新增成功').waitFor()
  await page.getByRole('listitem').filter({ hasText: '叶酸' }).getByText('妈妈').waitFor()
  const reminds = await api<Remind[]>(login.token!, '/remind/getRemindList1')
  // Exactly one record may carry the name. Every other day is stored as repeatFrequency 1, and
  // "早上8点一片" as 08:00 with dose 1.
  expect(reminds.filter(({ medicineName }) => medicineName === '叶酸')).toEqual([
    expect.objectContaining({ takeTime: '08:00', dose: '1', repeatFrequency: 1, remindWay: '3' }),
  ])

  await say('维生素B，每周一、四晚上吃两片')
  await page.getByText('编辑更多设置').tap()
  await page.waitForURL(/addReminder/)
  // Polled, since the address can change before the editor has filled its fields.
  await expect.poll(() => page.getByRole('textbox', { name: '药名' }).inputValue()).toBe('维生素B')
  // Monday and Thursday make twice a week.
  await page.getByText('每周2次').first().waitFor()
})

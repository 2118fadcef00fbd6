/*
 * Opens the sheet of one medicine and reads its bubble of interactions, with reminders stored
 * through the backend beforehand. The taker has two medicines, and a third belongs to a family
 * member.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { isSuccess } from '@/contract/core.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { signInRegistered } from '../../../tests/setup/account.ts'
import { addReminds } from '../../../tests/setup/home.ts'
import PrincipleSheet from './PrincipleSheet.vue'

test('a medicine meets all that its taker takes, due today or not, and nothing of the family', async () => {
  await signInRegistered()
  const { data } = await $post('/remind/addTakeUser', { nickName: '妈妈', userCategory: 1 })
  // Narrows the answer to a success, so that the id of the new member can be read below.
  if (!isSuccess(data)) throw new Error('no member')
  await addReminds(
    { medicineName: '阿司匹林肠溶片' },
    { medicineName: '华法林钠片', remindTime: '2025-01-06', executeFrequency: 1, repeatFrequency: 300 },
    { medicineName: '布洛芬缓释胶囊', takeUser: data.data.id },
  )
  const card = (await $get('/remind/getRemindList1')).data!.find(({ medicineName }) => medicineName.startsWith('阿司'))!
  await render(PrincipleSheet, { props: { visible: true, card, isPermission: true } })
  await page.getByRole('button', { name: '相互作用' }).click()
  const bubble = page.getByRole('region', { name: '阿司匹林肠溶片的相互作用' })
  // This has to come first: it waits until the bubble is filled. An empty bubble would pass the
  // next check without proving anything.
  await expect.element(bubble).toHaveTextContent('华法林钠片')
  await expect.element(bubble).not.toHaveTextContent('布洛芬缓释胶囊')
})

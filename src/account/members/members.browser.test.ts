/*
 * Checks the family screen and the panel of a single member: what is shared with him, adding,
 * editing and removing him, and who may set reminders. The tests sign in an account, many with a
 * ready-made family that includes 妈妈, or add a relative by a direct request. `failNext` then
 * spoils a single request, so that a test can see the failure told on the screen and, where it
 * goes on, repeat the step with success.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { $post, $read } from '@/shell/backend/http.ts'
import { isTold } from '@/shell/state/tellScreens.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, signInMother, signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'

/**
 * `exact` concerns names given as strings. The button of 妈妈 carries more text than her name, so it
 * is found by the pattern /^妈妈/, while '外公' matches in full.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })

test('a member shows what is shared with him, leads there, and his panel is open again afterwards', async () => {
  await signInRegistered({ family: true })
  await openScreen('/memberFamily')
  await expect.element(page.getByText('诊籍共享')).toBeVisible()
  await button(/^妈妈/).click()
  await page.getByRole('button', { name: /高血压随访/ }).click()
  await isAt('/medicalRecordDetails')
  // Leaving for the case took the panel off the screen; going back must restore it, not just the
  // list of members.
  window.history.back()
  await expect.element(page.getByText('成员详情')).toBeVisible()
})

// Each row brings its own check, since one form names the person in a button and the other in a
// combobox. It is a function so that it starts looking only after `isAt` has found the form open.
test.each([
  ['添加协作用药提醒', '/addReminder', () => expect.element(button(/^用药人：.*妈妈/)).toBeVisible()],
  ['添加协作诊籍', '/addCase', () => expect.element(page.getByRole('combobox')).toHaveValue('妈妈')],
])('from a member’s panel "%s" is for him, not for the user', async (row, path, isForHim) => {
  await signInRegistered({ family: true })
  await openScreen('/memberFamily')
  await button(/^妈妈/).click()
  await button('＋ 添加协作项目').click()
  await button(row).click()
  await isAt(path)
  await isForHim()
})

test('who may add reminders is stored only when it could be read, and binds the other account', async () => {
  await signInRegistered({ family: true })
  // Kept because signing in as the mother replaces the token, and the end of the test needs the
  // daughter's view again.
  const daughter = localStore.get('token')!
  await signInMother()
  // Only the next request fails, so 重试 below gets the real list, and the switch can be used.
  await failNext('/remind/listAllow', { status: 500 })
  await openScreen('/memberFamily')
  await button('权限管理').click()
  await expect.element(page.getByText('权限没有加载出来')).toBeVisible()
  await button('重试').click()
  await page.getByRole('switch', { name: '亲友' }).click()
  await button('确定').click()
  await expect.element(page.getByText('操作成功')).toBeVisible()
  // Only category 1 was switched off; category 2 must come through the saving unchanged.
  expect(await $read('/remind/listAllow')).toMatchObject([
    { userCategory: 1, allow: false },
    { userCategory: 2, allow: true },
  ])
  // Swapping the token is enough to make the following request as the daughter, without going
  // through a login.
  localStore.set('token', daughter)
  const mother = (await $read('/remind/takeUserList'))!.find(({ nickName }) => nickName === '妈妈')
  expect(mother?.remindAllowList).toMatchObject([{ userCategory: 1, allow: false }, { allow: true }])
})

test('an invitation becomes a poster that the shell shares; without a code there is none', async () => {
  const phone = hostedBy('IOS')
  await signInRegistered()
  await openScreen('/memberFamily')
  await button('添加').click()
  await page.getByText('邀请添加').click()
  await failNext('/remind/sharetakeuser/add', { code: 1005 })
  await button('确定').click()
  await expect.element(page.getByText('操作失败，请重试')).toBeVisible()
  // The second click works only if the failed attempt has left the dialog open.
  await button('确定').click()
  // Ten seconds instead of the usual one, as the poster has to be made before the shell is asked
  // to share it.
  await vi.waitFor(() => expect(phone.actions.some(({ operation }) => operation === 'sharePicture')).toBe(true), 10_000)
})

test('whoever removes his mother, or closes his account, reads which medicines she is no longer reminded of', async () => {
  await signInRegistered({ family: ['reminds'] })
  await openScreen('/memberFamily')
  await button(/^妈妈/).click()
  await button('移除成员').click()
  // The pattern demands these three names in this order, joined by 、. The same locator serves for
  // closing the account further down, so both warnings must name the same medicines.
  const lost = page.getByText(/妈妈.*氨氯地平片、二甲双胍片、阿托伐他汀钙片/)
  await expect.element(lost).toBeVisible()
  // This reminder does not end with the removal, and naming it would announce a loss that does not
  // happen.
  await expect.element(lost).not.toHaveTextContent('维生素D滴剂')
  await button('取消').click()

  // Without an answer nobody may believe that nothing ends.
  await failNext('/remind/getRemindList1', { status: 500 })
  // The dialog just cancelled may still be closing, and it has a button with the same label.
  // Without `first` two matches would be an error.
  await button('移除成员').first().click()
  await expect.element(page.getByText('你们为对方设置的用药提醒可能会停止')).toBeVisible()
  await button('取消').click()

  await $routPush('/accountDetails')
  await button('注销账号').click()
  await expect.element(lost).toBeVisible()
  await button('取消').click()
})

test('who looks at his phone again finds whom somebody has added meanwhile', async () => {
  await signInRegistered({ family: true })
  await openScreen('/memberFamily')
  await expect.element(button(/^妈妈/)).toBeVisible()
  // Sent past the screen, which therefore has no reason of its own to read the list again.
  await $post('/remind/addTakeUser', { nickName: '外公', userCategory: 1 })
  // The test page never really leaves the foreground, so the event of coming back to it is sent by
  // hand.
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.element(button('外公')).toBeVisible()
})

test('a deleted member is gone, a refused deletion says why', async () => {
  await signInRegistered()
  await $post('/remind/addTakeUser', { nickName: '外公', userCategory: 1 })
  await openScreen('/memberFamily')
  await button('外公').click()
  await failNext('/remind/deleteTakeUser', { code: 401, msg: '还有共享的提醒' })
  await button('移除成员').click()
  // Looked up inside the dialog, because the button in the panel has the same label.
  await page.getByRole('dialog', { name: '移除「外公」？' }).getByText('移除成员').click()
  await expect.element(page.getByText('还有共享的提醒')).toBeVisible()
  // 外公 and the one record that the account had before him: the refusal deleted nothing.
  expect(await $read('/remind/takeUserList')).toHaveLength(2)

  // His reminders leave the home screen also where no answer tells that he is gone.
  isTold('reminders')
  await button('外公').click()
  // The deletion is carried out but its answer is lost, so the screen has to find out by itself
  // that he is gone.
  await failNext('/remind/deleteTakeUser', { lost: true, done: true })
  await button('移除成员').click()
  await page.getByRole('dialog', { name: '移除「外公」？' }).getByText('移除成员').click()
  await expect.element(button('外公')).not.toBeInTheDocument()
  // The earlier call, whose result is dropped, uses up any mark left from before, so this one
  // comes from the deletion.
  expect(isTold('reminders')).toBe(true)
})

test('who edits a member from his panel is back in it, and what could not be read of it does not show as empty', async () => {
  await signInRegistered({ family: ['reminds'] })
  // Set before the screen opens, so that its first reading of the reminders is the one that fails.
  await failNext('/remind/getRemindList1', { status: 500 })
  await openScreen('/memberFamily')
  await button(/^妈妈/).click()
  await expect.element(page.getByText('用药没有全部加载出来')).toBeVisible()
  await button(/重试/).click()
  await expect.element(page.getByText('我共享给TA · 可编辑').first()).toBeVisible()
  await button('编辑').click()
  await page.getByPlaceholder('请输入姓名或昵称').fill('母亲')
  await button('保存').click()
  // Searched within the dialog, since the list behind it can show the new name too and would prove
  // nothing about the panel.
  await expect.element(page.getByRole('dialog', { name: '成员详情' }).getByText('母亲')).toBeVisible()
})

/*
 * Mounts the invitation box in a browser and follows an answer through to what the backend then
 * holds. Each test first acts as the inviter, who creates the chest or case, and then calls
 * `signInRegistered` again, so that the guest is the current account when the box appears. The
 * invitation travels through the `inviteResult` entry of `localStore`, which must be written
 * before `open`, since `useInvitation` looks there on mounting. Whether that entry is still there
 * afterwards tells if the question would be asked again.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { $post, $read } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, signInRegistered } from '../../../tests/setup/account.ts'
import InvitationBox from './InvitationBox.vue'

/**
 * `useInvitation` calls `useRoute`, hence the router plugin. The returned spy is how a test learns
 * that the joining went through.
 */
const open = async (type: 'medicine' | 'case') => {
  const onJoined = vi.fn()
  await render(InvitationBox, { props: { type, onJoined }, global: { plugins: [router] } })
  return onJoined
}

test('who accepts an invitation joins the chest or case, and its log says so', async () => {
  const { id: inviter } = await signInRegistered()
  const chest = (await $post('/medicine/addMedicineChest', { medicineChestName: '老家', type: 2 })).data.data!
  const inCase = (await $post('/case/addCase', { caseName: '高血压' })).data.data!
  await signInRegistered()
  localStore.set('userName', '小妹')
  const asked = { createBy: inviter, username: '妈妈' }

  // `chesetId` carries the id for either kind, here that of a case. The medicine box is mounted
  // first and has to ignore this invitation: if both boxes opened, the click on 同意 would match two
  // buttons and fail.
  localStore.writeJson('inviteResult', { ...asked, type: 'case', chesetId: inCase.id, name: '高血压' })
  await open('medicine')
  const onCaseJoined = await open('case')
  await expect.element(page.getByText('加入【高血压】共享诊籍')).toBeVisible()
  await page.getByRole('button', { name: '同意' }).click()
  await vi.waitFor(() => expect(onCaseJoined).toHaveBeenCalledOnce())
  expect(await $read('/case/caseList', { type: 2 })).toMatchObject([{ id: inCase.id }])

  localStore.writeJson('inviteResult', { ...asked, type: 'chest', chesetId: chest.id, name: '老家' })
  // A new box is needed, because the first medicine box looked when it was mounted and found only
  // the case.
  const onJoined = await open('medicine')
  await page.getByRole('button', { name: '同意' }).click()
  await vi.waitFor(() => expect(onJoined).toHaveBeenCalledOnce())
  expect(localStore.has('inviteResult')).toBe(false)

  const inChest = async () => (await $read('/medicine/getShareMedicineChestInfo', { medicineChestId: chest.id }))!
  // The log entry is sent without being awaited, so it may arrive after `onJoined` was called.
  await vi.waitFor(async () => expect((await inChest()).medicineChestRecordList).toHaveLength(1))
  const [entry] = (await inChest()).medicineChestRecordList
  // `operatorName` holds the inviter's id, not a name: `useInvitation` passes `createBy` there.
  // Both sides become strings, as an id may be a number or a string.
  expect(String(entry!.operatorName)).toBe(String(inviter))
  expect(JSON.parse(entry!.operatorType)).toMatchObject({ type: 6, pushBy: '小妹' })
  expect((await inChest()).userList.map(({ userId }) => String(userId))).toContain(String(accountId()))
})

test('an old invitation to a case that was deleted since is told as such, and not asked about again', async () => {
  const { id: createBy } = await signInRegistered()
  const { id } = (await $post('/case/addCase', { caseName: '高血压' })).data.data!
  // Deleted before the guest answers, so the invitation itself is well-formed and only the joining
  // can discover the loss.
  await $post('/case/deleteCase', { id })
  await signInRegistered()
  localStore.writeJson('inviteResult', { createBy, username: '妈妈', type: 'case', chesetId: id, name: '高血压' })
  await open('case')
  await page.getByRole('button', { name: '同意' }).click()
  await expect.element(page.getByText('邀请已失效，对方可能已删除')).toBeVisible()
  expect(localStore.has('inviteResult')).toBe(false)
})

test('who declines after an answer that was lost hears that he may have joined all the same', async () => {
  const { id: createBy } = await signInRegistered()
  const chest = (await $post('/medicine/addMedicineChest', { medicineChestName: '老家', type: 2 })).data.data!
  await signInRegistered()
  localStore.writeJson('inviteResult', { createBy, username: '妈妈', type: 'chest', chesetId: chest.id, name: '老家' })
  await open('medicine')
  // The failed answer has to leave the box open with its invitation, or there would be nothing
  // left to decline below.
  await failNext('/medicine/chestBindUser', { lost: true, done: true })
  await page.getByRole('button', { name: '同意' }).click()
  await expect.element(page.getByText('服务器无响应')).toBeVisible()
  await page.getByRole('button', { name: '拒绝' }).click()
  await expect.element(page.getByText('刚才的“同意”可能已经生效')).toBeVisible()
})

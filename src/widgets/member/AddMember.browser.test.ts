/*
 * Drives the member sheet in a browser and checks both what the backend keeps and which events the
 * screen hears. Each test mounts the sheet through `open`, acts on it through the shared locators,
 * waits for an event or a visible change, and then reads the list afresh with `members`. The
 * screen owns `addPersonnelFlag`, so closing and reopening are played by rerendering with that
 * prop. `failNext` and `holdNext` must be set up before the click whose request they affect.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import type { TakeUser } from '@/contract/takeUser.ts'
import { $get } from '@/shell/backend/http.ts'
import { localStore, sessionFlags } from '@/shell/state/storage.ts'
import { told } from '@/shell/tour/link.ts'
import { failNext, holdNext, signInRegistered, signInVisitor } from '../../../tests/setup/account.ts'
import AddMember from './AddMember.vue'
import type { MemberForm } from './useMemberForm.ts'

const thisYear = new Date().getFullYear()
/**
 * The empty `id` is what sends a save down the creating path; the empty `avatar` is filled in as
 * 'default'.
 */
const newMember: MemberForm = { id: '', nickName: '', avatar: '', userCategory: 1 }
const link = '/remind/inviteFamilyUser'

const name = page.getByRole('textbox', { name: '姓名或昵称' })
const age = page.getByRole('textbox', { name: '年龄' })
const account = page.getByRole('textbox', { name: '关联账号' })
const button = (text: string) => page.getByRole('button', { name: text, exact: true })

/**
 * Tests take this list by position: the user's own record first, then the mother, then the child.
 */
const members = async (): Promise<TakeUser[]> => (await $get('/remind/takeUserList')).data ?? []
const named = async (nickName: string) => (await members()).filter((member) => member.nickName === nickName)
/** What was asked of the backend, but for the lists that the test itself reads. */
const requests = () =>
  performance
    .getEntriesByType('resource')
    .map(({ name: url }) => /\/api\/remind\/(?!takeUserList)(.*)/.exec(url)?.[1])
    .filter(Boolean)

type Props = InstanceType<typeof AddMember>['$props']

/**
 * Mounts the sheet open, with a spy for each event. `more` can replace the default props but not
 * the spies, which are spread last.
 */
async function open(formData: MemberForm, more: Props = {}) {
  const events = { okAddTakeUser: vi.fn(), savedLate: vi.fn(), clean: vi.fn(), handleAddAvatar: vi.fn() }
  const {
    okAddTakeUser: onOkAddTakeUser,
    savedLate: onSavedLate,
    clean: onClean,
    handleAddAvatar: onHandleAddAvatar,
  } = events
  const listeners = { onOkAddTakeUser, onSavedLate, onClean, onHandleAddAvatar }
  const props: Props = { addPersonnelFlag: true, formData, ...more, ...listeners }
  const screen = await render(AddMember, { props })
  // Resource timings belong to the page, not to one test. Clearing them after mounting lets
  // `requests` list only what the test's own actions cause.
  performance.clearResourceTimings()
  return { screen, ...events }
}

let phone: string
// The order counts: the visitor signs in last and is the one the test runs as, while `phone`
// belongs to another, registered account that can be linked. Clearing in between removes what the
// first sign-in left in the local store.
beforeEach(async () => {
  phone = (await signInRegistered()).phone!
  localStore.clear()
  await signInVisitor({ family: true })
})

test('a new member is kept, with the age as a birthday', async () => {
  const { okAddTakeUser } = await open(newMember)
  await button('添加成员').click()
  await expect.element(page.getByText('请输入姓名或昵称').last()).toBeVisible()
  await expect.element(name).toHaveFocus()
  // A missing name stops the save before even the account check is sent.
  expect(requests()).toEqual([])

  await name.fill(' 外婆 ')
  await page.getByRole('radio', { name: '医护成员' }).click()
  await expect.element(button('减少')).toBeDisabled()
  await button('增加').click()
  await expect.element(age).toHaveValue('1')
  await age.fill('999')
  // The age is capped so that the birth year is not before 1900: in 2025, 999 becomes 125.
  await expect.element(age).toHaveValue(String(thisYear - 1900))
  await expect.element(button('增加')).toBeDisabled()
  // The leading zero is dropped by the conversion to a number: '070' counts as 70, which gives 1
  // January seventy years back.
  await age.fill('070')
  await button('添加成员').click()

  await vi.waitFor(() => expect(okAddTakeUser).toHaveBeenCalledOnce())
  const [kept] = await named('外婆')
  expect(kept).toMatchObject({ avatar: 'default', userCategory: 2, birthday: `${thisYear - 70}-01-01` })
  expect(okAddTakeUser).toHaveBeenCalledWith(kept)
})

test('an account that may not be linked leaves the member unsaved, and what was typed', async () => {
  const { okAddTakeUser } = await open(newMember)
  await name.fill('外婆')
  await account.fill('1380013800')
  await button('添加成员').click()
  await expect.element(page.getByText('该用户未注册')).toBeVisible()
  // Ten digits are no mobile number, so the text is sent as `id`, not as `phone`. The check comes
  // before the creation, hence no `addTakeUser` follows a refusal.
  expect(requests()).toEqual(['checkUser?id=1380013800'])
  expect(await named('外婆')).toEqual([])
  await expect.element(name).toHaveValue('外婆')
  await expect.element(account).toHaveValue('1380013800')
  expect(okAddTakeUser).not.toHaveBeenCalled()
})

test('a member whose answer was lost is found, not added again', async () => {
  const { okAddTakeUser } = await open(newMember)
  await name.fill('外婆')
  // The backend keeps the member but its answer is lost. The save must then recognise the stored
  // one by name, category, avatar and birthday.
  await failNext('/remind/addTakeUser', { lost: true, done: true })
  await button('添加成员').click()
  await vi.waitFor(() => expect(okAddTakeUser).toHaveBeenCalledOnce())
  expect(await named('外婆')).toEqual([okAddTakeUser.mock.calls[0]![0]])
})

test('when the account could not be asked, the next tap asks again and nobody is added twice', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { okAddTakeUser } = await open(newMember)
  await name.fill('外婆')
  await account.fill(phone)
  // The account check and the creation succeed and only the invitation fails, so the member exists
  // without a link.
  await failNext(link, { status: 500 })
  await button('添加成员').click()
  // The label changes because the sheet now holds the `id` of the kept member; a further tap
  // updates that record.
  await expect.element(button('保存')).toBeEnabled()
  expect(okAddTakeUser).not.toHaveBeenCalled()
  // The flag is written only after an accepted invitation.
  expect(sessionFlags.get('pendingLinkTakeUser')).toBeNull()

  // A changed name makes the second save send an update before it invites again. The typed account
  // is still in its field, since only a finished save or closing empties it.
  await name.fill('外婆家')
  await button('保存').click()
  await vi.waitFor(() => expect(okAddTakeUser).toHaveBeenCalledOnce())
  const [kept, ...others] = (await members()).filter(({ nickName }) => nickName.startsWith('外婆'))
  expect(others).toEqual([])
  expect(okAddTakeUser).toHaveBeenCalledWith(kept)
  expect(kept!.nickName).toBe('外婆家')
  expect(sessionFlags.get('pendingLinkTakeUser')).toBe(String(kept!.id))
  expect(localStore.readJson('memberPhones')).toEqual({ [kept!.id]: phone })
})

test('closed after the member was kept but not linked, the screen and the tour still hear of the member', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { okAddTakeUser, clean } = await open(newMember)
  await name.fill('外婆')
  await account.fill(phone)
  await failNext(link, { lost: true })
  await button('添加成员').click()
  await expect.element(button('保存')).toBeEnabled()
  await button('关闭').click()
  // With a kept member still unreported, closing reports it instead of emitting `clean`, and asks
  // no question about discarding.
  expect(okAddTakeUser).toHaveBeenCalledExactlyOnceWith((await named('外婆'))[0])
  expect(told.value.member).toEqual({ nickName: '外婆', isInvited: false })
  expect(clean).not.toHaveBeenCalled()
})

// An untouched age keeps the exact birthday and sends nothing, though the screen is still told. A
// new age gives 1 January of the matching year, and an emptied one removes the birthday.
test.each([
  { typed: undefined, birthday: '1990-06-15', posts: [] },
  { typed: '30', birthday: `${thisYear - 30}-01-01`, posts: ['updateTakeUser'] },
  { typed: '', birthday: undefined, posts: ['updateTakeUser'] },
])('with the age changed to $typed a record born on 1990-06-15 has $birthday', async ({ typed, birthday, posts }) => {
  const [, mother] = await members()
  const record = { ...mother!, birthday: '1990-06-15', remark: '对青霉素过敏' }
  const { okAddTakeUser } = await open(record, { head: '修改成员' })
  // Age is the plain difference of years, so it holds on any day of the year.
  await expect.element(age).toHaveValue(String(thisYear - 1990))
  if (typed !== undefined) await age.fill(typed)
  await button('保存').click()
  await vi.waitFor(() => expect(okAddTakeUser).toHaveBeenCalledOnce())
  const { id, nickName, avatar, remark } = record
  expect(okAddTakeUser).toHaveBeenCalledWith({ id, nickName, avatar, remark, userCategory: 1, birthday })
  expect(requests()).toEqual(posts)
})

test('a linked account is shown and stays; of the own record only the avatar changes', async () => {
  const [own, mother] = await members()
  const { screen, okAddTakeUser } = await open({ ...mother!, phone: '13900139000' }, { userId: '7' })
  await expect.element(account).toHaveValue('13900139000')
  await expect.element(account).toHaveAttribute('readonly')

  // The sheet is filled when the flag turns true, so it has to go false first; new `formData`
  // alone would leave the old content.
  await screen.rerender({ addPersonnelFlag: false })
  await screen.rerender({ addPersonnelFlag: true, formData: own, userId: '' })
  await expect.element(page.getByRole('dialog', { name: '修改头像' })).toBeVisible()
  expect(page.getByRole('textbox').elements()).toEqual([])
  await button('爷爷').click()
  await button('保存').click()
  await vi.waitFor(() => expect(okAddTakeUser).toHaveBeenCalledOnce())
  expect((await members())[0]).toMatchObject({ nickName: own!.nickName, avatar: 'yeye.png' })
})

test('back from a photo, the sheet holds what was typed and the new picture, but only for the same record', async () => {
  const [, mother, child] = await members()
  const imgList = [{ image: 'data:image/png;base64,AA==', pictureID: '138/1.png' }]
  const { screen, handleAddAvatar, okAddTakeUser } = await open(mother!)
  // Leaves as a screen does: the prop closes the sheet, not its close button, so what was typed is
  // held for the return.
  const goForPhoto = async () => {
    await button('头像').click()
    await button('上传图片').click()
    await screen.rerender({ addPersonnelFlag: false })
  }
  await name.fill('母亲')
  await goForPhoto()
  expect(handleAddAvatar).toHaveBeenCalledWith('headAvatar')
  // The list grew from none to one picture since the departure, so the last one becomes the
  // avatar.
  await screen.rerender({ addPersonnelFlag: true, imgList })
  await expect.element(name).toHaveValue('母亲')

  await goForPhoto()
  // Another `id` than the one that left for the photo: the sheet is filled anew and the pending
  // photo is dropped.
  await screen.rerender({ addPersonnelFlag: true, formData: child })
  await expect.element(name).toHaveValue('小宝')
  await screen.rerender({ addPersonnelFlag: false })

  await screen.rerender({ addPersonnelFlag: true, formData: mother })
  await goForPhoto()
  // One picture was there at the departure and two are now, so '138/2.png' is taken. The name is
  // the stored one again, because the refill discarded '母亲'.
  await screen.rerender({ addPersonnelFlag: true, imgList: [...imgList, { image: '', pictureID: '138/2.png' }] })
  await button('保存').click()
  await vi.waitFor(() => expect(okAddTakeUser).toHaveBeenCalledOnce())
  expect(await named('妈妈')).toMatchObject([{ avatar: '138/2.png' }])
})

test('an answer that comes late is reported, and does not touch the member that is shown by then', async () => {
  const [, mother, child] = await members()
  const { screen, okAddTakeUser, savedLate, clean } = await open(mother!)
  // The update is carried out at once, but its answer waits until `release` is called.
  const release = await holdNext('/remind/updateTakeUser', { done: true })
  await name.fill('母亲')
  await button('保存').click()
  // While a save is running, closing does not ask about discarding.
  await button('关闭').click()
  expect(clean).toHaveBeenCalledOnce()
  await screen.rerender({ addPersonnelFlag: false })
  await screen.rerender({ addPersonnelFlag: true, formData: child })
  // The sheet has been filled for the child by now, so the answer no longer matches its filling
  // and goes to `savedLate`.
  await release()
  await expect.element(page.getByText('修改成功')).toBeVisible()
  await expect.element(name).toHaveValue('小宝')
  expect(okAddTakeUser).not.toHaveBeenCalled()
  expect(savedLate).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: mother!.id, nickName: '母亲' }))
})

/*
 * Drives the sheet that shares reminders, and the question that an invited person sees, in a
 * browser with a visitor as the current account. The choice of accounts happens on another screen,
 * so the tests play that screen's part: they hide the kept-alive one, write the chosen accounts to
 * storage and show it again. `localStore` holds the accounts and `sessionFlags` the half-filled
 * form, and the sheet needs both to go on where it was. Results are checked in the messages, in
 * storage and in what the backend reports about a reminder's viewers.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { h, KeepAlive, nextTick, reactive } from 'vue'
import type { Id } from '@/contract/core.ts'
import type { User } from '@/contract/user.ts'
import { settings } from '@/settings.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { installRoutes, router } from '@/shell/navigation/router.ts'
import { localStore, sessionFlags } from '@/shell/state/storage.ts'
import { answerNext, failNext, signInRegistered, signInVisitor } from '../../../tests/setup/account.ts'
import JoinComponent from './JoinComponent.vue'
import SharePatientRemind from './SharePatientRemind.vue'

// Empty components will do, since the tests look only at the route that was reached.
installRoutes(['/addRemindMember', '/checkRemindList', '/other'].map((path) => ({ path, component: {} })))

const radio = (name: string) => page.getByRole('radio', { name })
const share = () => page.getByRole('button', { name: '确定分享' }).click()
const message = (text: string) => expect.element(page.getByText(text)).toBeVisible()

let friend: User
let remindIds: Id[]
// The order matters: the friend is registered first and the visitor signs in last, so `remindIds`
// are the visitor's. Clearing comes between the two, because a login keeps its token in
// `localStore`. Starting each test at `/other` makes a later change of route visible.
beforeEach(async () => {
  friend = await signInRegistered()
  localStore.clear()
  await signInVisitor({ family: true })
  remindIds = ((await $get('/remind/getRemindList1')).data ?? []).map(({ id }) => id)
  await router.replace('/other')
})

/**
 * Asks the backend, so a message of success alone can't satisfy a test.
 */
async function viewersOf(remindId: Id) {
  const { data: reply } = await $post('/remindFeedback/getRemindDetails', { remindId })
  return reply.data?.remindShare ?? []
}

/** A kept-alive screen that closes its sheet as screens do. */
async function open(remindIdList: Id[]) {
  // The spies also lower `visible`, so the sheet really closes when it reports, and a test can
  // open it again through `state`.
  const onSuccess = vi.fn(() => (state.visible = false))
  const onClose = vi.fn(() => (state.visible = false))
  const state = reactive({ isHere: true, visible: true })
  const Screen = () => h(SharePatientRemind, { visible: state.visible, remindIdList, onOnSuccess: onSuccess, onClose })
  // One component object for the whole test: `KeepAlive` recognises its child by type, and a new
  // object at each rendering would lose the kept state.
  const screen = { setup: () => Screen }
  const { unmount } = await render({ render: () => h(KeepAlive, () => (state.isHere ? h(screen) : null)) })
  return { state, onSuccess, onClose, unmount }
}

/** What the sheet and the screen with the accounts leave behind. */
function chooseAccounts(...accounts: { id: Id; name: string }[]) {
  // A form that the sheet has saved itself is kept, so its choices survive. The default only
  // stands in where a test starts with accounts already chosen.
  sessionFlags.writeJson(
    'shareFormBackup',
    sessionFlags.readJson('shareFormBackup') ?? { type: 0, isEdit: true, userCategory: 1 },
  )
  localStore.writeJson(
    'selectUser',
    accounts.map(({ id }) => id),
  )
  // The ids in `selectUser` say who is chosen; these entries add the names for the messages and
  // the `isPush` that is sent along.
  localStore.writeJson(
    'userItems',
    accounts.map(({ id, name }) => ({ userId: id, name, isPush: true })),
  )
}

test('the user chooses accounts on a screen of their own, and shares with them', async () => {
  const [remindId] = remindIds
  const { state, onSuccess } = await open([remindId!])
  // Nothing is chosen yet, so the tap must ask for a way of sharing instead of sending anything.
  await share()
  await message('请选择分享方式吧！')
  await radio('不可编辑').click()
  await radio('医护人员').click()
  await radio('选择用户分享').click()
  await share()
  await message('请选择用户分享吧~')
  // `exact` keeps 选择(1) from matching, so this also shows that no account is counted yet.
  await page.getByRole('button', { name: '选择', exact: true }).click()
  // `userCategory=2` comes from the tap on 医护人员; without it the address says 1, as in the test of
  // several reminders.
  await vi.waitFor(() =>
    expect(router.currentRoute.value.fullPath).toBe(`/addRemindMember?remindId=${remindId}&userCategory=2`),
  )

  // The tick lets `KeepAlive` put the screen away before the accounts are written, so that it
  // finds them on its return, as after a real visit to the other screen.
  state.isHere = false
  await nextTick()
  chooseAccounts({ id: friend.id, name: '王医生' })
  state.isHere = true
  await expect.element(page.getByRole('button', { name: '选择(1)' })).toBeVisible()
  // The choice made before leaving came back with the form.
  await expect.element(radio('不可编辑')).toBeChecked()
  await share()
  await message('已共享给 王医生~')
  expect(onSuccess).toHaveBeenCalledOnce()
  // `isEdit: false` stems from 不可编辑 on the sheet, `isPush: true` from the entry in `userItems`.
  expect(await viewersOf(remindId!)).toContainEqual(
    expect.objectContaining({ id: friend.id, isEdit: false, isPush: true }),
  )

  // The next share starts from nothing.
  expect(
    ['selectUser', 'userItems', 'shareFormBackup'].filter((key) => localStorage[key] ?? sessionStorage[key]),
  ).toEqual([])
  state.visible = true
  // The name 可编辑 is also part of 不可编辑, so the locator finds both; `first()` takes the one that
  // comes first on the sheet.
  await expect.element(radio('可编辑').first()).toBeChecked()
  await expect.element(radio('选择用户分享')).not.toBeChecked()
  await expect.element(page.getByRole('button', { name: '选择', exact: true })).toBeVisible()
})

// The first attempt fails and the second succeeds, on the same open sheet.
test('a link is copied for WeChat, and the sheet stays open while it is not', async () => {
  const write = vi
    .spyOn(navigator.clipboard, 'writeText')
    .mockRejectedValueOnce(new Error('refused'))
    .mockResolvedValue()
  // The older way of copying is refused as well, so no fallback can save the first attempt.
  vi.spyOn(document, 'execCommand').mockReturnValue(false)
  // Accounts are chosen on purpose: a link must not share with them, which the last check
  // confirms.
  chooseAccounts({ id: friend.id, name: '王医生' })
  const { onSuccess } = await open(remindIds.slice(0, 2))
  await radio('生成分享链接').click()
  await share()
  await message('复制失败，请重试')
  expect(onSuccess).not.toHaveBeenCalled()

  // The given `shareCode` must end up at the end of the copied address, as `i=a1b2`.
  await answerNext('/remind/share/add', { shareCode: 'a1b2' })
  await share()
  await message('分享链接已复制，快发给微信好友~')
  expect(write).toHaveBeenLastCalledWith(
    `我在Dosiva创建了一个用药提醒快加入一起管理吧${settings.inviteBase}/#/invite/remind/i=a1b2`,
  )
  expect(onSuccess).toHaveBeenCalledOnce()
  // The accounts chosen before get nothing.
  expect((await viewersOf(remindIds[0]!)).map(({ id }) => id)).not.toContain(friend.id)
})

// Three ways to reach nobody: a reply whose two lists are empty, a refusal with its own words, and
// one without any, where a general text steps in.
test.each([
  { fault: { data: { successUserIds: [], skippedUserIds: [] } }, text: '共享未生效，请稍后重试' },
  { fault: { code: 401, msg: '提醒已结束' }, text: '提醒已结束' },
  { fault: { code: 401 }, text: '分享失败，请稍后再试' },
])('a share that reached nobody says "$text" and keeps the choices', async ({ fault, text }) => {
  chooseAccounts({ id: friend.id, name: '王医生' })
  const { onSuccess } = await open(remindIds)
  await failNext('/remind/share/add', fault)
  await share()
  await message(text)
  expect(onSuccess).not.toHaveBeenCalled()
  // The count still stands, so the user can try again without choosing anew.
  await expect.element(page.getByRole('button', { name: '选择(1)' })).toBeVisible()
})

// The route at the time of unmounting decides: accounts stay only on the way to the screen where
// they are chosen.
test.each([
  { path: '/other', kept: false },
  { path: '/addRemindMember', kept: true },
])(
  'a screen that ends with its sheet open, for $path, leaves the chosen accounts to the next one: $kept',
  async ({ path, kept }) => {
    chooseAccounts({ id: friend.id, name: '王医生' })
    const { unmount } = await open(remindIds)
    // The route changes before the screen is unmounted, so its clean-up can see where the user is
    // going.
    await router.replace(path)
    await unmount()
    expect(localStore.has('selectUser')).toBe(kept)
  },
)

// Clearing `sessionStorage` imitates a new run: the saved form is gone while `selectUser` is still
// in `localStorage`. Accounts without a form belong to no open sheet and are dropped.
test('accounts that an earlier run has left were chosen for another reminder', async () => {
  chooseAccounts({ id: friend.id, name: '王医生' })
  sessionStorage.clear()
  await open(remindIds)
  await expect.element(page.getByRole('button', { name: '选择', exact: true })).toBeVisible()
  expect(localStore.has('selectUser')).toBe(false)
})

test('the rights are explained until the next tap', async () => {
  await open(remindIds)
  await page.getByRole('button', { name: '权限说明' }).click()
  await message('不可编辑：仅支持查看')
  await radio('医护人员').click()
  // The tap on an unrelated choice is enough to close the explanation.
  await expect.element(page.getByText('不可编辑：仅支持查看')).not.toBeInTheDocument()
})

// With two ids the address carries no `remindId`, since it could name only one of them.
test('several reminders name none of them; the batch opens its screen and closes the sheet', async () => {
  const { onClose } = await open(remindIds.slice(0, 2))
  await page.getByRole('button', { name: '选择', exact: true }).click()
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe('/addRemindMember?userCategory=1'))
  await page.getByRole('button', { name: '批量' }).click()
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/checkRemindList'))
  expect(onClose).toHaveBeenCalledOnce()
  // Leaving for the batch screen ends this sheet's form, so a later sheet doesn't take it up.
  expect(sessionFlags.readJson('shareFormBackup')).toBeUndefined()
})

// The wording follows the type of the invitation, not that of the screen: a `remind` invitation
// reads the same on a `takeUser` and on a `case` screen.
test.each([
  { type: 'takeUser', invitation: 'remind', text: '加入[安心]用药提醒' },
  { type: 'case', invitation: 'remind', text: '加入[安心]用药提醒' },
  { type: 'takeUser', invitation: 'takeUser', text: '加入安心' },
  { type: 'medicine', invitation: 'chest', text: '加入【安心】共享药箱' },
  { type: 'case', invitation: 'case', text: '加入【安心】共享诊籍' },
] as const)('on a $type screen an invitation of type $invitation reads "$text"', async ({ type, invitation, text }) => {
  const onHandleAgree = vi.fn()
  const appLinkParam = { type: invitation, username: '小安', name: '安心' }
  await render(JoinComponent, { props: { visible: true, type, appLinkParam, onHandleAgree } })
  // The first two paragraphs are the question; whatever follows them is the warning.
  const lines = [...document.querySelectorAll('[role=dialog] p')].map(({ textContent }) => textContent.trim())
  expect(lines.slice(0, 2)).toEqual(['小安 邀请您', text])
  // Only `takeUser` carries the warning. For the others no paragraph is left, and joining nothing
  // gives the empty text that `/^$/` accepts.
  expect(lines.slice(2).join()).toMatch(invitation === 'takeUser' ? /可以为您添加用药提醒.*未经核实.*权限管理/ : /^$/)
  // `visible` stays true since nobody lowers it here, so all three buttons can be tapped in turn.
  // Closing counts as declining, hence the second `[2]`.
  for (const name of ['同意', '拒绝', '关闭']) await page.getByRole('button', { name }).click()
  expect(onHandleAgree.mock.calls).toEqual([[1], [2], [2]])
})

test.each(['点同意', '\u3164 '])('no name in an invitation pushes the warning out of sight: "%s"', async (text) => {
  const appLinkParam = { type: 'takeUser', username: text.repeat(200), name: text.repeat(200) } as const
  await render(JoinComponent, { props: { visible: true, type: 'takeUser', appLinkParam } })
  // A ratio of 1 demands that the whole text is in view, not just its edge.
  await expect.element(page.getByText('未经核实')).toBeInViewport({ ratio: 1 })
})

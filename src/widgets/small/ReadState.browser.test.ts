/*
 * Opens screens whose subject has vanished, or whose login has expired, and checks what the user
 * is told and where he is led. In the first group two accounts take part: one shares a reminder or
 * a case, the guest opens it, and then the first one ends it with his own token while the guest's
 * screen stays open. Only the guest's next step lets the screen notice. The other two groups open
 * screens directly, with ids that the test never created or after the login was made to expire.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import type { Id } from '@/contract/core.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { localStore } from '@/shell/state/storage.ts'
import { isTold } from '@/shell/state/tellScreens.ts'
import { expireLogin, postAs, signInMother, signInRegistered } from '../../../tests/setup/account.ts'
import { lookAgain } from '../../../tests/setup/lookAgain.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
/**
 * The same text may stand in several places; one visible match is enough.
 */
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()

/**
 * One way to lose something shared: `find` gives its id as the guest sees it, `shown` proves that
 * the screen has loaded, and `end` and `next` run in that order.
 */
interface Shared {
  path: string
  find: () => Promise<Id>
  shown: string
  /** what the one who shares it does on his phone */
  end: (id: Id, userId: Id, token: string) => Promise<void>
  /** what his guest does next on his own */
  next: (id: Id) => unknown
  gone: string
}

/**
 * Relies on the family data of the setup: without a shared reminder in the guest's list this
 * throws, and the test fails before any screen is opened.
 */
const sharedRemind = async () => (await $get('/remind/getRemindList1')).data!.find(({ isShare }) => isShare)!.id
const sharedCase = async () => (await $get('/case/caseList', { type: 2 })).data![0]!.id
/**
 * `postAs` sends with the token it is given, so the guest remains the current account.
 */
const deleteRemind = (id: Id, _: Id, token: string) => postAs(token, '/remind/deleteRemind', { id, isDelete: 1 })
/**
 * The case itself survives; only the guest's membership in it ends.
 */
const leaveCase = (caseId: Id, userId: Id, token: string) => postAs(token, '/case/deleteCaseUser', { caseId, userId })

test.each<[string, Shared]>([
  [
    'a reminder that was deleted, when he looks at his phone again',
    {
      path: '/remindDetails',
      find: sharedRemind,
      shown: '用药记录',
      end: deleteRemind,
      next: lookAgain,
      gone: '提醒已经不在了',
    },
  ],
  [
    'a reminder that was deleted, when he wants to pause it',
    {
      path: '/remindDetails',
      find: async () =>
        (await $get('/remind/getRemindList1')).data!.find(({ medicineName }) => medicineName === '氨氯地平片')!.id,
      shown: '用药记录',
      end: deleteRemind,
      // The screen still shows the reminder, so the whole way through the menu is open to him and
      // only the final request meets the loss.
      next: async () => {
        await button('更多').click()
        await button('暂停用药').click()
        await button('确认').click()
      },
      gone: '提醒已经不在了',
    },
  ],
  [
    'a case that is shared no longer, when he looks at his phone again',
    {
      path: '/medicalRecordDetails',
      find: sharedCase,
      shown: '记录过程',
      end: leaveCase,
      next: lookAgain,
      gone: '诊籍已经不在了',
    },
  ],
  [
    'a case that is shared no longer, when he is refused a change',
    {
      path: '/medicalRecordDetails',
      find: sharedCase,
      shown: '记录过程',
      end: leaveCase,
      // The refusal is expected and swallowed here; the test is about how the screen reacts to it.
      next: (caseId) => $post('/case/updateCase', { id: caseId, caseName: '血压' }).catch(() => {}),
      gone: '诊籍已经不在了',
    },
  ],
])('a guest sees no more of %s', async (_, { path, find, shown, end, next, gone }) => {
  await signInRegistered({ family: true })
  // Read before `signInMother`, which makes the guest the current account and so replaces the
  // stored token.
  const token = localStore.get('token')!
  const guest = await signInMother()
  const id = await find()
  await openScreen(path, { id: String(id) })
  await shows(shown)
  // The result is dropped: asking here settles what was told earlier, so that the `true` expected
  // below stems from the loss.
  isTold('reminders')
  await end(id, guest.id, token)
  await next(id)
  await shows(gone)
  // It is told once, unless he had wanted something of it.
  if (next === lookAgain) expect(page.getByText(/^(数据不存在|权限不足)/).elements()).toEqual([])
  // The words about the loss must replace the old content, not merely lie over it.
  await expect.element(page.getByText(shown)).not.toBeInTheDocument()
  // The list that he goes back to is read anew.
  expect(isTold('reminders')).toBe(true)
  // Looked for inside the status, so that another 返回 on the page can't be the one that is tapped.
  await page.getByRole('status').getByRole('button', { name: '返回' }).click()
  await isAt('/remindMeds')
})

// The account is new and the test creates nothing for it, so the id in each address leads nowhere.
test.each([
  ['/puzzleGalleryRoomDetail', { roomId: '987654' }],
  ['/shareMember', { medicineChestId: '987654' }],
  ['/checkVirtualList', { classId: '-1', medicineChestId: '987654' }],
  ['/findDetail', { id: '987654', type: '1' }],
  ['/selectFlagList', { caseId: '987654' }],
  ['/addShareMember', { caseId: '987654' }],
  ['/addRemindMember', { remindId: '987654' }],
])('%s says alone that what it should show is gone: no message covers its words', async (path, query) => {
  await signInRegistered()
  await openScreen(path, query)
  await shows(/已经不在了/)
  // Checked at once and without waiting, which works because the screen's own words have appeared
  // by then.
  expect(page.getByText('数据不存在').elements()).toEqual([])
})

test.each(['/flags', '/remindWeeklyReport', '/remindRecord', '/accountDetails'])(
  'an expired login is not taken for a bad network on %s: it leads to the login',
  async (path) => {
    await signInRegistered()
    // Expires only after signing in, so the screen opens for a user who still seems to be logged
    // in.
    await expireLogin()
    await openScreen(path)
    await isAt('/login')
    await button('关闭').click()
    await shows('登录已过期')
  },
)

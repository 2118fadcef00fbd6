/*
 * Drives the sharing screens in a real browser, inside the whole application and through its
 * router. Before each test two accounts are signed in, the visitor last, and friend and reminds
 * are filled anew, so no test relies on another. A test that needs a refusal, a delay or a special
 * answer arranges it before the step that sends the request. Results are checked on the screen
 * and, where rights or viewers change, also by asking the backend.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { h } from 'vue'
import type { Remind } from '@/contract/remind.ts'
import type { User } from '@/contract/user.ts'
import { $get } from '@/shell/backend/http.ts'
import App from '@/shell/root/App.vue'
import { $routPush, installRoutes, router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import {
  answerNext,
  failNext,
  holdNext,
  signInMother,
  signInRegistered,
  signInVisitor,
} from '../../../tests/setup/account.ts'
import { back } from '../../../tests/setup/back.ts'
import AddRemindMember from './AddRemindMember.vue'
import CheckRemindList from './CheckRemindList.vue'
import ShareRemindMember from './ShareRemindMember.vue'

// The home page is a bare heading here, enough for beforeEach to see that the application has been
// mounted.
beforeAll(() =>
  installRoutes([
    {
      path: '/remindMeds',
      name: 'remindMeds',
      meta: { index: 0 },
      component: { name: 'remindMeds', render: () => h('main', h('h1', '首页')) },
    },
    { path: '/shareRemindMember', name: 'shareRemindMember', meta: { index: 4 }, component: ShareRemindMember },
    { path: '/checkRemindList', name: 'checkRemindList', meta: { index: 5 }, component: CheckRemindList },
    { path: '/addRemindMember', name: 'addRemindMember', meta: { index: 6 }, component: AddRemindMember },
  ]),
)

/**
 * Exact names make the number part of the check: 选择 does not match 选择(1).
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()
/**
 * Looks the text up at once, without waiting, and throws if it is not there. Callers therefore
 * wait for the list with shows before they use inRow.
 */
const row = (text: string) => page.getByText(text, { exact: true }).element().closest<HTMLElement>('.list-row')!
const inRow = (text: string) => page.elementLocator(row(text)).getByRole('button')

let friend: User
let reminds: Remind[]
const remindOf = (name: string) => reminds.find(({ medicineName }) => medicineName === name)!
/**
 * Asks the backend, so a screen that only looks right does not pass.
 */
const viewersOf = async (name: string) => (await $get('/remind/share/user/get', { remindId: remindOf(name).id })).data!

beforeEach(async () => {
  // Only the record of this account is kept, to be found by number later. The visitor signs in
  // after him, and the screens run under the visitor.
  friend = await signInRegistered()
  localStore.clear()
  await signInVisitor({ family: ['reminds'] })
  reminds = (await $get('/remind/getRemindList1')).data!
  await router.replace('/remindMeds')
  // False keeps Vue's real transition, which the test utilities would otherwise replace by a stub.
  void render(App, { global: { plugins: [router], stubs: { transition: false } } })
  await shows('首页')
})
const open = (path: string, query: object = {}) => $routPush({ path, query: query as Record<string, string> })

test('a right changes when the backend has agreed, and a member can be removed', async () => {
  await open('/shareRemindMember', { remindId: remindOf('碳酸钙片').id })
  await shows('创建人/服用人')
  const edit = page.getByRole('switch', { name: '编辑权限' })
  // The refusal holds for one request: the first click must leave the switch off and show the
  // message, the second goes through.
  await failNext('/remind/share/user/edit', { code: 401, msg: '稍后再试' })
  await edit.click()
  await shows('稍后再试')
  await expect.element(edit).not.toBeChecked()
  await edit.click()
  await expect.element(edit).toBeChecked()
  // Only the editing right was clicked. That isPush is still true shows that changing one right
  // keeps the other.
  expect((await viewersOf('碳酸钙片')).at(-1)).toMatchObject({ isEdit: true, isPush: true })

  await button('移除李秀兰').click()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await expect.element(page.getByText('共享成员', { exact: true })).not.toBeInTheDocument()
  // One viewer remains, and the heading of the shared members goes with the last of them.
  expect(await viewersOf('碳酸钙片')).toHaveLength(1)
})

test('the people of one reminder never stand under another', async () => {
  await open('/shareRemindMember', { remindId: remindOf('碳酸钙片').id })
  await shows('共享成员')
  await back()
  // With the second answer held back, a name left over from the first reminder would stay in
  // sight. It has to be gone before the release, not merely replaced after it.
  const release = await holdNext('/remind/share/user/get')
  await open('/shareRemindMember', { remindId: remindOf('氨氯地平片').id })
  await expect.element(page.getByText('李秀兰(妈妈)')).not.toBeInTheDocument()
  await release()
  await shows('服药人')
  await expect.element(page.getByRole('switch')).not.toBeInTheDocument()
})

test('a member changes nobody’s rights', async () => {
  await signInMother()
  // The id comes from the visitor's list, read in beforeEach before the mother signed in.
  await open('/shareRemindMember', { remindId: remindOf('碳酸钙片').id })
  await shows('共享成员')
  await expect.element(page.getByRole('switch')).not.toBeInTheDocument()
  await expect.element(button('添加共享成员')).toBeVisible()
})

test('accounts are chosen from the family and by number, each once, and shared with', async () => {
  await open('/shareRemindMember', { remindId: remindOf('维生素D滴剂').id })
  await button('添加共享成员').click()
  await button('选择').click()
  await shows('家庭成员')
  await expect.element(button('确定')).toBeDisabled()
  await expect.element(button('已添加')).toBeDisabled()
  await inRow('李秀兰(妈妈)').click()

  await page.getByRole('searchbox').fill('13000000000')
  await button('搜索').click()
  await shows('未查询到此人')
  await page.getByRole('searchbox').fill(friend.phone!)
  await button('搜索').click()
  await shows(friend.userName!)
  await inRow(friend.userName!).click()
  await page.getByRole('switch', { name: '用药时通知对方' }).first().click()
  // The second click takes her back, so 确定(1) below can only count the friend found by his number.
  await inRow('李秀兰(妈妈)').click()
  await button('确定(1)').click()

  await button('选择(1)').click()
  // Who was chosen by his number is not in the list, and yet in sight.
  await expect.element(page.getByRole('switch', { name: '用药时通知对方' })).toBeChecked()
  await back()
  await button('确定分享').click()
  await shows(`已共享给 ${friend.userName}~`)
  await shows('共享成员')
  // The friend gets the editing right although this test never touches a switch for it.
  expect((await viewersOf('维生素D滴剂')).at(-1)).toMatchObject({ id: friend.id, isEdit: true, isPush: true })
})

test('members that could not be read are not told to be none', async () => {
  // Only the first answer fails, so 重试 gets a real one.
  await failNext('/remindFeedback/getRemindDetails', { code: 1005 })
  await open('/addRemindMember', { remindId: remindOf('碳酸钙片').id, userCategory: 2 })
  await shows('成员没有加载出来')
  await button('重试').click()
  await shows('医护成员')
  // Only the user himself, whom nobody needs to add.
  await expect.element(button('已添加')).toBeDisabled()
})

test('several reminders are shared at once, none of them out of sight', async () => {
  await open('/checkRemindList')
  await shows('剂量: 5毫升(ml)/次')
  // Nothing is chosen yet: the sharing screen opens, but confirming must be turned down with a
  // message.
  await button('分享').click()
  await page.getByRole('radio', { name: '生成分享链接' }).click()
  await button('确定分享').click()
  await shows('请先选择要分享的用药')
  await back()

  await page.getByRole('searchbox').fill('片')
  const count = page.getByRole('checkbox').elements().length
  // Makes sure that the search hides something, or the check of 全选 would prove nothing.
  expect(count).toBeLessThan(reminds.length)
  await button('全选').click()
  await page.getByRole('searchbox').fill('')
  // If 3 of 5 names contain 片, this must still read 3 once the search is cleared: 全选 takes only
  // the rows in sight.
  await shows(`已选择${count}个提醒`)
  await button('分享').click()
  await button('选择').click()
  await shows('家庭成员')
  await inRow('李秀兰(妈妈)').click()
  await button('确定(1)').click()
  // Chosen by mistake, and taken back.
  await button('选择(1)').click()
  await shows('家庭成员')
  await inRow('李秀兰(妈妈)').click()
  // No number, so nobody is chosen. The button can be pressed here, unlike in the test above,
  // where nobody had been chosen before.
  await button('确定').click()
  await expect.element(page.getByText('家庭成员')).not.toBeInTheDocument()
  await button('选择').click()
  await shows('家庭成员')
  await inRow('李秀兰(妈妈)').click()
  await button('确定(1)').click()
  // Choosing people must not disturb the reminders chosen earlier.
  await shows(`已选择${count}个提醒`)
  await button('确定分享').click()
  await expect.element(page.getByText(/^已选择/)).not.toBeInTheDocument()

  await back()
  await open('/checkRemindList')
  // A list that is opened again starts without the old choice.
  await expect.element(page.getByRole('checkbox').first()).not.toBeChecked()
})

test('a picture opens as the photo that was taken, not as the small icon made from it', async () => {
  // Two pictures that differ only in colour, so that their addresses tell which one is shown.
  const [icon, photo] = ['red', 'blue'].map(
    (colour) =>
      `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><path fill="${colour}" d="M0 0h9v9H0z"/></svg>`)}`,
  )
  // The large photo is in thumbnail and the small icon in image, contrary to what the field names
  // suggest.
  await answerNext('/remind/getRemindList1', [{ ...remindOf('碳酸钙片'), image: icon!, thumbnail: photo! }])
  await open('/checkRemindList')
  await button('查看碳酸钙片的图片').click()
  // Searches the whole document and polls, as the opened picture may appear a little later and
  // anywhere in the page.
  await expect.poll(() => [...document.querySelectorAll('img')].map(({ src }) => src)).toContain(photo)
  await back()
})

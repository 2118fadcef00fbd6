import { beforeAll, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h } from 'vue'
import type { Medicine } from '@/contract/medicine.ts'
import type { Remind, RemindBody } from '@/contract/remind.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { replaceEntries } from '@/shell/phoneEntries/entries.ts'
import { remindEntries } from '@/shell/phoneEntries/wantedEntries.ts'
import App from '@/shell/root/App.vue'
import { $routPush, installRoutes, router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { answerNext, failNext, holdNext, signInMother, signInVisitor } from '../../../tests/setup/account.ts'
import { back } from '../../../tests/setup/back.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import RemindDetails from './RemindDetails.vue'

const other = (name: string) => defineComponent({ name, render: () => h('main', h('h1', name)) })
/**
 * A neighbour screen that shows only its name as a heading. That is enough to tell where a
 * navigation has led.
 */
const stub = (name: string, index: number) => ({ path: `/${name}`, name, meta: { index }, component: other(name) })
beforeAll(() =>
  installRoutes([
    stub('remindMeds', 0),
    { path: '/remindDetails', name: 'remindDetails', meta: { index: 3 }, component: RemindDetails },
    stub('editReminder', 4),
    stub('addReminder', 4),
    stub('addRemindMember', 6),
  ]),
)

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()
const isAt = (path: string) => expect.poll(() => router.currentRoute.value.path).toBe(path)
/**
 * Reads the reminder straight from the backend, so that a check does not depend on what the page
 * shows.
 */
const read = async (remindId: number) => (await $get('/remind/findRemind', { remindId }, { skipBizToast: true })).data!

/** Two doses a day for the signed-in account. */
async function add(fields: Partial<RemindBody> = {}): Promise<Remind> {
  // The reminder goes to the first member of the list unless `fields` names another `takeUser`.
  const [member] = (await $get('/remind/takeUserList')).data!
  const body = {
    medicineName: '华法林',
    takeTime: '08:00;20:00',
    dose: '1',
    unit: '片',
    remindTime: '2025-01-06',
    takeUser: member!.id,
    remindWay: '3',
  }
  return (await $post('/remind/addRemind', { ...body, ...fields })).data.data!
}

/**
 * Begins on the home screen and pushes the details on top, so there is a place to go back to. It
 * resolves once the page shows its records, so a test can act at once.
 */
async function open({ id }: Pick<Remind, 'id'>): Promise<void> {
  await router.replace('/remindMeds')
  void render(App, { global: { plugins: [router], stubs: { transition: false } } })
  await shows('remindMeds')
  await $routPush({ path: '/remindDetails', query: { id: String(id) } })
  await shows('用药记录')
}

async function choose(name: string): Promise<void> {
  await button('更多').click()
  await button(name).click()
}

/**
 * A dose that was due at `clockTime` and taken ten seconds after `taken`. Without a third argument
 * it was taken on time; with 20:00 and 21:00 it came an hour late.
 */
const clock = (clockDate: string, clockTime: string, taken = clockTime) => ({
  id: 1,
  remindId: 5,
  clockDate,
  clockTime,
  createTime: `${clockDate} ${taken}:10`,
})

// A threshold of 0 hides the stock behind a dash, even though the count is known. With a threshold
// the count shows as it is, but the days it lasts do not go below 0.
test.each([
  { medicineThreshold: 0, text: '—' },
  { medicineThreshold: 5, text: '-1片（可服用0天）' },
])('a stock of -1 reads "$text" with a threshold of $medicineThreshold', async ({ medicineThreshold, text }) => {
  await signInVisitor()
  const remind = await add({ medicineId: 3 })
  await answerNext('/medicine/findById', { id: 3, medicineCount: -1, medicineThreshold } as Medicine)
  await open(remind)
  await expect.element(page.getByRole('button', { name: /药品余量/ })).toHaveTextContent(text)
})

test('the calendar tells how each day went, and nothing of a month that could not be read', async () => {
  // Fixes today as 5 March, between the two doses of the day, before anything is read.
  setClock('2025-03-05T09:00:00')
  await signInVisitor()
  const remind = {
    id: 5,
    medicineName: '华法林',
    takeTime: '08:00;20:00',
    dose: '1',
    unit: '片',
    remindTime: '2025-02-01',
    createTime: '2025-02-01 07:00:00',
    nickName: '妈妈',
    takeUser: 1,
  } as Remind
  const remindShare = [
    {
      id: Number(accountId()),
      userId: 1,
      shareType: 0 as const,
      isEdit: true,
      isPush: true,
      userName: '',
      userSculpture: '',
    },
  ]
  // The first day is complete and 20 minutes still count as on time; the second has a dose an hour
  // late, the third lacks one. The fourth has no entry at all, and today has one so far.
  const clockList = [
    clock('2025-03-01', '08:00'),
    clock('2025-03-01', '20:00', '20:20'),
    clock('2025-03-02', '08:00'),
    clock('2025-03-02', '20:00', '21:00'),
    clock('2025-03-03', '08:00'),
    clock('2025-03-05', '08:00'),
  ]
  await answerNext('/remindFeedback/getRemindDetails', { remind, remindShare })
  await answerNext('/remind/getRemindClockList', [{ ...remind, clockList }])
  await open(remind)
  for (const [day, mark] of [
    ['1日', '准时打完'],
    ['2日', '已打完'],
    ['3日', '未打全'],
    ['4日', '漏服'],
    ['5日，今天', '未打全'],
  ]) {
    await expect.element(button(`3月${day}，${mark}`)).toBeVisible()
  }
  await shows('服用人：妈妈')
  const figures = () => [...document.querySelectorAll('.statistic > strong')].map(({ textContent }) => textContent)
  // Four days have a dose, today included. The rates leave today out: of the 8 doses due on 1 to 4
  // March 5 were taken, 62.5% rounded to 63%, and 4 of them on time, which is 50%.
  expect(figures()).toEqual(['4天', '63%', '50%'])

  await button('3月2日，已打完').click()
  // The due time and the taken time of each dose stand side by side without a space: 08:00 and
  // 08:00, then 20:00 and 21:00.
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/3月2日已打完（有偏晚）08:0008:0020:0021:00/)
  await button('关闭').click()

  await failNext('/remind/getRemindClockList', { code: 1005 })
  await button('上个月').click()
  await shows('打卡记录没有加载出来')
  expect(figures()).toEqual(['—', '—', '—'])
  // No day may look missed when the month is unknown. The selector passes over the sample mark in
  // the legend.
  expect(document.querySelector('.day.miss:not(.legend *)')).toBeNull()
  // The account's own list does not hold the reminder.
  await button('重试').click()
  await shows('打卡记录没有加载出来')
  await button('查看统计').click()
  const sheet = page.getByRole('dialog')
  await expect.element(sheet).toHaveTextContent(/—.*—.*—.*打卡记录没有加载出来/)
  await answerNext('/remind/getRemindClockList', [{ ...remind, clockList }])
  await sheet.getByRole('button', { name: '重试' }).click()
  // The sheet counts from the start on 1 February: 28 days and the 4 full days of March make 64
  // doses. 5 taken are 8%, 4 on time are 6%.
  await expect.element(sheet).toHaveTextContent(/4天.*8%.*6%/)
  await button('关闭').click()
  // The retry in the sheet has also filled the calendar behind it, which still stands on February.
  await expect.element(button('2月28日，漏服')).toBeVisible()
  expect(figures().slice(0, 3)).toEqual(['0天', '0%', '0%'])
})

test('a reminder is deleted, here and in the phone, only when the backend has agreed', async () => {
  const phone = hostedBy('HOM')
  await signInVisitor()
  const { id } = await add({ remindWay: '1,2' })
  // Puts the reminder's entries into the phone first. The two in the calendar are what the
  // deletion has to clear away.
  await replaceEntries([remindEntries(await read(id))])
  expect(phone.calendar).toHaveLength(2)
  await open({ id })
  // A refusal must leave everything as it was: the entries in the phone and the `isReminder` mark
  // in storage.
  await failNext('/remind/deleteRemind', { code: 401, msg: '稍后再试' })
  await choose('删除')
  await button('确认').click()
  await shows('稍后再试')
  expect(phone.calendar).toHaveLength(2)
  expect(localStore.get('isReminder')).not.toBe('true')

  // The answer is lost, the reminder is gone.
  await failNext('/remind/deleteRemind', { lost: true, done: true })
  await choose('删除')
  await button('确认').click()
  await isAt('/remindMeds')
  await shows('删除闹钟需要自行去系统闹钟设置中删除')
  await expect.poll(() => phone.calendar).toEqual([])
  expect(localStore.get('isReminder')).toBe('true')
  await button('确认').click()
})

test('two quick taps pause once; an ended reminder can be copied', async () => {
  await signInVisitor()
  const { id } = await add()
  await open({ id })
  // Holding the answer makes the second tap fall into the time when the first request is still
  // running.
  const release = await holdNext('/remind/pauseToggle')
  await choose('暂停用药')
  await button('确认').click()
  await choose('暂停用药')
  await release()
  await shows('已暂停提醒')
  await expect.element(page.getByText('已暂停', { exact: true }).first()).toBeVisible()
  // The request is a toggle: a second one would have ended the pause again, and the stored value
  // would differ.
  expect(await read(id)).toMatchObject({ isPause: '1' })

  await choose('结束用药')
  await button('确认').click()
  await shows('已停服~')
  // The row is no longer inside a button, so the dosage of an ended reminder can't be edited.
  await expect.poll(() => page.getByText('用法用量').element().closest('button')).toBeNull()
  await choose('复制')
  await isAt('/addReminder')
  expect(router.currentRoute.value.query).toEqual({ remindId: String(id), type: 'virtualMedicine' })
})

test('a new remark leaves what somebody else has changed meanwhile', async () => {
  await signInVisitor()
  const remind = await add({ executeFrequency: 3, repeatFrequency: 1 })
  await open(remind)
  // Sent after the page has opened, so the page still holds the old times and dose. A remark saved
  // from that old state would overwrite them.
  await $post('/remind/updateRemind', { ...remind, id: remind.id, takeTime: '09:30', dose: '2', remindWay: '3' })
  await button(/^备注/).click()
  await page.getByRole('textbox').fill('  饭后服用  ')
  await failNext('/remind/updateRemind', { code: 401, msg: '稍后再试' })
  await button('确定').click()
  await shows('稍后再试')
  // After the refusal the field still has the text as typed, with its spaces. They are cut off
  // only in what is stored.
  await expect.element(page.getByRole('textbox')).toHaveValue('  饭后服用  ')
  // While this save is on its way the user types on. The newer text must stay in the field,
  // although only the earlier one gets stored.
  const release = await holdNext('/remind/updateRemind')
  await button('确定').click()
  await page.getByRole('textbox').fill('饭后服用，多喝水')
  await release()
  await shows('已保存')
  await expect.element(page.getByRole('textbox')).toHaveValue('饭后服用，多喝水')
  await button('取消').click()
  // The remark is the one that was sent, while time and dose come from the other change. The
  // rhythm of 3 and 1 has survived both updates.
  expect(await read(remind.id)).toMatchObject({
    remark: '饭后服用',
    takeTime: '09:30',
    dose: '2',
    executeFrequency: 3,
    repeatFrequency: 1,
  })
  // The page now shows the dose of 2 from the other change, and the rhythm as three days on and
  // one day off.
  await shows('服3天停1天 · 每次2片')

  // Who looks at his phone again sees what was changed meanwhile.
  await $post('/remind/updateRemind', { ...remind, id: remind.id, remark: '空腹服用', remindWay: '3' })
  // Stands for the return to the app: the event alone has to make the page read the reminder
  // again.
  document.dispatchEvent(new Event('visibilitychange'))
  await shows('空腹服用')
})

test('a case is linked with the medicine, and left again', async () => {
  await signInVisitor({ family: ['reminds', 'cases'] })
  const remind = await add()
  const [first, second] = (await $get('/case/caseList', { type: 1 })).data!
  // The ids of the medicines that a case lists, read anew at each call. Without an argument it is
  // the first case.
  const medicines = async ({ id: caseId } = first!) =>
    (await $get('/case/caseDetail', { id: caseId })).data!.medicineList?.map(({ id }) => id)
  await open(remind)
  await button(/^关联诊籍/).click()
  await page.getByRole('radio', { name: first!.caseName }).click()
  await button('确定').click()
  await shows(`已关联「${first!.caseName}」`)
  // The link is kept in two places, in the reminder and in the medicine list of the case, so both
  // are checked.
  expect(await read(remind.id)).toMatchObject({ cases: { id: first!.id } })
  expect(await medicines()).toContain(remind.medicineId)

  // Somebody else moves both to another case: they leave that one.
  const query = { caseId: second!.id, medicineId: remind.medicineId! }
  // The reminder moves to the second case and its medicine is added there, while the open page has
  // last seen the first one.
  await $post('/remind/updateRemind', { ...remind, caseId: String(second!.id), oldCaseId: String(first!.id) })
  await $post('/case/addCaseMe', {}, query)
  await choose('更换关联诊籍')
  await page.getByRole('radio', { name: '不关联诊籍' }).click()
  await button('确定').click()
  await shows('已取消关联')
  expect(await read(remind.id)).toMatchObject({ cases: null })
  // Neither case may keep the medicine: not the one the page knew, nor the one that was chosen
  // meanwhile.
  for (const its of [first, second]) expect(await medicines(its)).not.toContain(remind.medicineId)
})

test('what is written here is a record of the reminder, until it is deleted', async () => {
  await signInVisitor()
  const remind = await add()
  await open(remind)
  await button('立即记录').click()
  // The text is typed by keyboard without a click into the field, so the focus has to be there
  // already.
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard('头晕')
  await button('完成').click()
  const record = page.getByRole('listitem').filter({ hasText: '头晕' })
  await expect.element(record).toBeVisible()
  expect(record.element().textContent).not.toContain('@')

  await button('编辑').click()
  // A refused deletion leaves the record in the list, and the list in its editing state: the next
  // attempt presses the same button without 编辑 before it.
  await failNext('/remindFeedback/deleteRemindFeedback', { code: 401, msg: '稍后再试' })
  await button('删除这条记录').click()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await shows('稍后再试')
  await expect.element(record).toBeVisible()
  // Done by the backend but unanswered: the page must still report success and drop the record.
  await failNext('/remindFeedback/deleteRemindFeedback', { lost: true, done: true })
  await button('删除这条记录').click()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await shows('记录删除成功')
  await expect.element(record).not.toBeInTheDocument()
})

test('a member sees the plan and may leave it, but neither changes nor deletes it', async () => {
  await signInVisitor({ family: ['reminds'] })
  const shared = (await $get('/remind/getRemindList1')).data!.find(({ isShare }) => isShare)!
  await open(shared)
  for (const row of ['关联诊籍', '用法用量', '提醒方式', '备注']) {
    // A row that can be changed sits inside a button, so none around it means read-only. The
    // second argument names the row when the check fails.
    expect(page.getByText(row, { exact: true }).element().closest('button'), row).toBeNull()
  }
  // The menu item is the same as the owner's, but here it only takes the member out of the
  // sharing.
  await choose('删除')
  await button('确认').click()
  await isAt('/remindMeds')
  await signInMother()
  // Read from the mother's account: the reminder still exists after the member has left it.
  expect(await read(shared.id)).toMatchObject({ medicineName: shared.medicineName })
})

test('the assistant answers in the conversation that goes on, and says why it does not', async () => {
  await signInVisitor()
  const remind = await add()
  // Made before the page opens, so that there is a conversation to go on with. Its id is used
  // below to see where the messages went.
  const { data: reply } = await $post('/ai/conversation/create', { remindId: remind.id })
  await open(remind)
  // The question is sent while the list of conversations is still on its way. It has to wait for
  // the answer instead of getting lost or starting a conversation of its own.
  const release = await holdNext('/ai/conversation/list')
  await button('问问AI').click()
  const log = page.getByRole('log')
  await expect.element(log).toHaveTextContent('已看到你的「华法林」用药记录')
  await page.getByPlaceholder('有问题尽管问我...').fill('漏服了怎么办？')
  await button('发送').click()
  // The trailing … stands where the reply will come.
  await expect.element(log).toHaveTextContent(/漏服了怎么办？…$/)
  await release()
  await expect.element(log).toHaveTextContent(/不要一次服用两份.*咨询医生或药师。$/)
  const messages = await $get('/ai/message/list', { conversationId: reply.data!.id })
  // One question and one reply, both in the conversation that existed before.
  expect(messages.data).toHaveLength(2)

  // A refusal with a message is shown in the backend's own words; the server error further down
  // has none and gets the general text.
  await failNext('/ai/message/add', { code: 401, msg: '今天的次数用完了' })
  await button('服药期间要注意什么？').click()
  await button('发送').click()
  await expect.element(log).toHaveTextContent(/今天的次数用完了$/)
  await failNext('/ai/message/add', { status: 500 })
  await button('服药期间要注意什么？').click()
  await button('发送').click()
  await expect.element(log).toHaveTextContent(/发送失败，请重试$/)
})

test('the share sheet stands again on the way back from choosing accounts, and only then', async () => {
  await signInVisitor()
  const remind = await add()
  // A selection left in storage must not open the sheet by itself when the page is entered
  // normally.
  localStore.writeJson('selectUser', [7])
  await open(remind)
  await expect.element(page.getByText('分享用药提醒')).not.toBeInTheDocument()
  await button('添加家人').click()
  await button('选择').click()
  await isAt('/addRemindMember')
  await back()
  // Coming back from the choice of accounts is the one way here by which the sheet opens again
  // without a tap.
  await shows('分享用药提醒')
  await vi.waitFor(() => expect(localStore.get('remindDetails')).toBe(String(remind.id)))
})

test('a reminder that can’t be read says so, and is read again', async () => {
  await signInVisitor()
  const remind = await add()
  await router.replace('/remindMeds')
  // Done by hand instead of through `open`, which waits for the loaded page. The failure is set
  // between the start screen and the push, so that it meets the reading of the details.
  void render(App, { global: { plugins: [router], stubs: { transition: false } } })
  await failNext('/remindFeedback/getRemindDetails', { status: 500 })
  await $routPush({ path: '/remindDetails', query: { id: String(remind.id) } })
  await shows('提醒没有加载出来')
  await button('重试').click()
  await shows('正在服用')
})

/*
 * Drives the reminder form inside the whole app, by taps and keys, and compares three things: the
 * screen, the stored reminders and the entries in the phone. Each test calls `open`, which signs
 * in a visitor and walks to the form by way of the list. Tests that need a phone set it up with
 * `hostedBy`, and failures of the backend are arranged with `failNext` just before the step that
 * is to meet them. A save that succeeds leads back to `/remindMeds`, which is why so many tests
 * wait for that path before they count anything.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h } from 'vue'
import type { AlarmPayload, ShellName } from '@/contract/native.ts'
import type { Remind } from '@/contract/remind.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import App from '@/shell/root/App.vue'
import { settleEntries } from '@/shell/phoneEntries/settleEntries.ts'
import { $routPush, installRoutes, router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { answerNext, failNoMore, failNext, holdNext, signInVisitor } from '../../tests/setup/account.ts'
import { back } from '../../tests/setup/back.ts'
import { setClock } from '../../tests/setup/clock.ts'
import { hostedBy } from '../../tests/setup/phone.ts'
import AddReminder from './AddReminder.vue'

/**
 * A screen with nothing but its name as a heading, so that `shows` can tell when it has been
 * reached.
 */
const other = (name: string) => defineComponent({ name, render: () => h('main', h('h1', name)) })
beforeAll(() =>
  installRoutes([
    { path: '/remindMeds', name: 'remindMeds', meta: { index: 0 }, component: other('remindMeds') },
    { path: '/pushSetting', name: 'pushSetting', meta: { index: 5 }, component: other('pushSetting') },
    { path: '/login', name: 'login', meta: { index: 1 }, component: other('login') },
    { path: '/addReminder', name: 'addReminder', meta: { index: 3 }, component: AddReminder },
  ]),
)

/**
 * Without `exact`, "保存" would also match "保存并继续添加".
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
/**
 * Matched by a part of the name, so further words beside the checkbox do no harm.
 */
const way = (name: string) => page.getByRole('checkbox', { name: new RegExp(name) })
const name = page.getByRole('textbox', { name: '药名' })
const dose = page.getByRole('textbox', { name: '每次剂量' })
const shows = (text: string) => expect.element(page.getByText(text).first()).toBeVisible()
/**
 * Polls, because the focus may move only after the step that causes it.
 */
const isInFocus = (id: string) => expect.poll(() => document.querySelector('.in-focus')?.id).toBe(id)
/**
 * Asks the router, and tries again for up to ten seconds before it fails.
 */
const isAt = (path: string) => vi.waitFor(() => expect(router.currentRoute.value.path).toBe(path), 10_000)

/**
 * The list comes before the form, so that Back has a screen to return to. With `family` there are
 * further members, such as 妈妈, and a chest and reminders to work with.
 */
async function open(query: Record<string, string> = {}, { family = false } = {}) {
  await signInVisitor({ family })
  await router.replace('/remindMeds')
  // The test utilities replace transitions by default; `false` keeps the real ones.
  render(App, { global: { plugins: [router], stubs: { transition: false } } })
  await shows('remindMeds')
  await $routPush({ path: '/addReminder', query })
  // Every section takes taps at once.
  await page.getByRole('switch', { name: '总览' }).click()
  // The pattern asks for at least one character after the colon: the form is ready once the name
  // of the taker has been read.
  await expect.element(button(/^用药人：.+/)).toBeVisible()
}

/**
 * Name and dose are enough for a save; everything else has a usable default.
 */
async function fill(medicineName = '阿司匹林') {
  await name.fill(medicineName)
  await dose.fill('1')
}
/**
 * A reply without data counts as an empty list, so that "nothing saved" can be compared with [].
 */
const reminds = async (): Promise<Remind[]> => (await $get('/remind/getRemindList1')).data ?? []
const idsOf = (entries: { id: string }[]) => entries.map(({ id }) => id).join()

/** What the phone holds, and what the records say that it holds. */
async function expectInStep(phone: ReturnType<typeof hostedBy>, calendar: number, reminders: number) {
  // The ids in the phone, joined by commas, must equal what the record holds, in the same order:
  // entries "a" and "b" need the record "a,b". The fields of several records are joined without a
  // comma, so this fits a list in which one record has entries.
  const list = await reminds()
  expect([phone.calendar.length, phone.reminders.length]).toEqual([calendar, reminders])
  expect([
    list.map(({ calendarId }) => calendarId).join(''),
    list.map(({ localhostId }) => localhostId).join(''),
  ]).toEqual([idsOf(phone.calendar), idsOf(phone.reminders)])
}

test('a dimmed section comes into focus first, and takes the next tap', async () => {
  await open()
  // `open` has switched the overview on; this second tap switches it off, and the sections out of
  // focus are dimmed again.
  await page.getByRole('switch', { name: '总览' }).click()
  const icon = document.querySelector<HTMLElement>('#sec-icon')!
  const pills = button('药片').element()
  // While dimmed, the content lets taps through, so that they land on the section itself.
  await vi.waitFor(() => expect(getComputedStyle(icon.children[1]!).pointerEvents).toBe('none'))
  await userEvent.click(icon, { position: { x: 8, y: 8 } })
  await vi.waitFor(() => expect(getComputedStyle(icon.children[1]!).pointerEvents).toBe('auto'))
  // The tap that brought the section into focus must not have chosen a pill as well.
  expect(pills.getAttribute('aria-pressed')).toBe('false')
  await button('药片').click()
  expect(pills.getAttribute('aria-pressed')).toBe('true')
})

test('keys that reach a dimmed section bring it into focus', async () => {
  await open()
  await page.getByRole('switch', { name: '总览' }).click()
  // Focus is set by script, without a tap, so that only the way by keys is tried.
  button('+ 不可饮酒').element().closest('section')!.querySelector('textarea')!.focus()
  await isInFocus('sec-notes')
  // Shift is held over both tabs: two stops backwards, from the notes into the period.
  await userEvent.keyboard('{Shift>}{Tab}{Tab}{/Shift}')
  await isInFocus('sec-period')
  // The page has moved along by now, and changes nothing about it.
  await new Promise((resolve) => setTimeout(resolve, 300))
  await isInFocus('sec-period')
})

test('an end that is looked at and confirmed without a choice stays as it was', async () => {
  await open()
  const end = button(/^结束时间/)
  const sheet = page.getByRole('dialog')
  // The second round starts from what the first one left: each ends by choosing "长期有效". In both,
  // confirming the untouched sheet has to keep the text.
  for (const shown of ['未填写', '长期有效']) {
    await end.click()
    await expect.element(sheet.getByText('请选择日期')).toBeVisible()
    expect(sheet.element().querySelector('.day-cell[aria-pressed="true"]')).toBeNull()
    await sheet.getByRole('button', { name: '确定' }).click()
    await expect.element(end).toHaveTextContent(shown)
    await end.click()
    await sheet.getByRole('button', { name: '长期有效' }).click()
  }
  await end.click()
  // An hour alone would end the plan today.
  await sheet.getByLabelText('时', { exact: true }).fill('8')
  // With an hour but no day, the button itself says what is lacking, and cannot be tapped.
  await expect.element(sheet.getByRole('button', { name: '请选择日期' })).toBeDisabled()
  await sheet
    .getByRole('button', { name: /^\d+月\d+日$/ })
    .last()
    .click()
  await sheet.getByRole('button', { name: '确定' }).click()
  // The hour 8 is meant to its end, hence 08:59.
  await expect.element(end).toHaveTextContent('08:59')
})

test('who only looks at how often a medicine comes does not change it', async () => {
  await open()
  const frequency = button(/^服用频率/)
  const confirm = page.getByRole('dialog').getByRole('button', { name: '确定' })
  await frequency.click()
  await confirm.click()
  await expect.element(frequency).toHaveTextContent('每天')
  // Tapping Wednesday takes it out of "每天" and leaves the six other days that the sheet then
  // lists.
  await button('星期三').click()
  await frequency.click()
  await expect.element(page.getByRole('dialog').getByText('每周一、周二、周四、周五、周六、周日')).toBeVisible()
  await expect.element(confirm).toBeDisabled()
  // Changing the kind is a choice of its own: the button works again, and the interval starts at
  // one day.
  await page.getByRole('radio', { name: '按周期服用' }).click()
  await confirm.click()
  await expect.element(frequency).toHaveTextContent('间隔1天')
})

test('a list that moves the form to have room stays in focus, and takes the next tap', async () => {
  await open({}, { family: true })
  await page.getByRole('switch', { name: '总览' }).click()
  const section = document.querySelector<HTMLElement>('#sec-basic')!
  await userEvent.click(section, { position: { x: 8, y: 8 } })
  const form = section.parentElement!
  // The listener is set before the tap, or the scrolling could be over unnoticed. If the form
  // never scrolls, the wait below fails the test, so the case is sure to have occurred.
  const scrolled = new Promise((resolve) => form.addEventListener('scroll', resolve, { once: true }))
  await button(/^用药人：/).click()
  await scrolled
  await button(/^妈妈/).click()
  await expect.element(button(/^用药人：.*妈妈/)).toBeVisible()
})

test('whoever changes or removes a take time by keys goes on there, wherever the order of the day puts it', async () => {
  await open()
  // 19:15 becomes 07:12 and so moves ahead of 08:15. The focus has to follow the time to its new
  // place, and after the removal go to its neighbour.
  await button('修改时间 19:15').click()
  for (const digit of '0712') await button(digit).click()
  await button('确定时间').click()
  await expect.element(button('修改时间 07:12')).toHaveFocus()
  await button('删除时间 07:12').click()
  await expect.element(button('修改时间 08:15')).toHaveFocus()
})

// Three ways are tried: to the settings and back, which keeps everything; out of the form and in
// again; and out of it, then in again by way of the settings. The last two must start empty.
test('the form stays while its user is in the settings, and is fresh for everybody else', async () => {
  await open({ time: '2031-05-06' })
  await fill()
  await button('添加时间').click()
  await way('不设提醒').click()
  await $routPush('/pushSetting')
  await shows('pushSetting')
  router.back()
  await expect.element(name).toHaveValue('阿司匹林')
  // 12:15 is the time that "添加时间" has added, so the list of times is kept too.
  await expect.element(button('修改时间 12:15')).toBeVisible()
  await expect.element(way('不设提醒')).toBeChecked()
  await expect.element(button(/^开始时间/)).toHaveTextContent('31-05-06 00:00')

  router.back()
  await button('放弃修改').click()
  await isAt('/remindMeds')
  await $routPush('/addReminder')
  await expect.element(name).toHaveValue('')
  await expect.element(way('App 推送')).toBeChecked()

  await name.fill('旧的')
  router.back()
  await button('放弃修改').click()
  await isAt('/remindMeds')
  // The settings are where a form is kept from, so this way in could bring the dropped "旧的" back.
  await $routPush('/pushSetting')
  await $routPush('/addReminder')
  await expect.element(name).toHaveValue('')
})

test('Back asks before it drops what was changed, by the key and by the arrow, and not after a mere look', async () => {
  await open()
  // A tap into the field changes nothing. If Back asked here, the path would stay and the next
  // line would time out.
  await name.click()
  await back()
  await isAt('/remindMeds')
  await $routPush('/addReminder')
  await page.getByRole('switch', { name: '总览' }).click()
  await name.fill('阿司匹林')
  await back()
  await button('继续编辑').click()
  await expect.element(name).toHaveValue('阿司匹林')
  await isAt('/addReminder')
  // The key closes first what lies over the form.
  await button(/^结束时间/).click()
  await expect.element(page.getByRole('dialog')).toBeVisible()
  // The first Back takes away the sheet alone; the arrow after it meets the changed name and has
  // to ask.
  await back()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await button('返回').click()
  await button('放弃修改').click()
  await isAt('/remindMeds')
})

test.each(['id', 'remindId'])(
  'what the form was opened with, `%s`, is no change of its user’s when it comes late',
  async (source) => {
    await open({}, { family: true })
    await back()
    const { id, medicineId, medicineName } = (await reminds()).find((remind) => remind.medicineId)!
    const picture = 'default/1.png;default/2.png'
    await $post('/medicine/updateMedicine', { id: medicineId!, picture })
    // The answer is held until the form is open, so that its values arrive as a late change. Were
    // they taken for the user's, Back would ask and the last line would fail.
    const release = await holdNext(source === 'id' ? '/medicine/findById' : '/remind/findRemind')
    await $routPush({ path: '/addReminder', query: { [source]: String(source === 'id' ? medicineId : id) } })
    await page.getByRole('switch', { name: '总览' }).click()
    await release()
    await expect.element(name).toHaveValue(medicineName)
    // The stock is filled in after the name has come, and it is part of what Back must not take
    // for a change.
    await expect.element(page.getByRole('textbox', { name: '余量' })).not.toHaveValue('')
    await back()
    await isAt('/remindMeds')
  },
)

test('what the user types while a medicine is being read goes before it, also after a look at the settings', async () => {
  await open({}, { family: true })
  // A medicine with a stock above 0 is needed, since the stock is compared further down.
  const medicine = (await $get('/medicine/findByCategory')).data!.find(({ medicineCount }) => medicineCount)!
  // The answer comes after 500 ms and brings the dose 3. The 1 typed meanwhile has to outlast it,
  // while the untouched stock is filled in.
  await failNext('/medicine/findById', { delay: 500, data: { ...medicine, dose: 3 } })
  await button('药箱').click()
  await page.getByRole('radio', { name: medicine.medicineName }).click()
  await button('确定').click()
  await dose.fill('1')
  const stock = page.getByRole('textbox', { name: '余量' })
  await expect.element(stock).toHaveValue(String(medicine.medicineCount))
  await expect.element(dose).toHaveValue('1')
  await stock.fill('77')
  await $routPush('/pushSetting')
  await shows('pushSetting')
  // On the return the medicine is read again. The new expiry date is taken over, as nobody has
  // entered one; the typed 77 stays.
  await failNext('/medicine/findById', { data: { ...medicine, expirationDate: '2051-05-06' } })
  router.back()
  await expect.element(button(/^保质期/)).toHaveTextContent('51-05-06')
  await expect.element(stock).toHaveValue('77')

  // Another screen may lead on to the form with the same medicine. Back leads out of it at once.
  await $routPush('/pushSetting')
  await shows('pushSetting')
  await $routPush({ path: '/addReminder', query: { id: String(medicine.id) } })
  // The query is cleared once it has been dealt with, and the form keeps what it had.
  await vi.waitFor(() => expect(router.currentRoute.value.query).toEqual({}))
  await expect.element(stock).toHaveValue('77')
  await expect.element(dose).toHaveValue('1')
  router.back()
  await button('放弃修改').click()
  await isAt('/remindMeds')
})

test('members that could not be read at first are read once their list is opened', async () => {
  await open({}, { family: true })
  router.back()
  await isAt('/remindMeds')
  const mother = (await $get('/remind/takeUserList')).data!.find(({ nickName }) => nickName === '妈妈')!
  // One answer is lost, so the form opens without a name after "用药人：". Opening the list reads the
  // members again, and the taker from the query is chosen after all.
  await failNext('/remind/takeUserList', { lost: true })
  await $routPush({ path: '/addReminder', query: { takeUser: String(mother.id) } })
  await page.getByRole('switch', { name: '总览' }).click()
  await shows('服务器无响应')
  await button(/^用药人：$/).click()
  await expect.element(button(/^用药人：\s*妈妈/)).toBeVisible()
})

test('names are searched by characters, and a medicine of the chest brings along what is known of it', async () => {
  await open({}, { family: true })
  const medicine = (await $get('/medicine/findByCategory')).data!.find(({ medicineCount }) => medicineCount)!
  // "asp" is replaced at once by the full name; no request may have gone out for it.
  await name.fill('asp')
  await name.fill(medicine.medicineName)
  await button(new RegExp(`${medicine.medicineName}.*来自药箱`)).click()
  const stock = page.getByRole('textbox', { name: '余量' })
  await expect.element(stock).toHaveValue(String(medicine.medicineCount))
  await expect.element(button(`单位 ${medicine.unit}`)).toBeVisible()
  await dose.fill('1')
  // The unit from the chest is changed by hand, and the stock after it. The record must hold both
  // changes and still point to the medicine.
  await button(`单位 ${medicine.unit}`).click()
  await page.getByText('袋', { exact: true }).click()
  await expect.element(button('单位 袋')).toBeVisible()
  await stock.fill('77')
  await button('保存').click()
  await isAt('/remindMeds')
  // The browser keeps the addresses of the requests it has made. Those without the parameter give
  // null, which does no harm to the check.
  const searched = performance
    .getEntriesByType('resource')
    .map(({ name: url }) => new URL(url).searchParams.get('drugName'))
  expect(searched).not.toContain('asp')
  // The family may have reminders of this medicine already, so the last one is taken.
  expect((await reminds()).filter(({ medicineName }) => medicineName === medicine.medicineName).at(-1)).toMatchObject({
    medicineId: medicine.id,
    medicineCount: 77,
    unit: '袋',
  })
})

test('of several recognised medicines one after the other is saved, none with the dose of another', async () => {
  hostedBy('HOM')
  await open()
  // The second medicine comes without dose and unit, so that anything left over from the first
  // would show.
  await answerNext('/remote/queryCode', [
    { name: '甲片', dose: 2, unit: '片', takeCount: 1 },
    { name: '乙液', takeCount: 2 },
  ])
  await button('扫描药品条码').click()
  await button('确定').click()
  await expect.element(name).toHaveValue('甲片')
  await button('保存并继续添加').click()
  await shows('甲片 添加成功')
  await button('确定').click()
  await expect.element(name).toHaveValue('乙液')
  await expect.element(dose).toHaveValue('')
  await dose.fill('5')
  await button('保存').click()
  await isAt('/remindMeds')
  // The second reminder has the default unit "单位", not the "片" of the first.
  expect((await reminds()).map(({ medicineName, dose: taken, unit }) => `${medicineName}${taken}${unit}`)).toEqual([
    '甲片2片',
    '乙液5单位',
  ])
})

test('a recognised prescription for another person leaves the case of the first one', async () => {
  hostedBy('Android')
  await open({}, { family: true })
  // The first member is the user himself; the case is chosen for 妈妈 before the recognition names
  // him.
  const [own] = (await $get('/remind/takeUserList')).data!
  await button(/^用药人：/).click()
  await button('妈妈').click()
  await button(/^诊籍/).click()
  await button(/随访/).click()
  await expect.element(button(/^诊籍 .*随访/)).toBeVisible()

  await button('添加照片').click()
  await button('确定').click()
  await answerNext('/remind/recognize', { name: '甲片', takeUser: own!.id })
  await button('识别').click()
  await button('我知道了').click()
  await expect.element(button(/^用药人：\s*本人/)).toBeVisible()
  // The case was chosen for the other person, so the link goes when the taker changes.
  await expect.element(button('诊籍 未关联诊籍')).toBeVisible()
})

test('an ended reminder begins anew on the same days, its times as the traveller sees them', async () => {
  await open()
  const [member] = (await $get('/remind/takeUserList')).data!
  const weekly = { remindTime: '2025-01-01', repeatWeekFrequency: '["六"]' }
  const body = { medicineName: '甲', takeTime: '16:00;04:00', takeUser: member!.id, dose: 2, ...weekly }
  const { data: created } = await $post('/remind/addRemind', body)
  // Written before the form is opened. With 480 minutes the stored 16:00 is shown as 08:00, and
  // 04:00 as 20:00 by the same step. Saving turns them back into 04:00 and 16:00, now in the order
  // of the day.
  localStore.writeJson('tzAdapterState', { on: true, deltaMin: 480, users: [] })
  router.back()
  await isAt('/remindMeds')
  await $routPush({ path: '/addReminder', query: { remindId: String(created.data!.id), time: '2031-01-01' } })
  await page.getByRole('switch', { name: '总览' }).click()
  await expect.element(button('修改时间 08:00')).toBeVisible()
  // The old dose of 2 is not carried over; it has to be entered anew.
  await expect.element(dose).toHaveValue('')
  await dose.fill('1')
  await button('保存').click()
  await isAt('/remindMeds')
  const stored = await reminds()
  expect(stored.map(({ takeTime }) => takeTime)).toEqual(['16:00;04:00', '04:00;16:00'])
  // The shift moves the times of the day, but not the weekday.
  expect(stored.map(({ repeatWeekFrequency }) => repeatWeekFrequency)).toEqual(['["六"]', '["六"]'])
})

test('the age of a member is his own, and counts once it is stored', async () => {
  await open({}, { family: true })
  await $post('/remind/addTakeUser', { id: '', nickName: '外婆', userCategory: 1 })
  // The member was added behind the back of the form. Leaving and returning makes it read the list
  // again.
  await $routPush('/pushSetting')
  await shows('pushSetting')
  router.back()
  // Looked up anew at each use, since the list is closed and opened in between.
  const row = () => page.getByText('外婆').element().parentElement!
  const enterAge = async () => {
    await button(/^用药人：/).click()
    await userEvent.click(row().querySelector('.option-menu-extra')!)
    await page.getByRole('textbox', { name: '年龄' }).fill('81')
    await button('确定').click()
  }
  // The first entry is refused, so nothing is stored, and the second `enterAge` needs the form to
  // ask for the age once more.
  await failNext('/remind/updateTakeUser', { code: 401, msg: '请稍后' })
  await enterAge()
  await shows('请稍后')
  // It is still asked for.
  await enterAge()
  // What is stored is a birthday, worked out from the age.
  await vi.waitFor(async () => expect((await $get('/remind/takeUserList')).data!.at(-1)!.birthday).toBeTruthy())
  // Entering an age for 外婆 has not made her the taker.
  await button(/^用药人：\s*本人/).click()
  expect(row().textContent).toContain('81岁')
})

test('an unsteady finger saves one reminder', async () => {
  await open()
  await fill()
  const save = button('保存').element() as HTMLElement
  // These clicks go straight to the element. Those of the test library would wait until it can be
  // tapped, and so be slower than the finger meant here.
  save.click()
  // A tap every 20 ms goes on until the screen has changed, so it also hits the time between the
  // request and the leaving.
  const taps = window.setInterval(() => save.click(), 20)
  await isAt('/remindMeds')
  window.clearInterval(taps)
  expect(await reminds()).toHaveLength(1)
})

test.each([
  ['was today’s goes on with the day', '2026-05-04', false, '26-05-05'],
  ['was chosen stays', '2026-05-04', true, '26-05-04'],
  ['is of another day stays', '2026-05-02', false, '26-05-02'],
])('when midnight passes over the form, a start that %s', async (_, time, isChosen, start) => {
  // The clock is set before the form opens, two minutes before midnight, and later jumps three
  // minutes on.
  setClock('2026-05-04 23:58')
  await open({ time })
  // Confirming the sheet without changing the day makes the same date a choice, and a choice
  // stays.
  if (isChosen) {
    await button(/^开始时间/).click()
    await button('确定').click()
  }
  setClock('2026-05-05 00:01')
  await expect.element(button(/^开始时间/)).toHaveTextContent(start)
})

test('what is missing keeps the form, and shows in the steps', async () => {
  await open()
  await name.fill('阿司匹林')
  await button('保存').click()
  await shows('服用剂量不能为空')
  // The step carries the warning as well, so that the gap can be seen from elsewhere in the form.
  await expect.element(button(/用量.*未填完/)).toHaveClass('need-warn')
  await isInFocus('sec-meds')
  await dose.fill('1.2.34')
  // "1.2.34" ends as "1.23": one point, two decimals.
  await expect.element(dose).toHaveValue('1.23')
  ;(dose.element() as HTMLElement).blur()
  // The page may still be on its way there: what it moves by itself changes nothing.
  await new Promise((resolve) => setTimeout(resolve, 500))
  await isInFocus('sec-meds')
  // The name is matched exactly, so "未填完" has to be gone from the step.
  await expect.element(button('用量')).toBeVisible()
})

// The counts are two because a new form has two times, 08:15 and 19:15. A 0 means that this way is
// not tapped on that phone.
test.each<[ShellName, calendar: number, reminders: number, alarms: number]>([
  ['Android', 2, 0, 2],
  ['IOS', 2, 2, 0],
  ['HOM', 2, 2, 2],
  ['OpenHarmony', 2, 2, 0],
])('%s holds exactly what the record knows', async (shell, calendar, reminders, alarms) => {
  const phone = hostedBy(shell)
  await open()
  await fill()
  await way('日历提醒').click()
  if (reminders) await way('本地提醒').click()
  if (alarms) await way('系统闹钟').click()
  await button('保存').click()
  await isAt('/remindMeds')
  await expectInStep(phone, calendar, reminders)
  // `expectInStep` knows nothing of alarms, so they are counted apart.
  expect(phone.alarms.length).toBe(alarms)
})

test.each([
  ['the reminding is', '0', true],
  ['everything is', '1', false],
] as const)(
  'while %s switched off, a new local reminder says whether it will be silent',
  async (_, others, isSilent) => {
    const phone = hostedBy('IOS')
    await open()
    // As the names of the rows tell, '1' stands for switched off. The first row silences the
    // reminding alone, the second everything.
    await $post('/push/changeSwitch', {
      remindOneSwitch: '1',
      remindTwoSwitch: others,
      medicineCountSwitch: others,
      medicineExpirationSwitch: others,
      wxMessageSwitch: others,
    })
    await $routPush('/pushSetting')
    await $routPush('/addReminder')
    // With the reminding off, a new form starts without any, so the local reminder is a choice of
    // the user.
    await expect.element(way('不设提醒')).toBeChecked()
    await fill()
    await way('本地提醒').click()
    await button('保存').click()
    if (isSilent) {
      await shows('本地提醒暂时不会响')
      // It would lie over the next test.
      await button('确认').click()
    }
    await isAt('/remindMeds')
    // Silent or not, both reminders are in the phone and known to the record.
    await expectInStep(phone, 0, 2)
  },
)

test('a refused reminder leaves nothing in the phone, and everything in the form', async () => {
  const phone = hostedBy('IOS')
  await open()
  await fill()
  await way('日历提醒').click()
  await way('本地提醒').click()
  // The backend answers in the words of its database; the user reads which field is too long.
  await failNext('/remind/addRemind', { code: 401, msg: "Data too long for column 'remark'" })
  await button('保存').click()
  await shows('备注超出最大数值，请正确填写')
  // Whatever was put into the phone for the refused reminder has to be out again, or the next save
  // would leave a second set.
  await expectInStep(phone, 0, 0)
  await expect.element(name).toHaveValue('阿司匹林')
  await button('保存').click()
  await isAt('/remindMeds')
  await expectInStep(phone, 2, 2)
})

// The second way leaves through the home screen and comes back with another date in the query.
// Even so the typed form has to return.
test.each<[string, () => unknown]>([
  ['turns back', () => router.back()],
  // Every login ends on the home screen.
  ['logs in', () => $routPush('/remindMeds').then(() => $routPush('/addReminder?time=2025-02-03'))],
])('a login that expires meanwhile costs the user nothing that he has typed when he %s', async (_, goOn) => {
  const phone = hostedBy('Android')
  await open()
  await fill()
  await way('日历提醒').click()
  // This code sends the user to the login. The phone must hold nothing by then, as nothing was
  // stored.
  await failNext('/remind/addRemind', { code: 1001 })
  await button('保存').click()
  await isAt('/login')
  await expectInStep(phone, 0, 0)
  await goOn()
  await expect.element(name).toHaveValue('阿司匹林')
  await expect.element(way('日历提醒')).toBeChecked()
  await button('保存').click()
  await isAt('/remindMeds')
  // Once it is saved, the kept form is used up, and the next one starts empty.
  await $routPush('/addReminder')
  await expect.element(name).toHaveValue('')
})

test.each([
  ['did not arrive', false],
  ['did arrive', true],
])('a request whose answer is lost %s: one reminder, one set of entries', async (_, done) => {
  const phone = hostedBy('HOM')
  await open()
  await fill()
  await way('日历提醒').click()
  // `lost` drops the answer, and `done` says whether the reminder was stored all the same.
  await failNext('/remind/addRemind', { lost: true, done })
  await button('保存').click()
  // If it was stored, the form finds it and leaves by itself. If not, a further save asks first:
  // declining stores nothing, and agreeing stores it once.
  if (!done) {
    await shows('还不知道提醒是否已经保存')
    await button('保存').click()
    await button('先不保存').click()
    expect(await reminds()).toEqual([])
    await button('保存').click()
    await button('再保存一次').click()
  }
  await isAt('/remindMeds')
  // Ten minutes later the entries are settled, twice. That must neither take away those of the
  // stored reminder nor add any.
  setClock(new Date(Date.now() + 10 * 60_000))
  await settleEntries()
  await settleEntries()
  await expectInStep(phone, 2, 0)
})

test('once a second save is stored, the phone rings for nothing of the first', async () => {
  const phone = hostedBy('HOM')
  await open()
  await fill()
  await way('日历提醒').click()
  // After a 500 nobody knows whether it was stored, so the two entries stay in the phone for now.
  await failNext('/remind/addRemind', { status: 500 })
  await button('保存').click()
  await shows('还不知道提醒是否已经保存')
  expect(phone.calendar).toHaveLength(2)
  await button('保存').click()
  await button('再保存一次').click()
  await isAt('/remindMeds')
  // Tried repeatedly, since the entries of the first save may go only after the screen has
  // changed.
  await vi.waitFor(() => expectInStep(phone, 2, 0))
})

test('a reminder that is stored without a word about it is found, and saved once', async () => {
  const phone = hostedBy('HOM')
  await open()
  await fill()
  await way('日历提醒').click()
  // Stored and answered with success, but without the record. Its id has to come from the list,
  // and no second save may be needed.
  await failNext('/remind/addRemind', { done: true, code: 200 })
  await button('保存').click()
  await isAt('/remindMeds')
  await expectInStep(phone, 2, 0)
})

test('what the reply leaves out is known from the form', async () => {
  const phone = hostedBy('Android')
  await open()
  await fill()
  await way('系统闹钟').click()
  // All days start chosen. Six are tapped away, and Monday is left.
  for (const day of '二三四五六日') await button(`星期${day}`).click()
  // The reply names neither weekdays nor taker, and has a single time. That gives one alarm, whose
  // Monday, written as '2', can come from the form alone.
  const reply = { id: 1, medicineName: '阿司匹林', takeTime: '08:00', remindTime: '2027-01-01' }
  await failNext('/remind/addRemind', { data: reply })
  await button('保存').click()
  await isAt('/remindMeds')
  const { payload } = phone.actions.find(({ operation }) => operation === 'addAlarm')!
  expect((payload as AlarmPayload).alarmData.map(({ weeks }) => weeks)).toEqual([['2']])
  expect(localStore.readJson('ipParams')).toMatchObject({ isOneself: 1 })
})

test('while nobody knows, the entries stay; a changed form then takes the place of what was stored', async () => {
  const phone = hostedBy('Android')
  await open()
  await fill()
  await way('日历提醒').click()
  await failNext('/remind/addRemind', { lost: true, done: true })
  // Reading the list fails too, up to 99 times, so the form cannot find out that the first save
  // has arrived.
  await failNext('/remind/getRemindList1', { lost: true, times: 99 })
  await button('保存').click()
  await shows('还不知道提醒是否已经保存')
  expect(phone.calendar.length).toBe(2)
  await button('保存').click()
  await button('先不保存').click()
  await failNoMore()
  await dose.fill('2')
  // The first try with the new dose is refused. What was stored before must still be replaced by
  // the next one.
  await failNext('/remind/addRemind', { code: 401, msg: '请稍后' })
  await button('保存').click()
  await shows('请稍后')
  await button('保存').click()
  await isAt('/remindMeds')
  await vi.waitFor(() => expectInStep(phone, 2, 0))
  // One record with the dose 2 is left: the earlier one has not stayed beside it.
  expect((await reminds()).map(({ dose: taken }) => String(taken))).toEqual(['2'])
})

test('a phone that refuses is told of; one without room for reminders gets a notice to close', async () => {
  const phone = hostedBy('IOS')
  // There is room for one local reminder, while the form needs two.
  phone.set({ calendarAllowed: false, reminderLimit: 1 })
  await open()
  await fill()
  await way('日历提醒').click()
  await way('本地提醒').click()
  await button('保存').click()
  await shows('没有日历权限，所以还没有保存')
  phone.set({ calendarAllowed: true })
  // Now the permission is there, but the phone reports an error. That must not leave an entry or a
  // record behind.
  phone.answers('addCalendar', 'error')
  await button('保存').click()
  await shows('手机没有建立日历提醒')
  await expectInStep(phone, 0, 0)

  phone.answers('addCalendar', 'usual')
  await button('保存').click()
  await shows('到点不会响铃')
  // The notice holds the form open: the screen changes only after it has been confirmed.
  expect(router.currentRoute.value.path).toBe('/addReminder')
  await button('确认').click()
  await isAt('/remindMeds')
  // Two times do not fit into one place, and no half set is kept: the calendar has both, the local
  // reminders none.
  await expectInStep(phone, 2, 0)
})

test('who gives up waiting for a phone that asks him keeps what he has typed, and nothing of it rings twice', async () => {
  const phone = hostedBy('Android')
  // The phone gives no answer yet, as if it were asking the user for permission.
  phone.answers('addCalendar', 'asking')
  await open()
  await fill()
  await way('日历提醒').click()
  await button('保存').click()
  await shows('它可能正在询问是否允许')
  await button('不等了').click()
  await shows('手机没有建立日历提醒')
  await expect.element(button('不等了')).not.toBeInTheDocument()
  await expect.element(name).toHaveValue('阿司匹林')
  // The late answer arrives after the user has given up. Whatever it created has to be taken out
  // of the phone again.
  phone.deliver()
  await expectInStep(phone, 0, 0)

  phone.answers('addCalendar', 'usual')
  await button('保存').click()
  await isAt('/remindMeds')
  await expectInStep(phone, 2, 0)
})

test('without the permission to notify nothing is saved', async () => {
  const phone = hostedBy('Android')
  phone.set({ notifications: 'denied' })
  await open()
  await fill()
  await button('保存').click()
  await shows('请前往设置开启权限！')
  await button('去设置').click()
  // The last thing asked of the phone is to open its settings for permissions.
  expect(phone.actions.at(-1)?.operation).toBe('jumpPermissionSettings')
  expect(await reminds()).toEqual([])
  phone.set({ notifications: 'granted' })
  // The question stays open while the user is in the settings; it has to be closed before the next
  // save.
  await button('取消').click()
  await button('保存').click()
  await isAt('/remindMeds')
})

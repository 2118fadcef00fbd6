/*
 * Edits stored reminders through the whole application in a browser and checks that three things
 * agree afterwards: the record in the backend, the entries in the phone and the history of take
 * times. A test usually sets up a phone, adds a reminder, opens the editor, changes something,
 * saves and waits for the home screen. The phone has to be chosen before the reminder is added,
 * since adding may already write entries. Faults are set just before the step that they are to
 * hit.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h } from 'vue'
import type { NativeCallbacks, ShellName } from '@/contract/native.ts'
import type { Remind, RemindBody } from '@/contract/remind.ts'
import { daySchedule } from '@/domain/daySchedule.ts'
import { makeupSlots } from '@/domain/doseClock.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import App from '@/shell/root/App.vue'
import { $routPush, installRoutes, router } from '@/shell/navigation/router.ts'
import { settleTakeTimes } from '@/shell/records/takeTimeHistory.ts'
import { takeOver } from '@/shell/phoneEntries/copies.ts'
import { replaceEntries } from '@/shell/phoneEntries/entries.ts'
import { settleEntries } from '@/shell/phoneEntries/settleEntries.ts'
import { remindEntries } from '@/shell/phoneEntries/wantedEntries.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, signInVisitor } from '../../../tests/setup/account.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import EditReminder from './EditReminder.vue'

/**
 * The other screens are reduced to a heading with their name, which is enough to see that one has
 * been reached.
 */
const other = (name: string) => defineComponent({ name, render: () => h('main', h('h1', name)) })
beforeAll(() =>
  installRoutes([
    { path: '/remindMeds', name: 'remindMeds', meta: { index: 0 }, component: other('remindMeds') },
    { path: '/login', name: 'login', meta: { index: 1 }, component: other('login') },
    { path: '/editReminder', name: 'editReminder', meta: { index: 4 }, component: EditReminder },
  ]),
)

/**
 * A string has to match the whole name, while a pattern may match a part of it.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const way = (name: string) => page.getByRole('checkbox', { name: new RegExp(name) })
/**
 * A locator searches anew at each use, so this one serves all tests although no editor is rendered
 * yet.
 */
const dose = page.getByRole('textbox', { name: '每次剂量' })
/**
 * The same text may stand in several places, and a locator with more than one match would fail.
 */
const shows = (text: string) => expect.element(page.getByText(text).first()).toBeVisible()
/**
 * Saving takes several requests before the editor leaves, so this waits longer than the usual
 * second.
 */
const isAt = (path: string) => vi.waitFor(() => expect(router.currentRoute.value.path).toBe(path), 10_000)
const read = async (remindId: number) => (await $get('/remind/findRemind', { remindId })).data!
const idsOf = (entries: { id: string }[]) => entries.map(({ id }) => id).join()
const save = () => button('确定').click()

/** A stored reminder for the account itself, with its entries in the phone. */
async function add(fields: Partial<RemindBody> = {}): Promise<Remind> {
  await signInVisitor()
  const [member] = (await $get('/remind/takeUserList')).data!
  // Two doses a day from a Monday on, with an end far ahead. The given fields replace these.
  const body = {
    medicineName: '阿司匹林',
    takeTime: '08:00;20:00',
    dose: '1',
    unit: '片',
    remindTime: '2025-01-06',
    remindTimeEnd: '2037-01-06',
    takeUser: member!.id,
    remindWay: '3',
    isSmart: false,
  }
  const { data: reply } = await $post('/remind/addRemind', { ...body, ...fields } as RemindBody)
  const remind = await read(reply.data!.id)
  const ways = String(remind.remindWay)
  // Only a way that contains 2 has entries written here; a 3 beside it adds the local reminders.
  // So '2,3' fills both, while the default '3' leaves the phone empty, and tests that need local
  // reminders alone write them themselves.
  if (ways.includes('2')) await replaceEntries([remindEntries(remind, { isLocal: ways.includes('3') })])
  // Read once more, because writing the entries changes the ids that the record names.
  return read(remind.id)
}

async function open({ id }: Pick<Remind, 'id'>, query: Record<string, string> = {}) {
  // The home screen comes first in the navigation history, so that leaving the editor leads back
  // to it. Transitions are not stubbed, so screens change as they do in use.
  await router.replace('/remindMeds')
  render(App, { global: { plugins: [router], stubs: { transition: false } } })
  await shows('remindMeds')
  await $routPush({ path: '/editReminder', query: { id: String(id), ...query } })
}

async function changeTime(time: string, digits: string) {
  await button(`修改时间 ${time}`).click()
  const keypad = page.getByRole('dialog', { name: '设置时间' })
  // The digits are tapped one by one, without a colon: 0930 sets 09:30.
  for (const digit of digits) await keypad.getByRole('button', { name: digit, exact: true }).click()
  await keypad.getByRole('button', { name: '确定' }).click()
}

/**
 * Besides the numbers, the ids have to agree in their order too: entries a and b require a record
 * that names a,b. Where the phone holds none, the record may not name any either.
 */
async function expectInStep(phone: ReturnType<typeof hostedBy>, remindId: number, calendar: number, reminders: number) {
  const { calendarId, localhostId } = await read(remindId)
  expect([phone.calendar.length, phone.reminders.length]).toEqual([calendar, reminders])
  expect([calendarId, localhostId]).toEqual([idsOf(phone.calendar), idsOf(phone.reminders)])
}

// Two times a day make two calendar entries in each shell. Android is expected to hold no local
// reminders.
test.each<[ShellName, calendar: number, reminders: number]>([
  ['Android', 2, 0],
  ['IOS', 2, 2],
  ['HOM', 2, 2],
  ['OpenHarmony', 2, 2],
])('%s reminds of the changed times, and of no others', async (shell, calendar, reminders) => {
  const phone = hostedBy(shell)
  const remind = await add({ remindWay: '2,3' })
  await expectInStep(phone, remind.id, calendar, reminders)
  await open(remind)
  await changeTime('08:00', '0930')
  await shows('若修改用药时间提醒次日生效')
  await button('确认').click()
  await save()
  await isAt('/remindMeds')
  await expectInStep(phone, remind.id, calendar, reminders)
  // Cuts off the ten characters of the day and the separator, which leaves the time. The old 08:00
  // must not remain beside 09:30.
  expect(phone.calendar.map(({ next }) => next?.slice(11))).toEqual(['09:30', '20:00'])
  expect(await read(remind.id)).toMatchObject({ takeTime: '09:30;20:00', dose: '1' })
})

/**
 * One line for each entry of the history, the latest last, with a dash where it has no dose.
 */
const historyOf = async (remindId: number) =>
  (await $post('/remindFeedback/getRemindDetails', { remindId })).data.data!.remindTakeTimeList!.map(
    ({ takeTime, dose: amount }) => `${takeTime} ${amount ?? '-'}`,
  )

test('who gives up one weekday keeps the missed doses of the others', async () => {
  hostedBy('HOM')
  const remind = await add()
  await open(remind)
  await button('星期三').click()
  await save()
  await isAt('/remindMeds')
  const missed = async (day: string) => {
    const reminds = (await $get('/remind/getRemindClockList', { clockBeginDate: day, clockEndDate: day })).data!
    return makeupSlots(daySchedule(reminds, day).cards).length
  }
  // 2025-01-07 is a Tuesday and keeps its two missed doses, at 08:00 and 20:00. 2025-01-08 is a
  // Wednesday, the day given up, and has none left.
  expect([await missed('2025-01-07'), await missed('2025-01-08')]).toEqual([2, 0])
  // A change of weekdays is no change of times, so the history stays at its one entry.
  expect(await historyOf(remind.id)).toEqual(['08:00;20:00 -'])
})

test('saving without a change renews what the phone has lost, and enters no change', async () => {
  const phone = hostedBy('HOM')
  const remind = await add({ remindWay: '2,3' })
  // The record goes on naming the entries written before, which the phone no longer has. Saving
  // has to write new ones and store their ids.
  phone.reset()
  phone.load()
  await open(remind)
  await save()
  await isAt('/remindMeds')
  await expectInStep(phone, remind.id, 2, 2)
  expect(await historyOf(remind.id)).toEqual(['08:00;20:00 -'])
})

// Each row starts from two calendar entries and two local reminders, names the one step taken
// before saving, and gives what may remain in the phone.
test.each<[string, object, calendar: number, reminders: number]>([
  ['paused', { pause: true }, 0, 0],
  ['a record only', { chooses: '不设提醒' }, 0, 0],
  ['pushed', { chooses: 'App 推送' }, 2, 0],
])(
  'the phone holds nothing more than is wanted: %s',
  async (_, { pause, chooses }: { pause?: boolean; chooses?: string }, calendar, reminders) => {
    const phone = hostedBy('IOS')
    const remind = await add({ remindWay: '2,3' })
    // Paused through the backend before the editor opens, so saving must not bring the entries
    // back.
    if (pause) await $post('/remind/pauseToggle', { id: remind.id })
    await open(remind)
    if (chooses) await way(chooses).click()
    await save()
    await isAt('/remindMeds')
    expect([phone.calendar.length, phone.reminders.length]).toEqual([calendar, reminders])
    // A paused one goes on naming its last entries, as after the pause itself.
    expect((await read(remind.id)).calendarId).toBe(pause ? remind.calendarId : idsOf(phone.calendar))
  },
)

test('while pushes are switched off the local reminders wait, known by their old ids', async () => {
  const phone = hostedBy('IOS')
  const remind = await add({ remindWay: '3' })
  // Adding writes nothing for the way 3 alone, so the local reminders are made here.
  await replaceEntries([remindEntries(remind, { isLocal: true })])
  const { localhostId } = await read(remind.id)
  // The fault helper is used here for a proper answer: the switch is read as off while the backend
  // keeps its own setting.
  await failNext('/push/getSwitchInfo', { data: { remindOneSwitch: '1' } })
  await open(remind)
  await save()
  await shows('本地提醒暂时不会响')
  await button('确认').click()
  await isAt('/remindMeds')
  // The phone holds nothing, yet the record keeps the ids from before, so the reminders can still
  // be recognised later.
  expect(phone.reminders).toEqual([])
  expect((await read(remind.id)).localhostId).toBe(localhostId)
})

test('with everything switched off, the phone goes on reminding by itself, also of what is changed', async () => {
  const phone = hostedBy('IOS')
  const remind = await add({ remindWay: '3' })
  await replaceEntries([remindEntries(remind, { isLocal: true })])
  const before = idsOf(phone.reminders)
  const ofMedicines = { medicineCountSwitch: '1', medicineExpirationSwitch: '1' } as const
  // Here the switches are changed in the backend itself, so each later reading sees them off.
  await $post('/push/changeSwitch', {
    remindOneSwitch: '1',
    remindTwoSwitch: '1',
    wxMessageSwitch: '1',
    ...ofMedicines,
  })
  await open(remind)
  await save()
  // The home screen is reached without a notice to confirm, unlike when only the pushes are off.
  await isAt('/remindMeds')
  expect(phone.reminders).toHaveLength(2)
  // Two entries alone could be the old ones left untouched. Other ids prove that they were written
  // again, and the record has to name the new ones.
  expect(idsOf(phone.reminders)).not.toBe(before)
  expect((await read(remind.id)).localhostId).toBe(idsOf(phone.reminders))
})

// Each row breaks one request that saving depends on, and gives the message that the user should
// see. One refusal carries a database text, which must appear as a plain hint about the dose.
test.each<[string, string, Parameters<typeof failNext>[1], string]>([
  ['the reminder can not be read again', '/remind/findRemind', { code: 1005 }, '没有保存成功'],
  ['the history can not be read', '/remindFeedback/getRemindDetails', { lost: true }, '没有保存成功'],
  ['the change of times is refused', '/remind/updateRemindTakeTime', { code: 401 }, '没有保存成功'],
  [
    'the reminder is refused',
    '/remind/updateRemind',
    { code: 401, msg: "Data too long for column 'dose' at row 1" },
    '剂量超出最大数值，请正确填写',
  ],
  ['the backend is out of order', '/remind/updateRemind', { code: 1005 }, '没有保存成功'],
])(
  '%s: the old times stand, in the phone and in the history, and the form as well',
  async (_, path, fault, message) => {
    const phone = hostedBy('HOM')
    const remind = await add({ remindWay: '2,3' })
    await open(remind)
    // The form must be filled and the history must hold its first entry before the fault is set,
    // so that it hits the save and not the opening.
    await expect.element(dose).toBeVisible()
    await vi.waitFor(async () => expect(await historyOf(remind.id)).toHaveLength(1))
    await changeTime('08:00', '0930')
    await button('确认').click()
    await dose.fill('2')
    await failNext(path, fault)
    await save()
    await shows(message)
    await expectInStep(phone, remind.id, 2, 2)
    expect(phone.calendar.map(({ next }) => next?.slice(11))).toEqual(['08:00', '20:00'])
    // Depending on where the save broke off, the last entry is the untouched original, with a
    // dash, or one that restores the old times with the dose 1. The new times must not be last.
    expect((await historyOf(remind.id)).at(-1)).toMatch(/^08:00;20:00 [-1]$/)
    await expect.element(dose).toHaveValue('2')

    // Nothing is entered again: the second save has to succeed with the time and dose that the
    // form has kept.
    await save()
    await isAt('/remindMeds')
    await expectInStep(phone, remind.id, 2, 2)
    expect((await historyOf(remind.id)).at(-1)).toBe('09:30;20:00 2')
  },
)

// In both cases the answer is lost; the flag says whether the backend carried out the update
// before that.
test.each([
  ['did not arrive', false],
  ['did arrive', true],
])('an update whose answer is lost %s: record, history and phone say the same in the end', async (_, done) => {
  const phone = hostedBy('HOM')
  const remind = await add({ remindWay: '2,3' })
  await open(remind)
  await changeTime('08:00', '0930')
  await button('确认').click()
  await failNext('/remind/updateRemind', { lost: true, done })
  await save()
  // An update that arrived can be found out, so the editor leaves by itself. Otherwise it stays
  // and says that the outcome is unknown, and going back asks before the change is given up.
  if (done) await isAt('/remindMeds')
  else {
    await expect.element(page.getByText('还不知道修改是否已经保存')).toBeVisible()
    router.back()
    await button('放弃修改').click()
    await isAt('/remindMeds')
  }
  // The clock moves on ten minutes before the history and then the phone entries are settled.
  // Nothing is compared until all of that has run.
  setClock(new Date(Date.now() + 10 * 60_000))
  await settleTakeTimes()
  await settleEntries()
  await settleEntries()
  await expectInStep(phone, remind.id, 2, 2)
  // Whichever way it went, one set of times has to be found everywhere: 09:30 if the update
  // arrived, 08:00 if not.
  const times = done ? '09:30;20:00' : '08:00;20:00'
  expect((await read(remind.id)).takeTime).toBe(times)
  expect((await historyOf(remind.id)).at(-1)).toContain(times)
})

test('a reminder that can not be read shows nothing that could be saved, and is read at the next try', async () => {
  const remind = await add()
  await failNext('/remind/findRemind', { code: 1005 })
  await open(remind)
  await shows('提醒没有加载出来')
  // This looks once and doesn't wait, so it has to come after the message that shows the reading
  // to be over.
  expect(button('确定').query()).toBeNull()
  await button('重试').click()
  await expect.element(dose).toHaveValue('1')

  // Meanwhile it is deleted on another phone: another try would not help.
  await $post('/remind/deleteRemind', { id: remind.id })
  // The form still shows the reminder as it was read. Only saving discovers that it is gone, and
  // the message must not suggest another try.
  await save()
  await shows('这条提醒已被删除，或不再与你共享，不能再修改。')
})

test('a stock that nobody has touched is the one that is left when it is saved', async () => {
  const remind = await add({ medicineCount: 30 })
  await open(remind)
  const stock = page.getByRole('textbox', { name: '余量' })
  await expect.element(stock).toHaveValue('30')
  // A dose is taken while the form still shows 30. Saving must not write that 30 back: 30 less 1
  // leaves 29.
  await $post('/remind/clockIn', { remindId: remind.id, clockDate: '2025-02-01', clockTime: '08:00' }, {})
  await save()
  await isAt('/remindMeds')
  expect((await read(remind.id)).medicineCount).toBe(29)
})

test('an unsteady finger saves once, and a login that expires costs nothing that was typed', async () => {
  const remind = await add()
  await open(remind)
  await dose.fill('3')
  // This refusal ends at the login instead of in a message of the editor.
  await failNext('/remind/updateRemind', { code: 1001 })
  await save()
  await isAt('/login')
  // Every login ends on the home screen.
  await $routPush('/remindMeds')
  await $routPush({ path: '/editReminder', query: { id: String(remind.id) } })
  // The 3 was never stored, so it can only come from what the editor kept across the login.
  await expect.element(dose).toHaveValue('3')
  await expect.element(button('确定')).toBeVisible()
  // The element is clicked directly, because a locator's click would wait until the button can be
  // used. The taps go on every 20 milliseconds until the screen has changed.
  const confirm = button('确定').element() as HTMLElement
  confirm.click()
  const taps = window.setInterval(() => confirm.click(), 20)
  await isAt('/remindMeds')
  window.clearInterval(taps)
  // The refused change was taken back in between.
  expect((await historyOf(remind.id)).slice(1)).toEqual([
    '08:00;20:00 1',
    '08:00;20:00 3',
    '08:00;20:00 1',
    '08:00;20:00 3',
  ])
  // Only their times tell which of them holds.
  const { remindTakeTimeList = [] } = (await $post('/remindFeedback/getRemindDetails', { remindId: remind.id })).data
    .data!
  // Five entries, the original and the four above, need five different times. Two alike would make
  // the set smaller.
  expect(new Set(remindTakeTimeList.map(({ createTime }) => createTime)).size).toBe(5)
})

test('a reminder in the phone of the person who takes it is left to that phone', async () => {
  const phone = hostedBy('HOM')
  await signInVisitor({ family: true })
  const reminds = (await $get('/remind/getRemindList1')).data!
  const hers = reminds.find(({ nickName }) => nickName === '妈妈')!
  // The id 901 was not given out by this phone, so the entry counts as belonging to another one.
  await $post('/remind/updateRemindWay', [{ id: hers.id, remindWay: '2', calendarId: '901' }])
  await open(hers)
  await expect.element(button(/^用药人：/)).toBeDisabled()
  await dose.fill('2')
  await save()
  await shows('它在服用者的手机里')
  await button('确认').click()
  await isAt('/remindMeds')
  // This phone stays empty and the record keeps the foreign id, although the new dose is stored.
  expect(phone.calendar).toEqual([])
  expect(await read(hers.id)).toMatchObject({ calendarId: '901', dose: '2' })
})

test('who shares a calendar with another phone reads that its old entries stay there until it is opened', async () => {
  const phone = hostedBy('HOM')
  const remind = await add()
  // The record is made to name an entry that this phone did not write, as if another phone had
  // done so.
  await $post('/remind/updateRemindWay', [{ id: remind.id, remindWay: '2', calendarId: '901' }])
  takeOver(remindEntries(remind))
  localStore.set('calendarCopies', 'N')
  await open(remind)
  await dose.fill('2')
  await save()
  await shows('另一台手机写入日历的旧提醒')
  // Both times of the day get an entry here with the new dose, whatever the other phone wrote.
  expect(phone.calendar.map((entry) => entry.dose)).toEqual(['2片', '2片'])
})

test('the section that another screen names is in focus, until the user moves on', async () => {
  hostedBy('Android')
  const remind = await add()
  await open(remind, { focus: 'sec-remind' })
  await vi.waitFor(() => expect(document.querySelector('.in-focus')?.id).toBe('sec-remind'))
  // The distance from the top of the scrolling parent, rounded because positions can be fractions
  // of a pixel. The named section has to come to rest 8 pixels below it.
  const offset = () => {
    const section = document.querySelector('#sec-remind')!
    return Math.round(section.getBoundingClientRect().top - section.parentElement!.getBoundingClientRect().top)
  }
  await vi.waitFor(() => expect(offset()).toBe(8))
  expect(document.querySelector('.focus-mode')).toBeTruthy()
  // Using another control is what moving on means here. After folding up, the button has to count
  // the way just chosen among the hidden ones.
  await button('更多提醒方式').click()
  await way('日历提醒').click()
  await button('收起').click()
  await expect.element(button('更多提醒方式（已选 1 项）')).toBeVisible()
})

test('more takes a day keep the times that there are; a medicine that the shell has read is offered', async () => {
  hostedBy('Android')
  const remind = await add({ takeTime: '12:00', dose: '1' })
  await open(remind)
  await button(/^用药次数/).click()
  await page.getByRole('dialog').getByRole('button', { name: '增加' }).first().click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  // The day had one dose at 12:00. The added one starts without a time, so nothing is guessed for
  // it.
  await expect.element(button('修改时间 -- : --')).toBeVisible()
  ;(window as Partial<NativeCallbacks>).imageIdentifyResult?.(
    '{"drugName":"二甲双胍","drugDosage":"0.5片","dosageUnit":"片","oneDayCount":"error","allData":"a\nb"}',
  )
  // The text handed over has a real line break inside a JSON string, which JSON.parse refuses as
  // it stands, and a daily count that is no number. The medicine has to be offered all the same.
  await shows('识别信息')
  await button('确认').click()
  // From 0.5片 only the number goes into the dose field.
  await expect.element(dose).toHaveValue('0.5')
  await expect.element(page.getByRole('textbox', { name: '药名' })).toHaveValue('二甲双胍')
})

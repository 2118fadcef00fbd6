import { beforeAll, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h } from 'vue'
import type { ShellName } from '@/contract/native.ts'
import type { Remind, RemindBody } from '@/contract/remind.ts'
import { $get, $post } from '@/shell/http.ts'
import App from '@/shell/root/App.vue'
import { $routPush, installRoutes, router } from '@/shell/router.ts'
import { pinia } from '@/shell/store.ts'
import { replaceEntries } from '@/shell/phone/entries.ts'
import { remindEntries } from '@/shell/phone/wantedEntries.ts'
import { signInVisitor } from '../../../tests/setup/account.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import EditReminder from './EditReminder.vue'

const other = (name: string) => defineComponent({ name, render: () => h('main', h('h1', name)) })
beforeAll(() =>
  installRoutes([
    { path: '/remindMeds', name: 'remindMeds', meta: { index: 0 }, component: other('remindMeds') },
    { path: '/login', name: 'login', meta: { index: 1 }, component: other('login') },
    { path: '/editReminder', name: 'editReminder', meta: { index: 4 }, component: EditReminder },
  ]),
)

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const shows = (text: string) => expect.element(page.getByText(text).first()).toBeVisible()
const isAt = (path: string) => vi.waitFor(() => expect(router.currentRoute.value.path).toBe(path), 10_000)
const read = async (remindId: number) => (await $get('/remind/findRemind', { remindId })).data!
const idsOf = (entries: { id: string }[]) => entries.map(({ id }) => id).join()
const save = () => button('确定').click()

/** A stored reminder for the account itself, with its entries in the phone. */
async function add(fields: Partial<RemindBody> = {}): Promise<Remind> {
  await signInVisitor()
  const [member] = (await $get('/remind/takeUserList')).data!
  const body = { medicineName: '阿司匹林', takeTime: '08:00;20:00', dose: '1', unit: '片', remindTime: '2025-01-06', remindTimeEnd: '2037-01-06', takeUser: member!.id, remindWay: '3', isSmart: false }
  const { data: reply } = await $post('/remind/addRemind', { ...body, ...fields } as RemindBody)
  const remind = await read(reply.data!.id)
  const ways = String(remind.remindWay)
  if (ways.includes('2')) await replaceEntries([remindEntries(remind, { isLocal: ways.includes('3') })])
  return read(remind.id)
}

async function open({ id }: Pick<Remind, 'id'>, query: Record<string, string> = {}) {
  await router.replace('/remindMeds')
  render(App, { global: { plugins: [pinia, router], stubs: { transition: false } } })
  await shows('remindMeds')
  await $routPush({ path: '/editReminder', query: { id: String(id), ...query } })
}

async function changeTime(time: string, digits: string) {
  await button(`修改时间 ${time}`).click()
  const keypad = page.getByRole('dialog', { name: '设置时间' })
  for (const digit of digits) await keypad.getByRole('button', { name: digit, exact: true }).click()
  await keypad.getByRole('button', { name: '确定' }).click()
}

async function expectInStep(phone: ReturnType<typeof hostedBy>, remindId: number, calendar: number, reminders: number) {
  const { calendarId, localhostId } = await read(remindId)
  expect([phone.calendar.length, phone.reminders.length]).toEqual([calendar, reminders])
  expect([calendarId, localhostId]).toEqual([idsOf(phone.calendar), idsOf(phone.reminders)])
}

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
  expect(phone.calendar.map(({ next }) => next?.slice(11))).toEqual(['09:30', '20:00'])
  expect(await read(remind.id)).toMatchObject({ takeTime: '09:30;20:00', dose: '1' })
})

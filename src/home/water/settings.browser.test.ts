/*
 * Drives the water settings screen in a browser and compares three things: what it shows, what the
 * backend has stored and what a sandbox phone holds or was asked to do. A test signs in first, and
 * where it needs a phone, chooses the shell before the screen is rendered. `open` stores a record
 * and renders, `save` presses the button and waits for the expected message, and `held` turns the
 * phone's entries into the id texts that the record should carry.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import type { ShellName } from '@/contract/native.ts'
import type { Drink } from '@/contract/drink.ts'
import { newDrink } from '@/domain/water.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { router } from '@/shell/navigation/router.ts'
import { answerNext, failNext, signInVisitor } from '../../../tests/setup/account.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import type { SandboxPhone } from '../../../sandbox/phone/phone.ts'
import WaterScreen from './WaterScreen.vue'

const shells: ShellName[] = ['Android', 'IOS', 'HOM', 'OpenHarmony']
const button = (name: string) => page.getByRole('button', { name, exact: true })
const way = (name: string) => page.getByRole('switch', { name })
const message = (text: string) => expect.element(page.getByText(text)).toBeVisible()

const readDrink = async () => (await $get('/drink/getDrinkInfo', { clockDate: '2025-01-01' })).data!
/**
 * Ids are joined in the order in which the phone lists them, so a comparison also fails on a
 * different order; an empty list gives the empty text.
 */
const idsOf = (entries: { id: string }[]) => entries.map(({ id }) => id).join(';')
/** The record names exactly what the phone holds. */
const held = (phone: SandboxPhone) => ({ calendarId: idsOf(phone.calendar), localhostId: idsOf(phone.reminders) })

async function open(drink: Partial<Drink> = {}): Promise<void> {
  // Stored before the render, since the screen reads its record when it opens.
  await $post('/drink/addDrink', { ...newDrink, ...drink })
  await render(WaterScreen, { global: { plugins: [router] } })
  await expect.element(button('保存设置')).toBeVisible()
}
async function save(answer: string): Promise<void> {
  await button('保存设置').click()
  await message(answer)
  await expect.element(button('保存设置')).toBeEnabled()
}

test.each(shells)('on %s the phone holds what the record says, from the first reminder to the last', async (shell) => {
  await signInVisitor()
  const phone = hostedBy(shell)
  await open()
  await way('系统日历').click()
  // Android shows no switch for the app's own reminders, so there 8 times make 8 calendar entries
  // and 0 reminders, and `remindWay` is '2' instead of '2;3'.
  const isLocal = shell !== 'Android'
  if (isLocal) await way('应用通知').click()
  else await expect.element(way('应用通知')).not.toBeInTheDocument()
  await save('修改成功')
  expect([phone.calendar.length, phone.reminders.length]).toEqual([8, isLocal ? 8 : 0])
  expect(await readDrink()).toMatchObject({ remindWay: isLocal ? '2;3' : '2', ...held(phone) })

  await button('编辑').click()
  await button('删除 07:00').click()
  await button('确认').click()
  await save('修改成功')
  // From the eleventh character on, `next` holds the time of day, so sorting brings the earliest
  // to the front: with 07:00 gone, 09:00 leads the remaining 7.
  expect(phone.calendar.map(({ next }) => next!.slice(11)).sort()[0]).toBe('09:00')
  expect([phone.calendar.length, phone.reminders.length]).toEqual([7, isLocal ? 7 : 0])
  const stored = await readDrink()
  expect(stored).toMatchObject(held(phone))

  // Neither a phone nor a backend that refuses leaves a silent reminder, or one that no record knows.
  await button('删除 09:00').click()
  await button('确认').click()
  phone.answers('addCalendar', 'error')
  await save('日历创建失败！')
  // The phone has to work again, or the next save would end at the calendar and never meet the
  // backend's refusal.
  phone.answers('addCalendar', 'usual')
  await failNext('/drink/updateDrink', { code: 401, msg: '稍后再来' })
  await save('稍后再来')
  expect(await readDrink()).toEqual(stored)
  // `stored` was read before both failures, so the phone must still hold the same 7 entries under
  // the same ids.
  expect(stored).toMatchObject(held(phone))

  await way('系统日历').click()
  if (isLocal) await way('应用通知').click()
  // With both ways off, a question comes before the answer, so `save` does not fit here.
  await button('保存设置').click()
  await message('取消提醒将会同时删除历史设置的喝水提醒哦')
  await button('确认').click()
  await expect.poll(() => held(phone)).toEqual({ calendarId: '', localhostId: '' })
  expect(await readDrink()).toMatchObject({ remindWay: '', calendarId: '', localhostId: '' })
})

test('Android has no reminders of the app: a save ends those that another phone has made', async () => {
  await signInVisitor()
  const phone = hostedBy('Android')
  // The id 5 belongs to no reminder on this phone; after the save `held` gives an empty
  // `localhostId`, and the record must agree.
  await open({ remindWay: '2;3', localhostId: '5' })
  await save('修改成功')
  expect(await readDrink()).toMatchObject({ remindWay: '2', ...held(phone) })
  expect([phone.calendar.length, phone.reminders.length]).toEqual([8, 0])
})

test('an id that no number can hold is sent back as it came', async () => {
  await signInVisitor()
  hostedBy('Android')
  // Beyond Number.MAX_SAFE_INTEGER: as a number it would be rounded to 1234567890123456800, and
  // the record could no longer be named.
  const id = '1234567890123456789'
  const drink = { ...newDrink, drinkUser: '', createTime: '2025-01-01 08:00:00', clockList: [] }
  await answerNext('/drink/getDrinkInfo', { ...drink, id: id as unknown as number })
  // Kept before the spy takes its place, which would otherwise call itself.
  const send = window.fetch
  const bodies: string[] = []
  const sent = vi.spyOn(window, 'fetch').mockImplementation(async (request, options) => {
    // A body can be read only once; the clone is read, and the request itself can still be sent.
    if (request instanceof Request) bodies.push(await request.clone().text())
    return send(request, options)
  })
  await open()
  await way('系统日历').click()
  await button('保存设置').click()
  // The quotes are part of the check: the id must go out as text.
  await expect.poll(() => bodies.join()).toContain(`"id":"${id}"`)
  sent.mockRestore()
})

test.each<[ShellName, asks: string | undefined]>([
  ['IOS', undefined],
  ['HOM', 'jumpPermissionSettings'],
  ['OpenHarmony', 'requestNotificationsPermission'],
])('who may not be notified on %s hears it when he switches it on', async (shell, asks) => {
  await signInVisitor()
  const phone = hostedBy(shell)
  phone.set({ notifications: 'denied' })
  await open()
  await way('应用通知').click()
  await message('暂无应用通知权限，请前往设置开启权限！')
  await expect.element(way('应用通知')).toBeChecked()
  // Where no request is named, as on IOS, the last thing the phone hears is the permission query
  // itself.
  expect(phone.actions.at(-1)!.action).toBe(asks ?? 'haveNotificationsPermission')
})

test('opening shows what is stored and changes nothing; without a time in use the phone is asked for nothing', async () => {
  await signInVisitor()
  const phone = hostedBy('HOM')
  await open({ drinkTime: '', drinkTimeCheckList: '', remindWay: '2', avatar: '4' })
  await message('已设置 0 个提醒')
  await expect.element(page.getByRole('radio', { name: '小猫' })).toBeChecked()
  expect(await readDrink()).toMatchObject({ drinkTime: '', remindWay: '2' })
  await save('修改成功')
  // The whole list is compared, so a single calendar or permission call would fail it, although
  // `remindWay` is '2'.
  expect(phone.actions.map(({ action }) => action)).toEqual(['drinkSettingDone', 'updateCard', 'updateCard'])

  await button('＋ 添加时间').click()
  // The keys are pressed one by one and make 07:30; the same four again are refused as a
  // duplicate.
  for (const key of '0730') await button(key).click()
  await button('确定时间').click()
  await message('已设置 1 个提醒')
  await button('＋ 添加时间').click()
  for (const key of '0730') await button(key).click()
  await button('确定时间').click()
  await message('这个时间已经有了')
})

test('changes are not lost by closing, unless the shell itself goes back', async () => {
  await signInVisitor()
  const phone = hostedBy('HOM')
  // The leading 0 switches off the first time, 07:00, and leaves seven on. Confirming that time
  // unchanged switches it on again, hence 8.
  await open({ drinkTimeCheckList: '0;1;1;1;1;1;1;1' })
  await message('已停用')
  const told = () => phone.actions.map(({ payload }) => (payload as { action: string }).action)
  await button('修改 07:00 已停用').click()
  await button('确定时间').click()
  await message('已设置 8 个提醒')
  await button('关闭').click()
  await message('当前修改尚未保存，退出后将丢失')
  await button('继续编辑').click()
  // Closing from the screen only asks, and the shell has heard nothing; its own back call is
  // answered with 'cancel' at once, without a question.
  expect(told()).toEqual([])
  phone.callBack('getOpenBack')
  expect(told()).toEqual(['cancel'])
})

test('settings that could not be read can’t be saved', async () => {
  await signInVisitor()
  // Set before the render, because the first read has to fail; the retry then gets a usual answer.
  await failNext('/drink/getDrinkInfo', { status: 500 })
  await render(WaterScreen, { global: { plugins: [router] } })
  await message('喝水设置没有加载出来')
  await expect.element(button('保存设置')).not.toBeInTheDocument()
  await button('重试').click()
  // Nobody has a record before the first save.
  await message('已设置 8 个提醒')
  // The 8 reminders on screen are defaults: reading has stored nothing, and the record exists only
  // after the confirmed save.
  expect((await $get('/drink/getDrinkInfo', { clockDate: '2025-01-01' })).data).toBeNull()
  await button('保存设置').click()
  await button('确认').click()
  await message('保存成功')
  expect(await readDrink()).toMatchObject(newDrink)
})

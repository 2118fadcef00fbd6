/*
 * Drives the popups of the reminder editor in a real browser, by their accessible names, and
 * checks what they report to their parent. Most of the popups get their visibility as a prop that
 * the test holds, so they stay on the page after a button was pressed and can be confirmed again.
 * The frequency sheet is different: it takes part in the browser history, which is why two routes
 * are installed first and visited before it opens. The notice about the automatic clock-in is
 * judged by what it leaves in the local storage.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { historySettled } from '@/shell/navigation/historyEntry.ts'
import { installRoutes, router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import AgePopup from './AgePopup.vue'
import AutoClockNotice from './AutoClockNotice.vue'
import FrequencySheet from './FrequencySheet.vue'
import RemindHelpSheet from './RemindHelpSheet.vue'
import SettingDose from './SettingDose.vue'
import type { DoseForm, DoseResult } from './SettingDose.vue'
import TakeCountPicker from './TakeCountPicker.vue'
import UnitPicker from './UnitPicker.vue'

const button = (name: string) => page.getByRole('button', { name, exact: true })
const choice = (name: string) => page.getByRole('radio', { name, exact: true })

// Empty pages are enough: they give Back a place to go to, so that a sheet which fails to catch it
// shows up as a changed path.
beforeAll(() => installRoutes(['/first', '/second'].map((path) => ({ path, component: { template: '<p />' } }))))

async function openDose(formData: DoseForm) {
  const onHandle = vi.fn<(result: DoseResult) => void>()
  const screen = await render(SettingDose, { props: { visible: true, formData, onHandle } })
  const group = (name: string) => screen.getByRole('group', { name })
  // isOpen() looks at the calls, not at the page: it is true until the first report and false from
  // then on. result() reads the latest report, so it must not be called before there is one.
  return { screen, group, result: () => onHandle.mock.lastCall![0], isOpen: () => !onHandle.mock.calls.length }
}

test('take times follow the interval and the number, from the first one on', async () => {
  // The first time is startTime, 20:00, although the given list begins with 08:00.
  const { group, result } = await openDose({ count: 2, isSame: true, startTime: '20:00', times: ['08:00', '20:00'] })
  await expect.element(group('间隔时间').getByRole('textbox')).toHaveValue('12')
  // Changing the unit converts the value instead of keeping the number: 12 hours are 720 minutes.
  await choice('分钟').click()
  await expect.element(group('间隔时间').getByRole('textbox')).toHaveValue('720')
  await group('间隔时间').getByRole('textbox').fill('90')
  await group('每日用药次数').getByRole('button', { name: '增加' }).click()
  await choice('不同').click()
  await button('确定').click()
  // From 20:00 in steps of 90 minutes: 20:00, 21:30, 23:00.
  const data = { count: 3, isSame: false, interval: 90, intervalUnit: 'minute', times: ['20:00', '21:30', '23:00'] }
  expect(result()).toEqual({ type: 'confirm', data })
  // The popup is still there, since nobody set visible to false. A cancel reports an empty list of
  // times, whatever was confirmed before.
  await button('取消').click()
  expect(result()).toMatchObject({ type: 'cancel', data: { times: [] } })
})

test('times that were set one by one survive a change of the doses', async () => {
  // The gaps are 5 and 8 hours, so no single interval could produce this list. It can come back
  // unchanged only if it was kept.
  const times = ['08:00', '13:00', '21:00']
  const { group, result } = await openDose({ count: 3, isSame: true, startTime: '08:00', times })
  await choice('不同').click()
  await button('确定').click()
  expect(result().data).toMatchObject({ isSame: false, times })
  const more = group('间隔时间').getByRole('button', { name: '增加' })
  // Touching the interval gives up the times set by hand: the list is counted anew from 08:00, now
  // with 6 hours between the doses.
  await more.click()
  await button('确定').click()
  expect(result().data.times).toEqual(['08:00', '14:00', '20:00'])
})

test('a time still to be set leaves the list to the screen', async () => {
  // The second time is a placeholder. The count of 2 is still reported, but the list comes back
  // empty and not half filled.
  const { result } = await openDose({ count: 2, startTime: '08:15', times: ['08:15', '-- : --'] })
  await button('确定').click()
  expect(result().data).toMatchObject({ count: 2, times: [] })
})

test('a day holds nine times at most, and none of them twice', async () => {
  const { group, result, isOpen } = await openDose({ count: 9, startTime: '08:15' })
  const count = group('每日用药次数').getByRole('textbox')
  // Six doses fill the day at 4 hours each, 6 × 4 = 24; a seventh would fall on 08:15 again.
  await expect.element(page.getByText('按此间隔，一天最多6次')).toBeVisible()
  await button('确定').click()
  // Nothing was reported, so the refused confirm left the popup waiting for another number.
  expect(isOpen()).toBe(true)
  await count.fill('6')
  await button('确定').click()
  // The times run on past midnight, from 20:15 to 00:15 and 04:15, and keep the order of the doses
  // instead of being sorted by the clock.
  expect(result().data).toMatchObject({ count: 6, times: ['08:15', '12:15', '16:15', '20:15', '00:15', '04:15'] })
  await count.fill('9')

  await group('每日用药次数').getByRole('button', { name: '增加' }).click()
  await expect.element(page.getByText('最多添加9个时间')).toBeVisible()
  await expect.element(count).toHaveValue('9')
  const interval = group('间隔时间').getByRole('textbox')
  // An interval of 15 hours doesn't survive the next change of the count: for two doses it becomes
  // 24 / 2 = 12.
  await interval.fill('15')
  // A fraction is cut down to 2, and the field shows that by the time the confirm is through.
  await count.fill('2.5')
  await expect.element(interval).toHaveValue('12')
  await button('确定').click()
  await expect.element(count).toHaveValue('2')
  expect(result().data.times).toEqual(['08:15', '20:15'])
  // Zero is raised to one dose, so the start time alone is left.
  await count.fill('0')
  await button('确定').click()
  expect(result().data.times).toEqual(['08:15'])
})

/**
 * Two pushes put /first below /second in the history. Confirm and cancel go into one list, so a
 * sheet that reported both would be caught, and in which order.
 */
async function openFrequency(props: object = {}) {
  await router.push('/first')
  await router.push('/second')
  const reports: unknown[][] = []
  const onConfirm = (choice: object) => reports.push(['confirm', choice])
  const onCancel = () => reports.push(['cancel'])
  const screen = await render(FrequencySheet, { props: { ...props, onConfirm, onCancel } })
  return { screen, reports }
}

test('a cycle takes whole days from 1 to 99', async () => {
  // The days may come as text or as a number. "3" is taken over, while 100 is out of range and
  // gives way to 1, the smallest value, so the rest can't be reduced further.
  const { reports } = await openFrequency({ take: '3', rest: 100 })
  await expect.element(page.getByText('服用3天，停用1天')).toBeVisible()
  const take = page.getByRole('textbox', { name: '连续服用天数' })
  await expect.element(button('减少停用天数')).toBeDisabled()
  await take.fill('')
  await expect.element(page.getByText('请填写服用天数和停用天数')).toBeVisible()
  await expect.element(button('减少连续服用天数')).toBeDisabled()
  await take.fill('0')
  await expect.element(page.getByText('请输入 1–99 的整数')).toBeVisible()
  await expect.element(button('确定')).toBeDisabled()
  // The character between the digits is dropped and the value stops at the upper bound of 99.
  await take.fill('99天8')
  await expect.element(take).toHaveValue('99')
  await expect.element(button('增加连续服用天数')).toBeDisabled()
  await userEvent.keyboard('{Tab}')
  // Keys are typed into the field, where fill() would replace its content. The 7 can appear only
  // if entering the field makes the old 99 give way; the leading zero goes too.
  await take.click()
  await userEvent.keyboard('07{Tab}')
  await expect.element(take).toHaveValue('7')
  await button('增加停用天数').click()
  await button('确定').click()
  expect(reports).toEqual([['confirm', { mode: 'cycle', takeDays: 7, restDays: 2 }]])
  // Closing takes the sheet's own history entry away, which happens asynchronously. Without the
  // wait the state below could still be that of the open sheet.
  await historySettled()
  expect(history.state.overlay).toBeUndefined()
})

test('every day needs no numbers; Back cancels', async () => {
  const { screen, reports } = await openFrequency()
  // An empty number would block a cycle, but must not block the daily choice.
  await page.getByRole('textbox', { name: '连续服用天数' }).fill('')
  await choice('每天服用').click()
  await expect.element(page.getByText('每天按设定时间提醒')).toBeVisible()
  await button('确定').click()
  // The first sheet has to be done with the history before the second one pushes its routes.
  await historySettled()
  await screen.unmount()
  const second = await openFrequency()
  history.back()
  await vi.waitFor(() => expect(second.reports).toEqual([['cancel']]))
  // Back belongs to the second sheet. The first one keeps its single confirm, and the page below
  // remains /second.
  expect(reports).toEqual([['confirm', { mode: 'daily' }]])
  expect(router.currentRoute.value.path).toBe('/second')
})

test('the wheel starts at the present count', async () => {
  const onConfirm = vi.fn()
  const screen = await render(TakeCountPicker, { props: { visible: false, count: 3, onConfirm } })
  // The picker is mounted hidden and opened afterwards, so the count has to reach the wheel on
  // opening. Confirming without a turn gives 3.
  await screen.rerender({ visible: true })
  await button('确定').click()
  await page.getByText('5', { exact: true }).click()
  await button('确定').click()
  await screen.rerender({ visible: false })
  // Reopening follows the new count of 9 and not the 5 that was picked last.
  await screen.rerender({ visible: true, count: 9 })
  await button('确定').click()
  expect(onConfirm.mock.calls).toEqual([[3], [5], [9]])
})

// "mg" is not in the list as such, which has "毫克(mg)", and is still kept as it was. "单位(U)" comes
// back in the list's own form, "单位".
test.each([
  ['mg', 'mg'],
  ['片', '片'],
  ['单位(U)', '单位'],
])('whoever changes only the dose keeps the unit: %s', async (unit, kept) => {
  const onConfirm = vi.fn()
  await render(UnitPicker, {
    props: { visible: true, dose: '500', unit, units: ['单位', '片', '毫克(mg)'], onConfirm },
  })
  await page.getByRole('textbox', { name: '剂量' }).fill('250')
  await button('确定').click()
  await vi.waitFor(() => expect(onConfirm.mock.calls).toEqual([['250', kept]]))
})

test('an age is a whole number up to 120', async () => {
  const onConfirm = vi.fn()
  const screen = await render(AgePopup, { props: { visible: true, onConfirm } })
  const age = page.getByPlaceholder('几岁')
  await expect.element(button('确定')).toBeDisabled()
  await expect.element(button('减少年龄')).toBeDisabled()
  // Counting up from an empty field starts at 1. Going down again ends at 0, not at empty.
  await button('增加年龄').click()
  await expect.element(age).toHaveValue('1')
  await button('减少年龄').click()
  await expect.element(age).toHaveValue('0')
  // The digits on both sides of the character join to 150, which is cut to 120.
  await age.fill('15岁0')
  await expect.element(age).toHaveValue('120')
  await expect.element(button('增加年龄')).toBeDisabled()
  await button('确定').click()
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith(120)
  await screen.rerender({ visible: false })
  await screen.rerender({ visible: true })
  // Each opening starts empty; the confirmed 120 is not kept.
  await expect.element(age).toHaveValue('')
})

// The table holds five ways, one of them marked isLocalOnly. Android leaves that one out.
test.each([
  { shell: 'Android', ways: 4 },
  { shell: 'HOM', ways: 5 },
] as const)('on $shell $ways remind ways are explained', async ({ shell, ways }) => {
  hostedBy(shell)
  await render(RemindHelpSheet, { props: { visible: true, type: 'notify' } })
  await expect.element(page.getByRole('heading', { name: '提醒方式说明' })).toBeVisible()
  // elements() reads the page once and doesn't retry, so the heading above has to be awaited
  // first.
  expect(page.getByRole('listitem').elements()).toHaveLength(ways)
})

test('the explanation of the automatic clock-in stays away once the user says so', async () => {
  const screen = await render(AutoClockNotice, { props: { visible: true } })
  await button('确定').click()
  expect(localStore.get('isOnlyAuto')).toBeNull()
  await page.getByRole('checkbox', { name: '不再提醒' }).click()
  await button('取消').click()
  // The tick counts only together with the confirm: neither a confirm without it nor a cancel with
  // it stores anything.
  expect(localStore.get('isOnlyAuto')).toBeNull()
  await screen.rerender({ visible: false })
  await screen.rerender({ visible: true })
  // A tick that was cancelled must not be waiting there when the notice opens again.
  await expect.element(page.getByRole('checkbox')).not.toBeChecked()
  await page.getByRole('checkbox').click()
  await button('确定').click()
  expect(localStore.get('isOnlyAuto')).toBe('true')
})

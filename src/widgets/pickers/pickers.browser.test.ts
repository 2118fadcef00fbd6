/*
 * Drives the time keypad, the date sheet and the stepper in a browser, with the router's history
 * beneath them. openSheet mounts a sheet under a parent that removes it on any report, and
 * collects the reports in order. Before each test two routes are pushed, so the path after a Back
 * tells whether the screen was left. Afterwards the mocks are restored and the history is left to
 * settle, so that nothing runs over into the next test.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, KeepAlive, ref } from 'vue'
import { historySettled } from '@/shell/navigation/historyEntry.ts'
import { installRoutes, router } from '@/shell/navigation/router.ts'
import { classicDarkVars } from '@/shell/looks/themeColours.ts'
import { back } from '../../../tests/setup/back.ts'
import DateTimeSheet from './DateTimeSheet.vue'
import TimeKeypad from './TimeKeypad.vue'
import WidgetsStep from './WidgetsStep.vue'

/**
 * Without an exact match "0" would also find "00" and the box "小时 07".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
const sheet = () => page.getByRole('dialog')
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
const path = () => router.currentRoute.value.path

/** A screen with an open flag, as every caller has one. */
async function openSheet(component: typeof TimeKeypad | typeof DateTimeSheet, props: object = {}) {
  const reports: [string, unknown?][] = []
  const isOpen = ref(true)
  // A report without a value is stored as a single-element entry, so a cancel compares equal to
  // ['cancel']. Closing the flag here is what takes the sheet off the screen.
  const report = (name: string) => (value?: unknown) => {
    reports.push(value === undefined ? [name] : [name, value])
    isOpen.value = false
  }
  const listeners = { onConfirm: report('confirm'), onCancel: report('cancel'), onExtra: report('extra') }
  const screen = defineComponent({
    render: () => h('main', isOpen.value ? [h(component as typeof DateTimeSheet, { ...props, ...listeners })] : []),
  })
  await render(screen)
  await expect.element(sheet()).toBeVisible()
  return { reports, isOpen }
}

beforeAll(() => installRoutes(['/first', '/second'].map((path) => ({ path, component: { template: '<p />' } }))))
// Puts /first right behind /second. Ending on /first means that Back left the screen; staying on
// /second means that it did not.
beforeEach(async () => {
  await router.push('/first')
  await router.push('/second')
})
afterEach(async () => {
  vi.restoreAllMocks()
  await historySettled()
})

test('a time is typed, and the next Back leaves the screen', async () => {
  const { reports } = await openSheet(TimeKeypad)
  await expect.element(button('小时 07')).toBeVisible()
  // 25 is no hour, so the pad stays on the hour and cannot be confirmed. Deleting the 5 and typing
  // 0 makes 20, which leads on to the minute, where the single 4 is confirmed as 04.
  await button('2').click()
  await button('5').click()
  await expect.element(page.getByText('小时请输入 00–23')).toBeVisible()
  await expect.element(button('确定时间')).toBeDisabled()
  await button('退格').click()
  await button('0').click()
  await button('4').click()
  await button('确定时间').click()
  expect(reports).toEqual([['confirm', '20:04']])
  await expect.element(sheet()).not.toBeInTheDocument()

  await back()
  expect(path()).toBe('/first')
  // Still one report: leaving the screen does not add a late cancel.
  expect(reports).toHaveLength(1)
})

// Escape and the mask are ignored right after opening and obeyed 400 ms later, so the tap that
// opened a sheet cannot also close it. Back cancels even at 0 ms.
test.each<{ way: string; close: () => unknown; after: number; cancels: boolean }>([
  { way: 'Back', close: back, after: 0, cancels: true },
  { way: 'Escape', close: () => userEvent.keyboard('{Escape}'), after: 0, cancels: false },
  { way: 'Escape', close: () => userEvent.keyboard('{Escape}'), after: 400, cancels: true },
  {
    way: 'the mask',
    close: () => document.elementFromPoint(100, 50)!.dispatchEvent(new MouseEvent('click')),
    after: 0,
    cancels: false,
  },
  {
    way: 'the mask',
    close: () => document.elementFromPoint(100, 50)!.dispatchEvent(new MouseEvent('click')),
    after: 400,
    cancels: true,
  },
  { way: 'the cross', close: () => button('关闭').click(), after: 400, cancels: true },
])('$way after $after ms cancels: $cancels', async ({ close, after, cancels }) => {
  // The clock stands still, however long the test itself takes.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(1000)
  // The clock has to be fixed before the sheet opens, because the time that has passed is measured
  // from its opening.
  const { reports, isOpen } = await openSheet(DateTimeSheet)
  clock.mockReturnValue(1000 + after)
  await close()
  expect(reports).toEqual(cancels ? [['cancel']] : [])
  // Where nothing was cancelled the sheet is still open, so the parent closes it here. In every
  // case the path must then still be /second.
  isOpen.value = false
  await historySettled()
  expect(path()).toBe('/second')
})

// The parent lowers its own flag, so there is nothing to report. A single Back then reaches
// /first, which shows that the closed sheet leaves no extra step in the history.
test('a screen that closes the sheet itself hears nothing and keeps its place in the history', async () => {
  const { reports, isOpen } = await openSheet(DateTimeSheet)
  isOpen.value = false
  await expect.element(sheet()).not.toBeInTheDocument()
  await back()
  expect(path()).toBe('/first')
  expect(reports).toEqual([])
})

test('a sheet goes away with its kept-alive screen and comes back with it', async () => {
  const screens = [
    defineComponent({ render: () => h(TimeKeypad, { value: '21:15' }) }),
    defineComponent({ render: () => h('p', '别的页面') }),
  ]
  const shown = ref(0)
  await render(defineComponent({ render: () => h(KeepAlive, () => h(screens[shown.value]!)) }))
  // The 3 replaces the hour 21. Finding "小时 3" after the return proves that the typed state was
  // kept, since a newly opened pad would show 21 again.
  await button('3').click()
  shown.value = 1
  await expect.element(page.getByText('别的页面')).toBeVisible()
  // The component lives on inside KeepAlive, but its dialog must not cover the other screen.
  expect(sheet().query()).toBeNull()
  shown.value = 0
  await expect.element(button('小时 3')).toBeVisible()
})

test('a day of the next month turns the page, days are counted, the time is typed over', async () => {
  const { reports } = await openSheet(DateTimeSheet, {
    value: '2025-05-31 08:05',
    countFrom: '2025-05-01',
    extraText: '长期有效',
  })
  await expect.element(page.getByText('(31天)')).toBeVisible()
  // 3 June already stands in the last weeks of the May grid. Choosing it turns the page to June
  // and stretches the span from 1 May to 34 days, both ends counted.
  await button('6月3日').click()
  await expect.element(page.getByText('2025年6月')).toBeVisible()
  await expect.element(page.getByText('(34天)')).toBeVisible()

  const hour = page.getByLabelText('时', { exact: true })
  await hour.click()
  // 79 is no hour, so only the 7 stays; leaving the field then pads it to 07.
  await userEvent.keyboard('79')
  await expect.element(hour).toHaveValue('7')
  await hour.click()
  await userEvent.keyboard('{Tab}')
  await expect.element(hour).toHaveValue('07')
  // Clicking the field again makes the next key replace 07. Then 21 is complete and the focus
  // moves on, so 45 lands in the minute without another click.
  await hour.click()
  // Two digits lead on to the minute.
  await userEvent.keyboard('2145')
  await expect.element(page.getByText('· 21:45')).toBeVisible()
  await button('确定').click()
  expect(reports).toEqual([['confirm', new Date(2025, 5, 3, 21, 45)]])
})

test('without time fields the time of the value stays; the extra button reports itself', async () => {
  const { reports, isOpen } = await openSheet(DateTimeSheet, {
    value: new Date(2025, 4, 7, 14, 30, 20),
    showTime: false,
    extraText: '长期有效',
  })
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument()
  // The May grid begins on 28 April, so 1 April can be tapped only after turning back a page.
  await button('上个月').click()
  await button('4月1日').click()
  await button('确定').click()
  // Confirming has closed the sheet through the report, so it is opened again for the extra
  // button. The confirmed date keeps 14:30 but loses the 20 seconds.
  isOpen.value = true
  await button('长期有效').click()
  expect(reports).toEqual([['confirm', new Date(2025, 3, 1, 14, 30)], ['extra']])
})

// A small covered strip of 60 px leaves the sheet at the bottom, while 300 px, about what a
// keyboard takes, lifts it by the whole height.
test.each([
  [60, 0],
  [300, 300],
])('a part of %i px that is covered lifts the sheet by %i px', async (covered, lift) => {
  await openSheet(DateTimeSheet)
  await pause(300)
  const view = window.visualViewport!
  // No on-screen keyboard appears here, so the visible height is faked. Faking it fires no event,
  // which is why resize is sent by hand.
  vi.spyOn(view, 'height', 'get').mockReturnValue(window.innerHeight - covered)
  view.dispatchEvent(new Event('resize'))
  await vi.waitFor(() =>
    expect(window.innerHeight - sheet().element().getBoundingClientRect().bottom).toBeCloseTo(lift, 0),
  )
  // The sheet must also fit into what is left of the window, with at least 8 px to spare.
  expect(sheet().element().getBoundingClientRect().height).toBeLessThanOrEqual(window.innerHeight - covered - 8)
  await expect.element(button('确定')).toBeInViewport()
})

test('a sheet wears the colours of the screen that placed it', async () => {
  const style = classicDarkVars('pink')
  // The colours are set on main and not on the page root, so the sheet has to take them from the
  // place where it was put.
  await render(defineComponent({ render: () => h('main', { 'data-theme': 'dark', style }, [h(TimeKeypad)]) }))
  await vi.waitFor(() => expect(getComputedStyle(sheet().element()).backgroundColor).toBe('rgb(36, 48, 68)'))
})

// The typed 2 must replace the amount on show; added to it, the field would read 02 or 12. The
// report carries the text as typed, not a number.
test.each([0, 1])('a 2 typed into a stepper that shows %i is a 2', async (value) => {
  const onSupplement = vi.fn()
  await render(defineComponent({ render: () => h(WidgetsStep, { value, onSupplement }) }))
  const field = page.getByRole('textbox')
  await field.click()
  await userEvent.keyboard('2')
  await expect.element(field).toHaveValue('2')
  expect(onSupplement).toHaveBeenLastCalledWith('2')
})

test('an amount is chosen also by an unsteady tap, and where the phone puts its caret into the field after it', async () => {
  await render(WidgetsStep, { props: { value: 1 } })
  const field = page.getByRole('textbox')
  const input = field.element() as HTMLInputElement
  await field.dblClick()
  await userEvent.keyboard('2')
  await expect.element(field).toHaveValue('2')
  // Leaving the field first makes the next click a new entry into it.
  input.blur()
  await field.click()
  // Puts the caret behind the digit with nothing selected, where a 3 would make 23. The start
  // moving back to 0 shows that the amount is selected again before the key comes.
  input.setSelectionRange(1, 1)
  await vi.waitFor(() => expect(input.selectionStart).toBe(0))
  await userEvent.keyboard('3')
  await expect.element(field).toHaveValue('3')
})

test('the stepper counts, cleans what is typed, and never forgets the amount', async () => {
  const value = ref<string | number>(2.3)
  const reports: (string | number)[] = []
  // Stores the reported amount and records it in one go. The stored value goes back in as the
  // prop, so the next tap counts from it.
  const onSupplement = (count: string | number) => reports.push((value.value = count))
  await render(defineComponent({ render: () => h(WidgetsStep, { value: value.value, onSupplement }) }))
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0)
  const tap = async (name: string, later = 100) => {
    // The clock is mocked, so now() returns the moment of the last tap and each tap lies exactly
    // "later" ms after it.
    clock.mockReturnValue(performance.now() + later)
    await button(name).click()
  }
  await tap('减少')
  // Only 60 ms after the tap before, this one is ignored, so the reports go from 1.3 straight to
  // 0.3. The fourth tap would go below zero: it brings the notice and no report.
  await tap('增加', 60)
  await tap('减少')
  await tap('减少')
  await expect.element(page.getByText('不能少于1')).toBeVisible()
  await tap('增加')
  // The amounts are free of rounding noise; plain subtraction would turn 2.3 - 1 into
  // 1.2999999999999998.
  expect(reports).toEqual([1.3, 0.3, 1.3])

  const field = page.getByRole('textbox')
  // The second point and the unit are dropped, which leaves 1.23.
  await field.fill('1.2.3片')
  await expect.element(field).toHaveValue('1.23')
  // An emptied field gets its amount back on leaving: 1.3, as it was before the typing, both on
  // show and with the parent.
  await field.fill('')
  await userEvent.keyboard('{Tab}')
  await expect.element(field).toHaveValue('1.3')
  expect(value.value).toBe(1.3)
})

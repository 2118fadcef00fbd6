/*
 * Checks in a real browser that changing the amount of a recorded dose keeps its time, also when
 * requests fail on the way. A small list built from the real composables shows each card's first
 * dose as a button, and a click asks for an amount of 3. Each case records a dose of 2, sets up
 * its faults, clicks, and then compares both the screen and the backend with the expected amount.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h } from 'vue'
import { dayOfDate } from '@/domain/days.ts'
import { $get, $post } from '@/shell/http.ts'
import { failNext, signInVisitor } from '../../../tests/setup/account.ts'
import { addReminds } from '../../../tests/setup/home.ts'
import { useDayReminders } from '../schedule/useDayReminders.ts'
import { useClockIn } from '@/widgets/doses/useClockIn.ts'
import { useDoseChange } from '@/widgets/doses/useDoseChange.ts'
import { useDoseRecords } from '@/widgets/doses/useDoseRecords.ts'

const today = dayOfDate(new Date())
const amount = (text: string) => expect.element(page.getByText(text, { exact: true })).toBeVisible()

/**
 * The click handler returns nothing, so it leaves its promise here for the test to await.
 */
let change: Promise<void>
/** A list in which the amount of the first dose can be changed to 3. */
const List = defineComponent(() => {
  const day = useDayReminders(() => {})
  const records = useDoseRecords(day)
  const { tappedDose } = useClockIn(day, records, { queueClockResort() {}, celebrateDose() {} })
  const { reclockDose } = useDoseChange(day, records, tappedDose)
  void day.openDay(today)
  return () =>
    day.remindList.value.map((card) => {
      const slot = card.takeTimeList[0]!
      // A recorded dose reads like "07:10 服用2", so one text shows both time and amount.
      const text = `${slot.time} ${slot.isSelect ? `服用${slot.dose}` : '未服用'}`
      return h('button', { onClick: () => void (change = reclockDose(slot, card.id, card, 3)) }, text)
    })
})

// Where the change can't be completed, the old amount of 2 is expected back, on the screen and in
// the backend. `lost` with `done` is the case in which the backend has acted but its answer is
// missing, and there the change to 3 still succeeds.
test.each([
  { what: 'without a failure', faults: [], shown: '07:10 服用3' },
  { what: 'although the dose was clocked in without an answer', faults: [{ path: '/remind/clockIn', lost: true, done: true }], shown: '07:10 服用3' },
  { what: 'not when it can\'t be taken back', faults: [{ path: '/remind/cancelClockIn', code: 1005 }], shown: '07:10 服用2' },
  { what: 'not when the new amount is refused', faults: [{ path: '/remind/clockIn', code: 401, msg: '数量过大' }], shown: '07:10 服用2' },
  { what: 'not when the backend does not answer', faults: [{ path: '/remind/clockIn', lost: true }], shown: '07:10 服用2' },
])('the amount of a dose changes, its time stays: $what', async ({ faults, shown }) => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' })
  const [{ id }] = (await $get('/remind/getRemindList1')).data!
  await $post('/remind/clockIn', { remindId: id, clockDate: today, clockTime: '08:00', dose: 2 }, { count: 1 })
  const [{ clockList }] = (await $get('/remind/getRemindList1', { clockDate: today })).data!
  // The record moves away from the 08:00 it was sent with, so a change that recorded the dose anew
  // under that time would be noticed.
  await $post('/remind/updateClock', { id: clockList![0]!.id, createTime: `${today} 07:10:00` })

  await render(List)
  await amount('07:10 服用2')
  // Set up this late because the preparation above calls `/remind/clockIn` too and would use up
  // the fault.
  for (const { path, ...fault } of faults) await failNext(path, fault)
  await page.getByRole('button').click()
  // In the failing cases the expected text is the one already shown, so without this wait the next
  // check would pass before anything had happened.
  await change
  await amount(shown)
  const { data } = await $get('/remind/getRemindList1', { clockDate: today })
  // The array must match in length as well, so a second record left beside the first fails the
  // test. The amount is the last character of the text: "07:10 服用3" gives 3.
  expect(data![0]!.clockList).toMatchObject([{ createTime: `${today} 07:10:00`, dose: Number(shown.at(-1)) }])
})

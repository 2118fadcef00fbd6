/*
 * Checks that the question about the calendar waits behind an offered update and comes once that
 * is put off. `followAccount` runs once before there is a reminder and again after one is added.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { dayOfDate } from '@/domain/days.ts'
import { signInRegistered } from '../../../tests/setup/account.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { $post } from '../backend/http.ts'
import { followAccount } from '../phoneEntries/followRecords.ts'
import UpdatePopUp from './UpdatePopUp.vue'

const question = page.getByRole('dialog', { name: '同步日历' })

test('who puts an update off at each start is asked about his calendar all the same', async () => {
  const phone = hostedBy('HOM')
  await signInRegistered()
  await followAccount()
  const offer = await render(UpdatePopUp, {
    props: { visible: true, description: '' },
    global: { stubs: { transition: false } },
  })
  await expect.element(page.getByRole('button', { name: '暂不升级' })).toBeVisible()

  const plan = { medicineName: '钙', takeTime: '08:00', dose: '1', unit: '片', remindTime: dayOfDate(new Date()) }
  // The reminder names entry 77, which this test has never put into the phone's calendar, so there
  // is something to ask about.
  await $post('/remind/addRemind', { ...plan, takeUser: '', isOneself: 1, remindWay: '2', calendarId: '77' })
  await followAccount()
  // `query` looks once without waiting: the offer is still open and holds the question back.
  expect(question.query()).toBeNull()
  await offer.rerender({ visible: false })
  await question.getByRole('button', { name: '写入日历' }).click()
  await expect.poll(() => phone.calendar.map(({ title }) => title)).toEqual(['钙'])
})

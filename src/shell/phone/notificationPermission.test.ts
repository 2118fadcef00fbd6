/*
 * Runs the permission question against a simulated phone for each of four shells, through consent,
 * refusal and silence. The helper sets the phone's state and its manner of answering before it
 * asks, then moves the fake clock until either side of the race has settled.
 */
import { expect, test, vi } from 'vitest'
import type { ShellName } from '@/contract/native.ts'
import type { AnswerMode, AnswerPlan } from '../../../sandbox/phone/answers.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { askNotificationPermission } from './notificationPermission.ts'

vi.useFakeTimers({ toFake: ['setTimeout'] })

async function ask(shell: ShellName, how: AnswerMode | AnswerPlan, notifications: 'granted' | 'denied') {
  const phone = hostedBy(shell)
  phone.set({ notifications })
  phone.answers('haveNotificationsPermission', how)
  const answer = askNotificationPermission()
  // 6000 ms exceeds the default patience of 5000; without this step a silent shell would leave the
  // promise pending.
  await vi.advanceTimersByTimeAsync(6000)
  return answer
}

test.each<ShellName>(['Android', 'IOS', 'HOM', 'OpenHarmony'])('%s says whether the app may notify', async (shell) => {
  expect(await ask(shell, 'usual', 'granted')).toBe('allowed')
  expect(await ask(shell, 'usual', 'denied')).toBe('denied')
  // Not by "false", but by false.
  expect(await ask(shell, 'plain', 'denied')).toBe('denied')
})

test('iOS tells when only critical notifications are missing', async () => {
  expect(await ask('IOS', { value: { message: '没有重要' } }, 'granted')).toBe('noCritical')
})

test.each<ShellName>(['Android', 'IOS', 'HOM', 'OpenHarmony'])(
  'silence of %s is no answer, and nobody waits for ever',
  async (shell) => {
    expect(await ask(shell, 'never', 'granted')).toBe('unanswered')
    // Null is sorted out before the yes-or-no conversion, which would make it "denied". iOS
    // answers through its callback instead.
    if (shell !== 'IOS') expect(await ask(shell, { way: 'atOnce', value: null }, 'granted')).toBe('unanswered')
  },
)

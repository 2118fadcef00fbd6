import { vi } from 'vitest'
import type { ShellName } from '@/contract/native.ts'
import type { Remind } from '@/contract/remind.ts'
import type { User } from '@/contract/user.ts'
import { dayOfDate } from '@/domain/days.ts'
import { isReminding, remindsHere } from '@/domain/remindPhone.ts'
import { $read } from '@/shell/backend/http.ts'
import { afterLogin, goOnMovingIn } from '@/shell/login/afterLogin.ts'
import { leaveAccount } from '@/shell/login/leaveAccount.ts'
import { findLogin, loginDecided } from '@/shell/login/startLogin.ts'
import { followRecords, followWater, renewEmptied, renewLostReminders } from '@/shell/phoneEntries/followRecords.ts'
import { settleEntries } from '@/shell/phoneEntries/settleEntries.ts'
import { localStore } from '@/shell/state/storage.ts'
import { useAppStore } from '@/shell/state/store.ts'
import { moveClockOn } from '@/shell/time/now.ts'
import { accountId, keepLogin } from '@/shell/user/loginState.ts'
import { SandboxPhone } from '../../sandbox/phone/phone.ts'
import { pass, request } from './inNode.ts'

/** Several phones with the application, in Node and one at a time: for tests of who is reminded where. */

export interface Login {
  token: string
  user: User
}

const control = async <Data>(path: string, body: object, Token = ''): Promise<Data> => {
  const init = { method: 'POST', headers: { Token }, body: JSON.stringify(body) }
  return (await request(`/sandbox-control${path}`, init)).json()
}
export const newPerson = () => control<Login>('/account', { registered: true })

let made = 0

/** A phone with what the application has stored there. Its system keeps the entries, also when the application is removed. */
export class Handset {
  readonly shell: ShellName
  private items: [string, string][] = []

  constructor(shell: ShellName) {
    this.shell = shell
    // Ids of two phones may look alike: here they don't.
    this.items = [[`sandboxPhone:${shell}`, JSON.stringify({ lastId: ++made * 1000 })]]
  }

  /** What somebody does on it. */
  async use<Result>(run: (phone: SandboxPhone) => Result | Promise<Result>): Promise<Result> {
    localStorage.clear()
    for (const [key, value] of this.items) localStorage.setItem(key, value)
    const phone = new SandboxPhone(this.shell, window as unknown as Record<string, unknown>, localStorage)
    useAppStore().setPhoneModel(this.shell)
    // The day may be another one since it was last in use.
    moveClockOn()
    const running = Promise.resolve(run(phone))
    await pass(2)
    // The application is closed: whatever it had put off till later does not run. That sets the clock back to its start.
    const present = Date.now()
    vi.clearAllTimers()
    vi.setSystemTime(present)
    phone.save()
    phone.remove()
    this.items = Array.from({ length: localStorage.length }, (_, at) => localStorage.key(at)!).map((key) => [
      key,
      localStorage.getItem(key)!,
    ])
    return running
  }

  logIn = ({ token, user }: Login) =>
    this.use(async () => {
      keepLogin({ data: { code: 200, data: user }, headers: { token }, status: 200 })
      await afterLogin()
    })

  logOut = () => this.use(() => leaveAccount())

  /** The application is opened, on its home screen. */
  look = () =>
    this.use(async () => {
      findLogin()
      await loginDecided()
      if (localStore.has('remindersToRenew')) await renewLostReminders()
      if (!localStore.known('token')) return
      if (localStore.has('openEntries')) await settleEntries()
      await goOnMovingIn()
      await renewEmptied()
      const [reminds, drink] = await Promise.all([
        $read('/remind/getRemindList1'),
        $read('/drink/getDrinkInfo', { clockDate: dayOfDate(new Date()) }),
      ])
      if (reminds) await followRecords(reminds)
      if (drink) await followWater(drink)
    })

  /** The application is removed, and its reminders with it. Then it is installed again. */
  async reinstall(): Promise<void> {
    await this.use((phone) => phone.loseReminders())
    this.items = this.items.filter(([key]) => key.startsWith('sandboxPhone:'))
  }

  /** What it rings for, and what the server pushes to its user. */
  rings = () =>
    this.use(async ({ calendar, reminders }) => {
      const today = dayOfDate(new Date())
      const reminds = localStore.known('token') ? (await $read('/remind/getRemindList1'))! : []
      const isPushed = (remind: Remind) =>
        remind.remindWay?.includes('3') &&
        !remind.localhostId &&
        remindsHere(remind, accountId()) &&
        isReminding(remind, today)
      return [
        ...calendar.map(({ title }) => `${title} calendar`),
        ...reminders.map(({ title }) => `${title.split(':')[0]} local`),
        ...reminds.filter(isPushed).map(({ medicineName }) => `${medicineName} push`),
      ].sort()
    })
}

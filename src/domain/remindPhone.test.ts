/*
 * Covers three decisions about a reminder: whether its entries belong in this phone, who reminds
 * in the name of the app, and why nothing is due today. The second builds on the first, as
 * `appReminder` asks `remindsHere` before it looks at native ids. For somebody else's reminder the
 * holder is the linked `userId`, or else `createBy`; without either, as for the lost visitor
 * number, the phone reminds.
 */
import { expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { appReminder, remindsHere, scheduleState } from './remindPhone.ts'

// The account is 1, the mother's 2, a friend's 3.
test.each<[string, Partial<Remind>, boolean]>([
  ["one's own", { isOneself: '1', userId: 1, createBy: 1 }, true],
  ["one's own that the mother has made", { isOneself: '1', userId: 1, createBy: 2 }, true],
  ["the mother's, who has an account", { isOneself: '0', userId: 2, createBy: 1 }, false],
  ["the child's, who has none", { isOneself: '0', userId: '', createBy: 1 }, true],
  ["the child's, whose record says so in a word", { isOneself: '0', userId: 'null', createBy: 1 }, true],
  ["the child's, made by a visitor whose number was lost", { isOneself: '0', userId: '0' }, true],
  ["a friend's, shared with the account", { isOneself: '1', isShare: true, userId: 3, createBy: 3 }, false],
  ["a friend's child's, shared with the account", { isOneself: '0', isShare: true, userId: '', createBy: 3 }, false],
])('whether this phone reminds of %s', (_, remind, isHere) => expect(remindsHere(remind, '1')).toBe(isHere))

/**
 * A base that passes each earlier condition: own, not paused, without an end, and with way 3. A
 * row thus changes only what it is about.
 */
const local: Partial<Remind> = { isOneself: '1', remindWay: '2,3', localhostId: '101,102' }
// Stored ids stop the server from pushing, even if this phone can't use them; that is why most
// rows with ids give "nobody" and not "server". An interval of rest days or a smart reminder rules
// out "phone" on every shell. Undefined comes earlier, before ids matter: way 3 is missing, the
// reminder is inactive, or it belongs to another phone.
test.each<[string, Partial<Remind>, Record<'Android' | 'IOS' | 'HOM', ReturnType<typeof appReminder>>]>([
  ['without ids', { ...local, localhostId: '' }, { Android: 'server', IOS: 'server', HOM: 'server' }],
  ['with ids of a HarmonyOS phone', local, { Android: 'nobody', IOS: 'nobody', HOM: 'phone' }],
  [
    'with ids of an iOS phone',
    { ...local, localhostId: 'IOS-1; IOS-2' },
    { Android: 'nobody', IOS: 'phone', HOM: 'nobody' },
  ],
  ['that a phone can’t repeat', { ...local, repeatFrequency: 2 }, { Android: 'nobody', IOS: 'nobody', HOM: 'nobody' }],
  ['that is smart', { ...local, isSmart: '1' }, { Android: 'nobody', IOS: 'nobody', HOM: 'nobody' }],
  [
    'that the calendar alone reminds of',
    { ...local, remindWay: '2' },
    { Android: undefined, IOS: undefined, HOM: undefined },
  ],
  ['that is paused', { ...local, isPause: '1' }, { Android: undefined, IOS: undefined, HOM: undefined }],
  [
    'that was over yesterday',
    { ...local, remindTimeEnd: '2025-3-2' },
    { Android: undefined, IOS: undefined, HOM: undefined },
  ],
  [
    'of the mother, who has a phone',
    { ...local, isOneself: '0', userId: 2 },
    { Android: undefined, IOS: undefined, HOM: undefined },
  ],
])('who reminds of a medicine %s', (_, remind, expected) => {
  // One reminder is judged on all three shells with the same account and day, so differences
  // within a row come from the shell alone.
  const found = (['Android', 'IOS', 'HOM'] as const).map((shell) => [
    shell,
    appReminder(remind, { shell, account: 1, today: '2025-03-03' }),
  ])
  expect(Object.fromEntries(found)).toEqual(expected)
})

// The order of the checks shows: `isRecord` silences even a start that lies ahead, and `isCutOff`
// gives "stopped" although the last day has passed too. The last day itself still counts as
// running, whatever its time. An unreadable start or an empty end satisfies neither comparison, so
// the state stays empty.
test.each<[Partial<Remind>, string]>([
  [{ remindTime: '2025-03-03', remindTimeEnd: '2025/03/03 23:59:59' }, ''],
  [{ remindTimeEnd: '2025-03-02', isCutOff: 1 }, 'stopped'],
  [{ remindTimeEnd: '2025-03-02' }, 'ended'],
  [{ remindTime: '2025-03-04' }, 'pending'],
  [{ remindTime: '2025-03-04', isRecord: 1 }, ''],
  [{ remindTime: 'soon', remindTimeEnd: '' }, ''],
])('%o is "%s"', (remind, state) => expect(scheduleState(remind, '2025-03-03')).toBe(state))

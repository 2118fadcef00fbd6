/*
 * Checks how the phone's reminders are compared with the records, without a screen or a backend.
 * find() fills in an empty situation, so a test names just what matters to it, and reduces the
 * rows to kind, name and tip. Rows for what the phone holds come first and in its order, followed
 * by what is wanted but not there.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Drink } from '@/contract/drink.ts'
import type { Remind } from '@/contract/remind.ts'
import type { ShellName } from '@/contract/native.ts'
import { ownLocalIds } from '@/domain/remindPhone.ts'
import { noteServerTime } from '@/shell/time/serverClock.ts'
import { setClock } from '../../../../tests/setup/clock.ts'
import { thisPhone } from '../thisPhone.ts'
import { findLeftovers, withoutId } from './findLeftovers.ts'
import type { Held } from './findLeftovers.ts'

// The same number as the account of the phone in find(), so that both ways of describing the phone
// mean one user.
vi.mock('@/shell/user/loginState.ts', () => ({ accountId: () => 1 }))

const remind = (medicineName: string, localhostId: string, changes: Partial<Remind> = {}) =>
  ({ medicineName, localhostId, takeTime: '08:00;20:00', isOneself: '1', remindWay: '3', ...changes }) as Remind
const find = (shell: ShellName, held: Partial<Held>) =>
  findLeftovers({
    reminds: [],
    drink: null,
    list: [],
    others: [],
    phone: { shell, account: 1, today: '2025-03-03' },
    idsOf: ({ localhostId }) => ownLocalIds(localhostId, shell),
    ...held,
  }).map(({ kind, name, tip }) => [kind, name, tip])

test('only what differs is listed, in the phone’s order, then what it lacks', () => {
  const reminds = [
    remind('甲', '1,2'),
    remind('停用', '3', { isPause: '1' }),
    remind('已完成', '4', { isCutOff: 1 }),
    remind('妈妈的', '5', { isOneself: '0', userId: 2 }),
    remind('苹果', 'IOS-6'),
  ]
  const drink = { remindWay: '2;3', localhostId: '7;8' } as Drink
  // 2 and 7 are wanted and 10 is held for another reason, so they give no row. 1 is wanted too,
  // but listed for being legacy.
  const list = [
    { id: '9', title: '丙:1片', hour: 8, minute: 5 },
    { id: '3', title: '停用:1片', triggerTime: new Date(2025, 2, 4, 7, 0).getTime() },
    { id: '2' },
    { id: '7' },
    { id: '1', title: '甲:1片', legacyBatch: 'true' as const },
    { id: '10' },
  ]
  // The paused one is named after its record, not its title. Of the wanted ids 1, 2, 7 and 8 the
  // phone lacks just 8, from the water.
  expect(find('HOM', { reminds, drink, list, others: ['10'] })).toEqual([
    ['orphan', '丙:1片：8:05', '(没有对应的用药记录，可能重复提醒)'],
    ['orphan', '停用：07:00', '(已暂停，手机上仍会响)'],
    ['legacy', '甲', '(1.2.5 批量登记的本地提醒)'],
    ['missing', '多喝水，有益健康~', '(手机上找不到，到点不会响)'],
  ])
})

test('on a phone whose date is ahead the reminders of a plan that still runs belong to it', () => {
  setClock('2025-07-10T12:00')
  // The server is 30 days behind the phone. By its date, 10 June, the plan runs until the 30th; by
  // the phone's it is over and id 1 would be an orphan.
  noteServerTime(new Date(), { date: new Date('2025-06-10T12:00').toUTCString() })
  // The noted server time outlives the test, so it is set level with the clock again.
  onTestFinished(() => noteServerTime(new Date(), { date: new Date().toUTCString() }))
  const reminds = [remind('甲', '1', { remindTimeEnd: '2025-06-30' })]
  expect(find('HOM', { reminds, list: [{ id: '1' }], phone: thisPhone() })).toEqual([])
})

// IOS-2 is the second id and gets the second time, 20:00. The 3 has no prefix, doesn't count as an
// id of this phone and isn't missed.
test('iOS names what it lacks with its time', () =>
  expect(find('IOS', { reminds: [remind('甲', 'IOS-1,IOS-2,3')], list: [{ id: 'IOS-1' }] })).toEqual([
    ['missing', '甲 20:00', '(手机上找不到，到点不会响)'],
  ]))

// While an id is left the way stays. With the last one the 3 goes, but its separator remains:
// "2;3" becomes "2;".
test.each([
  ['2;3', '7;8', { remindWay: '2;3', localhostId: '8' }],
  ['2;3', '7', { remindWay: '2;', localhostId: '' }],
  ['3', '7', { remindWay: '', localhostId: '' }],
])('water reminded of by %s with the ids %s', (remindWay, localhostId, left) =>
  expect(withoutId({ remindWay, localhostId } as Drink, '7')).toEqual(left),
)

/*
 * Plays journeys with two devices of a traveller and one of his mother against a backend inside
 * Node, and checks which take times the server holds once he is home. family() gives each of the
 * two a plan, press() works his adapter, and edit() and add() write times in between as somebody
 * types them. Handsets share the zone, the fake clock and network.loses, so the steps run one
 * after another. From Shanghai to Berlin a stored 08:00 becomes 15:00; a time she sets meanwhile
 * has to survive the way back.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { savedBy } from '@/shell/phoneEntries/storeIds.ts'
import { goOnMoving } from '@/shell/records/moveTimes.ts'
import { announceRemind } from '@/shell/records/remindCreation.ts'
import { changeTakeTimes } from '@/shell/records/takeTimeHistory.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { Handset, newPerson } from '../../../../tests/setup/handset.ts'
import { network, renewBackend } from '../../../../tests/setup/inNode.ts'
import { useTzAdapter } from './useTzAdapter.ts'

/** A traveller has his mother's plans moved with his own. She is at home, and sets hers right on her own phone. */

vi.mock('@/shell/backend/transport.ts', async (actual) =>
  (await import('../../../../tests/setup/inNode.ts')).transportInNode(await actual()),
)
vi.mock('@/shell/navigation/router.ts', () => ({
  $routPush: async () => {},
  router: { isReady: async () => {}, currentRoute: { value: { path: '/' } }, afterEach: () => {} },
}))
vi.mock('@/shell/navigation/typedInput.ts', () => ({ typedInputLeft: async () => {} }))
vi.mock('@/shell/toast/toast.ts', () => ({ ToastError: () => {}, ToastSuccess: () => {} }))
vi.mock('@/shell/toast/phoneMayAsk.ts', () => ({ sayPhoneMayAsk: () => () => {} }))
// In askMovedBefore the answer 'confirm' means that another device has moved the times already: it
// hands back their own times, where 'other' would yield an empty record.
vi.mock('@/shell/popups/modalOverlay.ts', () => ({
  $modalOverlay: { alert: async () => {}, confirm: async () => true, choose: async () => 'confirm' },
}))

const home = process.env.TZ
beforeEach(() => {
  // Comes before the clock is set: a date without an offset is read in the current zone, so 09:00
  // here is 01:00 UTC.
  process.env.TZ = 'Asia/Shanghai'
  vi.useFakeTimers({ now: new Date('2027-01-28T09:00') })
  vi.stubGlobal('navigator', { onLine: true })
  if (!globalThis.window) vi.stubGlobal('window', Object.create(globalThis))
  renewBackend()
  network.loses = () => ''
  return () => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
    process.env.TZ = home
  }
})

/** His phone and tablet, and her phone. Each of both has a plan with these times. */
async function family(takeTime: string) {
  const [me, mother] = [await newPerson(), await newPerson()]
  const [phone, tablet, hers] = [new Handset('IOS'), new Handset('Android'), new Handset('HOM')]
  await phone.logIn(me)
  await tablet.logIn(me)
  await hers.logIn(mother)
  const member = { nickName: '妈妈', avatar: '1', userCategory: 1 as const }
  const { id } = await phone.use(async () => (await $post('/remind/addTakeUser', member)).data.data!)
  await hers.use(() => $post('/remind/bindUser', { id, userId: mother.user.id }))
  await phone.use(async () => {
    await add('hers', takeTime, id)
    await add('his', takeTime)
  })
  return { phone, tablet, hers, me: me.user.id }
}
type Family = Awaited<ReturnType<typeof family>>

async function add(medicineName: string, shown: string, takeUser: Id = ''): Promise<void> {
  // The server keeps times as they are moved, so a typed time is converted first: with the adapter
  // on in Berlin, 10:00 is stored as 17:00.
  const takeTime = tzAdapterState.storedTakeTimeString(shown, takeUser)
  const plan = { medicineName, takeTime, takeUser, dose: 1, unit: '片', remindWay: '3' }
  const period = { remindTime: '2027-01-20', remindTimeEnd: '2027-12-31' }
  const { data } = await $post('/remind/addRemind', { ...plan, ...period })
  announceRemind(data.data!)
}

const read = async (name: string): Promise<Remind> =>
  (await $read('/remind/getRemindList1'))!.find(({ medicineName }) => medicineName === name)!

/** As the editor does it: times are typed as this phone shows them, and sorted as they are stored. */
async function edit(name: string, shown: string, changes: Partial<Remind> = {}): Promise<void> {
  const plan = await read(name)
  const { id, takeUser, dose } = { ...plan, ...changes }
  // Sorted after the conversion, so places may change while the doses stay in the order given:
  // 15:00;03:00 with the doses 2;1 is written as 03:00;15:00, and the 2 belongs to 03:00.
  const takeTime = tzAdapterState.storedTakeTimeString(shown, takeUser).split(';').sort().join(';')
  const store = () => savedBy($post('/remind/updateRemind', { ...plan, ...changes, takeTime }))
  await changeTakeTimes(plan, { takeTime, dose }, store)
  // The snapshot holds the times as the user sees them, and the way back starts from it. It stays
  // untouched where the adapter is off, as on her phone, or where the stored times are the same as
  // before.
  if (!tzAdapterState.isOn() || takeTime === plan.takeTime) return
  tzAdapterState.setSnapshot(id, tzAdapterState.displayTakeTimeString(takeTime, takeUser))
}

async function press(button: 'confirmOn' | 'confirmOff' | 'confirmRealign' | 'moveAgain'): Promise<void> {
  const adapter = useTzAdapter()
  // load() comes first, since the members are read from the adapter right after. With all their
  // ids selected, his plan and hers are both moved.
  await adapter.load()
  adapter.selectedUsers = adapter.members.flatMap(({ ids }) => ids)
  await adapter[button]()
}
const goHome = async () => {
  if (tzAdapterState.isOn()) await press('confirmOff')
  expect(tzAdapterState.isOn()).toBe(false)
}

/** On one of his phones, in Berlin. */
async function abroad(phone: Handset, run: () => Promise<void>, zone = 'Europe/Berlin'): Promise<void> {
  // The zone belongs to the process and not to a handset, so it is put back before anybody at home
  // acts.
  process.env.TZ = zone
  await phone.use(run)
  process.env.TZ = 'Asia/Shanghai'
}
const toNewYork = (phone: Handset) => abroad(phone, () => press('confirmRealign'), 'America/New_York')
const timesOf = (phone: Handset, name: string) => phone.use(async () => (await read(name)).takeTime)

/** What happens between his switching it on in Berlin and off at home. */
const journeys: [what: string, times: string, (family: Family) => Promise<unknown>, hers: string, his?: string][] = [
  ['she sets another time', '08:00', ({ hers }) => hers.use(() => edit('hers', '10:00')), '10:00'],
  [
    'she sets another time, and he travels on',
    '08:00',
    async ({ hers, phone }) => {
      await hers.use(() => edit('hers', '10:00'))
      await toNewYork(phone)
      expect(await timesOf(hers, 'hers')).toBe('10:00')
    },
    '10:00',
  ],
  [
    'she sets her time back, and he travels on',
    '08:00',
    async ({ hers, phone }) => {
      await hers.use(() => edit('hers', '08:00'))
      await abroad(phone, () => press('moveAgain'))
      await toNewYork(phone)
      expect(await timesOf(hers, 'hers')).toBe('08:00')
    },
    '08:00',
  ],
  [
    'she changes her doses, and the editor sorts the times',
    '08:00;20:00',
    ({ hers }) => hers.use(() => edit('hers', '15:00;03:00', { dose: '2;1' })),
    '20:00;08:00',
  ],
  [
    'she sets one of her times',
    '08:00;20:00',
    ({ hers }) => hers.use(() => edit('hers', '03:00;09:00')),
    '20:00;09:00',
  ],
  [
    'she sets one of three back, where another one was moved to the third, and he travels on',
    '08:00;13:00;20:00',
    async ({ hers, phone }) => {
      // Berlin has made 15:00;20:00;03:00 of the three. She keeps 03:00 and 20:00 and sets 08:00,
      // so at home those two go back to 20:00 and 13:00 while 08:00 stays.
      await hers.use(() => edit('hers', '03:00;08:00;20:00'))
      await toNewYork(phone)
      expect(await timesOf(hers, 'hers')).toBe('03:00;08:00;20:00')
    },
    '20:00;08:00;13:00',
  ],
  [
    'she gets another plan, with a time to which her only one was moved',
    '08:00',
    ({ hers }) => hers.use(() => edit('hers', '09:00;15:00;21:00')),
    '09:00;15:00;21:00',
  ],
  [
    'he sets another time for her after she has, and she one of two again',
    '08:00',
    async ({ hers, phone }) => {
      await hers.use(() => edit('hers', '10:00'))
      // Typed in Berlin, this is stored as 04:00;16:00. She then keeps his 04:00, which returns to
      // 21:00, and sets 11:00, which is hers and stays.
      await abroad(phone, () => edit('hers', '09:00;21:00'))
      await hers.use(() => edit('hers', '04:00;11:00'))
    },
    '21:00;11:00',
  ],
  [
    'he sets his time on a tablet that travels with him',
    '08:00',
    async ({ phone, tablet }) => {
      await abroad(tablet, () => press('confirmOn'))
      await abroad(tablet, () => edit('his', '10:00'))
      await phone.use(() => press('confirmOff'))
      await tablet.use(() => press('confirmOff'))
    },
    '08:00',
    '10:00',
  ],
  [
    'he sets his time at home on a tablet, and his phone is still abroad',
    '08:00',
    async ({ tablet }) => {
      await abroad(tablet, () => press('confirmOn'))
      await tablet.use(() => press('confirmOff'))
      // The tablet is off again, so 10:00 is stored as typed. The phone switches off last and must
      // not take seven hours from it.
      await tablet.use(() => edit('his', '10:00'))
    },
    '08:00',
    '10:00',
  ],
]

test.each(journeys)('after a journey on which %s, from %s', async (_, times, run, hers, his = times) => {
  const all = await family(times)
  await abroad(all.phone, () => press('confirmOn'))
  // Makes sure that switching on has moved her plan; otherwise cases that end with the times they
  // began with could pass without a move.
  expect(await timesOf(all.hers, 'hers')).not.toBe(times)
  await run(all)
  await all.phone.use(goHome)
  expect([await timesOf(all.hers, 'hers'), await timesOf(all.phone, 'his')]).toEqual([hers, his])
})

test('plans that are made on the way keep the times that each of them has typed', async () => {
  const { phone, hers, me } = await family('08:00')
  const member = await phone.use(async () => (await read('hers')).takeUser)
  const own = await phone.use(async () => (await read('his')).takeUser)
  // She shares one of her own with him: in his lists another member takes it.
  const share = async (name: string) => {
    const { id } = await read(name)
    await $post('/remind/share/add', { type: 0, userCategory: 1, remindIdList: [id], userIdList: [me], isEdit: true })
  }
  await hers.use(() => add('shared', '08:00').then(() => share('shared')))
  await abroad(phone, () => press('confirmOn'))
  const times = async () => {
    const list = []
    for (const name of ['shared', 'by her', 'by him', 'his own']) list.push(await timesOf(phone, name))
    return list.join(' ')
  }
  vi.setSystemTime('2027-01-29T12:00')
  await hers.use(() => add('by her', '10:00').then(() => share('by her')))
  await abroad(phone, () => add('by him', '10:00', member))
  await abroad(phone, () => add('his own', '10:00', own))
  // The shared plan was there before the move: 08:00 plus 7 hours. Her 10:00 was typed at home and
  // stays; his two were typed in Berlin and are stored as 17:00. New York is 13 hours from
  // Shanghai, hence 21:00 and 23:00 below.
  expect(await times()).toBe('15:00 10:00 17:00 17:00')
  await toNewYork(phone)
  expect(await times()).toBe('21:00 10:00 23:00 23:00')
  await phone.use(() => press('confirmOff'))
  expect(await times()).toBe('08:00 10:00 10:00 10:00')
})

// Sixteen places at which one answer can get lost, counted from 0. Where the way home takes fewer
// requests, the last cases run without a loss.
test.each(Array.from({ length: 16 }, (_, at) => at))(
  'she sets her times after the answer to request %i on his way home was lost',
  async (lost) => {
    const { phone, hers } = await family('08:00;20:00')
    await abroad(phone, () => press('confirmOn'))
    await hers.use(() => edit('hers', '03:00;10:00'))
    let requests = 0
    network.loses = () => (requests++ === lost ? 'after' : '')
    await phone.use(() => press('confirmOff'))
    network.loses = () => ''
    // She edits while his phone may have moved back none, some or all of the plans. goOnMoving()
    // then resumes the move, and goHome() presses the button only if the adapter is still on.
    await hers.use(() => edit('hers', '10:00;21:00'))
    await phone.use(() => goOnMoving())
    await phone.use(goHome)
    expect([await timesOf(hers, 'hers'), await timesOf(phone, 'his')]).toEqual(['10:00;21:00', '08:00;20:00'])
  },
)

test('she sets another time before his phone, closed in the middle, moves hers back', async () => {
  const { phone, hers } = await family('08:00')
  await abroad(phone, () => press('confirmOn'))
  // Stands for a phone that was closed after the return was noted and before a plan was moved:
  // isRestoring makes the own times the target, while the server still has 15:00 for both.
  await phone.use(async () =>
    tzAdapterState.saveState({ ...tzAdapterState.getState()!, isRestoring: true, isMoving: true }),
  )
  await hers.use(() => edit('hers', '10:00'))
  await phone.use(() => goOnMoving())
  expect([await timesOf(hers, 'hers'), await timesOf(phone, 'his')]).toEqual(['10:00', '08:00'])
})

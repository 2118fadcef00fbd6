/*
 * Plays out in Node what several phones do to one another's reminders through a common backend. A
 * test first lets people act on their `Handset`s, then has the phones `look`, and only then
 * compares what `rings` gives, because a phone learns of changes made elsewhere when it looks. The
 * user's side is kept in `answers`: what he replies to the overlays, and what he was asked or
 * told. Lost answers come from `network.loses`, which a test that sets it puts back before its
 * last looks. The clock is faked and moves only when a test moves it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Consultation } from '@/contract/consultation.ts'
import type { Drink } from '@/contract/drink.ts'
import type { ShellName } from '@/contract/native.ts'
import { addDays, dayOfDate } from '@/domain/days.ts'
import { Handset, newPerson } from '../../../tests/setup/handset.ts'
import { network, renewBackend } from '../../../tests/setup/inNode.ts'
import { $post, $read } from '../backend/http.ts'
import { removeEntries, replaceEntries, savedBy } from '../phoneEntries/entries.ts'
import { remindEntries, remindHolder, revisitEntries, waterEntries } from '../phoneEntries/wantedEntries.ts'
import { leaveAccount } from './leaveAccount.ts'

/** People link and leave their accounts, and change phones: each running plan rings in the phone of whoever takes it, or is pushed to him. */

vi.mock('../backend/transport.ts', async (actual) =>
  (await import('../../../tests/setup/inNode.ts')).transportInNode(await actual()),
)
// Navigation resolves at once and leads nowhere, so that `leaveAccount`, which waits for the login
// screen, runs to its end.
vi.mock('../navigation/router.ts', () => ({
  $routPush: async () => {},
  router: { isReady: async () => {}, currentRoute: { value: { path: '/' } }, afterEach: () => {} },
}))
vi.mock('../navigation/typedInput.ts', () => ({ typedInputLeft: async () => {} }))
vi.mock('../toast/toast.ts', () => ({ ToastError: () => {}, ToastSuccess: () => {} }))
/**
 * Lifted above the imports together with the `vi.mock` calls, whose overlay refers to it.
 * `mayCopy` has four values: true and false are the user's answers, undefined means that he could
 * not be asked yet, and null that he sent the question away. `atLogin` is undefined when he
 * presses Back.
 */
const answers = vi.hoisted(() => ({
  mayCopy: true as boolean | undefined | null,
  atLogin: 'confirm' as 'confirm' | 'other' | undefined,
  questions: [] as string[],
  notices: [] as string[],
}))
vi.mock('../popups/modalOverlay.ts', () => ({
  $modalOverlay: {
    alert: async (message: string) => void answers.notices.push(message),
    confirm: async () => true,
    choose: async () => answers.atLogin,
    // The comma notes the question first and then gives the answer, so `questions` also counts
    // those that got no real reply.
    askInPassing: async ({ message }: { message: string }) => (answers.questions.push(message), answers.mayCopy),
  },
}))

/**
 * The clock starts on 2027-01-28 at 09:00, so the plan has been running for eight days and that
 * day's dose at 08:00 is over. The next one is due on the 29th.
 */
const times = { takeTime: '08:00', dose: '1', unit: '片', remindTime: '2027-01-20', remindTimeEnd: '2028-01-20' }

/** Adds a plan on the phone, for its user himself or for a member, as the editors do. */
const addPlan = (phone: Handset, medicineName: string, remindWay: string, takeUser: unknown = '', isLocal = true) =>
  phone.use(async () => {
    // With `remindWay` "2" the plan ends up in the calendar, with "3" it is the app that reminds,
    // and "2,3" gives both, as the expected lists below show.
    const plan = { medicineName, ...times, remindWay, takeUser, isOneself: takeUser ? 0 : 1 }
    // `takeUser` is 0 here even for a member's plan; only what is posted names who takes the
    // medicine.
    const wanted = remindEntries({ ...plan, takeUser: 0 } as never, { isLocal })
    const { saved } = await replaceEntries([wanted], {
      // The ids of the phone's entries are posted with the plan, so that its record names them.
      save: ([ids]) => savedBy($post('/remind/addRemind', { ...plan, ...ids } as never)),
    })
    // A plan that was not stored stops the test here. Otherwise a scene that expects silence could
    // pass for want of a plan.
    expect(saved).toBe('stored')
  })

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2027-01-28T09:00') })
  vi.stubGlobal('navigator', { onLine: true })
  // Node has no `window`. An object that inherits from `globalThis` finds the faked timers there,
  // so `window.setTimeout` follows the test's clock too.
  if (!globalThis.window) vi.stubGlobal('window', Object.create(globalThis))
  renewBackend()
  Object.assign(answers, { mayCopy: true, atLogin: 'confirm', questions: [], notices: [] })
  // Vitest runs the function that `beforeEach` returns after each test, which gives the real clock
  // and globals back.
  return () => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  }
})

/** A daughter with a phone, her mother with another, and a second one of the mother's. */
async function family(shell: ShellName) {
  const [daughter, mother] = [await newPerson(), await newPerson()]
  // Only the mother's first phone varies with `shell`. The daughter's and the mother's second one
  // stay the same in all scenes.
  const phones = { hers: new Handset('HOM'), mothers: new Handset(shell), second: new Handset('IOS') }
  await phones.hers.logIn(daughter)
  await phones.mothers.logIn(mother)
  const member = await phones.hers.use(async () => {
    const body = { nickName: '妈妈', avatar: '1', userCategory: 1 as const }
    return (await $post('/remind/addTakeUser', body)).data.data!
  })
  // Handed out as a function, because the scenes differ in whether the link comes before the plan
  // or after it.
  const link = () => phones.mothers.use(() => $post('/remind/bindUser', { id: member.id, userId: mother.user.id }))
  return { ...phones, mother, member, link }
}
type Family = Awaited<ReturnType<typeof family>>

/** On the edit page somebody has chosen that the phone itself reminds. */
const chooseLocal = (phone: Handset) =>
  phone.use(async () => {
    // Takes just the first plan of the list, and needs one to be there. The scenes that call this
    // have added a single plan.
    const [remind] = (await $read('/remind/getRemindList1'))!
    await replaceEntries([remindEntries(remind!, { isLocal: true })])
  })

const setWater = (phone: Handset) =>
  phone.use(async () => {
    const water = { drinkTime: '10:00', drinkTimeCheckList: '1', remindWay: '2' }
    // The drink has to be stored first, since its entries are made from the record that comes
    // back. A second request then adds their ids to it.
    const { data } = await $post('/drink/addDrink', water)
    const drink = data.data as Drink
    await replaceEntries([waterEntries(drink)], {
      save: ([ids]) => savedBy($post('/drink/updateDrink', { ...ids, id: drink.id })),
    })
  })

/** By itself or pushed by the server, depending on the phone and on whoever looked first. */
const app = '降压药 by the app'
/**
 * "降压药 local" and "降压药 push" both become "降压药 by the app", while a calendar line stays as it is. A
 * dose that rang both ways would still show as two lines.
 */
const named = (lines: string[]) => lines.map((line) => line.replace(/local|push/, 'by the app'))

/**
 * Each scene has a name, what happens, and what must ring at the daughter's and at the mother's
 * first phone in the end. The first four are also replayed with lost answers, by `slice(0, 4)`, so
 * a scene put in among them changes which ones are.
 */
const scenes: [string, (family: Family) => Promise<unknown>, { hers: string[]; mothers: string[] }][] = [
  [
    'the mother accepts the link, after her daughter had chosen 本地提醒 for her',
    async ({ hers, member, link }) => {
      await addPlan(hers, '降压药', '3', member.id)
      await link()
    },
    { hers: [], mothers: [app] },
  ],
  [
    'the mother has chosen it herself, and is unlinked',
    async ({ hers, mothers, member, link }) => {
      await link()
      // `isLocal` is false: the daughter leaves open how her mother is reminded, and the mother's
      // own choice follows in her phone.
      await addPlan(hers, '降压药', '3', member.id, false)
      await chooseLocal(mothers)
      await hers.use(() => $post('/remind/deleteTakeUser', { id: member.id }))
    },
    { hers: [app], mothers: [] },
  ],
  [
    'the mother has chosen it herself, and closes her account',
    async ({ hers, mothers, member, link }) => {
      await link()
      await addPlan(hers, '降压药', '3', member.id, false)
      await chooseLocal(mothers)
      await mothers.use(async () => {
        // The backend is told first, because `leaveAccount` removes the token and, for a closed
        // account, all but a few of the stored values.
        await $post('/remind/logOff')
        await leaveAccount({ isClosed: true })
      })
    },
    { hers: [app], mothers: [] },
  ],
  [
    'a plan and water are set on the mother’s second phone, which logs out',
    async ({ second, mother }) => {
      await second.logIn(mother)
      await addPlan(second, '降压药', '2,3')
      await setWater(second)
      // The second phone falls silent with its log-out, so the mother's first phone has to take
      // over the plan and the water, although neither was set there.
      await second.logOut()
    },
    { hers: [], mothers: ['多喝水，少生病 calendar', '降压药 calendar', app] },
  ],
  [
    'the mother chooses 本地提醒 on a second phone, which stays off from then on',
    async ({ mothers, second, mother }) => {
      await addPlan(mothers, '降压药', '3', '', false)
      await mothers.look()
      await second.logIn(mother)
      // From here on the second phone never looks again. The first one must ring without any help
      // from it.
      await chooseLocal(second)
    },
    { hers: [], mothers: [app] },
  ],
  [
    'the mother logs out, and in again',
    async ({ mothers, mother }) => {
      await addPlan(mothers, '降压药', '2,3')
      await mothers.logOut()
      // Checked before the new login, as the final comparison could not tell entries that were
      // made again from entries that had never gone.
      expect(await mothers.rings()).toEqual([])
      await mothers.logIn(mother)
    },
    { hers: [], mothers: ['降压药 calendar', app] },
  ],
  [
    'the app is installed anew, and the mother logs in by hand',
    async ({ mothers, mother }) => {
      await addPlan(mothers, '降压药', '3')
      await mothers.reinstall()
      await mothers.logIn(mother)
    },
    { hers: [], mothers: [app] },
  ],
  [
    'the mother moves to a new phone, which takes all over but the reminders',
    async ({ mothers }) => {
      await addPlan(mothers, '降压药', '2,3')
      await setWater(mothers)
      await mothers.use((phone) => phone.loseReminders())
    },
    { hers: [], mothers: ['多喝水，少生病 calendar', '降压药 calendar', app] },
  ],
]

const shells: ShellName[] = ['Android', 'IOS', 'HOM', 'OpenHarmony']

test.each(scenes)('each dose rings once, at whoever takes it: %s', async (_, play, { hers, mothers }) => {
  for (const shell of shells) {
    // Four shells in two orders make eight families in one test. They share a backend, which is
    // renewed only between tests, so each family consists of new people.
    for (const isDaughterFirst of [true, false]) {
      const people = await family(shell)
      await play(people)
      // Whoever looks first may be the one who takes a reminder over or gives it up, and the
      // result must not depend on that.
      const phones = isDaughterFirst ? [people.hers, people.mothers] : [people.mothers, people.hers]
      const rings = async () => ({
        hers: named(await people.hers.rings()),
        mothers: named(await people.mothers.rings()),
      })
      // The app is seen again, and opened the day after.
      for (const phone of [...phones, ...phones]) await phone.look()
      expect(await rings(), shell).toEqual({ hers, mothers })
      // At 07:00 the dose of 08:00 is still ahead. The clock is not put back between families, so
      // the eighth ends on 5 February, well within the plan's year.
      vi.setSystemTime(`${addDays(dayOfDate(new Date()), 1)}T07:00`)
      for (const phone of phones) await phone.look()
      expect(await rings(), shell).toEqual({ hers, mothers })
    }
  }
})

test.each(scenes.slice(0, 4))(
  'whichever answer is lost, each dose rings once the day after: %s',
  async (_, play, expected) => {
    for (const lost of ['before', 'after'] as const) {
      for (let at = 1; at <= 10; at++) {
        const { hers, mothers, ...people } = await family('HOM')
        await play({ hers, mothers, ...people })
        let count = 0
        // Counting begins after the scene, so only requests of the next two looks can be hit. With
        // `at` 3 the third loses its answer and the others get theirs; if there are fewer than
        // three, nothing is lost.
        network.loses = () => (++count === at ? lost : '')
        for (const phone of [mothers, hers]) await phone.look()
        network.loses = () => ''
        // The phones are opened on two further mornings with nothing lost, and what went wrong
        // must have been put right by then.
        for (let day = 0; day < 2; day++) {
          vi.setSystemTime(`${addDays(dayOfDate(new Date()), 1)}T07:00`)
          for (const phone of [mothers, hers]) await phone.look()
        }
        expect({ hers: named(await hers.rings()), mothers: named(await mothers.rings()) }, `${lost} ${at}`).toEqual(
          expected,
        )
      }
    }
  },
)

test.each([
  ['one', (count: number, at: number) => count === at],
  ['every', (count: number, at: number) => count >= at],
])(
  'whose app was installed anew, and has kept its login, is reminded although %s answer is lost at first',
  async (_, isLost) => {
    for (let at = 1; at <= 10; at++) {
      const { mothers, mother } = await family('IOS')
      await addPlan(mothers, '降压药', '2,3')
      await mothers.reinstall()
      // The token is put back directly instead of through `logIn`, so none of the steps of a login
      // by hand can bring the reminders back.
      await mothers.use((phone) => phone.set({ token: mother.token }))
      let count = 0
      network.loses = () => (isLost(++count, at) ? 'before' : '')
      await mothers.look()
      network.loses = () => ''
      await mothers.look()
      await mothers.look()
      // Not passed through `named`: this phone has to ring by itself, and a push from the server
      // would not do.
      expect(await mothers.rings(), `${at}`).toEqual(['降压药 calendar', '降压药 local'])
    }
  },
)

test.each<ShellName>(['HOM', 'Android'])(
  'the %s phone of a mother who is unlinked names the plans that her daughter had made, until she has read it',
  async (shell) => {
    const { hers, mothers, member, link } = await family(shell)
    await link()
    await addPlan(hers, '降压药', '3', member.id, false)
    await addPlan(hers, '钙', '3', member.id, false)
    await addPlan(hers, '止痛药', '3', member.id, false)
    // On Android the server pushes: the phone holds nothing that it could miss.
    if (shell !== 'Android') await chooseLocal(mothers)
    await mothers.look()
    // Forgets what was asked while she was still linked, so that only questions after the
    // unlinking are counted.
    answers.questions = []
    await mothers.use(async () => {
      const painkiller = (await $read('/remind/getRemindList1'))!.find(({ medicineName }) => medicineName === '止痛药')!
      // She has deleted the painkiller herself, so she doesn't miss it and it must not be named.
      await $post('/remind/deleteRemind', { id: painkiller.id, isDelete: 1 })
      await removeEntries([remindHolder(painkiller)], { mayRestart: true })
    })
    await hers.use(() => $post('/remind/deleteTakeUser', { id: member.id }))
    // She has planned the calcium anew on her own account. Of the three plans only 降压药 is left to
    // tell her about.
    await addPlan(mothers, '钙', '2')
    answers.mayCopy = undefined
    await mothers.look()
    answers.mayCopy = true
    for (let visit = 0; visit < 2; visit++) await mothers.look()
    const told = expect.stringContaining('<b>降压药</b>')
    // Three looks, but two questions: the first could not be put to her and is repeated, the
    // second is answered, and the third look stays silent.
    expect(answers.questions).toEqual([told, told])
    expect(await mothers.rings()).toEqual(['钙 calendar'])
  },
)

test('until a linked mother looks at her phone the server pushes to her, also when an answer is lost at first', async () => {
  for (let at = 0; at <= 10; at++) {
    const { hers, mothers, member, link } = await family('IOS')
    await addPlan(hers, '降压药', '3', member.id)
    await link()
    let count = 0
    // `count` is 1 at the first request, so with `at` 0 nothing is ever lost. That is the plain
    // case, and it has to do with a single look of the daughter's.
    network.loses = () => (++count === at ? 'before' : '')
    await hers.look()
    network.loses = () => ''
    if (at) await hers.look()
    // The mother's phone has not looked since the link, so it holds no reminder of its own and the
    // server has to push.
    expect([await hers.rings(), await mothers.rings()], `${at}`).toEqual([[], ['降压药 push']])
  }
})

// `asked` counts only the questions put in passing later on; the one at the login itself is not
// noted in `questions`. Pressing Back there is no answer, so he is asked once more, and `mayCopy`
// then agrees.
test.each<[string, typeof answers.atLogin, asked: number, expected: string[]]>([
  ['agrees', 'confirm', 0, ['降压药 calendar']],
  ['does not', 'other', 0, []],
  ['presses Back, and agrees when he is asked again', undefined, 1, ['降压药 calendar']],
])('whoever is asked for his calendar at a login gets what he has said: he %s', async (_, answer, asked, expected) => {
  const { mothers, second, mother } = await family('HOM')
  await addPlan(mothers, '降压药', '2')
  answers.atLogin = answer
  await second.logIn(mother)
  for (let visit = 0; visit < 2; visit++) await second.look()
  expect(await second.rings()).toEqual(expected)
  expect(answers.questions).toHaveLength(asked)
  // Whoever ends up without calendar entries must have been told so, once.
  expect(answers.notices).toHaveLength(expected.length ? 0 : 1)
})

// The mother's phone looks three times. An answer, or sending the question away, settles it at the
// first look, also for the plan that is added afterwards. Only a question that could not be put
// comes back each time, which makes three.
test.each([
  ['agrees', true, 1, ['钙 calendar', '降压药 calendar']],
  ['does not', false, 1, []],
  ['could not be asked yet', undefined, 3, []],
  ['has sent the question away', null, 1, []],
])(
  'plans of another phone go into the calendar only if the user agrees: he %s',
  async (_, mayCopy, asked, expected) => {
    const { mothers, second, mother } = await family('HOM')
    answers.mayCopy = mayCopy
    await second.logIn(mother)
    await addPlan(second, '降压药', '2')
    await mothers.look()
    await addPlan(second, '钙', '2')
    await mothers.look()
    await mothers.look()
    expect(await mothers.rings()).toEqual(expected)
    expect(answers.questions).toHaveLength(asked)
  },
)

test('a calendar that refuses at a login, and is allowed then, has its entries on the same day', async () => {
  const { mothers, second, mother } = await family('HOM')
  await addPlan(mothers, '降压药', '2')
  await second.use((phone) => phone.set({ calendarAllowed: false }))
  await second.logIn(mother)
  expect(answers.notices).toEqual([expect.stringContaining('日历不会提醒：降压药')])
  await second.use((phone) => phone.set({ calendarAllowed: true }))
  // The clock has not moved since the login, so the entries can't have waited for the next day's
  // start.
  await second.look()
  expect(await second.rings()).toEqual(['降压药 calendar'])
})

test('whoever logs in while reminding is switched off reads which plans stay silent', async () => {
  const { mothers, mother } = await family('HOM')
  await addPlan(mothers, '降压药', '3')
  await addPlan(mothers, '钙', '2')
  // In these switches 0 is on and 1 is off.
  await mothers.use(() => $post('/push/changeSwitch', { remindOneSwitch: '1' } as never))
  await mothers.logOut()
  await mothers.logIn(mother)
  // The pattern ends right after 降压药: 钙 rings from the calendar, which the switch leaves alone,
  // and must not be listed.
  expect(answers.notices).toEqual([expect.stringMatching(/应用不会提醒.*：降压药$/)])
})

test('what the next login can’t read yet may be its own: it rings until that is known', async () => {
  const { mothers } = await family('HOM')
  await addPlan(mothers, '降压药', '2')
  // Every request goes without an answer here, not just a counted one.
  network.loses = () => 'before'
  await mothers.logIn(await newPerson())
  network.loses = () => ''
  // The entry is the earlier account's, but the phone can't tell yet. Once a look gets its
  // answers, the entry turns out to be someone else's and goes.
  expect(await mothers.use(({ calendar }) => calendar.length)).toBe(1)
  await mothers.look()
  expect(await mothers.rings()).toEqual([])
})

test('the calendar of whoever has planned a re-visit follows another member who moves it', async () => {
  const { hers, mothers, mother } = await family('IOS')
  const visit = { content: '复查血压', hospitalName: '', remindWay: '2', remark: '' }
  // The reminder is one hour before the visit: for day "10" the visit is at 09:00 and the reminder
  // at 08:00 on 10 February.
  const at = (day: string) => ({ consultationTime: `2027-02-${day} 09:00:00`, remindTime: `2027-02-${day} 08:00:00` })
  await hers.use(async () => {
    const { data } = await $post('/case/addCase', { caseName: '高血压' })
    const caseId = data.data!.id
    await $post('/case/caseBindUser', { caseId, userId: mother.user.id, userRuler: 2 })
    await replaceEntries([revisitEntries({ ...visit, ...at('10'), caseId })], {
      save: ([ids]) => savedBy($post('/consultation/addConsultation', { ...visit, ...at('10'), caseId, ...ids })),
    })
  })
  await hers.look()
  // Moved first to a later day and then to an earlier one, both still ahead of the clock's 28
  // January.
  for (const day of ['20', '03']) {
    await mothers.use(async () => {
      const [{ id }] = (await $read('/consultation/getConsultationList')) as [Consultation]
      await $post('/consultation/updateConsultation', { id, ...at(day) })
    })
    await hers.look()
    // Comparing the whole list also shows that the entry for the former day is gone and not merely
    // joined by a new one.
    expect(await hers.use(({ calendar }) => calendar.map(({ next }) => next))).toEqual([`2027-02-${day} 08:00`])
  }
})

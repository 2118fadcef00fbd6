/*
 * Drives simulated phones through logins, plans, calendar questions and changes of day, and
 * compares what stands on each phone with what the plans ask for. Two seeded walks draw their
 * steps at random; the other cases are scripted. The fake clock, the answers in `user` and
 * `network.loses` are shared by the phones of a test and are changed in its middle. A change made
 * on one phone reaches another when that one looks, so rounds of `look()` stand before most
 * comparisons and their order is part of the case.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { Drink } from '@/contract/drink.ts'
import type { ShellName } from '@/contract/native.ts'
import type { Remind } from '@/contract/remind.ts'
import { addDays, dayOfDate } from '@/domain/days.ts'
import type { HeldEntries } from '@/domain/heldEntries.ts'
import { remindsHere } from '@/domain/remindPhone.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { replaceEntries, savedBy } from '@/shell/phoneEntries/entries.ts'
import { tellEnded } from '@/shell/phoneEntries/tellEnded.ts'
import { tellPushed } from '@/shell/phoneEntries/tellPushed.ts'
import { remindEntries, revisitEntries, waterEntries } from '@/shell/phoneEntries/wantedEntries.ts'
import { createRemind } from '@/shell/records/remindCreation.ts'
import { localStore } from '@/shell/state/storage.ts'
import { moveClockOn } from '@/shell/time/now.ts'
import { noteServerTime } from '@/shell/time/serverClock.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { Handset, newPerson } from '../../../tests/setup/handset.ts'
import { network, renewBackend } from '../../../tests/setup/inNode.ts'
import { restartEntries } from './restartEntries.ts'
import { dice, heardRings, plannedRings, randomUser } from '../../../tests/setup/randomUser.ts'

/**
 * Somebody with two phones, and his mother with one: each dose rings on the phones of whoever takes it, or is pushed to him,
 * and nothing else rings. A walk that fails names its steps; the same seed walks them again.
 */

vi.mock('@/shell/backend/transport.ts', async (actual) =>
  (await import('../../../tests/setup/inNode.ts')).transportInNode(await actual()),
)
// Vitest puts what a factory returns in place of the whole module, so an export that the tested
// code newly uses has to be added here as well.
vi.mock('@/shell/navigation/router.ts', () => ({
  $routPush: async () => {},
  router: { isReady: async () => {}, currentRoute: { value: { path: '/' } }, afterEach: () => {} },
}))
vi.mock('@/shell/navigation/typedInput.ts', () => ({ typedInputLeft: async () => {} }))
vi.mock('@/shell/toast/toast.ts', () => ({ ToastError: () => {}, ToastSuccess: () => {} }))
vi.mock('@/shell/toast/phoneMayAsk.ts', () => ({ sayPhoneMayAsk: () => () => {} }))
/**
 * Vitest lifts `vi.mock` above the imports; `vi.hoisted` lifts this object too, so that the
 * factory below can refer to it. The factory holds on to this one object: tests change its fields
 * and must not put another in its place.
 */
const user = vi.hoisted(() => ({
  /** what he says to questions about his calendar */
  mayWrite: true,
  heard: [] as string[],
}))
vi.mock('@/shell/popups/modalOverlay.ts', () => {
  // The message is noted before it is answered, so `heard` also has the questions that were
  // refused. The answer hangs on the wording: a message that contains 日历 gets `mayWrite`, any
  // other a yes.
  const answer = (question: string | { message: string }) => {
    const message = typeof question === 'string' ? question : question.message
    user.heard.push(message)
    return message.includes('日历') ? user.mayWrite : true
  }
  return {
    $modalOverlay: {
      // An alert leaves nothing in `heard`; the counts in the tests cover the three kinds of
      // question below.
      alert: async () => {},
      confirm: async (it: never) => answer(it),
      // A no becomes the other button. This user never closes such a question without an answer.
      choose: async (it: never) => (answer(it) ? 'confirm' : 'other'),
      askInPassing: async (it: never) => answer(it),
    },
  }
})

// The time has no offset and is therefore local. It is a Thursday, which matters to the plan below
// that runs on certain days of the week.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2027-01-28T09:00') })
  vi.stubGlobal('navigator', { onLine: true })
  // In Node there is no `window`. This one inherits from the global object, so the stubbed
  // `navigator` is found through it, while a new property set on it stays off the global object.
  if (!globalThis.window) vi.stubGlobal('window', Object.create(globalThis))
  renewBackend()
  // Fills the same object anew, as the mock keeps its reference to it. A test that needs a refusal
  // sets `mayWrite` itself, before the phone gets to ask.
  Object.assign(user, { mayWrite: true, heard: [] })
  // Vitest runs a function that `beforeEach` returns once the test is over, also when it failed.
  return () => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  }
})

/**
 * Goes by the date and not by 24 hours: from 09:00 on 28 January it leads to 07:00 on the 29th.
 * Setting the time does not fire timers that are pending.
 */
const nextMorning = () => vi.setSystemTime(`${addDays(dayOfDate(new Date()), 1)}T07:00`)

/** What is heard on a phone, and what its user's plans ask for. */
const listen = (phone: Handset) =>
  phone.use(async (sandbox) => {
    // Both lists are made from the same plans, read as whoever is logged in on this phone. The `!`
    // makes a failed read throw; taken as an empty list, it could let a comparison of nothing with
    // nothing pass.
    const reminds = (await $read('/remind/getRemindList1'))!.filter((remind) => remindsHere(remind, accountId()))
    return { heard: heardRings(sandbox, reminds), planned: plannedRings(reminds) }
  })

const shells: ShellName[] = ['Android', 'IOS', 'HOM', 'OpenHarmony']

test.each([1, 2, 3, 4, 5])(
  'every plan rings at its times where it should, and nothing else does: walk %s',
  async (seed) => {
    // Shells, phones, events and changes are all drawn from this one pair. One draw more or less
    // shifts those after it, and the seed then stands for another walk.
    const { pick, chance } = dice(seed * 7919)
    const [me, mother] = [await newPerson(), await newPerson()]
    const phones = {
      mine: new Handset(pick(shells)),
      second: new Handset(pick(shells)),
      mothers: new Handset(pick(shells)),
    }
    const all = Object.entries(phones)
    const ownerOf = (phone: Handset) => (phone === phones.mothers ? mother : me)
    for (const [, phone] of all) await phone.logIn(ownerOf(phone))
    // The mother is first an entry in her son's account. Plans name her by `member.id`, and
    // linking binds that same id to her own account, so plans made before the link and after it
    // belong to the same person.
    const member = await phones.mine.use(async () => {
      const body = { nickName: '妈妈', avatar: '1', userCategory: 1 as const }
      return (await $post('/remind/addTakeUser', body)).data.data!
    })
    const steps = all.map(([name, { shell }]) => `${name}: ${shell}`)

    const events: Record<string, (phone: Handset) => unknown> = {
      'log out and in': async (phone) => {
        await phone.logOut()
        // Checked before the next login, which may fill the phone again: logging out must leave
        // neither calendar entries nor reminders behind.
        expect(await phone.use(({ calendar, reminders }) => [...calendar, ...reminders]), steps.join('\n')).toEqual([])
        await phone.logIn(ownerOf(phone))
      },
      'plan for the mother': (phone) =>
        phone.use(() => {
          // The member belongs to the son's account. On the mother's own phone the step is noted
          // but does nothing, and draws nothing from the dice.
          if (phone === phones.mothers) return
          const period = { remindTime: dayOfDate(new Date()), remindTimeEnd: '2027-12-31' }
          // The step has been noted before the event runs, so `steps.length` grows from call to
          // call and gives each of these plans its own name: the first can be 妈妈的药4, after three
          // lines for the shells and one for the step.
          const plan = { medicineName: `妈妈的药${steps.length}`, takeTime: '09:00', dose: 1, unit: '片', ...period }
          const remindWay = pick(['2', '3'])
          return createRemind('/remind/addRemind', { ...plan, remindWay, takeUser: member.id, isOneself: 0 }, true)
        }),
      'link the mother': () =>
        phones.mothers.use(() => $post('/remind/bindUser', { id: member.id, userId: mother.user.id })),
    }
    // Eight days of four steps make 32 steps a walk. The phones are compared after each day and
    // not after each step, since in between one may not know yet what another has changed.
    for (let day = 0; day < 8; day++) {
      for (let step = 0; step < 4; step++) {
        const [name, phone] = pick(all)
        const action = chance(0.15) && pick(Object.keys(events))
        if (action) {
          steps.push(`${name}: ${action}`)
          await events[action]!(phone)
        } else
          await phone.use(async () => {
            const remind = pick((await $read('/remind/getRemindList1'))!)
            const actions = randomUser({ chance, pick })
            // Most plans run for a while, and are changed.
            const usual = ['create', 'edit', 'edit'] as const
            const every = Object.keys(actions) as (keyof typeof actions)[]
            // With no plan there is nothing to change, so one is made. Otherwise seven draws in
            // ten come from the usual three, two of which are edits: an edit comes up in nearly
            // half the steps even before the draws from the full list.
            const own = remind ? pick(chance(0.7) ? usual : every) : 'create'
            steps.push(`${name}: ${own} ${remind?.medicineName ?? ''}`)
            await actions[own](remind!)
          })
        // Whatever he does leads back to the home screen. Then some other phone is opened.
        await phone.look()
        // The draw may hit the same phone again, which then looks twice.
        await pick(all)[1].look()
      }
      nextMorning()
      steps.push('- the next day')
      // Each phone learns of what the others have changed since.
      for (let look = 0; look < 2; look++) for (const [, phone] of all) await phone.look()
      for (const [name, phone] of all) {
        const { heard, planned } = await listen(phone)
        // `toEqual` minds number and order: a dose that rings twice fails just like one that is
        // missing. The steps go into the message, so that a failure can be followed by hand.
        expect(heard, `${steps.join('\n')}\n=> ${name}`).toEqual(planned)
      }
    }
  },
)

/**
 * Takes the first plan of the list, and throws when there is none. With the same seed the same
 * change is drawn again; a test that needs different edits has to pass different seeds.
 */
const act = (phone: Handset, method: keyof ReturnType<typeof randomUser>, seed = 1) =>
  phone.use(async () => randomUser(dice(seed))[method]((await $read('/remind/getRemindList1'))![0]!))
/**
 * One title for each entry, those of the calendar first, cut at the first colon. A plan that
 * stands in the calendar and among the reminders is listed twice.
 */
const titlesIn = (phone: Handset) =>
  phone.use(({ calendar, reminders }) => [...calendar, ...reminders].map(({ title }) => title.split(':')[0]))

/** On this phone, as its editor does it. */
const addPlan = (phone: Handset, medicineName: string, remindWay: string) =>
  phone.use(() => {
    const period = { remindTime: dayOfDate(new Date()), remindTimeEnd: '2027-12-31' }
    const plan = { medicineName, takeTime: '20:00', dose: 1, unit: '片', takeUser: '', isOneself: 1 as const }
    return createRemind('/remind/addRemind', { ...plan, ...period, remindWay }, remindWay !== '2')
  })

/** As its editor does it. */
const saveWith = (changes: Partial<Remind>) => (remind: Remind) => {
  // The whole plan is sent, not just what changed. `ids` is spread last, so that the ids of the
  // new entries win over those the plan was read with.
  const changed = { ...remind, ...changes }
  return replaceEntries([remindEntries(changed)], {
    save: ([ids]) => savedBy($post('/remind/updateRemind', { ...changed, ...ids })),
  })
}
/** The only plan. */
const change = (phone: Handset, changes: Partial<Remind>) =>
  phone.use(async () => saveWith(changes)((await $read('/remind/getRemindList1'))![0]!))

/** A phone with one plan, and a second one on which the same person logs in. */
async function twoPhones(shell: ShellName, secondShell: ShellName, remindWay: string) {
  // The plan exists, and the first phone has looked, before the second logs in: the second meets
  // it as one made elsewhere. What it does at its first look is left to the test.
  const me = await newPerson()
  const [first, second] = [new Handset(shell), new Handset(secondShell)]
  await first.logIn(me)
  await addPlan(first, '钙', remindWay)
  await first.look()
  await second.logIn(me)
  return { first, second, me }
}

test.each([
  ['no', false, []],
  ['yes', true, ['钙']],
])(
  'a plan that its user keeps out of the calendar of a phone, and resumes there, is written into it if he says %s',
  async (_, mayWrite, expected) => {
    // Set before the second phone first looks, as that is when the no has to count. The first
    // phone made the plan and has it in its calendar all the same.
    user.mayWrite = false
    const { first, second } = await twoPhones('HOM', 'IOS', '2')
    await second.look()
    await act(second, 'pause or resume')
    await first.look()
    expect(await titlesIn(first)).toEqual([])
    user.mayWrite = mayWrite
    await act(second, 'pause or resume')
    expect(user.heard.at(-1)).toContain('另一台手机打开应用后')
    expect(await titlesIn(second)).toEqual(expected)
    for (const phone of [first, second, first, second]) await phone.look()
    // The answer decides merely what the second phone holds for the moment. Once both have looked
    // in turn, the entry is back on the first and gone from the second, after a yes as after a no.
    expect([await titlesIn(first), await titlesIn(second)]).toEqual([['钙'], []])
  },
)

test.each(['2', '2,3'])(
  'a change on a phone that was to leave the calendar alone leaves each dose there once (ways %s)',
  async (remindWay) => {
    user.mayWrite = false
    const { first, second } = await twoPhones('HOM', 'IOS', remindWay)
    await second.look()
    const isInCalendar = (line: string) => line.endsWith('calendar')
    for (let time = 1; time < 9; time++) {
      await act(second, 'edit', time * 7919)
      // Right after the edit the second phone holds the calendar entry itself, although it was to
      // leave the calendar alone. The looks that follow give it back to the first, which is why
      // the check below expects no calendar line here.
      expect((await listen(second)).heard.some(isInCalendar)).toBe(true)
      for (const phone of [first, second, first, second]) await phone.look()
      const [{ heard, planned }, other] = [await listen(first), await listen(second)]
      expect([heard, other.heard]).toEqual([planned, planned.filter((line) => !isInCalendar(line))])
    }
  },
)

test.each([true, false])(
  'a plan that goes into the calendar only later, on another phone, comes into this one as its user says: %s',
  async (mayWrite) => {
    const { first, second } = await twoPhones('HOM', 'IOS', '3')
    user.mayWrite = mayWrite
    await change(second, { remindWay: '2,3' })
    for (const phone of [first, second, first, second]) await phone.look()
    // Counted after two looks on each phone: the question must come once, and not again at the
    // next look, whatever the answer was.
    expect(user.heard.filter((message) => message.includes('也写入这台手机的日历吗'))).toHaveLength(1)
    const entries = (phone: Handset) => phone.use(({ calendar }) => calendar.length)
    expect([await entries(first), await entries(second)]).toEqual([Number(mayWrite), 1])
  },
)

test.each([
  [{ withoutCalendar: true, isCopy: false }, 0, []],
  [{ withoutCalendar: true, isCopy: true }, 0, []],
  [{ withoutCalendar: false, isCopy: true }, 1, ['钙']],
])(
  'a phone asks about its calendar, and writes into it, as an earlier version has noted: %o',
  async (noted, questions, expected) => {
    user.mayWrite = false
    const { second } = await twoPhones('HOM', 'IOS', '2')
    await second.use(() => {
      // Puts the record into its earlier shape: `entersCalendar` is taken out and the two older
      // fields are added, so the next look has to decide by those.
      const [{ entersCalendar: _, ...held }] = localStore.readJson('heldEntries') as [HeldEntries]
      localStore.writeJson('heldEntries', [{ ...held, ...noted }])
    })
    // From here on the user would say yes, and earlier questions no longer count. An empty
    // calendar at the end therefore comes from what was noted, not from a refusal.
    Object.assign(user, { mayWrite: true, heard: [] })
    await second.look()
    expect(user.heard).toHaveLength(questions)
    expect(await titlesIn(second)).toEqual(expected)
  },
)

test('water that is saved anew on such a phone rings once as well, and there once the other phone leaves', async () => {
  const save = (phone: Handset) =>
    phone.use(async () => {
      // The first phone finds no settings and adds them; the second finds those and updates them.
      // Both go through `replaceEntries`, so the ids of the phone that saved last are the ones
      // stored.
      const known = await $read('/drink/getDrinkInfo', { clockDate: dayOfDate(new Date()) })
      const settings = { drinkTime: '10:00', drinkTimeCheckList: '1', remindWay: '2' }
      const drink = known ?? ((await $post('/drink/addDrink', settings)).data.data as Drink)
      await replaceEntries([waterEntries(drink)], {
        save: ([ids]) => savedBy($post('/drink/updateDrink', { ...settings, ...ids, id: drink.id })),
      })
    })
  user.mayWrite = false
  const { first, second } = await twoPhones('HOM', 'IOS', '3')
  await save(first)
  await second.look()
  await save(second)
  for (const phone of [first, second, first, second]) await phone.look()
  const entries = (phone: Handset) => phone.use(({ calendar }) => calendar.length)
  expect([await entries(first), await entries(second)]).toEqual([1, 0])
  // The second phone takes over only now: while the first one was there, its own save had left it
  // without an entry.
  await first.logOut()
  await second.look()
  expect([await entries(first), await entries(second)]).toEqual([0, 1])
})

test('whose phone reminded by itself reads once that an Android phone has ended it', async () => {
  const { first, second } = await twoPhones('IOS', 'Android', '3')
  expect(await titlesIn(first)).toEqual(['钙'])
  for (const phone of [second, first, second, first]) await phone.look()
  expect(await listen(first)).toMatchObject({ heard: (await listen(first)).planned })
  expect(user.heard.filter((message) => message.includes('没有网络时不会响'))).toHaveLength(1)
})

test('what somebody has saved without an answer, before he logged out, keeps the phone from following nobody else', async () => {
  const [before, me] = [await newPerson(), await newPerson()]
  const [phone, tablet] = [new Handset('HOM'), new Handset('IOS')]
  await phone.logIn(before)
  const visit = { content: '复查', caseId: 1, hospitalName: '', remindWay: '2', remindTime: '2027-03-01 08:00:00' }
  // Without an answer nobody knows whether the visit was stored. Its entry stays, even when its
  // user logs out, and is still there for whoever logs in next.
  await phone.use(() => replaceEntries([revisitEntries(visit)], { save: async () => 'unknown' }))
  await phone.logOut()
  await phone.logIn(me)
  await tablet.logIn(me)
  await addPlan(tablet, '钙', '2,3')
  await phone.look()
  // 复查 is left from the person before. 钙 is there twice because its ways are both 2 and 3: once in
  // the calendar, once as a reminder.
  expect(await titlesIn(phone)).toEqual(['复查', '钙', '钙'])
  await act(tablet, 'delete')
  await phone.look()
  expect(await titlesIn(phone)).toEqual(['复查'])
})

test.each([
  ['IOS', {}],
  ['HOM', {}],
  ['OpenHarmony', { repeatWeekFrequency: '["五","六"]' }],
] as const)(
  'an %s phone that is looked at before the last ring of a plan does not ring the morning after: %o',
  async (shell, days) => {
    const phone = new Handset(shell)
    await phone.logIn(await newPerson())
    await phone.use(() => {
      // For the third case the days are Friday and Saturday. 29 January 2027 is a Friday and the
      // last day of the plan; the 30th is a Saturday, so the weekday alone would let it ring and
      // the end of the period has to prevent that.
      const medicine = { medicineName: '钙', takeTime: '08:00;20:00', dose: 1, unit: '片', takeUser: '', ...days }
      const period = { remindTime: '2027-01-28', remindTimeEnd: '2027-01-29' }
      return createRemind('/remind/addRemind', { ...medicine, ...period, isOneself: 1, remindWay: '2,3' }, true)
    })
    const rings = () =>
      phone.use(({ calendar, reminders }) => [...calendar, ...reminders].map(({ next }) => next?.slice(5)).sort())
    nextMorning()
    await phone.look()
    // Two times of day, each in the calendar and as a reminder, make four. The year is cut off.
    expect(await rings()).toEqual(['01-29 08:00', '01-29 08:00', '01-29 20:00', '01-29 20:00'])
    vi.setSystemTime('2027-01-29T20:00:20')
    await phone.look()
    // No look follows: what is found now is what the look at 20:00:20 has left on the phone.
    vi.setSystemTime('2027-01-30T07:00')
    expect(await rings()).not.toContain('01-30 08:00')
  },
)

test('a plan that another phone has renamed before this one has read it rings here under its new name alone', async () => {
  const me = await newPerson()
  // `twoPhones` won't do here, as it lets the first phone look right after the plan is made. This
  // one must not read anything before the other has renamed the plan.
  const [first, second] = [new Handset('IOS'), new Handset('IOS')]
  for (const phone of [first, second]) await phone.logIn(me)
  await addPlan(first, '钙', '3')
  await second.look()
  await change(second, { medicineName: '钙片' })
  await first.look()
  nextMorning()
  await first.look()
  expect(await titlesIn(first)).toEqual(['钙片'])
})

describe('on a phone whose date is ahead a plan still runs', () => {
  /** By the phone's date it is over. */
  const tenDaysAhead = () => {
    const ahead = new Date(Date.now() + 10 * 86_400_000)
    // Has to come before the clock is set: `new Date()` still gives the true time here, which
    // stands for the server's. The phone's 7 February is then past the end of the period on the
    // 2nd, the server's 28 January is not.
    noteServerTime(ahead, { date: new Date().toUTCString() })
    vi.setSystemTime(ahead)
    moveClockOn()
  }
  const period = { remindTime: '2027-01-28', remindTimeEnd: '2027-02-02' }
  // Phone and server agree again, so the ten days of one case do not reach the next.
  afterEach(() => noteServerTime(new Date(), { date: new Date().toUTCString() }))

  test('that somebody else has made: its user hears when that is deleted', async () => {
    const phone = new Handset('HOM')
    await phone.logIn(await newPerson())
    const known = await phone.use(async () => {
      const plan = {
        id: 7,
        medicineName: '钙',
        takeTime: '08:00',
        remindWay: '3',
        isOneself: 1,
        createBy: 99,
        ...period,
      }
      tenDaysAhead()
      await tellEnded([plan as Remind])
      return localStore.readJson('plansByOthers')
    })
    expect(known).toMatchObject([{ medicineName: '钙' }])
  })

  test('that is resumed there: the phone rings again', async () => {
    const { first } = await twoPhones('HOM', 'IOS', '2')
    await act(first, 'pause or resume')
    expect(await titlesIn(first)).toEqual([])
    await first.use(async () => {
      const remind = (await $read('/remind/getRemindList1'))![0]!
      tenDaysAhead()
      // The plan was made to run to the end of the year, and would be running by either date. The
      // short period laid over it makes the phone's date and the server's disagree.
      await restartEntries({ ...remind, ...period })
    })
    expect(await titlesIn(first)).toEqual(['钙'])
  })

  test('that another phone has left to the server: its user reads that it needs a network', async () => {
    const { first } = await twoPhones('HOM', 'IOS', '3')
    await first.use(async () => {
      const remind = (await $read('/remind/getRemindList1'))![0]!
      localStore.writeJson('pushedNow', [remind.id])
      tenDaysAhead()
      await tellPushed([{ ...remind, ...period, localhostId: '' }])
    })
    expect(user.heard.at(-1)).toContain('没有网络时不会响')
  })
})

test.each(['IOS', 'HOM', 'OpenHarmony'] as const)(
  'an %s phone that lists none of its reminders by mistake rings on, with a network and without',
  async (shell) => {
    const phone = new Handset(shell)
    await phone.logIn(await newPerson())
    await addPlan(phone, '钙', '3')
    await phone.look()
    // The phone reports an empty list while its reminders are still there. `titlesIn` looks into
    // the sandbox and not at that answer, so it would show a reminder that was lost or set twice.
    await phone.use((sandbox) => sandbox.answers('queryLocalReminders', { value: [] }))
    network.loses = () => 'before'
    await phone.look()
    expect(await titlesIn(phone)).toEqual(['钙'])
    network.loses = () => ''
    for (let start = 0; start < 2; start++) await phone.look()
    expect(await titlesIn(phone)).toEqual(['钙'])
  },
)

const off = { medicineCountSwitch: '1', medicineExpirationSwitch: '1', wxMessageSwitch: '1' } as const
const allOff = { remindOneSwitch: '1', remindTwoSwitch: '1', ...off } as const

test('with everything switched off, a phone that refuses a changed reminder keeps the old one until it takes the new', async () => {
  const { first, second } = await twoPhones('IOS', 'HOM', '3')
  await first.look()
  await first.use(() => $post('/push/changeSwitch', allOff))
  await change(second, { medicineName: '钙片' })
  // A refused reminder must not cost the old one: ringing under the old name is better than not at
  // all.
  await first.use((phone) => phone.answers('addLocalReminder', 'noPermission'))
  for (const phone of [first, second]) await phone.look()
  expect([await titlesIn(first), await titlesIn(second)]).toEqual([['钙'], ['钙片']])
  await first.use((phone) => phone.answers('addLocalReminder', 'usual'))
  nextMorning()
  for (const phone of [first, second]) await phone.look()
  expect([await titlesIn(first), await titlesIn(second)]).toEqual([['钙片'], ['钙片']])
})

test('whoever has switched everything off, and something else on again, still hears his phone', async () => {
  const { first } = await twoPhones('IOS', 'HOM', '3')
  // The two reminder switches stay as they were in `allOff`; just the one for the medicine count
  // goes back, and that has to be enough for the phone to keep ringing.
  await first.use(() => $post('/push/changeSwitch', { ...allOff, medicineCountSwitch: '0' }))
  nextMorning()
  await first.look()
  expect(await titlesIn(first)).toEqual(['钙'])
})

test.each([
  [true, true],
  [false, true],
  [true, false],
])(
  'whose old phone leaves, and takes its plans out of a calendar that both share, is reminded by the new one: back later %s, with a network %s',
  async (isBack, isOnline) => {
    user.mayWrite = false
    const { first, second, me } = await twoPhones('HOM', 'IOS', '2,3')
    await second.look()
    // Looks at the calendar alone. The plan is a reminder on the phones too, and `titlesIn` would
    // mix the two.
    const inCalendar = async (phone: Handset) => (await phone.use(({ calendar }) => calendar)).map(({ title }) => title)
    expect([await inCalendar(first), await inCalendar(second)]).toEqual([['钙'], []])
    // The network is gone just while the first phone logs out, and is back before anybody looks
    // again.
    if (!isOnline) network.loses = () => 'before'
    await first.logOut()
    network.loses = () => ''
    if (isBack) await first.logIn(me)
    for (const phone of [second, first, second]) await phone.look()
    // Leaving hands the calendar over for good: a first phone that comes back does not get the
    // entry again.
    expect([await inCalendar(first), await inCalendar(second)]).toEqual([[], ['钙']])
  },
)

test('a plan that its phone has made just before it leaves rings on the other one, which was to leave the calendar alone', async () => {
  user.mayWrite = false
  const { first, second } = await twoPhones('HOM', 'IOS', '2')
  await addPlan(first, '铁', '2')
  await second.look()
  expect(await titlesIn(second)).toEqual([])
  await first.logOut()
  await second.look()
  expect((await titlesIn(second)).sort()).toEqual(['钙', '铁'])
})

test('a plan that one phone has left to the other, which logs in and leaves the calendar alone as well, stands there once', async () => {
  user.mayWrite = false
  const { first, second, me } = await twoPhones('HOM', 'IOS', '2')
  await second.look()
  await first.logOut()
  await second.look()
  expect(await titlesIn(second)).toEqual(['钙'])
  // Both rounds call the same action, which pauses a running plan and resumes a paused one; the
  // words in the list merely say which is which.
  for (const _ of ['pause', 'resume']) await act(second, 'pause or resume')
  expect(await titlesIn(second)).toEqual([])
  await first.logIn(me)
  for (const phone of [first, second, first, second]) await phone.look()
  expect([await titlesIn(first), await titlesIn(second)]).toEqual([[], ['钙']])
})

/** One line a dose: both phones show the same calendar. */
const inSharedCalendar = async (phones: Handset[]) => {
  const heard = [await listen(phones[0]!), await listen(phones[1]!)]
  const ofCalendar = (lines: string[]) => lines.filter((line) => line.endsWith('calendar')).sort()
  // The lines of both phones are put together and sorted, as the order in which the phones were
  // asked means nothing. A dose that both have written appears twice and fails. The plans are
  // taken from the first phone, so both have to be logged in as the same person.
  return { heard: ofCalendar(heard.flatMap((each) => each.heard)), planned: ofCalendar(heard[0]!.planned) }
}

test.each([
  ['', {}],
  [' and changed', { dose: 2 }],
])(
  'a plan that a phone first sees while it is paused%s, and that is resumed there, stands in a shared calendar once',
  async (_, changes) => {
    user.mayWrite = false
    const me = await newPerson()
    const phones = [new Handset('HOM'), new Handset('IOS')] as const
    const [first, second] = phones
    await first.logIn(me)
    await addPlan(first, '钙', '2')
    await act(first, 'pause or resume')
    // Changed while it is paused and before the second phone logs in, so that one meets a paused
    // plan that differs from the one first made.
    if ('dose' in changes) await change(first, changes)
    await second.logIn(me)
    await act(second, 'pause or resume')
    for (const phone of [first, second, first, second]) await phone.look()
    const { heard, planned } = await inSharedCalendar([...phones])
    expect(heard).toEqual(planned)
  },
)

test('a plan that no longer goes into a calendar leaves that of a phone that was to leave it alone, and had changed it', async () => {
  user.mayWrite = false
  const { first, second } = await twoPhones('HOM', 'IOS', '2,3')
  await second.look()
  await change(second, { dose: 2 })
  // The first phone has not looked since the other's change, and takes the plan out of the
  // calendar without having seen that the entry had moved.
  await change(first, { remindWay: '3' })
  for (const phone of [first, second]) await phone.look()
  expect((await inSharedCalendar([first, second])).heard).toEqual([])
})

/**
 * Seeds 25 to 48.
 */
const walks = Array.from({ length: 24 }, (_, at) => at + 25)

test.each(walks)('two phones that share a calendar leave each dose there once: walk %s', async (seed) => {
  user.mayWrite = false
  const { pick, chance } = dice(seed * 7919)
  const me = await newPerson()
  const phones = [new Handset('HOM'), new Handset('IOS')]
  for (const phone of phones) await phone.logIn(me)
  const steps: string[] = []
  for (let day = 0; day < 6; day++) {
    for (let step = 0; step < 3; step++) {
      const phone = pick(phones)
      await phone.look()
      // Made anew for each step, so a way to remind is drawn each time, even when another action
      // is chosen. Moving this out of the loop would change the walks of all seeds.
      const actions = {
        ...randomUser({ chance, pick }),
        'remind otherwise': saveWith({ remindWay: pick(['2', '3', '2,3']) }),
      }
      const plans = ['create', 'edit', 'edit', 'pause or resume', 'remind otherwise'] as const
      const action = chance(0.3) ? 'log out and in' : pick(plans)
      steps.push(`${phone.shell}: ${action}`)
      if (action === 'log out and in') {
        await phone.logOut()
        // Half the time some phone looks while this one is logged out. The other may then have
        // taken over the entries before this one comes back, or it may not yet know that anybody
        // left.
        if (chance(0.5)) await pick(phones).look()
        await phone.logIn(me)
      } else
        await phone.use(async () => {
          const remind = pick((await $read('/remind/getRemindList1'))!)
          await actions[remind ? action : 'create'](remind!)
        })
      // The other phone may lie at home until the next day.
      await phone.look()
      if (chance(0.5)) await pick(phones).look()
    }
    nextMorning()
    // Three looks each, in turn, so that what one phone gives up or takes over can reach the
    // other, and come back, before the calendar is compared.
    for (let look = 0; look < 3; look++) for (const phone of phones) await phone.look()
    const { heard, planned } = await inSharedCalendar(phones)
    expect(heard, steps.join('\n')).toEqual(planned)
  }
})

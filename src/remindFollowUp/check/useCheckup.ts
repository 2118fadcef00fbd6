/*
 * Runs the checks on permission, push, data, registration, calendar and background one after
 * another and keeps their verdicts as items for the screen and the report. Each check passes
 * through the same wrapper, which shows it as running, then stores its verdict. Switches and
 * reminders read on the way stay here, since later checks, the diagnosis and the repairs work with
 * them. Repairs reload the reminders and then call checkAgain, which judges anew only what they
 * can have changed.
 */
import { computed, onUnmounted, reactive, ref, shallowRef } from 'vue'
import type { PushSwitchInfo } from '@/contract/push.ts'
import type { Remind } from '@/contract/remind.ts'
import { addDays } from '@/domain/days.ts'
import { lateBy } from '@/domain/lateness.ts'
import { appReminder } from '@/domain/remindPhone.ts'
import { $read } from '@/shell/backend/http.ts'
import { accountId, accountNumber } from '@/shell/user/loginState.ts'
import { now, today } from '@/shell/time/now.ts'
import { sureToday } from '@/shell/time/serverClock.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { tryCalendar } from '@/shell/phoneEntries/entries.ts'
import { asHeldHere, listLocalReminders, localIdsHere, otherLocalIds } from '@/shell/phoneEntries/localReminders.ts'
import { askNotificationPermission } from '@/shell/phone/notificationPermission.ts'
import { currentPhoneModel, hasShell } from '@/shell/phone/phoneModel.ts'
import type { Outcome } from '@/shell/phoneEntries/phoneRequests.ts'
import { getCalendarData } from '@/shell/phoneEntries/reminderPayloadBuilder.ts'
import { localStore } from '@/shell/state/storage.ts'
import { newItems } from './checkItems.ts'
import type { CheckKey, Verdict } from './checkItems.ts'
import { deviceText, isUnsupportedPushPhone, knownDevice } from './device.ts'
import { isOff, readSwitches } from './pushSwitches.ts'
import { reportText } from './report.ts'
import { thisPhone } from './thisPhone.ts'
import {
  backgroundVerdict,
  calendarVerdict,
  carryVerdict,
  dataVerdict,
  diffRegister,
  permissionVerdict,
  pushVerdict,
  registerVerdict,
  unfinished,
} from './verdicts.ts'
import type { RegisterResult } from './verdicts.ts'

const quiet = { skipBizToast: true }

/** Undefined: the phone does not say. */
export async function checkPermission(): Promise<boolean | undefined> {
  // Outside the app's shell there is nobody to ask, so this ends as undefined without waiting.
  const permission = hasShell() ? await askNotificationPermission(3000) : 'unanswered'
  // Every answer but a plain denial counts as allowed.
  return permission === 'unanswered' ? undefined : permission !== 'denied'
}

/** What reminders by itself this phone should hold, against what it lists. */
async function checkRegister(reminds: readonly Remind[]): Promise<RegisterResult> {
  const phone = thisPhone()
  // One reminder can stand for several native ids, so the comparison is made id by id, not
  // reminder by reminder.
  const expected = reminds.filter((remind) => appReminder(remind, phone) === 'phone').flatMap(localIdsHere)
  const [list, drink] = await Promise.all([
    listLocalReminders(),
    $read('/drink/getDrinkInfo', { clockDate: today.value }, quiet),
  ])
  // A missing list is passed on as it is and not as an empty one, which would make every id look
  // lost.
  const local = list && list.map(({ id }) => id)
  // Without the water settings nobody can say what is left over.
  const others = drink === undefined ? (local ?? []) : [...otherLocalIds(), ...(drink?.localhostId ?? '').split(/[,;]/)]
  return diffRegister(expected, local, others)
}

/**
 * Milliseconds that the calendar has to answer before the check stops waiting.
 */
const calendarPatience = 5000

/** Writes an entry for the next night into the calendar, and removes it at once. */
function checkCalendar(): Promise<Outcome> {
  const texts = {
    title: 'Dosiva体检测试',
    description: '提醒体检测试事件（自动删除）',
    drugName: '',
    dose: '',
    unit: '',
  }
  const entry = getCalendarData(['03:00'], { ...texts, remindTime: addDays(today.value, 1) })
  // This resolves instead of rejecting, so a silent phone gets a calendar verdict of its own and
  // not that of a broken check. Losing the race does not cancel the calendar request.
  const silence = new Promise<Outcome>((resolve) => window.setTimeout(resolve, calendarPatience, 'unanswered'))
  return Promise.race([tryCalendar(entry), silence])
}

export type Checkup = ReturnType<typeof useCheckup>

/** The full check of everything between a reminder and its user, and what it has read on its way. */
export function useCheckup() {
  const items = ref(newItems())
  const isChecking = ref(false)
  const isFinished = ref(false)
  const checkedAt = shallowRef(now())

  /** undefined: they could not be read */
  const reminds = shallowRef<readonly Remind[]>()
  const switches = shallowRef<PushSwitchInfo | null>()
  // Switches that are unread or have no record count as not off, because isOff accepts only the
  // value 1.
  const isPushOff = computed(() => isOff(switches.value?.remindOneSwitch))

  const device = knownDevice()
  const shell = currentPhoneModel()
  const isUnsupported = isUnsupportedPushPhone(device, shell)
  // The number known from earlier is shown at once and replaced when accountNumber answers; if
  // that fails, it stays.
  const number = ref(localStore.known('accountNumberId') ?? '')
  void accountNumber().then(
    (known) => (number.value = known),
    () => {},
  )

  // Android has no registration check. Its item is only hidden here and remains in items.
  const visibleItems = computed(() => items.value.filter(({ key }) => key !== 'register' || shell !== 'Android'))
  // Searched at each call, because run puts in a fresh list and an item kept from before would no
  // longer be shown.
  const itemOf = (key: CheckKey) => items.value.find((item) => item.key === key)!
  // The two flags are reset before the verdict is laid over them; otherwise a flag from an earlier
  // verdict would outlive one that doesn't mention it.
  const show = (key: CheckKey, verdict: Verdict) =>
    void Object.assign(itemOf(key), { hasLeftovers: false, isOtherZone: false }, verdict)

  // After unmounting no further check starts, though one that is already under way still ends.
  let isGone = false
  onUnmounted(() => (isGone = true))

  /** A check that breaks off says so, and the others go on. */
  async function check(key: CheckKey, judge: () => Verdict | Promise<Verdict>): Promise<void> {
    if (isGone) return
    show(key, { status: 'run', detail: '' })
    // Starting from a resolved promise also brings an error that judge throws synchronously into
    // the catch.
    const verdict = await Promise.resolve()
      .then(judge)
      .catch((error: unknown) => {
        console.error(`the check "${key}" broke off`, error)
        return unfinished
      })
    show(key, verdict)
  }

  // A failed read overwrites the former list with undefined. Callers that want to keep the old one
  // must save it first, as checkAgain does.
  async function loadReminds(): Promise<readonly Remind[] | undefined> {
    reminds.value = (await $read('/remind/getRemindList1', { clockDate: today.value }, quiet))?.map(asHeldHere)
    return reminds.value
  }

  // Relies on reminds and switches as they were last read, so the push and data checks have to
  // come first. Without reminders the phone is not asked, and the verdict is given on undefined.
  const judgeRegister = async (isRepaired = false) =>
    registerVerdict(reminds.value && (await checkRegister(reminds.value)), { isRepaired, isPushOff: isPushOff.value })

  const judgePermission = async () => permissionVerdict(await checkPermission())

  // The order matters: push reads the switches and data the reminders that registration and carry
  // then judge. A second call during a run is ignored.
  async function run(): Promise<void> {
    if (isChecking.value) return
    isChecking.value = true
    isFinished.value = false
    items.value = newItems()
    await check('permission', judgePermission)
    await check('push', async () => {
      // Emptied first, so that a read that breaks off doesn't leave the switches of the previous
      // run in force.
      switches.value = undefined
      switches.value = await readSwitches()
      return pushVerdict(switches.value, isUnsupported)
    })
    await check('data', async () => {
      const known = await loadReminds()
      const late = lateBy(
        tzAdapterState.getState(),
        known ?? [],
        tzAdapterState.getDeltaMin(),
        sureToday(),
        accountId(),
      )
      return dataVerdict(known, sureToday(), late)
    })
    // Wrapped in a function of its own so that isRepaired keeps its default.
    if (shell !== 'Android') await check('register', () => judgeRegister())
    await check('carry', () => carryVerdict(reminds.value, thisPhone()))
    await check('calendar', async () => calendarVerdict(await checkCalendar()))
    await check('background', () => backgroundVerdict(shell))
    checkedAt.value = now()
    // Reached even after a failed check, as the wrapper turns errors into a verdict.
    isChecking.value = false
    isFinished.value = true
  }

  /** After a repair: what has changed by it is judged anew. */
  async function checkAgain(): Promise<void> {
    // Taken before loading, which would otherwise lose the list when the server gives none.
    const before = reminds.value
    if (!(await loadReminds())) reminds.value = before
    // Before a full check has ended there are no verdicts to renew; the fresh reminders are all
    // that is needed.
    if (!isFinished.value) return
    // Needs nothing but the reminders in memory, so it is shown directly, without the running
    // state in between.
    show('carry', carryVerdict(reminds.value, thisPhone()))
    if (shell !== 'Android') await check('register', () => judgeRegister(true))
    checkedAt.value = now()
  }

  /** The user may have been in the phone's settings. */
  const checkPhone = async () => show('permission', await judgePermission())

  const deviceLine = deviceText(device, shell)
  const shownDevice = computed(() =>
    [number.value && `Dosiva号 ${number.value}`, deviceLine].filter(Boolean).join(' · '),
  )
  const report = () =>
    reportText({
      at: checkedAt.value,
      accountNumber: number.value,
      device: deviceLine || (shell ?? ''),
      items: visibleItems.value,
    })

  // reactive unwraps the refs: users of the checkup read reminds without .value, and an assignment
  // to it, as the repairs make, reaches the ref in here.
  return reactive({
    items: visibleItems,
    isChecking,
    isFinished,
    reminds,
    isPushOff,
    isUnsupported,
    deviceText: shownDevice,
    itemOf,
    show,
    run,
    checkAgain,
    checkPhone,
    loadReminds,
    report,
  })
}

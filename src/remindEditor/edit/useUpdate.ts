import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { isPlan } from '@/domain/plans.ts'
import { findLate } from '@/shell/backend/findLate.ts'
import { $find, $read, postInDoubt } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import { isKeptOut } from '@/shell/phoneEntries/copies.ts'
import { replaceEntries, savedBy } from '@/shell/phoneEntries/entries.ts'
import type { Saved } from '@/shell/phoneEntries/entries.ts'
import { clearHarmonyLocalByMedicine } from '@/shell/phoneEntries/localReminders.ts'
import { readRinging } from '@/shell/phoneEntries/ownRinging.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { isInOtherPhone, remindEntries, remindHolder } from '@/shell/phoneEntries/wantedEntries.ts'
import { failureText } from '@/shell/records/remindAttempts.ts'
import { changeTakeTimes, recordChange, waitForUnseen } from '@/shell/records/takeTimeHistory.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { isMedicineDeleted } from '@/widgets/doses/tellDeletedMedicine.ts'
import type { ReminderEditor } from '../editor/useReminderEditor.ts'
import { toRemindBody } from '../form/remindBody.ts'
import { isRemindPush } from '../form/remindWays.ts'
import { addAlarms } from '../save/afterCreation.ts'
import { tellPhoneFailure } from '../save/phoneFailure.ts'
import * as texts from '../save/texts.ts'
import type { Attempt } from '../save/useSave.ts'
import { followUpdate } from './lateUpdates.ts'
import { hasOtherTimes, isStoredIn, updateOf } from './updateOf.ts'
import type { Update } from './updateOf.ts'

const quiet = { skipBizToast: true }

/**
 * Saves a changed reminder. Its old entries in the phone go on reminding until the new ones stand and the backend has
 * stored them; whatever stops it on the way leaves reminder, phone and form as they were.
 */
export function useUpdate(editor: ReminderEditor, loaded: Remind, readMedicine: () => Promise<void>) {
  const { form, ways, permission } = editor
  const toStored = (time: string) => tzAdapterState.stored(time, form.reminderData.takeUser)
  const readForm = () => toRemindBody(form, { toStored, keepsThreshold: true })
  const before = readForm()
  const hadAlarm = form.checkVal.includes('1')
  /** the backend's own words */
  let refusal: string | undefined

  async function update({ notices, stop }: Attempt): Promise<boolean> {
    await waitForUnseen(loaded.id)
    // Somebody may have paused it meanwhile, or taken from the stock.
    const [stored] = await Promise.all([$find('/remind/findRemind', { remindId: loaded.id }), readMedicine()])
    if (stored === null) {
      tellScreens('reminders')
      return stop(texts.goneRemind)
    }
    if (!stored) return stop(failureText({ outcome: 'failed' }))
    const now = readForm()
    const body = updateOf(stored, now, before)

    const wantsLocal = ways.rows.isLocalRemindDevice && ways.rows.isOfflineRemindActive
    const isSilenced = wantsLocal && (await readRinging())?.mayRing(remindHolder(stored)) === false
    const wanted = remindEntries(body, { isLocal: wantsLocal && !isSilenced, localFrom: today.value })
    // Two phones may share a calendar: what the other one has entered there stays until it is opened.
    const isInOtherCalendar = isKeptOut(remindEntries(stored))
    const isTimed = hasOtherTimes(now, before)
    refusal = undefined
    const {
      saved,
      places: [places = {}],
    } = await replaceEntries([wanted], {
      // Without a phone around the app its entries stay as they are.
      isEnough: ({ calendar = 'made', local }) => ['made', 'noShell'].includes(calendar) && local !== 'noPermission',
      save: ([{ id: _id, localhostId, ...ids } = {}]) => {
        // While the phone's own reminders wait for the switch or the end of a pause, they are known by their old ids.
        const isWaiting = wantsLocal && !wanted.local
        const sent = { ...body, ...ids, ...(localhostId !== undefined && !isWaiting && { localhostId }) }
        const store = async () => {
          const outcome = await send(sent, stored)
          followUpdate(sent, stored, outcome)
          return outcome
        }
        if (isMoved(sent, stored)) tzAdapterState.noteAsked(loaded.id, shownTimes(sent))
        return isTimed ? changeTakeTimes(stored, sent, store) : store()
      },
    })

    if (saved === 'stored') {
      if (places.local && places.local !== 'made') notices.push(texts.silentPhone)
      if (isSilenced) notices.push(texts.switchedOff)
      if (!isYes(stored.isShare) && isInOtherPhone(remindHolder(stored))) notices.push(texts.otherPhone)
      if (isInOtherCalendar && places.calendar === 'made') notices.push(texts.otherCalendar)
      finish(body, stored, notices)
      const isRestarted = !isPlan(stored, today.value) && isPlan(body, today.value)
      if (isRestarted && (await isMedicineDeleted(stored))) notices.push(texts.deletedMedicine)
      return true
    }
    if (saved === 'notSaved') tellPhoneFailure(places, permission, stop)
    else if (refusal !== undefined) ToastError(failureText({ outcome: 'refused', msg: refusal }))
    else stop(saved === 'unknown' ? texts.lostUpdate : failureText({ outcome: 'failed' }))
    return false
  }

  async function send(body: Update, stored: Remind): Promise<Saved> {
    const saved = await savedBy(postInDoubt('/remind/updateRemind', body), (msg) => (refusal = msg ?? ''))
    return saved === 'unknown' && (await isStored(body, stored)) ? 'stored' : saved
  }

  /** What belongs to the change follows. Nobody waits for it. */
  function finish(body: Update, before: Remind, notices: string[]): void {
    const { id, takeTime } = before
    tellScreens('reminders', 'chest')
    followAlarm(body, notices)
    if (isMoved(body, before)) tzAdapterState.setSnapshot(id, shownTimes(body))
    if (body.takeTime !== takeTime) void recordChange(id, takeTime, body.takeTime)
    refreshWidgetCard()
    if (!form.checkVal.includes('3') || form.remindWay3Channel !== 'offline')
      void clearHarmonyLocalByMedicine(body.medicineName)
  }

  /** The application can set alarms, and neither change nor remove them. */
  function followAlarm(body: Update, notices: string[]): void {
    const wantsAlarm = form.checkVal.includes('1')
    if (hadAlarm) ToastSuccess(wantsAlarm ? '闹钟修改需自行去闹钟进行修改' : '取消闹钟将自行去闹钟页面进行删除', 3000)
    else if (wantsAlarm && !isYes(body.isCutOff)) {
      notices.push(...addAlarms(body, form.takeUserName, isRemindPush(ways.conditions)))
    }
  }

  return { update }
}

/** With times that its user has set on a journey. Others, perhaps by somebody at home, stay as they are. */
const isMoved = ({ takeTime, takeUser }: Update, before: Remind): boolean =>
  takeTime !== before.takeTime && tzAdapterState.isOn() && tzAdapterState.userInScope(takeUser)
const shownTimes = ({ takeTime, takeUser }: Update) => tzAdapterState.displayTakeTimeString(takeTime, takeUser)

async function isStored(body: Update, before: Remind): Promise<boolean> {
  const found = await findLate(async () => {
    const remind = await $read('/remind/findRemind', { remindId: body.id }, quiet)
    return remind && isStoredIn(remind, body, before)
  })
  return Boolean(found)
}

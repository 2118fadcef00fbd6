import { onActivated, onMounted, watch } from 'vue'
import { dayOf } from '@/domain/days.ts'
import { hasLogin } from '@/shell/login/hasLogin.ts'
import { getKeyboardState } from '@/shell/touch/keyboardState.ts'
import { giveTokenToShell } from '@/shell/user/loginState.ts'
import { installCallback } from '@/shell/phone/nativeCallbacks.ts'
import { minute, now, today } from '@/shell/time/now.ts'
import { framePainted } from '@/shell/screen/framePainted.ts'
import { onSeenAgain, shortAbsence, whenOld } from '@/shell/screen/onSeenAgain.ts'
import { useNews } from '@/shell/screen/useNews.ts'
import { $routPush, router } from '@/shell/navigation/router.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { localStore } from '@/shell/state/storage.ts'
import { useAppStore } from '@/shell/state/store.ts'
import { isTold, resetChest, tellScreens } from '@/shell/state/tellScreens.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import type { GetOptions } from '@/shell/backend/http.ts'
import { addRecord, doTnucleicAcid } from '@/shell/backend/usage.ts'
import { isAtWork, settleAfter } from '@/widgets/doses/quietHand.ts'
import { writeHomeNote } from '../notices/homeNote.ts'
import type { DayReminders } from '../schedule/useDayReminders.ts'

/** True once a calendar day. */
function isFirstVisitToday(): boolean {
  const present = now().toDateString()
  if (localStore.get('lastVisitDate') === present) return false
  localStore.set('lastVisitDate', present)
  return true
}

/** The shell gets the token once on each device. */
function setloginToken(): void {
  const token = localStore.known('token')
  if (!token || localStore.get('loginTokenCount') === '1') return
  localStore.set('loginTokenCount', '1')
  giveTokenToShell(token)
}

/** Away for longer than this, nobody remembers that he has gone to another day. */
const longAbsence = 3_600_000
/** Who has looked at his doses for longer may be on his way to one. */
const glance = 2000

export interface HomeLoads {
  /** what belongs to the account and not to a day; runs at every showing */
  onShown: () => void
  /** the reminders were read for the first time, for another login, on a new day, or after another screen has changed them */
  onNews: () => void
  /** the shell tells of a clock-in outside of the page */
  onOutside: () => void
  /** the app is seen again; after a while others may have changed what the phone itself reminds of */
  onVisible: (wasAway: boolean) => void
}

/** When the home screen loads what: at each showing, on a new day, when other screens or the shell say that something changed. */
export function useHomeSignals(day: DayReminders, { onShown, onNews, onOutside, onVisible }: HomeLoads) {
  const store = useAppStore()
  /** the login whose reminders are shown */
  let shownToken: string | null = null
  /** a new day has begun, and its reminders are still to be read */
  let isNewDay = false
  /** the app was out of sight for a while, or news could not be read: what is shown is still to be read again */
  let isOld = false
  /** the shell keeps its own card up to date once it has told of a clock-in there */
  let clockUpdateType = true

  const isShown = () => router.currentRoute.value.name === 'remindMeds'

  async function enter(): Promise<boolean> {
    const isIn = await hasLogin()
    if (isIn) setloginToken()
    else day.isFailed.value = !day.builds.value
    return isIn
  }

  /**
   * Reads what is old: after another login, after a change on another screen, on a new day; with `isAsked` in any case.
   * False when it could not be read.
   */
  async function read({ isAsked = false } = {}): Promise<boolean> {
    const isOtherLogin = localStore.get('token') !== shownToken
    if (isOtherLogin) {
      day.forget()
      shownToken = localStore.get('token')
    }
    isNewDay ||= isOtherLogin
    const hasNews = isTold('reminders')
    if (!hasNews && !isNewDay && !isAsked && day.builds.value) {
      void readForLook()
      return true
    }

    // As a record writes it: with a time after it, or without leading zeros.
    const toldDay = hasNews && dayOf(localStore.get('remindTime'))
    const beginsDay = isNewDay
    // Who has gone to a day himself since it began stays there.
    const opensToday = beginsDay && (day.isLeftOver.value || !day.builds.value)
    // Whatever else is read while this is on its way leaves the day alone.
    isNewDay = false
    const isRead = await day.openDay(toldDay || (opensToday ? today.value : day.wantedDay.value))
    // What could not be read now is read at the next occasion.
    if (!isRead) {
      isNewDay ||= beginsDay
      if (hasNews) tellScreens('reminders')
      return false
    }
    isOld = false
    if (hasNews) localStore.remove('remindTime')
    if (hasNews || beginsDay) onNews()
    return true
  }

  /** In silence: nothing moves, and what is shown stays until the answer is there. */
  async function readIfOld(options?: GetOptions): Promise<void> {
    if (isOld) isOld = !(await day.readAgain(options))
  }

  /** For whoever has just come back: what others have added stands in its place, not below all other doses. */
  const readForLook = () => settleAfter(readIfOld(), glance)

  /** Shows a day on which something is new. What can't be read now is read when the user looks again. */
  async function showNews(newsDay: string): Promise<void> {
    const isRead = await day.openDay(newsDay)
    isOld ||= !isRead
  }

  /** The shown day may lack something. Behind another screen, words of a failure would speak of what is done there. */
  function readUnseen(): void {
    isOld = true
    void readIfOld({ isUnseen: true })
  }

  const load = async () => (await enter()) && read()

  function noteNewDay(): void {
    isNewDay = true
    day.beginDay()
  }

  /** A new day on a screen that its user may not leave for weeks: it goes on as if he had opened it. */
  async function beginDay(): Promise<void> {
    noteNewDay()
    if (!(await enter())) return
    onShown()
    await read()
  }

  /** Everything on the screen anew: the user pulls it down, or the connection is back. */
  async function loadTop(): Promise<void> {
    if (!(await enter())) {
      // The start was never decided: another screen came first.
      if (localStore.get('isGuide') !== 'true') void $routPush('/translate')
      return
    }
    onShown()
    await read({ isAsked: true })
  }

  function handleNetworkChange(state: 'link' | 'notWork'): void {
    if (state === 'link' && isShown()) void loadTop()
  }

  function clockInUpdate(): void {
    clockUpdateType = false
    // Who makes up the doses of another day would tick off today's.
    void showNews(isAtWork() ? day.wantedDay.value : today.value)
    onOutside()
  }

  onMounted(() => {
    getKeyboardState()
    installCallback('clockInUpdate', clockInUpdate)
    installCallback('watchSync', clockInUpdate)
    installCallback('takePhoto', (answer) => {
      if (answer !== 'error') void $routPush('/addReminder')
      return { success: 'success' }
    })
    installCallback('record', () => {
      void writeHomeNote(day.remindList.value)
      doTnucleicAcid('立即记录')
    })
  })

  onSeenAgain((away) => {
    const wasAway = away > shortAbsence
    const isNextDay = isShown() && isFirstVisitToday()
    // A new day reads it all by itself.
    onVisible(wasAway && !isNextDay)
    // Meanwhile a dose may have become due, or late.
    day.refreshClock(true)
    if (!day.isOrderKept.value) day.getScreenType()
    isOld ||= wasAway
    if (isNextDay) void beginDay()
    // Behind another screen, the log-in for one, nothing is read until this one is shown again.
    else if (!isShown()) return
    else if (isNewDay || !day.builds.value) void load()
    // Who looked at yesterday before he slept would tick the morning's doses there.
    else if (away > longAbsence && day.wantedDay.value !== today.value) void showNews(today.value)
    else void readForLook()
  })

  // A save may be done whose user has come here without waiting for it.
  whenOld(readUnseen)
  // A start goes on moving a traveller's take times that the last run has left behind: they show hours off until then.
  useNews('reminders', () => tzAdapterState.getState()?.isMoving && readUnseen())

  onActivated(async () => {
    day.refreshClock(true)
    resetChest()
    if (store.refreshField) {
      store.setBindTouch(false)
      store.changeRefreshField(false)
    }
    if (isFirstVisitToday()) noteNewDay()
    if (!(await enter())) return
    void settleAfter(read())
    onShown()
    void framePainted().then(() => addRecord('提醒'))
  })

  // The shell has brought a login late, or a visitor has registered.
  watch(
    () => store.bindRefreshTick,
    () => isShown() && localStore.get('token') !== shownToken && void loadTop(),
  )

  // A screen that stays visible overnight shows the new day by itself, and tries until it can be read.
  watch([day.today, minute], ([present], [before]) => {
    if (!isShown() || document.hidden) return
    if (present !== before && isFirstVisitToday()) void beginDay()
    else if (isNewDay) void load()
  })

  watch(day.builds, () => clockUpdateType && refreshWidgetCard(), { flush: 'post' })

  return { load, loadTop, showNews, readUnseen, handleNetworkChange }
}

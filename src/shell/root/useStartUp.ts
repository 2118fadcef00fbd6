import { onMounted } from 'vue'
import { h5Version } from '@/settings.ts'
import { today } from '../time/now.ts'
import * as nativeBridge from '../phone/nativeBridge.ts'
import { installCallback } from '../phone/nativeCallbacks.ts'
import { currentPhoneModel } from '../phone/phoneModel.ts'
import { firstScreenDrawn, openedHash, router } from '../navigation/router.ts'
import { localStore, sessionFlags } from '../state/storage.ts'
import { tellScreens } from '../state/tellScreens.ts'
import { unfoldTodayPlant } from '../records/todayPlant.ts'
import { addRecord } from '../backend/usage.ts'
import { askDeviceInfo, getDSVDevicesInfoResult } from './deviceInfo.ts'
import { getAndroidParames, goPage } from './links.ts'
import { handOverSharePicture } from './sharePicture.ts'
import { isStandAlone } from './startDecisions.ts'
import { findLogin, goOnRenewing, loginDecided } from '../login/startLogin.ts'

/** What the start does, in its order, once the root screen stands. Nothing waits for an answer. */
export function useStartUp(checkVersion: () => Promise<void>): void {
  freshStart()
  onMounted(() => {
    // Whether there is a newer version can wait until something is to be seen.
    run(receiveJumps, askDeviceInfo, () => firstScreenDrawn().then(checkVersion), countElderMode, tellWebVersion)
    if (isStandAlone(openedHash)) return
    run(handOverSharePicture, receiveDeviceInfo, findLogin, followLinks, receivePages, settleOpenChanges)
  })
}

/** A step that fails, on a shell that lacks an action for one, must not keep the next ones from running. */
function run(...steps: (() => unknown)[]): void {
  const report = (error: unknown) => console.error('a step of the start failed', error)
  for (const step of steps) {
    try {
      Promise.resolve(step()).catch(report)
    } catch (error) {
      report(error)
    }
  }
}

/** Nothing of the last run may pass for news: caches go, lists are read again, and no request is under way. */
function freshStart(): void {
  sessionFlags.remove('stopRouter', 'visitorLogin')
  tellScreens('cases')
  localStore.remove('recordList', 'activeTime', 'image_cache_map', 'caseTime', 'list', 'randomList', 'caseAllList')

  unfoldTodayPlant()
}

function receiveJumps(): void {
  installCallback('nfcJump', goPage)
  installCallback('cardJump', goPage)
}

/** One use a day. The elder-mode screen notes the day when it opens. */
function countElderMode(): void {
  const isOn = localStore.get('miniRemind') === 'true'
  if (isOn && localStore.get('miniRemindTime') !== today.value) addRecord('长辈模式')
}

function tellWebVersion(): void {
  if (currentPhoneModel() === 'IOS')
    nativeBridge.getWebVersion({ webAction: 'getWebVersion', getWebVersion: h5Version })
  else installCallback('getWebVersion', () => ({ version: h5Version }))
}

/** The last run may have ended before it knew what became of its changes. */
async function settleOpenChanges(): Promise<void> {
  const left = localStore.readJson('leftSaves')
  if (left) void firstScreenDrawn().then(async () => (await import('../popups/leftSaves.ts')).tellLeftSaves(left))
  await loginDecided()
  const { calendar } = localStore.readJson('askedOfPhone') ?? {}
  if (localStore.has('entriesToRemove')) (await import('../phoneEntries/entryNotes.ts')).removeLeft()
  if (localStore.has('openEntries')) await (await import('../phoneEntries/settleEntries.ts')).settleEntries()
  // After a login it is told with the rest.
  if (calendar?.length && !localStore.has('entriesToMake'))
    void import('../phoneEntries/tellUnanswered.ts').then(({ tellUnanswered }) => tellUnanswered(calendar))
  if (localStore.has('entriesToMake')) await (await import('../login/afterLogin.ts')).goOnMovingIn()
  else if (localStore.readJson('askedOfPhone')?.local)
    await (await import('../phoneEntries/localReminders.ts')).clearUnanswered()
  if (localStore.readJson('tzAdapterState')?.isMoving) await (await import('../records/moveTimes.ts')).goOnMoving()
  if (localStore.has('changedTakeTimes')) await (await import('../records/takeTimeHistory.ts')).settleTakeTimes()
  await firstScreenDrawn()
  if (localStore.readJson('heldEntries')?.some(({ localhostId }) => localhostId))
    await (await import('../phoneEntries/followRecords.ts')).renewEmptied()
}

function receiveDeviceInfo(): void {
  installCallback('getDSVDevicesInfoResult', getDSVDevicesInfoResult)
}

function followLinks(): void {
  document.addEventListener('visibilitychange', () => {
    if (!document.hidden) run(getAndroidParames, goOnRenewing)
  })
  getAndroidParames()
}

function receivePages(): void {
  // In the place of a first screen that is still on its way, the page would have no way back.
  const open = (path: string) =>
    void router
      .isReady()
      .catch(() => {})
      .then(() => goPage(path))
  installCallback('goEveryHealth', () => open('/EveryHealth'))
  installCallback('goPrivacyPolicy', () => open('/privacyPolicy'))
}

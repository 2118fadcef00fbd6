import { silencePhone } from '../phoneEntries/accountEntries.ts'
import { leaveCalendar } from '../phoneEntries/copies.ts'
import { hasShell } from '../phone/phoneModel.ts'
import * as nativeBridge from '../phone/nativeBridge.ts'
import { $routPush } from '../navigation/router.ts'
import { localStore, sessionFlags } from '../state/storage.ts'
import { useAppStore } from '../state/store.ts'

/** As if the application had just been installed, but for what describes the phone. */
function forgetAll(): void {
  const [phoneModel, userAgent] = [localStore.get('phoneModel'), localStore.get('userAgent')]
  // What is still to be removed elsewhere.
  const [entries, pictures] = [localStore.readJson('entriesToRemove'), localStore.readJson('publicPictures')]
  localStore.clear()
  if (entries) localStore.writeJson('entriesToRemove', entries)
  if (pictures) localStore.writeJson('publicPictures', pictures)
  if (phoneModel) localStore.set('phoneModel', phoneModel)
  if (userAgent) localStore.set('userAgent', userAgent)
}

/**
 * Signs out: the phone reminds of nothing of this account any more, and the login screen opens. `isClosed`: the account
 * is gone for good, and all that is stored goes with it. Before it, `noteEarlier` (`earlierEntries.ts`).
 */
export async function leaveAccount({ isClosed = false } = {}): Promise<void> {
  if (!isClosed) await leaveCalendar()
  silencePhone()
  try {
    nativeBridge.logout()
  } catch (error) {
    console.error('the shell did not take the log-out', error)
  }
  localStore.remove(
    'token',
    'phone',
    'userName',
    'headImgUrl',
    'loginCheckFlag',
    'accountNumberId',
    'huaweiId',
    'currenTime',
    'initSwitch',
    'image_cache_map',
    'selectMember',
  )
  // Whoever comes back finds his reminders in the phone again.
  localStore.set('entriesToMake', 'Y')
  if (isClosed) forgetAll()
  sessionFlags.set('noLogin', 'Y')
  useAppStore().changeRefreshField(true)
  await $routPush(`/login?_dateTime=${Date.now()}`)
}

/** The login screen begins with a fresh page after a log-out. */
export function reloadAfterLeaving(): void {
  const store = useAppStore()
  // Without a network there may be no page to load.
  if (!store.refreshField || sessionFlags.get('noLogin') !== 'Y' || !navigator.onLine) return
  store.changeRefreshField(false)
  if (hasShell()) nativeBridge.reloadWebView()
  // Not every shell does it.
  window.setTimeout(() => location.reload(), hasShell() ? 1000 : 0)
}

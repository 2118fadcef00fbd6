/*
 * Shows the name of the reminder sound and opens the place where it is chosen. Whether that is
 * offered is settled once, during setup, and without it the phone is not asked. The name is read
 * on mounting and through onSeenAgain: iOS delivers it by a callback, the others by the returned
 * value.
 */
import { onBeforeUnmount, onMounted, shallowRef } from 'vue'
import { onSeenAgain } from '@/shell/screen/onSeenAgain.ts'
import { attempt } from '@/shell/phone/nativeAnswers.ts'
import * as nativeBridge from '@/shell/phone/nativeBridge.ts'
import { installCallback } from '@/shell/phone/nativeCallbacks.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { useAppStore } from '@/shell/state/store.ts'

/** With which sound the phone reminds, where that can be chosen. `isApp`: what the shell answered, if it was asked. */
export function useRing(isApp: string | undefined) {
  const store = useAppStore()
  const name = shallowRef('默认')
  const isOffered =
    store.isIOS ||
    (store.isHOM && isApp === 'false' && nativeBridge.offersAction('ringSetting')) ||
    (store.isOpenHarmony && nativeBridge.offersAction('applyMedicineRing'))

  let isLeft = false
  async function getSelectRing(): Promise<void> {
    if (!isOffered) return
    // Installed before ringGet runs, so that an answer can't come before its receiver. After
    // unmounting, isLeft makes a late answer change nothing.
    if (store.isIOS) installCallback('ringGetResulte', (ring) => void (isLeft || (name.value = ring || '默认')))
    const answer = attempt(nativeBridge.ringGet)
    const ring = store.isIOS ? undefined : await Promise.resolve(answer).catch(() => undefined)
    // An empty or failed answer leaves the name that is shown already.
    if (typeof ring === 'string' && ring) name.value = ring
  }
  onMounted(getSelectRing)
  onSeenAgain(getSelectRing)
  onBeforeUnmount(() => (isLeft = true))

  // OpenHarmony has a page of the application for this; elsewhere the native side opens its own.
  const open = () => (store.isOpenHarmony ? void $routPush('/ringSetting') : void nativeBridge.openRingSetting())
  return { ringName: name, hasRing: isOffered, openRing: open }
}

/*
 * Tells a settings switch whether notifications are allowed, and decides what a tap on it does.
 * The answer is asked for on mounting and again through onSeenAgain, since the user may have
 * changed it in the phone's settings. A tap on iOS explains the way there, on OpenHarmony it first
 * asks for the permission, and otherwise it opens the settings.
 */
import { onMounted, shallowRef } from 'vue'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { onSeenAgain } from '@/shell/screen/onSeenAgain.ts'
import * as nativeBridge from '@/shell/phone/nativeBridge.ts'
import { askNotificationPermission } from '@/shell/phone/notificationPermission.ts'
import { useAppStore } from '@/shell/state/store.ts'

/** Whether the phone lets the application notify. Only the phone can change it. */
export function usePermission() {
  const store = useAppStore()
  const isGranted = shallowRef(false)

  async function getPermission(): Promise<void> {
    const answer = await askNotificationPermission()
    // 'noCritical' counts as granted as well; with another answer the switch shows off.
    isGranted.value = answer === 'allowed' || answer === 'noCritical'
  }
  onMounted(getPermission)
  onSeenAgain(getPermission)

  async function onPermissionSwitch(): Promise<void> {
    if (store.isIOS) {
      const message = isGranted.value ? '如需关闭，请前往手机设置关闭通知权限' : '如需开启，请前往手机设置开启通知权限'
      return void $modalOverlay.alert({ message, confirmButtonText: '我知道了' })
    }
    if (store.isOpenHarmony && !isGranted.value) {
      // Promise.resolve takes a plain value as well as a promise. A rejection becomes false, so
      // the tap goes on to the settings page.
      const answer = await Promise.resolve(nativeBridge.requestNotificationsPermission().result).catch(() => false)
      // The text 'false' is truthy, hence the comparison as a string.
      if (answer && String(answer) !== 'false') return void (isGranted.value = true)
    }
    nativeBridge.jumpPermissionSettings()
  }

  return { isGranted, onPermissionSwitch }
}

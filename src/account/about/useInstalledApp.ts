/*
 * Once mounted, compares the installed version with the published ones and keeps the result in two
 * refs. They are filled from the phone's direct answer or, on iOS, by the callback that comes
 * later. The update it returns depends on that result and does nothing before a newer version is
 * known.
 */
import { onMounted, shallowRef } from 'vue'
import { $read } from '@/shell/backend/http.ts'
import { attempt } from '@/shell/phone/nativeAnswers.ts'
import { downloadAndroidApp, openAppMarket } from '@/shell/phone/nativeBridge.ts'
import { callDirect, currentPhoneModel } from '@/shell/phone/phoneModel.ts'
import { useNotificationResult } from '@/shell/phone/useNotificationResult.ts'
import { updateVersionOf, versionFor } from '@/shell/root/startDecisions.ts'

/** The version of the installed app, and the way to a newer one. */
export function useInstalledApp() {
  const versionNum = shallowRef('')
  const isRefresh = shallowRef(false)
  const shell = currentPhoneModel()

  const { getSysVersion } = useNotificationResult({
    // The iOS shell answers later, and compares for itself.
    handleGetVersionResult({ IOSAPPVersion, update }) {
      versionNum.value = IOSAPPVersion
      isRefresh.value = update === 'yes'
    },
  })

  onMounted(async () => {
    // Without the list the phone isn't asked either, and versionNum stays empty.
    const versionList = await $read('/user/getVersionList')
    if (!versionList) return
    // A rejected answer becomes undefined, which the next line turns away.
    const installed = await Promise.resolve(attempt(getSysVersion)).catch(() => undefined)
    if (shell === 'IOS' || typeof installed !== 'string') return
    versionNum.value = installed
    const published = versionFor(shell, versionList)
    // With no entry for this shell the flag is false, and published is not read.
    isRefresh.value = Boolean(published) && updateVersionOf(shell, installed, published!.version) === 'yes'
  })

  function update(): void {
    if (!isRefresh.value) return
    if (shell === 'IOS') attempt(openAppMarket)
    else if (shell === 'HOM') callDirect('download_app')
    else downloadAndroidApp()
  }

  return { versionNum, isRefresh, update }
}

import { ref } from 'vue'
import type { AppVersion } from '@/contract/user.ts'
import { $read } from '../backend/http.ts'
import { callDirect, currentPhoneModel } from '../phone/phoneModel.ts'
import { localStore } from '../state/storage.ts'
import { useNotificationResult } from '../phone/useNotificationResult.ts'
import { offersUpdate, updateVersionOf, versionFor } from './startDecisions.ts'

/** Whether a newer app exists, and the offer to fetch it. */
export function useVersionCheck() {
  /** the update pop-up is open */
  const renewVisible = ref(false)
  /** the build whose notes it shows */
  const versionData = ref<Pick<AppVersion, 'description'>>({ description: '1、按星期创建用药提醒功能' })
  let versionList: AppVersion[] = []

  const { getSysVersion } = useNotificationResult({
    // The iOS shell compares for itself.
    handleGetVersionResult: ({ update }) => decide(() => update),
  })

  /** Without a published build for this shell there is nothing to decide. */
  function decide(updateVersion: (published: string) => string): void {
    const published = versionFor(currentPhoneModel(), versionList)
    if (!published) return
    versionData.value = published
    conclude(updateVersion(published.version))
  }

  function conclude(updateVersion: string): void {
    localStore.set('updateVersion', updateVersion)
    renewVisible.value = offersUpdate(updateVersion, String(callDirect('isApp') ?? 'false'))
  }

  async function checkVersion(): Promise<void> {
    const versions = await $read('/user/getVersionList')
    if (!Array.isArray(versions)) return
    versionList = versions
    const shell = currentPhoneModel()
    if (shell === 'IOS') getSysVersion()
    else if (shell === 'HOM' || shell === 'Android') {
      const installed = getSysVersion().result
      // A shell that can't tell its version is left in peace.
      decide((published) => (typeof installed === 'string' ? updateVersionOf(shell, installed, published) : 'no'))
    } else conclude('no')
  }

  return { renewVisible, versionData, checkVersion }
}

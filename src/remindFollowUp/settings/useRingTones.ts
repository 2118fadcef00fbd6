import { onUnmounted, reactive, ref, shallowRef } from 'vue'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { ApiReply, Id, Reply } from '@/contract/core.ts'
import { apiAddress, requestHeaders } from '@/shell/backend/http.ts'
import { attempt } from '@/shell/phone/nativeAnswers.ts'
import * as nativeBridge from '@/shell/phone/nativeBridge.ts'
import { currentPhoneModel } from '@/shell/phone/phoneModel.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { send } from '@/shell/backend/transport.ts'
import { followSystem, readTones } from './ringTones.ts'
import type { Tone } from './ringTones.ts'

/** These answers may come without a code: the status of the response counts then. Any failure rejects. */
async function requestAudio(method: 'GET' | 'POST', path: string, body?: object): Promise<unknown> {
  const { data: reply } = await send({ method, url: apiAddress(path), headers: requestHeaders(), body })
  const hasCode = (reply as ApiReply | null)?.code !== undefined
  if (hasCode && !isSuccess(reply as Reply<unknown>)) throw new Error(`${path}: refused`)
  return reply
}

/** Each sound is fetched once a run, whoever opens the screen again. */
const players = new Map<Id, HTMLAudioElement>()

export function stopPreview(): void {
  for (const player of players.values()) player.pause()
}

function preview({ id, url }: Tone): void {
  stopPreview()
  if (!url) return
  const player = players.get(id) ?? new Audio(url)
  player.preload = 'auto'
  players.set(id, player)
  player.currentTime = 0
  player.play().catch(() => {})
}

/** Only OpenHarmony tells, and only there the application can set it. Undefined: the device does not say. */
const ringOfDevice = async () => {
  const answer = currentPhoneModel() === 'OpenHarmony' ? await attempt(nativeBridge.ringGet) : false
  return answer === false ? undefined : String(answer ?? '')
}

const applyOnDevice = async ({ id, name, url }: Tone) =>
  Boolean(await attempt(() => nativeBridge.applyMedicineRing({ id: id === followSystem.id ? 0 : id, name, url })))

/** The tones to choose from, and the one with which this device rings. */
export function useRingTones() {
  const list = shallowRef<readonly Tone[]>([])
  const loading = ref(true)
  const hasFailed = ref(false)
  const selectedId = ref<Id>(0)
  /** what the device is known to ring with: where a choice that failed leads back to */
  let settledId: Id = 0
  let chooseToken = 0

  async function loadList(): Promise<void> {
    loading.value = true
    hasFailed.value = false
    try {
      const { tones, savedId } = readTones(await requestAudio('GET', '/system/getAudioList'))
      list.value = tones
      const current = await currentId(savedId)
      if (!chooseToken) selectedId.value = settledId = current
    } catch {
      hasFailed.value = true
    }
    loading.value = false
  }

  /** The device counts over what is saved. */
  async function currentId(savedId: Id): Promise<Id> {
    const saved = list.value.find(({ id }) => sameId(id, savedId)) ?? followSystem
    const name = await ringOfDevice().catch(() => undefined)
    if (name === undefined) return saved.id
    if (['', '跟随系统', '默认'].includes(name)) return followSystem.id
    return (list.value.find((tone) => tone.name === name) ?? saved).id
  }

  async function choose(tone: Tone): Promise<void> {
    if (sameId(tone.id, selectedId.value)) return preview(tone)
    const token = ++chooseToken
    selectedId.value = tone.id
    preview(tone)
    let isApplied: boolean | undefined
    try {
      if (tone !== followSystem) await requestAudio('POST', '/system/checkAudio', { id: tone.id })
      // The device gets the choice that was made last.
      if (token !== chooseToken) return
      isApplied = await applyOnDevice(tone)
    } catch {
      isApplied = undefined
    }
    if (isApplied) settledId = tone.id
    if (token !== chooseToken || isApplied) return
    selectedId.value = settledId
    if (isApplied === undefined) ToastError('铃声保存失败', 1500, 'toast-width')
    else ToastError('当前鸿蒙客户端还不能把铃声写到本机，需要更新客户端', 2000, 'toast-width')
  }

  onUnmounted(stopPreview)
  void loadList()
  return reactive({ list, loading, hasFailed, selectedId, loadList, choose })
}

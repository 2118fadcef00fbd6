import { computed, onActivated, onBeforeUnmount, onDeactivated, onMounted, reactive, ref, shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { Reply } from '@/contract/core.ts'
import type { RecognitionResult } from '@/contract/remote.ts'
import { $get, BizError } from '@/shell/backend/http.ts'
import { isTaken } from '@/shell/phone/nativeAnswers.ts'
import * as nativeBridge from '@/shell/phone/nativeBridge.ts'
import { installCallback } from '@/shell/phone/nativeCallbacks.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { addRecord } from '@/shell/backend/usage.ts'
import { whilePublic } from '../storage/publicPictures.ts'

export type IdentifyType = 'scanCode' | 'imageIdentify'

export interface RecognitionHooks {
  /** age of the person who takes the medicine: the use of a scanned one may depend on it */
  age?: () => number | undefined
  /** a candidate that comes alone is shown for confirmation, or applied at once */
  single: 'show' | 'apply'
  /** fills the screen's form */
  apply: (candidate: RecognitionResult, identifyType: IdentifyType) => void
}

const nothingFound = '未识别出可用信息'
const tapPause = 300

const candidatesOf = (reply: Reply<RecognitionResult | RecognitionResult[] | null>): RecognitionResult[] =>
  isSuccess(reply) ? [reply.data ?? []].flat().filter(({ name }) => name) : []

/**
 * Finds out what medicine is in a box, by its bar code or a photo, and holds the candidates until the user has chosen:
 *
 *   const recognition = useRecognition({ single: 'show', apply: fillForm })
 *   <RecognitionPop :recognition="recognition" />
 *
 * A newer look-up drops what an earlier one has found or is still going to find.
 */
export function useRecognition(hooks: RecognitionHooks) {
  const identVisible = ref(false)
  const isIdentLoading = ref(false)
  const identList = shallowRef<RecognitionResult[]>([])
  const identIndex = ref(0)
  /** the candidate that came alone */
  const only = shallowRef<RecognitionResult>({})
  /** the page's own scanner is open: the phone has none */
  const isScanning = ref(false)

  const isIdentList = computed(() => identList.value.length > 0)
  const identData = computed<RecognitionResult>(() => ({ ...only.value, age: hooks.age?.() }))

  let isShown = false
  let identifyType: IdentifyType = 'scanCode'
  let scanBarCode = ''
  let lookUps = 0
  let recognisedAt = -tapPause

  function clear() {
    identList.value = []
    identIndex.value = 0
    only.value = {}
  }

  function close() {
    identVisible.value = false
    isIdentLoading.value = false
  }

  /** Begins a look-up, and tells later whether a newer one has overtaken it. */
  function begin(type: IdentifyType, isVisible: boolean): () => boolean {
    clear()
    identifyType = type
    identVisible.value = isVisible
    isIdentLoading.value = true
    const lookUp = ++lookUps
    return () => lookUp !== lookUps
  }

  function fail(message = nothingFound, duration?: number) {
    close()
    ToastError(message, duration)
  }

  function take(candidates: RecognitionResult[], isList: boolean) {
    const [first] = candidates
    if (!first) return fail()
    isIdentLoading.value = false
    if (isList) identList.value = candidates
    else only.value = first
    identVisible.value = isList || hooks.single === 'show'
    if (!identVisible.value) hooks.apply(first, identifyType)
  }

  async function getScanBarCodeStep(code: string) {
    const isOvertaken = begin('scanCode', identVisible.value || hooks.single === 'show')
    scanBarCode = code
    const age = hooks.age?.()
    const query = age === undefined ? { code } : { code, age }
    const reply = await $get('/remote/queryCode', query, { skipBizToast: true }).catch(() => undefined)
    if (isOvertaken()) return
    if (reply) take(candidatesOf(reply), Array.isArray(reply.data))
    else fail()
  }

  function getScanBarCodeResulte(code: string) {
    isScanning.value = false
    if (code && code !== '没有权限' && isShown) void getScanBarCodeStep(code)
  }

  function listen() {
    isShown = true
    installCallback('getBarCodeResulte', getScanBarCodeResulte)
    installCallback('scanCodeResult', getScanBarCodeResulte)
  }

  /** The screen is left: what is under way has no one to go to. Candidates stay. */
  function stop() {
    isShown = false
    isScanning.value = false
    lookUps++
    if (isIdentLoading.value) close()
  }
  onMounted(listen)
  onActivated(listen)
  onDeactivated(stop)
  onBeforeUnmount(stop)

  function getScanBarCode() {
    addRecord('扫码识别')
    listen()
    isScanning.value = !isTaken(nativeBridge.openBarCodeScanner)
  }

  function closeScanner() {
    isScanning.value = false
  }

  /** The picture is a data address or a web address. */
  async function recognisePhoto(picture: string) {
    const now = performance.now()
    if (!picture || now - recognisedAt < tapPause) return
    recognisedAt = now
    addRecord('拍照识别')
    const isOvertaken = begin('imageIdentify', true)
    // A photographed prescription is public no longer than its reading takes.
    if (picture.startsWith('data:')) await whilePublic(picture, (url) => recogniseAt(url, isOvertaken))
    else await recogniseAt(picture, isOvertaken, picture)
  }

  /** `img`: the address under which the picture stays. */
  async function recogniseAt(url: string, isOvertaken: () => boolean, img?: string) {
    if (isOvertaken()) return
    if (!url) return fail()
    try {
      const reply = await $get('/remind/recognize', { url }, { skipBizToast: true })
      if (isOvertaken()) return
      take(
        candidatesOf(reply).map((candidate) => ({ ...candidate, img })),
        Array.isArray(reply.data),
      )
    } catch (error) {
      if (isOvertaken()) return
      // Every other failure has been told already.
      if (error instanceof BizError) fail(error.message, 2000)
      else close()
    }
  }

  /** Looks the code on show up again: the age is known now. */
  function queryAgain() {
    if (identVisible.value && identifyType === 'scanCode' && !isIdentList.value) void getScanBarCodeStep(scanBarCode)
  }

  function select(index: number) {
    identIndex.value = index
  }

  /** The user agrees with the candidate on show. */
  function confirm() {
    if (!identVisible.value || isIdentLoading.value) return
    close()
    const chosen = identList.value[identIndex.value]
    if (chosen) {
      identList.value = identList.value.filter((candidate) => candidate !== chosen)
      identIndex.value = 0
    }
    hooks.apply(chosen ?? identData.value, identifyType)
  }

  /** Offers the candidates that are left. */
  function reopen() {
    identVisible.value = isIdentList.value
  }

  /** Forgets everything, for a form that begins anew. */
  function reset() {
    lookUps++
    close()
    clear()
  }

  return reactive({
    identVisible,
    isIdentLoading,
    identList,
    identIndex,
    identData,
    isIdentList,
    isScanning,
    getScanBarCode,
    getScanBarCodeResulte,
    closeScanner,
    recognisePhoto,
    queryAgain,
    select,
    confirm,
    reopen,
    reset,
  })
}
export type Recognition = ReturnType<typeof useRecognition>

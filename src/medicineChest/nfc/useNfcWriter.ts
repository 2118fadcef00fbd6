/*
 * Sends an address to the phone's NFC writer and turns the answer into a status, a button text and
 * a toast. The result doesn't come back from the call but through a callback installed while the
 * component is mounted. A single timer first limits the wait for that answer and then, after an
 * outcome, returns the status to idle.
 */
import { onBeforeUnmount, onMounted, reactive, ref } from 'vue'
import type { NativeCallbacks } from '@/contract/native.ts'
import { isTaken } from '@/shell/phone/nativeAnswers.ts'
import * as nativeBridge from '@/shell/phone/nativeBridge.ts'
import { installCallback } from '@/shell/phone/nativeCallbacks.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'

type Answer = Parameters<NativeCallbacks['nfcWriteResult']>[0]

const idle = '点击按钮，开始烧录'
export const holdOn = '请将手机靠近 NFC 标签'

/** Nobody holds a phone to a tag for longer. */
const patience = 30_000

/**
 * The answer may carry its code directly or as JSON text in message. '{"code":"1","msg":"x"}'
 * gives code "1" and msg "x"; text that isn't JSON becomes the msg, and without a code it counts
 * as a failure.
 */
function readResult(answer: Answer | string): { code?: unknown; msg?: string } {
  if (typeof answer !== 'object') return {}
  if (!('message' in answer)) return answer
  try {
    return JSON.parse(answer.message) ?? {}
  } catch {
    return { msg: answer.message }
  }
}

interface Written {
  /** what the tag is for */
  title: string
  link: string
}

/** Writes addresses to NFC tags, and says how it went. */
export function useNfcWriter(onWritten: (tag: Written) => void) {
  const status = ref(idle)
  const isWriting = ref(false)
  const buttonText = ref('开始烧录')
  let tag: Written | undefined
  let timer = 0

  // Setting the timer drops whatever it was waiting for, so an outcome also ends the limit on
  // waiting.
  function wait(duration: number, then: () => void): void {
    window.clearTimeout(timer)
    timer = window.setTimeout(then, duration)
  }

  function write(wanted: Written): void {
    if (isWriting.value) return
    tag = wanted
    isWriting.value = true
    status.value = holdOn
    // Set before the phone is called: if the phone refuses at once, end replaces this wait. The
    // other way round, the limit would wipe out the return to idle.
    wait(patience, () => end('没有收到写入结果', '没有收到写入结果，请重试'))
    if (!isTaken(() => nativeBridge.nfcWrite(wanted.link))) end('没有写入', '这部手机不能写入 NFC 标签')
  }

  function end(outcome: string, message: string, then = () => {}): void {
    isWriting.value = false
    status.value = outcome
    buttonText.value = '重新烧录'
    ToastSuccess(message, 2400)
    // The outcome stays readable for 800 ms, and only then may the follow-up act on it.
    wait(800, () => {
      status.value = idle
      then()
    })
  }

  function nfcWriteResult(answer: Answer): void {
    // Also late: the tag holds what was sent last.
    const written = tag
    if (!written) return
    const { code, msg } = readResult(answer)
    // Compared as a string, because the code may be 0 or "0".
    if (String(code) === '0') end('烧录完成', `${written.title} 已写入 NFC 标签`, () => onWritten(written))
    else end('没有写入', msg || '写入失败，请重试')
    // One answer is reported for each write; a repeated one finds no tag and is ignored.
    tag = undefined
    nativeBridge.vibrator(80)
  }
  onMounted(() => installCallback('nfcWriteResult', nfcWriteResult))
  onBeforeUnmount(() => {
    // After leaving, a late answer finds no tag and the pending follow-up never runs.
    tag = undefined
    window.clearTimeout(timer)
  })

  return reactive({ status, isWriting, buttonText, write })
}

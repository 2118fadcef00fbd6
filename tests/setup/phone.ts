import { onTestFinished, vi } from 'vitest'
import type { ShellName } from '@/contract/native.ts'
import { useAppStore } from '@/shell/state/store.ts'
import { SandboxPhone } from '../../sandbox/phone/phone.ts'

let phones = 0

/** Puts a new phone of that shell around whatever this test runs, in the browser as in Node. */
export function hostedBy(shell: ShellName): SandboxPhone {
  if (!globalThis.window) vi.stubGlobal('window', Object.create(globalThis))
  const store = useAppStore()
  const before = store.phoneModel
  const phone = new SandboxPhone(shell, window as unknown as Record<string, unknown>, localStorage)
  phone.reset()
  // The same ids again within a second would look like an answer that was given twice.
  const key = `sandboxPhone:${shell}`
  localStorage.setItem(key, JSON.stringify({ ...JSON.parse(localStorage.getItem(key)!), lastId: ++phones * 1000 }))
  phone.load()
  store.setPhoneModel(shell)
  onTestFinished(() => {
    phone.remove()
    store.setPhoneModel(before ?? 'unKnow')
    vi.unstubAllGlobals()
  })
  return phone
}

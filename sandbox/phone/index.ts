import type { ShellName } from '../../src/contract/native.ts'
import '@vant/touch-emulator'
import { installPanel } from './panel/panel.ts'
import { SandboxPhone } from './phone.ts'
import { shells, userAgents } from './shells.ts'

declare global {
  interface Window {
    /** the phone that hosts the page, where the address names a shell */
    sandboxPhone: SandboxPhone
  }
}

/** Runs before the application: `?shell=` in the address chooses the shell that it finds, none is a plain browser. */
const wanted = new URLSearchParams(location.search).get('shell')
const shell = shells.find((name) => name.toLowerCase() === wanted?.toLowerCase())

if (shell) startPhone(shell)
else if (wanted) console.error(`sandbox phone: no shell "${wanted}", only ${shells.join(', ')}`)

function startPhone(name: ShellName): void {
  Object.defineProperty(navigator, 'userAgent', { get: () => userAgents[name], configurable: true })
  const phone = new SandboxPhone(name, window as unknown as Record<string, unknown>, localStorage)
  window.sandboxPhone = phone
  // The phone is no part of what the application stores: it outlives an emptied storage.
  window.addEventListener('pagehide', () => phone.save())
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key === `sandboxPhone:${name}` && newValue) phone.load()
  })
  document.addEventListener('DOMContentLoaded', () => installPanel(phone))
}

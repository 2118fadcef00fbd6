/*
 * Checks how the shell is told from the user agent, with a stubbed window whose `getSystem`
 * separates HarmonyOS from Android.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { detectPhoneModel } from './phoneModel.ts'

afterEach(() => vi.unstubAllGlobals())

const answer = (text: string) => ({ getSystem: { call: () => text } })
const failing = {
  getSystem: {
    call: () => {
      throw new Error('no such action')
    },
  },
}

// The last row would answer HarmonyOS, but `getSystem` is asked only once the agent has matched
// Android.
test.each([
  ['Linux; Android 12', answer('HarmonyOS'), 'HOM'],
  ['Linux; android 12', answer('Android'), 'Android'],
  ['Linux; Android 12', failing, 'Android'],
  ['Linux; Android 12', {}, 'Android'],
  ['iPad; CPU OS 17_4', {}, 'IOS'],
  ['Phone; OpenHarmony 5.0', {}, 'OpenHarmony'],
  ['Windows NT 10.0', answer('HarmonyOS'), 'unKnow'],
])('"%s" with %o is %s', (agent, page, shell) => {
  vi.stubGlobal('window', page)
  expect(detectPhoneModel(agent)).toBe(shell)
})

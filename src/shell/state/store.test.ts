/*
 * Runs the app store against the browser's real localStorage and checks what it reads at
 * construction and what its setters keep. Storage is emptied before each test because both the
 * sound settings and the used-up rating offer live there, so a new AppStore alone would not start
 * fresh.
 */
import { beforeEach, expect, test } from 'vitest'
import { AppStore } from './store.ts'

beforeEach(() => localStorage.clear())

test.each([
  [null, { waterVoice: true, clockVoice: true }],
  ['{"waterVoice":false}', { waterVoice: false, clockVoice: true }],
  ['no JSON', { waterVoice: true, clockVoice: true }],
])('stored sounds %s are read as %o', (stored, voiceSet) => {
  if (stored) localStorage.setItem('voiceSet', stored)
  expect(new AppStore().voiceSet).toEqual(voiceSet)
  // Constructing only reads: even the unparsable text stays as it was, and the null row leaves the
  // key absent.
  expect(localStorage.getItem('voiceSet')).toBe(stored)
})

test('the rating pop-up is offered once per installation, and declining uses the offer up', () => {
  const store = new AppStore()
  store.setDianZanData({ isDianZanPopup: true })
  expect(store.dianZanData).toEqual({ isDianZanPopup: true, type: 'normal' })
  store.setDianZanData({ isDianZanPopup: false, type: 'noNormal' })
  // Asking with true again changes nothing, since the first call already stored the flag that is
  // combined with the request.
  store.setDianZanData({ isDianZanPopup: true })
  expect(store.dianZanData.isDianZanPopup).toBe(false)
})

test('settings of the registration prompt are never mixed with those before', () => {
  const store = new AppStore()
  store.setRegisterData({ mode: 'interrupt', cancelText: '取消', callback: () => {} })
  store.setRegisterData({ isRegister: true, routePath: '/addReminder' })
  expect(store.registerData).toEqual({
    isRegister: true,
    routePath: '/addReminder',
    cancelText: '继续创建',
    mode: 'entry',
    callback: undefined,
  })
})

import { beforeEach, expect, it, vi } from 'vitest'
import { enterAccount, onOtherPerson } from './enterAccount.ts'
import { localStore, sessionFlags } from './storage.ts'
import { isTold } from './tellScreens.ts'

const forget = vi.fn()
onOtherPerson(forget)

/** Anna has used the app for a while. */
beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  forget.mockClear()
  enterAccount(1)
  localStore.set('noLoginId', '1')
  localStore.set('phoneModel', 'HOM')
  localStore.set('userName', '安娜')
  localStore.set('screenType', '4,2,1')
  localStore.writeJson('cateHideIds', ['7'])
  localStore.writeJson('tzAdapterState', { on: true, snapshot: { 5: '08:00' } })
  localStore.writeJsonOf('dsv_case_metric_pins_v1_', 3, ['9'])
  localStorage.setItem('of an earlier version', 'x')
  sessionFlags.set('pendingLinkTakeUser', '4')
})
const left = () => [
  localStore.get('userName'),
  localStore.get('screenType'),
  localStore.readJson('cateHideIds'),
  localStore.readJson('tzAdapterState')?.on,
  localStore.readJsonOf('dsv_case_metric_pins_v1_', 3),
  localStorage.getItem('of an earlier version'),
  sessionFlags.get('pendingLinkTakeUser'),
]
const all = ['安娜', '4,2,1', ['7'], true, ['9'], 'x', '4']

it("leaves nothing of one person to the next but what is the phone's own", () => {
  enterAccount('2')
  expect(left()).toEqual([null, null, undefined, undefined, undefined, null, null])
  expect([localStore.get('phoneModel'), isTold('reminders')]).toEqual(['HOM', true])
  expect(forget).toHaveBeenCalledTimes(1)
})

it('gives the moved take times back to the account that they belong to', () => {
  enterAccount(2)
  localStore.writeJson('tzAdapterState', { on: false })
  enterAccount(1)
  expect(localStore.readJson('tzAdapterState')).toEqual({ on: true, snapshot: { 5: '08:00' } })
  enterAccount(2)
  expect(localStore.readJson('tzAdapterState')).toEqual({ on: false })
})

it.each<[string, () => void]>([
  ['the same account logs in again', () => enterAccount('1')],
  ['a visitor registers', () => enterAccount(2, { isSamePerson: true })],
])('keeps everything when %s', (_, enter) => {
  enter()
  expect(left()).toEqual(all)
  expect(forget).not.toHaveBeenCalled()
})

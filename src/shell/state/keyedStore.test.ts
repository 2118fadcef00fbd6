import { expect, it } from 'vitest'
import { KeyedStore } from './keyedStore.ts'

interface Texts {
  token: string
  phone: string
}

const refuse = () => {
  throw new DOMException('full', 'QuotaExceededError')
}

it('reads what was written last when the storage is full, and goes back to it once there is room', () => {
  const store = new KeyedStore<Texts, { list: number[] }>(() => localStorage)
  const { setItem, removeItem } = localStorage
  store.set('token', 'old')
  store.set('phone', '1')

  localStorage.setItem = (key, value) => (key === 'phone' ? setItem(key, value) : refuse())
  localStorage.removeItem = refuse
  store.set('token', 'new')
  store.set('phone', '2')
  store.writeJson('list', [1])
  expect([store.get('token'), store.get('phone'), store.readJson('list')]).toEqual(['new', '2', [1]])
  store.remove('phone')
  expect(store.has('phone')).toBe(false)

  Object.assign(localStorage, { setItem, removeItem })
  store.set('token', 'newest')
  localStorage.setItem('token', 'by another window')
  expect(store.get('token')).toBe('by another window')
})

it.each([
  ['is missing', () => null as never],
  ['may not be touched', refuse],
])('works in memory where the storage %s', (_, area) => {
  const store = new KeyedStore<Texts>(area)
  expect(store.get('token')).toBeNull()
  store.set('token', 'abc')
  expect(store.known('token')).toBe('abc')
  store.clear()
  expect(store.get('token')).toBeNull()
  store.set('token', 'def')
  expect(store.get('token')).toBe('def')
})

/*
 * Drives the account rules through clients on a fresh backend per test: binding a phone, surviving
 * a restart, expiry of logins and injected faults. Each client carries its own token, so two
 * clients on one backend stand for two people or two devices. They share state only through that
 * backend, or through the data file where one is given.
 */
import fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test, vi } from 'vitest'
import { lastSmsCode } from './accounts.ts'
import { Client } from './client.ts'
import { createBackend } from './server.ts'

const phone = '13912345678'
const visitor = { phone: '', password: '', accountSource: 3 }

test('a visitor who binds his phone keeps what he entered, and can come back to it', async () => {
  const backend = createBackend()
  const client = new Client(backend)
  const { id } = await client.post('/user/login', visitor)
  await client.post('/remind/addTakeUser', { nickName: '妈妈', userCategory: 1 })

  await client.post('/user/getBindCode', undefined, { phone })
  // Codes have six digits, so this one cannot match. The refusal leaves the real code in place for
  // the next call.
  await expect(client.post('/user/bindPhone', { id, phone }, { code: '000' })).rejects.toThrow('401')
  await client.post('/user/bindPhone', { id, phone }, { code: lastSmsCode(backend.db, phone)! })
  // The id stays while the source changes from 3 to 0: the visitor's account is converted, not
  // replaced by a second one.
  expect(await client.get('/remind/getCurrentUserT')).toMatchObject({ id, phone, accountSource: 0 })

  const newPhone = new Client(backend)
  await newPhone.post('/user/getLoginCode', undefined, { phone })
  // Read after the request, because sending a code replaces the earlier one for that phone.
  const code = lastSmsCode(backend.db, phone)!
  await newPhone.post('/user/verificationLogin', { phone, code }, { phone, code })
  expect((await newPhone.get('/remind/takeUserList')).map(({ nickName }) => nickName)).toEqual(['本人', '妈妈'])
})

test('a restart loses nothing that was entered', async () => {
  const file = path.join(fs.mkdtempSync(path.join(os.tmpdir(), 'backend-')), 'data.json')
  const before = createBackend({ file })
  const client = new Client(before)
  await client.post('/user/login', visitor)
  await client.post('/remind/addTakeUser', { nickName: '妈妈', userCategory: 1 })
  // The second backend has only the file to start from, so the rows must be on disk before it is
  // created.
  before.db.save()

  const after = new Client(createBackend({ file }))
  // Reusing the old token shows that sessions outlive the restart too.
  after.token = client.token
  expect(await after.get('/remind/takeUserList')).toHaveLength(2)
  await after.post('/remind/addTakeUser', { nickName: '孩子', userCategory: 1 })
  // Three different ids show that numbering goes on after the loaded rows instead of starting
  // again.
  expect(new Set((await after.get('/remind/takeUserList')).map((member) => member.id)).size).toBe(3)
  fs.rmSync(path.dirname(file), { recursive: true })
})

test('a login expires, and only its own', async () => {
  const backend = createBackend()
  const [one, other] = [new Client(backend), new Client(backend)]
  await one.post('/user/login', visitor)
  // Only Date is faked, so real timers still run.
  vi.useFakeTimers({ now: Date.now() + 20 * 86_400_000, toFake: ['Date'] })
  await other.post('/user/login', visitor)
  // Now() is already faked, so the days add up to 40: the first login ended on day 30, the second
  // lasts from day 20 to day 50.
  vi.setSystemTime(Date.now() + 20 * 86_400_000)
  await expect(one.get('/remind/getCurrentUser')).rejects.toThrow('401')
  expect(await other.get('/remind/getCurrentUser')).toMatch(/^[0-9a-f]{8}$/)
  vi.useRealTimers()
})

test('a fault strikes one account, as often as it was asked for', async () => {
  const backend = createBackend()
  const [one, other] = [new Client(backend), new Client(backend)]
  await one.post('/user/login', visitor)
  await other.post('/user/login', visitor)

  // With `done` the request is carried out although the caller sees a refusal, hence the two
  // members below.
  await one.control('/fail', { path: '/remind/addTakeUser', code: 1005, done: true })
  const child = { nickName: '孩子', userCategory: 1 as const }
  await other.post('/remind/addTakeUser', child)
  await expect(one.post('/remind/addTakeUser', child)).rejects.toThrow('1005')
  expect(await one.get('/remind/takeUserList')).toHaveLength(2)
  await one.post('/remind/addTakeUser', child)
})

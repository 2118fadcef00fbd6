/*
 * Runs `$create` in a real browser against a backend that can be told to fail, lose or hold the
 * next request. Each test compares what the caller gets with two counts: the POSTs that left the
 * page and the notes that are stored. `createOnce.ts` keeps its sets of running taps and
 * handed-out records for the whole run, so records claimed in one step affect the next.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { isSuccess } from '@/contract/core.ts'
import { failNext, holdNext, signInVisitor } from '../../../tests/setup/account.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { $create } from './createOnce.ts'
import { $post, $read } from './http.ts'
import { localStore } from '../state/storage.ts'

const path = '/case/addNote'
/**
 * The seconds matter: 10:00:58 is the same minute, while 10:01:20 is already another.
 */
const walk = { note: '<p>散步</p>', photo: '', recordTime: '2025-03-07 10:00:59' }

/**
 * Compares only the text, so notes saved with another time count too.
 */
const notes = async () => (await $read('/case/noteList'))?.filter(({ note }) => note === walk.note)
const save = (recordTime = walk.recordTime) => $create(path, { ...walk, recordTime }, notes)
const count = async () => (await notes())!.length
const posts = () =>
  sent.mock.calls.filter(([request]) => request instanceof Request && request.url.includes(path)).length

/**
 * Without an implementation of its own the spy passes every request on.
 */
const sent = vi.spyOn(window, 'fetch')
beforeEach(async () => {
  await signInVisitor()
  // Comes after the sign-in, so that `posts` counts only the test's own requests.
  sent.mockClear()
})

test('two taps create once, two wishes twice', async () => {
  // Both taps shorten to 10:00 once the seconds are cut off, so the second one meets the first in
  // `underWay`.
  const [first, second] = await Promise.all([save(), save('2025-03-07 10:00:58')])
  expect([isSuccess(first), second]).toEqual([true, undefined])
  expect(isSuccess(await save())).toBe(true)
  expect(await count()).toBe(2)
})

test('what is stored without an answer is found, and not taken for an older record that is like it', async () => {
  const older = await save()
  // Stored, but the answer is lost. The older note is skipped because its id was handed out
  // before.
  await failNext(path, { lost: true, done: true })
  const reply = await save()
  expect(isSuccess(reply) && isSuccess(older) && reply.data.id !== older.data.id).toBe(true)
  await expect.element(page.getByText('服务器无响应')).not.toBeInTheDocument()
  expect([posts(), await count()]).toEqual([2, 2])
})

test('a record that arrives late is found by the next try, a little later by the clock', async () => {
  await failNext(path, { status: 504 })
  expect(await save()).toBeUndefined()
  await expect.element(page.getByText('还不知道是否已经保存')).toBeVisible()
  // A plain `$post` plays the late arrival: it stores the note without marking it as handed out.
  await $post(path, walk)
  expect(await save('2025-03-07 10:01:20')).toMatchObject({ data: { note: walk.note } })
  expect(await count()).toBe(1)
})

test('a repetition that was not sent leaves the doubt about the first try', async () => {
  await failNext(path, { lost: true })
  await save()
  // A 400 proves that the repetition wasn't stored, so the entry of the first try is put back.
  await failNext(path, { status: 400 })
  const again = save()
  await page.getByRole('button', { name: '再保存一次' }).click()
  expect(await again).toBeUndefined()
  await $post(path, walk)
  expect(isSuccess(await save())).toBe(true)
  expect(await count()).toBe(1)
})

test('what is not found is sent again when the user says so, or once it can no longer arrive', async () => {
  await failNext(path, { lost: true })
  await save()
  // Not awaited yet, because the call stops at the question until a button is pressed.
  const asked = save()
  await page.getByRole('button', { name: '稍后再试' }).click()
  expect(await asked).toBeUndefined()
  expect(posts()).toBe(1)

  const again = save()
  await page.getByRole('button', { name: '再保存一次' }).click()
  expect(isSuccess(await again)).toBe(true)

  await failNext(path, { lost: true })
  await save()
  // Four minutes exceed the three of `doubtLasts`, so this time nothing is asked.
  setClock(new Date(Date.now() + 4 * 60_000))
  expect(isSuccess(await save())).toBe(true)
  expect(await count()).toBe(2)
})

test('the application ends before the answer comes: the next run looks first', async () => {
  const release = await holdNext(path)
  const first = save()
  await vi.waitFor(() => expect(posts()).toBe(1))
  // Taken while the answer is held, since the entry is removed once it arrives.
  const written = localStore.readJson('unansweredCreations')!
  await release()
  await first
  expect(localStore.has('unansweredCreations')).toBe(false)

  localStore.writeJson('unansweredCreations', written)
  // The query makes the browser load a second instance of the module, whose `given` is empty as
  // after a restart. The first instance would skip the note as already handed out.
  const nextRun = './createOnce.ts?nextRun'
  const { $create: createAnew }: { $create: typeof $create } = await import(/* @vite-ignore */ nextRun)
  expect(isSuccess(await createAnew(path, walk, notes))).toBe(true)
  expect([posts(), await count()]).toEqual([1, 1])
})

test('a refusal reaches the caller, and a failure is told once and leaves nothing open', async () => {
  // This code comes back as a reply, whereas 1005 below is thrown.
  await failNext(path, { code: 401, msg: '笔记已满' })
  expect(await save()).toMatchObject({ msg: '笔记已满' })
  await failNext(path, { code: 1005 })
  expect(await save()).toBeUndefined()
  await expect.element(page.getByText('操作失败，请重试')).toBeVisible()
  expect(localStore.has('unansweredCreations')).toBe(false)
})

test('a success without the new record is no end: it is looked for before anything is sent again', async () => {
  const category = '/medicine/addCategory'
  const categoryName = '外用'
  const stored = async () =>
    (await $read('/medicine/getCategoryList'))?.filter((other) => other.categoryName === categoryName)
  await failNext(category, { code: 200, done: true })
  const reply = await $create(category, { categoryName }, stored)
  expect(reply).toMatchObject({ data: { categoryName } })
  expect(await stored()).toHaveLength(1)

  // Nothing is stored this time, and the category found above is already claimed, so both looks
  // fail.
  await failNext(category, { code: 200 })
  expect(await $create(category, { categoryName }, stored)).toBeUndefined()
  await expect.element(page.getByText('已经提交，但暂时还查不到')).toBeVisible()
})

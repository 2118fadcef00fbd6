/*
 * Runs the saves of one form against mocked requests, so that each test decides what the sending
 * and the later lookup report. Every test makes its own `remindAttempts()` and calls `create` on
 * it repeatedly, because the doubt about an unanswered save is kept in that closure and takes
 * effect only in the next call. What counts in the end is which requests go out: whether a save is
 * sent again, and which stored reminder is deleted.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Remind, RemindBody } from '@/contract/remind.ts'
import { $post } from '../backend/http.ts'
import { remindAttempts } from './remindAttempts.ts'
import { createRemind, findCreated } from './remindCreation.ts'
import type { Creation } from './remindCreation.ts'

vi.mock('../backend/http.ts', () => ({ $post: vi.fn() }))
vi.mock('../phoneEntries/entries.ts', () => ({ removeEntries: vi.fn() }))
vi.mock('../phoneEntries/wantedEntries.ts', () => ({ remindHolder: vi.fn() }))
vi.mock('./remindCreation.ts', () => ({ createRemind: vi.fn(), findCreated: vi.fn() }))
// A plain function, so `resetAllMocks` leaves it alone: the user agrees to every repetition.
vi.mock('../popups/modalOverlay.ts', () => ({ $modalOverlay: { confirm: async () => true } }))

beforeEach(() => void vi.resetAllMocks())

test('a repetition that was not sent leaves the doubt about the first save, which is then found', async () => {
  const { create } = remindAttempts()
  const outcomes: Creation['outcome'][] = []
  const remind = { id: 7 } as Remind
  // Each entry is what sending would report, then what the lookup finds. The first round has no
  // lookup, as nothing is in doubt yet. The third ends at the lookup because the body is
  // unchanged, so `createRemind` runs only twice.
  for (const [sent, found] of [['unknown'], ['failed', 'unknown'], ['created', 'created']] as const) {
    vi.mocked(createRemind).mockResolvedValue({ outcome: sent, remind, places: {} } as Awaited<
      ReturnType<typeof createRemind>
    >)
    vi.mocked(findCreated).mockResolvedValue({ outcome: found, remind } as Creation)
    outcomes.push((await create('/remind/addRemind', { medicineName: '钙' } as RemindBody, false)).outcome)
  }
  expect(outcomes).toEqual(['unknown', 'failed', 'created'])
  expect(createRemind).toHaveBeenCalledTimes(2)
})

test('a dose that was stored without an answer, and then changed, goes back into the stock before it is deleted', async () => {
  const { create, removeOutdated } = remindAttempts()
  const lost = { id: 7, isAsNeed: '1', remindTime: '2027-03-10 00:00:00', takeTime: '09:30' } as Remind
  vi.mocked($post).mockResolvedValue({ data: { code: 200 } } as never)
  vi.mocked(findCreated).mockResolvedValue({ outcome: 'created', remind: lost })
  // Dose 1 is left in doubt. The save with dose 2 finds it as reminder 7, and since the body
  // differs, 7 becomes outdated and 8 is created.
  for (const [dose, outcome] of [
    [1, 'unknown'],
    [2, 'created'],
  ] as const) {
    vi.mocked(createRemind).mockResolvedValue({ outcome, remind: { id: 8 }, places: {} } as Awaited<
      ReturnType<typeof createRemind>
    >)
    await create('/remind/addRemind', { medicineName: '钙', dose } as RemindBody, false)
  }
  expect(await removeOutdated()).toBe(true)
  expect(vi.mocked($post).mock.calls).toEqual([
    ['/remind/cancelClockIn', { remindId: 7, clockDate: '2027-03-10', clockTime: '09:30' }],
    ['/remind/deleteRemind', { id: 7, isDelete: 1 }],
  ])
})

test.each([
  ['is deleted', [], [{ id: 7, isDelete: 1 }]],
  ['stays once a dose was ticked on it', [{ id: 1 }], []],
])('a save that arrives after it was repeated %s', async (_, clockList, deleted) => {
  vi.useFakeTimers()
  // Timers set through `window` are then the faked ones.
  vi.stubGlobal('window', globalThis)
  vi.mocked($post).mockResolvedValue({ data: { code: 200 } } as never)
  vi.mocked(findCreated).mockResolvedValue({ outcome: 'unknown' })
  const { create } = remindAttempts()
  for (const outcome of ['unknown', 'created'] as const) {
    const creation = { outcome, remind: { id: 8 }, places: {} } as Awaited<ReturnType<typeof createRemind>>
    vi.mocked(createRemind).mockResolvedValue(creation)
    await create('/remind/addRemind', { medicineName: '钙' } as RemindBody, false)
  }
  await vi.advanceTimersByTimeAsync(10_000)
  expect($post).not.toHaveBeenCalled()
  // One lookup finds reminder 7; later ones get `unknown` again, so it is not deleted twice.
  vi.mocked(findCreated).mockResolvedValueOnce({
    outcome: 'created',
    remind: { id: 7, clockList } as unknown as Remind,
  })
  await vi.advanceTimersByTimeAsync(50_000)
  expect(vi.mocked($post).mock.calls.map(([, body]) => body)).toEqual(deleted)
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

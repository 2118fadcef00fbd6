/*
 * Checks how `create` goes on after a save that got no answer, with the sending and the looking up
 * both replaced by dictated outcomes. The three equal calls share one `remindAttempts()`, since
 * the doubt has to last from one call to the next.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Remind, RemindBody } from '@/contract/remind.ts'
import { remindAttempts } from './remindAttempts.ts'
import { createRemind, findCreated } from './remindCreation.ts'
import type { Creation } from './remindCreation.ts'

vi.mock('./http.ts', () => ({}))
vi.mock('./phone/entries.ts', () => ({}))
vi.mock('./phone/wantedEntries.ts', () => ({}))
vi.mock('./remindCreation.ts', () => ({ createRemind: vi.fn(), findCreated: vi.fn() }))
vi.mock('./modalOverlay.ts', () => ({ $modalOverlay: { confirm: async () => 'confirm' } }))

beforeEach(() => void vi.resetAllMocks())

test('a repetition that was not sent leaves the doubt about the first save, which is then found', async () => {
  const { create } = remindAttempts()
  const outcomes: Creation['outcome'][] = []
  const remind = { id: 7 } as Remind
  // Each pair holds what sending and looking up would say. The first call sends; the second looks,
  // learns nothing and sends again; the third finds the reminder, so three calls send twice.
  for (const [sent, found] of [['unknown'], ['failed', 'unknown'], ['created', 'created']] as const) {
    vi.mocked(createRemind).mockResolvedValue({ outcome: sent, remind, places: {} } as Awaited<ReturnType<typeof createRemind>>)
    vi.mocked(findCreated).mockResolvedValue({ outcome: found, remind } as Creation)
    outcomes.push((await create('/remind/addRemind', { medicineName: '钙' } as RemindBody, false)).outcome)
  }
  expect(outcomes).toEqual(['unknown', 'failed', 'created'])
  expect(createRemind).toHaveBeenCalledTimes(2)
})

/*
 * Runs the real tellEarlier on ticks whose records look older than their tap by a chosen number of
 * minutes, and checks whether the notice opens.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { serverTime } from '@/domain/doseClock.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'

vi.mock('@/shell/popups/modalOverlay.ts', () => ({ $modalOverlay: { alert: vi.fn(async () => {}) } }))
vi.mock('@/shell/user/loginState.ts', () => ({ accountId: () => 10 }))
// Hands back the only clock whatever dose is asked for, so matching a dose to its record is not
// tested here.
vi.mock('./useDoseRecords.ts', () => ({ clockOf: ({ clockList }: Remind) => clockList![0] }))

const tappedAt = new Date(2027, 2, 10, 8)

beforeEach(() => {
  // The guess lives in the module: without a fresh import, the first tick of a test would be
  // measured against an earlier test's.
  vi.resetModules()
  vi.mocked($modalOverlay.alert).mockClear()
})

test.each([
  { ahead: 0, knows: true, before: 0, isTold: false },
  { ahead: 0, knows: true, before: 2, isTold: true },
  { ahead: 10, knows: true, before: 0, isTold: false },
  { ahead: -10, knows: true, before: 2, isTold: true },
  { ahead: 40, knows: false, before: 0, isTold: false },
  { ahead: 40, knows: false, before: 20, isTold: true },
])(
  'a clock $ahead minutes ahead, known: $knows, and a dose ticked off $before minutes before: told $isTold',
  async ({ ahead, knows, before, isTold }) => {
    const { tellEarlier } = await import('./tellEarlier.ts')
    // Where nobody knows the server's time, the first tick tells by how much the clock is off.
    for (const minutes of knows ? [before] : [0, before]) {
      // With ahead -10 and before 2 the record is 8 minutes younger than the tap; age less lead is
      // -8 + 10 = 2, over the 1 allowed.
      const createTime = serverTime(new Date(tappedAt.getTime() - (ahead + minutes) * 60_000))
      const remind = { medicineName: '钙片', nickName: '妈妈', clockList: [{ createTime }] }
      const dose = { remindId: 1, day: '2027-03-10', storedTime: '08:00' }
      tellEarlier([{ dose, tappedAt, lead: knows ? ahead : undefined }], remind as unknown as Remind)
    }
    const words = expect.objectContaining({ message: expect.stringContaining('钙片（妈妈）：') })
    // The whole call list is compared, so a notice for the silent first tick would fail as well.
    expect(vi.mocked($modalOverlay.alert).mock.calls).toEqual(isTold ? [[words]] : [])
  },
)

import type { Medicine } from '@/contract/medicine.ts'
import { subtractAmounts } from '../rules/stock.ts'

/**
 * A change of the stock whose answer was lost: sent once more, it must not count twice. The medicine's ledger tells
 * whether it has arrived.
 */
export class LostSupplement {
  private lost: { count: number; entries: number } | undefined

  note(present: Medicine, wantedCount: string): void {
    const count = Number(subtractAmounts(wantedCount, present.medicineCount))
    this.lost = { count, entries: present.medicineCountList?.length ?? 0 }
  }

  forget(): void {
    this.lost = undefined
  }

  hasArrived({ medicineCountList = [] }: Medicine): boolean {
    const { lost } = this
    return lost !== undefined && medicineCountList.slice(lost.entries).some(({ count, remark }) => Number(count) === lost.count && remark === '调整余量')
  }
}

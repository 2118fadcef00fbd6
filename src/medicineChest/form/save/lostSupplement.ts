import type { Medicine } from '@/contract/medicine.ts'
import { subtractAmounts } from '../rules/stock.ts'

/**
 * A change of the stock whose answer was lost: sent once more, it must not count twice. The medicine's ledger tells
 * whether it has arrived.
 */
export class LostSupplement {
  private lost: { count: number; entries: number; shown: string } | undefined

  /** `shown`: the stock in the form, which the user may change before he tries again. */
  note(present: Medicine, wantedCount: string, shown: string): void {
    const count = Number(subtractAmounts(wantedCount, present.medicineCount))
    this.lost = { count, entries: present.medicineCountList?.length ?? 0, shown }
  }

  forget(): void {
    this.lost = undefined
  }

  /** What the form showed when a change was sent that has arrived; undefined: none has. */
  arrived({ medicineCountList = [] }: Medicine): string | undefined {
    const { lost } = this
    const later = medicineCountList.slice(lost?.entries)
    return later.some(({ count, remark }) => Number(count) === lost?.count && remark === '调整余量')
      ? lost?.shown
      : undefined
  }
}

/*
 * Connects the shared medicine operations to the records, search and sheets of the chest tab. A
 * move or deletion is first applied to the data at hand, so the screen changes at once, and then
 * everything is read again. It also lets the move sheet step aside while a new chest or category
 * is created.
 */
import { sameId } from '@/contract/core.ts'
import type { Medicine } from '@/contract/medicine.ts'
import type { ListedMedicine } from '../list/listedMedicine.ts'
import { useMedicineOperations } from '../list/useMedicineOperations.ts'
import type { Place } from '../list/useMedicineOperations.ts'
import type { ChestHome } from './useChestHome.ts'
import type { Sheets } from './useSheets.ts'

/** What can be done with the medicines on show in the chest tab. */
export function useHomeOperations(
  { records, search, reload, loadTop }: ChestHome,
  sheets: Sheets,
  shown: () => readonly ListedMedicine[],
) {
  // Search answers are held apart from the records, so both must change or a search would go on
  // showing the old state.
  function changeMedicines(by: (list: Medicine[]) => Medicine[]): void {
    records.changeMedicines(by)
    search.change(by)
  }

  function onMoved(medicines: readonly ListedMedicine[], { category, medicineChestId }: Place): void {
    const chest = records.chests.data?.find(({ id }) => sameId(id, medicineChestId))
    const ids = new Set(medicines.map(({ id }) => id))
    const place = {
      medicineChestId,
      medicineChestName: chest?.medicineChestName ?? '',
      category: category.id,
      categoryName: category.categoryName,
    }
    changeMedicines((list) => list.map((medicine) => (ids.has(medicine.id) ? { ...medicine, ...place } : medicine)))
    // The old count plus the moved medicines is what the backend should reach: 5 and 2 make it
    // look again until 7, for a limited number of tries.
    void records.followCount(medicineChestId, (chest?.medicineCount ?? 0) + medicines.length)
    void loadTop()
  }

  function onDeleted(medicines: readonly ListedMedicine[]): void {
    const ids = new Set(medicines.map(({ id }) => id))
    changeMedicines((list) => list.filter(({ id }) => !ids.has(id)))
    void reload()
  }

  const operations = useMedicineOperations({
    shown,
    chests: () => records.chests.data ?? [],
    onMoved,
    onDeleted,
    // Reading again brings the screen back to what the backend holds.
    onFailed: () => void reload(),
    question: '确定删除该药品吗?',
  })

  /** The move sheet makes room for the box of a new chest or category, and comes back after it. */
  let isMoving = false
  function addPlace(what: 'chest' | 'category'): void {
    isMoving = true
    operations.isMoving = false
    // Carries the medicines over while the move sheet is closed.
    operations.carried = operations.toMove
    sheets.open(what)
  }
  function goOn(): void {
    // What is on show is still chosen there.
    const listed = new Set(shown().map(({ id }) => id))
    // Those on show are dropped from the carried ones so that they don't count twice.
    operations.carried = operations.carried.filter(({ id }) => !listed.has(id))
    // Reopens only if addPlace had closed it and selection is still on; the flag is then cleared,
    // so a later call doesn't reopen it.
    operations.isMoving = isMoving && operations.isAllOperate
    isMoving = false
  }

  return { operations, addPlace, goOn }
}

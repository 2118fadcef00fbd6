import { computed, reactive, ref, shallowRef } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Id, Reply } from '@/contract/core.ts'
import type { MedicineChest } from '@/contract/medicine.ts'
import { escapeHtml } from '@/domain/text.ts'
import { logChest } from '@/shell/records/activityLog.ts'
import { $post, $read, postInDoubt } from '@/shell/backend/http.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import type { FilledCategory } from '@/widgets/move/useChestCategories.ts'
import { imageCache } from '@/widgets/storage/imageCache.ts'
import { isDone } from '../chests/chestRequests.ts'
import { isShared } from '../chests/chestRules.ts'
import type { ListedMedicine } from './listedMedicine.ts'

/**
 * What can be done with the medicines of a list: one at a time from the menu of its card, or many in selection mode. Its
 * buttons, menus and sheets are `MedicineOperations`, placed once in the screen.
 *
 *     const operations = useMedicineOperations({ shown: () => rows.value, chests: () => chests.value, onMoved, onDeleted })
 */
export interface OperationsHost {
  /** the rows that the user can see, in their order: nothing happens to others, even if they were chosen before */
  shown: () => readonly ListedMedicine[]
  /** the user's chests: shared ones keep a log */
  chests: () => readonly MedicineChest[]
  /** Both are stored: the list shows it at once, and is then read again. */
  onMoved: (medicines: readonly ListedMedicine[], to: Place) => void
  onDeleted: (medicines: readonly ListedMedicine[], how: 'one' | 'several') => void
  /** a change has failed, or nobody knows what has become of it: the list shows what is stored */
  onFailed: () => void
  /** asked before one medicine is deleted */
  question?: string
}

export interface Place {
  category: FilledCategory
  /** 0: in no chest */
  medicineChestId: Id
}

const agreed = (message: string, confirmButtonText = '确认') => $modalOverlay.confirm({ message, confirmButtonText })

const chestOf = ({ medicineChestId }: ListedMedicine): number => Number(medicineChestId) || 0

export function useMedicineOperations(host: OperationsHost) {
  /** the list is in selection mode */
  const isAllOperate = ref(false)
  const chosenIds = shallowRef<readonly string[]>([])
  const isMoving = ref(false)
  /** chosen before the user made a new chest for them, which is shown by now: they can go there, and nothing else happens to them */
  const carried = shallowRef<readonly ListedMedicine[]>([])
  /** the category that was tapped last in the move sheet */
  const selectCategoryValue = ref<Id>()
  /** a change is on its way: the next one waits for its answer */
  const isBusy = ref(false)
  /** the menu of a card is open, with its place in the view */
  const menu = shallowRef<{ medicine: ListedMedicine; top: number; left: number }>()

  /** In the order in which they were chosen. */
  const selectMedicine = computed(() => {
    const known = new Map(chosenIds.value.length ? host.shown().map((medicine) => [String(medicine.id), medicine]) : [])
    return chosenIds.value.flatMap((id) => known.get(id) ?? [])
  })
  const toMove = computed(() => [
    ...new Map([...carried.value, ...selectMedicine.value].map((medicine) => [medicine.id, medicine])).values(),
  ])
  const chosen = computed(() => new Set(chosenIds.value))
  const isCheck = ({ id }: ListedMedicine) => chosen.value.has(String(id))
  const isCheckAll = computed(() => host.shown().length > 0 && host.shown().every(isCheck))

  function start(first?: ListedMedicine): void {
    isAllOperate.value = true
    carried.value = []
    chosenIds.value = first ? [String(first.id)] : []
  }
  function cancel(): void {
    isAllOperate.value = isMoving.value = false
    chosenIds.value = carried.value = []
  }
  function select(medicine: ListedMedicine): void {
    const id = String(medicine.id)
    chosenIds.value = isCheck(medicine) ? chosenIds.value.filter((other) => other !== id) : [...chosenIds.value, id]
  }

  function choiceButton(medicine: ListedMedicine, button: HTMLElement): void {
    const { top, left } = button.getBoundingClientRect()
    menu.value = { medicine, top: top + 20, left: left - 105 }
  }

  function handleOperate(operation: string): void {
    if (operation === 'checkAll') chosenIds.value = isCheckAll.value ? [] : host.shown().map(({ id }) => String(id))
    else if (operation === 'cancel') cancel()
    else if (operation === 'move') openMove()
    else if (operation === 'delete') void deleteSelected()
  }

  function openMove(): void {
    selectCategoryValue.value = undefined
    isMoving.value = toMove.value.length > 0
  }

  /** One change at a time. */
  async function change(
    request: () => Promise<{ data: Reply<unknown> }>,
    isStoredSo?: () => Promise<boolean>,
  ): Promise<boolean> {
    if (isBusy.value) return false
    isBusy.value = true
    const done = await isDone(request(), isStoredSo)
    isBusy.value = false
    if (!done) host.onFailed()
    return done
  }

  /** The chest that all of them are in; 0: none, or several */
  const commonChest = computed(() => {
    const [chest = 0, ...others] = new Set(toMove.value.map(chestOf))
    return others.length ? 0 : chest
  })
  const nameOfChest = (chestId: Id) => host.chests().find(({ id }) => sameId(id, chestId))?.medicineChestName

  /** Another category is all that most want: who would take his medicines out of their chest reads where they go. */
  function moveQuestion({ categoryName }: FilledCategory, chestId: Id): string {
    const leaves = (medicine: ListedMedicine) => chestOf(medicine) && !sameId(chestOf(medicine), chestId)
    if (!toMove.value.some(leaves)) return '确定移到此类别?'
    const place = Number(chestId) ? `移到「${nameOfChest(chestId) ?? '所选药箱'}」` : '不再放在任何药箱里'
    return escapeHtml(`药品将离开现在的药箱，${place}，类别为「${categoryName}」。确定移动?`)
  }

  async function changeMove(category: FilledCategory, medicineChestId: Id): Promise<void> {
    const medicines = toMove.value
    selectCategoryValue.value = category.id
    if (!medicines.length || !(await agreed(moveQuestion(category, medicineChestId)))) return
    const moves = medicines.map(({ id }) => ({ id, category: category.id, medicineChestId }))
    if (!(await change(() => $post('/medicine/transferMedicine', moves)))) return
    cancel()
    const chest = host.chests().find(({ id }) => sameId(id, medicineChestId))
    const text = medicines.map(({ medicineName }) => medicineName).join(';')
    if (chest) logChest(chest, 'medicinesMoved', { text, categoryName: `${category.categoryName}分类` })
    ToastSuccess('操作成功~')
    host.onMoved(medicines, { category, medicineChestId })
  }

  /** A medicine that is taken by a reminder stays: true when the user was told so. */
  async function refuseLinked(medicines: readonly ListedMedicine[]): Promise<boolean> {
    if (!medicines.some(({ remindCount }) => remindCount > 0)) return false
    const goes = await agreed('该药品已关联用药提醒，请先在「提醒」中删除该提醒，再删除药品', '去处理')
    if (goes) void $routPush('/remindMeds')
    return true
  }

  /** Whether no list has any of them: neither that of the user's own, nor those of shared chests. */
  async function areGone(medicines: readonly ListedMedicine[]): Promise<boolean> {
    const chests = host
      .chests()
      .filter((chest) => isShared(chest) && medicines.some((one) => chestOf(one) === chest.id))
    const lists = await Promise.all([
      $read('/medicine/findByCategory'),
      ...chests.map(async ({ id: medicineChestId }) => {
        const chest = await $read('/medicine/getShareMedicineChestInfo', { medicineChestId })
        return chest?.medicineList
      }),
    ])
    return lists.every((list) => list && !list.some(({ id }) => medicines.some((one) => one.id === id)))
  }

  function noteDeleted(medicines: readonly ListedMedicine[]): void {
    imageCache.removeImageCacheByIds(medicines.map(({ image }) => image))
    for (const { medicineChestId, medicineName: text } of medicines) {
      const chest = host.chests().find(({ id }) => sameId(id, medicineChestId))
      if (chest) logChest(chest, 'medicineDeleted', { text })
    }
  }

  async function deleteSelected(): Promise<void> {
    const medicines = selectMedicine.value
    if (!medicines.length) return ToastSuccess('请勾选需要删除的药品~')
    if ((await refuseLinked(medicines)) || !(await agreed('确定删除选中的药品？'))) return
    const ids = medicines.map(({ id }) => ({ id }))
    if (
      !(await change(
        () => postInDoubt('/medicine/deleteMedicineBatch', ids),
        () => areGone(medicines),
      ))
    )
      return
    chosenIds.value = []
    host.onDeleted(medicines, 'several')
    noteDeleted(medicines)
  }

  async function deleteSection(medicine: ListedMedicine): Promise<void> {
    if ((await refuseLinked([medicine])) || !(await agreed(host.question ?? '确定删除该药品吗？'))) return
    if (
      !(await change(
        () => postInDoubt('/medicine/deleteMedicine', { id: medicine.id }),
        () => areGone([medicine]),
      ))
    )
      return
    ToastSuccess('删除成功')
    host.onDeleted([medicine], 'one')
    noteDeleted([medicine])
  }

  return reactive({
    isAllOperate,
    isMoving,
    menu,
    selectMedicine,
    carried,
    toMove,
    commonChest,
    selectCategoryValue,
    isCheckAll,
    isCheck,
    start,
    cancel,
    select,
    choiceButton,
    handleOperate,
    changeMove,
    deleteSection,
  })
}
export type MedicineOperations = ReturnType<typeof useMedicineOperations>

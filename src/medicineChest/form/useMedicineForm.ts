import { reactive, ref, watch } from 'vue'
import { countedThreshold } from '@/domain/stockTip.ts'
import { today } from '@/shell/time/now.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { medicineCategoryLists } from '@/widgets/medicine/medicineCategoryLists.ts'
import { useMedicinePictures } from '@/widgets/medicine/useMedicinePictures.ts'
import type { PictureOptions } from '@/widgets/medicine/useMedicinePictures.ts'
import { newMedicine } from './rules/medicineFields.ts'
import { addAmounts } from './rules/stock.ts'
import { usePlace } from './usePlace.ts'

/** What opens over the form, one at a time. */
export type FormSheet =
  'stock' | 'supplement' | 'threshold' | 'chest' | 'newChest' | 'category' | 'newCategory' | 'expiry' | 'name'

/**
 * One medicine in a form: what the page that adds it and the drawer over the lists have in common. Its sheets are in
 * `FormSheets.vue`.
 */
export function useMedicineForm(pictureOptions?: PictureOptions) {
  const fields = reactive(newMedicine(today.value))
  const pictures = useMedicinePictures(fields, { failure: '图片保存失败', ...pictureOptions })
  const place = usePlace(fields)
  const sheet = ref<FormSheet>()
  /** the user has counted what is there: that holds, whatever was taken or bought meanwhile */
  const isCounted = ref(false)
  const units = ref<readonly string[]>(medicineCategoryLists.unitArr)

  /** The stock sheet: an amount, and the unit at which its wheel stands. */
  function setStock(amount: string, unit: string): void {
    if (amount !== fields.medicineCount) isCounted.value = true
    fields.medicineCount = amount || '0'
    fields.medicineThreshold = String(countedThreshold(fields.medicineThreshold, amount))
    fields.unit = unit
    sheet.value = undefined
  }

  function supplement(amount: string): void {
    if (!(Number(amount) > 0)) return ToastError('请输入有效的补充数量')
    const before = fields.medicineCount
    fields.medicineCount = addAmounts(before, amount)
    fields.medicineThreshold = String(countedThreshold(fields.medicineThreshold, fields.medicineCount, before) || '')
    sheet.value = undefined
  }

  /** An upload that is under way belongs to the record. False: it came to nothing, and the user knows. */
  async function photosStored(): Promise<boolean> {
    if (!pictures.upload.isStoring) return true
    const { length } = pictures.photos
    await new Promise<void>((resolve) => {
      const stop = watch(
        () => pictures.upload.isStoring,
        () => (stop(), resolve()),
      )
    })
    return pictures.photos.length > length
  }

  return reactive({ fields, pictures, place, sheet, isCounted, units, setStock, supplement, photosStored })
}
export type MedicineEditor = ReturnType<typeof useMedicineForm>

/** The user was told that nothing warns him before the medicine is used up. */
export const tellNoThreshold = (): void => ToastError('你未设置预警阈值，仅在余量为0时通知你', 3000, 'toast-width')

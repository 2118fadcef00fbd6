import type { Medicine, MedicineForm } from '@/contract/medicine.ts'
import { $post } from '@/shell/backend/http.ts'

/** Stores how much there is of a medicine, and when to warn. The rest goes as it was read just before. */
export function storeStock(
  medicine: Medicine,
  { medicineCount, medicineThreshold }: Pick<MedicineForm, 'medicineCount' | 'medicineThreshold'>,
) {
  const { id, medicineName, expirationDate, category, medicineChestId } = medicine
  const { remark, picture, source, image, unit, thumbnail } = medicine
  return $post('/medicine/updateMedicine', {
    id,
    medicineCount,
    medicineThreshold,
    medicineName,
    expirationDate,
    category,
    medicineChestId,
    remark,
    picture,
    source,
    image,
    unit,
    thumbnail,
  })
}

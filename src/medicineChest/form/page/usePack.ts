import { reactive, ref } from 'vue'
import type { NewMedicineForm } from '@/contract/medicine.ts'
import type { RecognitionResult } from '@/contract/remote.ts'
import { today } from '@/shell/time/now.ts'
import { standardMedicinePicture } from '@/shell/pictures/pictures.ts'
import { findCategory } from '@/widgets/medicine/findCategory.ts'
import { useRecognition } from '@/widgets/recognition/useRecognition.ts'
import type { IdentifyType } from '@/widgets/recognition/useRecognition.ts'
import { packFields, withUnit } from '../rules/pack.ts'
import type { MedicineEditor } from '../useMedicineForm.ts'
import type { Entry } from './entry.ts'
import type { Threshold } from './useThreshold.ts'

/** Fills the form from a bar code or a photo. Each pack is a medicine of its own: it inherits nothing from the last one. */
export function usePack(editor: MedicineEditor, threshold: Threshold, category: Entry['category']) {
  const { fields, place, pictures } = editor
  const recognition = useRecognition({ single: 'apply', apply })
  /** what the pack tells beyond the fields of the form */
  const facts = ref<Pick<NewMedicineForm, 'dose' | 'takeCount'>>({ dose: '' })
  /** packs that were taken so far: two that are alike are two boxes all the same */
  const count = ref(0)
  /** what the last pack has brought */
  let brought: { category?: unknown; icon?: string } = {}
  /** settles once its category and its picture are in the form as well: a save waits for them */
  let filled: Promise<unknown> = Promise.resolve()

  function apply(found: RecognitionResult, identifyType: IdentifyType): void {
    forgetLast()
    count.value++
    threshold.thresholdTouched.value = true
    Object.assign(fields, packFields(found, today.value))
    editor.units = withUnit(editor.units, fields.unit)
    facts.value = { dose: found.dose, takeCount: Number(found.takeCount) || undefined }

    const mine = brought
    const isStillIt = () => mine === brought
    const takePicture = async (address: string) => (mine.icon = await pictures.addFound(address, isStillIt))
    filled = Promise.all([
      found.category && takeCategory(found.category, isStillIt),
      found.img && identifyType === 'scanCode' && takePicture(found.img),
    ])
  }

  async function takeCategory(categoryName: string, isStillIt: () => boolean): Promise<void> {
    const id = await findCategory(categoryName)
    if (!isStillIt()) return
    place.chooseCategory({ id, categoryName })
    brought.category = id
  }

  function forgetLast(): void {
    const { icon, category: last } = brought
    brought = {}
    if (last !== undefined && fields.category === last) place.chooseCategory(category ?? { id: '-1', categoryName: '' })
    if (!icon) return
    pictures.show({})
    if (fields.image === icon) Object.assign(fields, { image: standardMedicinePicture, thumbnail: '' })
  }

  return reactive({ recognition, facts, count, whenFilled: () => filled })
}
export type Pack = ReturnType<typeof usePack>

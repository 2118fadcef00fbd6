import { computed, ref, watch } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Medicine } from '@/contract/medicine.ts'
import { $read } from '@/shell/backend/http.ts'
import type { FormChanges } from '@/shell/popups/backQuestion.ts'
import type { MedicinePictures } from '@/widgets/medicine/useMedicinePictures.ts'
import type { NameCandidate } from '@/widgets/medicine/useMedicineNames.ts'
import { fillFromMedicine, forgetMedicine, refreshMedicine } from '../form/prefill.ts'
import type { ReminderData, RemindForm } from '../form/remindForm.ts'
import { doseText } from '../form/takeTimes.ts'

/** Which medicine the reminder is about, and what is known of it from the user's chests. */
export function useMedicine(
  form: RemindForm,
  { pictures, changes }: { pictures: MedicinePictures; changes: FormChanges },
) {
  /** the sheet to choose one from the chests */
  const medicineVisible = ref(false)

  /** Still the medicine that was picked: its own record is linked, and it keeps its threshold. */
  const isChosenMedicine = computed(
    () => Boolean(form.reminderData.medicineId) && form.reminderData.medicineName === form.medicine.medicineName,
  )

  // Its icon and photos come along, and go with it.
  watch(
    () => form.medicine,
    (medicine) => changes.fillIn(() => pictures.show(medicine)),
  )

  const dosesOf = ({ isSameDose, takeDoseList, reminderData }: RemindForm) =>
    doseText({ isSameDose, takeDoseList, dose: reminderData.dose })

  /**
   * Fills the form from a medicine of the chest, unless another name was typed or chosen meanwhile. What else the user
   * has typed while he waited stays.
   */
  async function findById(id: Id) {
    const { reminderData } = form
    const before = { ...reminderData }
    const doses = dosesOf(form)
    const found = await $read('/medicine/findById', { id })
    if (!found || reminderData.medicineName !== before.medicineName) return
    const typed = Object.entries(reminderData).filter(([field, value]) => value !== before[field as keyof ReminderData])
    const { isSameDose, takeDoseList } = form
    const hasDoses = dosesOf(form) !== doses
    changes.fillIn(() => {
      fillFromMedicine(form, found)
      Object.assign(reminderData, Object.fromEntries(typed))
      if (hasDoses) Object.assign(form, { isSameDose, takeDoseList })
    })
  }

  /** What the list knows of it counts at once: nobody saves it with the dose of the medicine before. */
  function chooseMedicine(medicine: Medicine) {
    medicineVisible.value = false
    fillFromMedicine(form, medicine)
    void findById(medicine.id)
  }

  function onSelectMedicine({ name, medicine }: NameCandidate) {
    if (medicine) return chooseMedicine(medicine)
    forgetMedicine(form)
    form.reminderData.medicineName = name
  }

  /** Reads again what may have changed in the chest while the user was there. */
  async function refreshChosen() {
    const { medicineId } = form.reminderData
    const changed = medicineId ? await $read('/medicine/findById', { id: medicineId }) : undefined
    if (changed && sameId(form.reminderData.medicineId, medicineId))
      changes.fillIn(() => refreshMedicine(form, changed))
  }

  return {
    medicineVisible,
    isChosenMedicine,
    findById,
    chooseMedicine,
    onSelectMedicine,
    refreshChosen,
  }
}
export type MedicineEditor = ReturnType<typeof useMedicine>

/*
 * Holds what the user enters for one dose and turns it into a stored reminder that is ticked off
 * at once. Choosing a medicine fills `medicine`, and computed values compare it with the typed
 * name to decide whose unit, picture and stock apply. Two watchers carry unit and picture into the
 * form. `saveReminder` checks the entries and holds the `isSaving` lock, while `save` builds the
 * body, creates the reminder, ticks it and then tells the rest of the application.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Medicine } from '@/contract/medicine.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { unitText } from '@/domain/amountText.ts'
import { asNeededRecord } from '@/domain/asNeededRecord.ts'
import { dayOfDate } from '@/domain/days.ts'
import { offeredMembers } from '@/domain/members.ts'
import { $read } from '@/shell/backend/http.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { now } from '@/shell/time/now.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { standardMedicinePicture } from '@/shell/pictures/pictures.ts'
import { failureText, remindAttempts, twice } from '@/shell/records/remindAttempts.ts'
import { announceRemind } from '@/shell/records/remindCreation.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { addRecord } from '@/shell/backend/usage.ts'
import { tellUsedUp } from '@/widgets/doses/tellUsedUp.ts'
import { tickAsNeeded } from '@/widgets/doses/tickAsNeeded.ts'
import { useChests } from '@/widgets/medicine/useChests.ts'
import type { NameCandidate } from '@/widgets/medicine/useMedicineNames.ts'
import { useMedicinePictures } from '@/widgets/medicine/useMedicinePictures.ts'
import { iconOfUnit } from './iconOfUnit.ts'

/** The form for a dose that was taken outside any plan, and its save. A new one begins with each opening of the sheet. */
export function useDoseRecord(caseId: () => Id | undefined, onSaved: (remindTime: string) => void) {
  // A dose of 0 stands for one not yet entered, and `saveReminder` refuses it.
  const form = reactive({
    medicineName: '',
    takenAt: now(),
    dose: 0 as number | string,
    unit: '单位',
    image: standardMedicinePicture,
    thumbnail: '',
    picture: '',
  })
  const pictures = useMedicinePictures(form, { mostPhotos: 1, photoPurpose: '用于拍摄或选择图片设置药品图标' })
  const chests = useChests()
  const members = shallowRef<TakeUser[]>([])
  const selectUserInfo = shallowRef<TakeUser>()
  const isSaving = ref(false)
  const attempts = remindAttempts()

  /** the medicine of the chest that was chosen last */
  const medicine = shallowRef<Partial<Medicine>>({})
  /** The form is about it: another name has neither its expiry nor its pictures. */
  const isChestMedicine = computed(
    () => Boolean(medicine.value.id) && form.medicineName === medicine.value.medicineName,
  )
  const shownMedicine = computed(() => (isChestMedicine.value ? medicine.value : {}))
  /** The dose leaves its stock, also where the name was typed and not chosen. */
  const namesake = computed(() =>
    chests.virtualMedicine.find(({ medicineName }) => medicineName === form.medicineName.trim()),
  )
  /** Until the user chooses a unit, it is the one in which the medicine is counted. */
  let isUnitChosen = false
  // The chosen medicine goes before a namesake. Once its name is typed over, `shownMedicine` is
  // empty and the namesake is asked.
  const ownUnit = computed(() => unitText((shownMedicine.value.id ? shownMedicine.value : namesake.value)?.unit))
  // `selectUnit` ends this for good, so a later change of medicine leaves the user's unit alone.
  watch(ownUnit, (unit) => isUnitChosen || (form.unit = unit || '单位'))
  watch(shownMedicine, (shown, before) => {
    pictures.show(shown)
    // Without a picture of the medicine the unit's icon comes in, but just where the form still
    // has the previous medicine's picture: one that the user has set differs from it and stays.
    if (shown.image) Object.assign(form, { image: shown.image, thumbnail: shown.thumbnail ?? '' })
    else if (before.image === form.image) Object.assign(form, { image: iconOfUnit(form.unit), thumbnail: '' })
  })

  async function loadMembers(): Promise<void> {
    const list = await $read('/remind/takeUserList')
    if (!list) return
    members.value = offeredMembers(list, undefined, now())
    // `??=` keeps a person who is already chosen when the list is loaded again.
    selectUserInfo.value ??= members.value.find(({ isOneself }) => isYes(isOneself))
  }

  void loadMembers()
  void chests.load()

  function onSelectMedicine({ name, medicine: chosen }: NameCandidate): void {
    form.medicineName = name
    medicine.value = chosen ?? {}
    if (chosen) void findById(chosen.id)
  }

  /** The list knows less of a medicine than its own record does. */
  async function findById(id: Id): Promise<void> {
    const found = await $read('/medicine/findById', { id })
    // Another medicine may have been chosen during the read, and a late answer must not overwrite
    // it.
    if (!found || !sameId(medicine.value.id, id)) return
    // This has to come before `medicine` is replaced: `isChestMedicine` compares the form with the
    // name in `medicine`, so afterwards a renamed medicine would no longer match and the form
    // would keep the old name.
    if (isChestMedicine.value) form.medicineName = found.medicineName
    medicine.value = found
  }

  function selectUnit(unit: string): void {
    // Asked before the unit changes, because the picture is compared with the icon of the old
    // unit. Afterwards an untouched icon would pass for the user's own and stay behind.
    const isOwnIcon = isChestMedicine.value || form.image !== iconOfUnit(form.unit)
    form.unit = unit
    isUnitChosen = true
    if (!isOwnIcon) form.image = iconOfUnit(unit)
  }

  async function saveReminder(): Promise<void> {
    if (isSaving.value) return
    const { medicineName, dose } = form
    if (!medicineName.trim()) return ToastError('药物名称不能为空')
    const user = selectUserInfo.value
    if (!user?.nickName) return ToastError('服用者不能为空')
    // `Number` makes 0 of an empty text and NaN of letters, so both are refused like 0 itself.
    if (!Number(dose)) return ToastError('服用剂量不能为空')
    isSaving.value = true
    await save(user).finally(() => (isSaving.value = false))
  }

  async function save({ id: takeUser }: TakeUser): Promise<void> {
    const { takenAt, ...fields } = form
    // Taken from `medicine` and not from `shownMedicine`, which is empty as soon as the name was
    // typed over.
    const { medicineCount } = medicine.value
    // Only the stock holds for a name that was typed over that of a medicine, unless it is another one that has its own.
    const known = isChestMedicine.value ? medicine.value : namesake.value ? {} : { medicineCount }
    const chest = chests.chestOf(known)
    // The text begins with the local time, so "08:05:30 GMT…" becomes "08:05".
    const time = takenAt.toTimeString().slice(0, 5)
    const body = asNeededRecord(
      { ...fields, medicine: known, day: dayOfDate(takenAt), time, takeUser, caseId: caseId() },
      (deviceTime) => tzAdapterState.stored(deviceTime, takeUser),
    )
    const creation = await attempts.create(known.id ? '/remind/addRemindMedicine' : '/remind/addRemind', body, false)
    if (creation.outcome !== 'created') {
      if (creation.outcome === 'refused') addRecord('按需创建失败')
      return ToastError(failureText(creation), 3000)
    }

    // The reminder exists by now, but the dose counts as taken through this step. It is awaited,
    // so the announcement and the widget follow the tick.
    await tickAsNeeded(creation.remind, takenAt)
    addRecord('按需创建成功')
    announceRemind(creation.remind, chest)
    refreshWidgetCard()
    ToastSuccess('新增成功')
    onSaved(creation.remind.remindTime)
    // Not awaited, so it delays neither the lock nor the notice below. The input may have left the
    // dose as text, hence `Number`.
    void tellUsedUp([{ remind: creation.remind, amount: Number(fields.dose) }])
    if (!(await attempts.removeOutdated())) await $modalOverlay.alert(twice, '请留意')
  }

  // `reactive` unwraps the refs, so users of the form read and set `selectUserInfo` and the others
  // without `.value`.
  return reactive({
    form,
    pictures,
    chests,
    members,
    selectUserInfo,
    isSaving,
    medicineId: computed(() => shownMedicine.value.id ?? ''),
    loadMembers,
    onSelectMedicine,
    selectUnit,
    saveReminder,
  })
}

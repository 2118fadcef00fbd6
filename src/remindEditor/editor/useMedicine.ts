import { computed, ref, shallowRef } from 'vue'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Medicine, MedicineChest } from '@/contract/medicine.ts'
import { $get } from '@/shell/http.ts'
import { fillFromMedicine, forgetMedicine, refreshMedicine } from '../form/prefill.ts'
import type { ReminderData, RemindForm } from '../form/remindForm.ts'
import type { Menus } from './useMenus.ts'

/** A name that is offered while the user types: a medicine of the chest, or one of the catalogue. */
export interface NameCandidate {
  name: string
  medicine?: Medicine
}

const pageSize = 20
const isSearchable = (name: string) => /[\d\u4E00-\u9FA5]/.test(name)
const byId = (list: Medicine[]) => [...new Map(list.map((medicine) => [String(medicine.id), medicine])).values()]

/** The medicine: its name with the suggestions under it, and the user's own chests. */
export function useMedicine(form: RemindForm, menus: Menus) {
  const drugList = shallowRef<NameCandidate[]>([])
  const isFocused = ref(false)
  let page = 1
  let total = pageSize

  const medicineChest = shallowRef<MedicineChest[]>([])
  const virtualMedicine = shallowRef<Medicine[]>([])
  const medicineVisible = ref(false)

  /** Still the medicine that was picked: its own record is linked, and it keeps its threshold. */
  const isChosenMedicine = computed(
    () => Boolean(form.reminderData.medicineId) && form.reminderData.medicineName === form.medicine.medicineName,
  )

  const search = (drugName: string, number: number) =>
    $get('/medicine/searchByNameDistinct', { drugName, page: number, external: false }).catch(() => undefined)

  function show(candidates: NameCandidate[]) {
    drugList.value = candidates
    menus.openMenu.value = candidates.length ? 'medicine' : ''
  }

  /** Adds the names of the catalogue that fit and are not there yet. */
  function withNames(candidates: NameCandidate[], names: string[], typed: string): NameCandidate[] {
    const known = new Set(candidates.map(({ name }) => name))
    const fitting = [...new Set(names)].filter((name) => name.includes(typed) && !known.has(name))
    return [...candidates, ...fitting.map((name) => ({ name }))]
  }

  /** On every input into the name field, and when it gains the focus. */
  async function medicineNamekeyup(event: Event) {
    const name = (event.target as HTMLInputElement).value
    const isFocus = event.type === 'focus'
    form.reminderData.medicineName = name
    isFocused.value = true
    page = 1
    if (!name) {
      show(isFocus ? virtualMedicine.value.slice(0, pageSize).map((medicine) => ({ name: medicine.medicineName, medicine })) : [])
      return
    }
    if (!isFocus && !isSearchable(name)) return show([])
    const reply = await search(name, 1)
    if (!isSuccess(reply) || !isFocused.value || form.reminderData.medicineName !== name) return
    total = reply.data.allResults ?? pageSize
    const own = byId(reply.data.searchList).filter(({ medicineName }) => medicineName.includes(name))
    const candidates = own.map((medicine) => ({ name: medicine.medicineName, medicine }))
    show(withNames(candidates, reply.data.drugList.map(({ drugName }) => drugName), name))
  }

  async function loadMore() {
    const name = form.reminderData.medicineName
    if (!name || page >= Math.ceil(total / pageSize)) return
    const wanted = ++page
    const reply = await search(name, wanted)
    if (!isSuccess(reply) || form.reminderData.medicineName !== name || page !== wanted) return
    drugList.value = withNames(drugList.value, reply.data.drugList.map(({ drugName }) => drugName), name)
  }

  /**
   * Fills the form from a medicine of the chest, unless another name was typed or chosen meanwhile. What else the user
   * has typed while he waited stays.
   */
  async function findById(id: Id, listed?: Medicine) {
    const { reminderData } = form
    const before = { ...reminderData }
    const reply = await $get('/medicine/findById', { id }).catch(() => undefined)
    const found = (isSuccess(reply) && reply.data) || listed
    if (!found || reminderData.medicineName !== before.medicineName) return
    const typed = Object.entries(reminderData).filter(([field, value]) => value !== before[field as keyof ReminderData])
    const hasDose = typed.some(([field]) => field === 'dose')
    fillFromMedicine(form, hasDose ? { ...found, dose: '' } : found)
    Object.assign(reminderData, Object.fromEntries(typed))
  }

  function chooseMedicine(medicine: Medicine) {
    medicineVisible.value = false
    form.reminderData.medicineName = medicine.medicineName
    void findById(medicine.id, medicine)
  }

  function onSelectMedicine({ name, medicine }: NameCandidate) {
    menus.closePopop()
    if (medicine) return chooseMedicine(medicine)
    forgetMedicine(form)
    form.reminderData.medicineName = name
  }

  function toMedicine() {
    medicineVisible.value = true
    // An empty chest may be one that could not be read.
    if (!virtualMedicine.value.length) void loadChests()
  }

  async function loadChests() {
    const [chests, medicines] = await Promise.all([
      $get('/medicine/getMedicineChestList').catch(() => undefined),
      search('', 1),
    ])
    if (isSuccess(chests)) medicineChest.value = chests.data
    if (isSuccess(medicines)) virtualMedicine.value = byId(medicines.data.searchList)
  }

  /** Reads again what may have changed in the chest while the user was there. */
  async function refreshChosen() {
    const { medicineId } = form.reminderData
    if (!medicineId) return
    const reply = await $get('/medicine/findById', { id: medicineId }).catch(() => undefined)
    if (isSuccess(reply) && reply.data && sameId(form.reminderData.medicineId, medicineId)) refreshMedicine(form, reply.data)
  }

  return {
    drugList,
    isFocused,
    medicineChest,
    virtualMedicine,
    medicineVisible,
    isChosenMedicine,
    medicineNamekeyup,
    loadMore,
    findById,
    toMedicine,
    chooseMedicine,
    onSelectMedicine,
    loadChests,
    refreshChosen,
  }
}
export type MedicineEditor = ReturnType<typeof useMedicine>

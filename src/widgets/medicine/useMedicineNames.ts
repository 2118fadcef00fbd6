import { shallowRef } from 'vue'
import type { Medicine } from '@/contract/medicine.ts'
import { $read } from '@/shell/backend/http.ts'
import { eachOnce } from './useChests.ts'

/** A name that is offered while the user types: a medicine of his chests, or one of the catalogue. */
export interface NameCandidate {
  name: string
  medicine?: Medicine
}

const pageSize = 20
const isSearchable = (name: string) => /[\d\u4E00-\u9FA5]/.test(name)

/** Adds the names of the catalogue that fit and are not there yet. */
function withNames(candidates: NameCandidate[], drugList: { drugName: string }[], typed: string): NameCandidate[] {
  const known = new Set(candidates.map(({ name }) => name))
  const names = [...new Set(drugList.map(({ drugName }) => drugName))]
  return [...candidates, ...names.filter((name) => name.includes(typed) && !known.has(name)).map((name) => ({ name }))]
}

/**
 * The search behind `MedicineNameField`. `own` gives the user's own medicines, offered before he types; without them
 * only names of the catalogue are offered.
 */
export function useMedicineNames(own: () => readonly Medicine[] | undefined) {
  const candidates = shallowRef<NameCandidate[]>([])
  let isFocused = false
  let typed = ''
  let page = 1
  let total = pageSize
  /** the text for which the next page is on its way */
  let awaited: string | undefined

  const read = (number: number) =>
    $read('/medicine/searchByNameDistinct', { drugName: typed, page: number, external: false })

  const ofMedicine = (medicine: Medicine): NameCandidate => ({ name: medicine.medicineName, medicine })

  /** On every input, and when the field gains the focus. */
  async function search(name: string, isFocus: boolean): Promise<void> {
    typed = name
    page = 1
    isFocused = true
    const medicines = own()
    if (!name && medicines) {
      candidates.value = isFocus ? medicines.slice(0, pageSize).map(ofMedicine) : []
      return
    }
    if (!isFocus && !isSearchable(name)) return void (candidates.value = [])
    const found = await read(1)
    if (!found || !isFocused || typed !== name) return
    total = found.allResults ?? pageSize
    const fitting = medicines
      ? eachOnce(found.searchList).filter(({ medicineName }) => medicineName.includes(name))
      : []
    candidates.value = withNames(fitting.map(ofMedicine), found.drugList, name)
  }

  async function loadMore(): Promise<void> {
    const name = typed
    if ((!name && own()) || awaited === name || page >= Math.ceil(total / pageSize)) return
    awaited = name
    const found = await read(page + 1)
    if (awaited === name) awaited = undefined
    if (!found || typed !== name) return
    page++
    candidates.value = withNames(candidates.value, found.drugList, name)
  }

  /** The user has left the field, or chosen: what is still on its way comes too late. */
  const stop = () => void (isFocused = false)

  return { candidates, search, loadMore, stop }
}

import { computed, reactive, ref } from 'vue'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Medicine } from '@/contract/medicine.ts'
import { logChest } from '@/shell/records/activityLog.ts'
import { $find, $get, $post, $read, mayHaveArrived } from '@/shell/backend/http.ts'
import { askToDiscard } from '@/shell/popups/askToDiscard.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { fieldsOf, hasName, mergeChanges, toBody } from '../rules/medicineFields.ts'
import type { MedicineFields } from '../rules/medicineFields.ts'
import type { MedicineEditor } from '../useMedicineForm.ts'
import { LostSupplement } from './lostSupplement.ts'
import { chestGone, nameMissing, notRead, refusalText } from './refusals.ts'

interface Hooks {
  /** changes the form once medicine and chests have been read, before the user does */
  settle?: () => void
  /** what a save sends, other than the form holds it */
  complete?: (fields: MedicineFields) => MedicineFields
}

/**
 * An existing medicine in the form: reads it, knows what the user has changed, and stores that alone. Of everything
 * else, the stock above all, the backend keeps what it holds at that moment.
 */
export function useStoredMedicine(editor: MedicineEditor, { settle, complete = (fields) => fields }: Hooks = {}) {
  const { fields, place, pictures } = editor
  const id = ref<Id>('')
  const state = ref<'loading' | 'ready' | 'failed' | 'gone'>('loading')
  const isSaving = ref(false)
  /** what the backend held when the form was filled */
  let opened = fieldsOf({})
  /** the form before the user has changed anything */
  const untouched = ref('')
  const lostSupplement = new LostSupplement()

  const content = computed(() => JSON.stringify(fields))
  const isChanged = computed(() => state.value === 'ready' && content.value !== untouched.value)

  async function load(medicineId: Id): Promise<void> {
    id.value = medicineId
    state.value = 'loading'
    pictures.clear()
    const [medicine] = await Promise.all([$find('/medicine/findById', { id: medicineId }), place.loadChests()])
    if (!sameId(id.value, medicineId) || state.value !== 'loading') return
    if (medicine) show(medicine)
    else state.value = medicine === null ? 'gone' : 'failed'
  }

  /** Shows what has changed since, unless the user has begun to change something himself. */
  async function refresh(): Promise<void> {
    const isUntouched = () => state.value === 'ready' && !isChanged.value && !isSaving.value
    const medicine = isUntouched() && (await $read('/medicine/findById', { id: id.value }, { skipBizToast: true }))
    if (medicine && isUntouched() && sameId(medicine.id, id.value)) show(medicine)
  }

  function show(medicine: Medicine): void {
    keep(fieldsOf(medicine))
    place.show(medicine)
    pictures.show(medicine)
    settle?.()
    untouched.value = content.value
    state.value = 'ready'
  }

  /** Before the user leaves for another screen: true when nothing is lost by it, or he agrees. */
  const mayLeave = async (): Promise<boolean> => !isChanged.value || askToDiscard()

  /** Resolves to what is stored now; to nothing when the user has to do something first. */
  async function save(): Promise<MedicineFields | undefined> {
    if (isSaving.value) return undefined
    if (state.value !== 'ready') return void ToastError(notRead)
    if (!hasName(fields)) return void ToastError(nameMissing)
    isSaving.value = true
    try {
      if (!(await editor.photosStored())) return undefined
      const present = await readPresent()
      return present && (await store(present))
    } finally {
      isSaving.value = false
    }
  }

  async function readPresent(): Promise<Medicine | undefined> {
    const [reply] = await Promise.all([
      $get('/medicine/findById', { id: id.value }).catch(() => undefined),
      place.loadChests(),
    ])
    // Every other failure has been told already.
    if (reply && !isSuccess(reply)) ToastError(reply.msg)
    else if (reply && !reply.data) ToastError('这个药品已经不在了，可能已被删除')
    return reply?.data ?? undefined
  }

  async function store(present: Medicine): Promise<MedicineFields | undefined> {
    opened = { ...opened, medicineCount: lostSupplement.arrived(present) ?? opened.medicineCount }
    const wanted = complete(mergeChanges({ form: fields, opened, isCounted: editor.isCounted }, fieldsOf(present)))
    const { chests } = place
    const chest = chests?.find((each) => sameId(each.id, wanted.medicineChestId))
    if (chests && Number(wanted.medicineChestId) && !chest) return void ToastError(chestGone)

    const body = { id: id.value, ...toBody(wanted, present.source) }
    const { medicineCount } = fields
    try {
      const { data: reply } = await $post('/medicine/updateMedicine', body)
      if (!isSuccess(reply)) return void ToastError(refusalText(reply.msg))
    } catch (error) {
      if (mayHaveArrived(error)) lostSupplement.note(present, wanted.medicineCount, medicineCount)
      return undefined
    }
    keep(wanted)
    if (chest) logChest(chest, 'medicineEdited', { text: wanted.medicineName })
    return wanted
  }

  /** From here on this is what the user changes. */
  function keep(stored: MedicineFields): void {
    lostSupplement.forget()
    editor.isCounted = false
    opened = stored
    Object.assign(fields, stored)
    untouched.value = content.value
  }

  return reactive({ id, state, isSaving, isChanged, load, refresh, save, mayLeave })
}
export type StoredMedicine = ReturnType<typeof useStoredMedicine>

import { onBeforeUnmount, reactive, ref, shallowRef, watch } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { $create } from '@/shell/backend/createOnce.ts'
import { $read } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { drawerMedicines } from './drawerMedicines.ts'
import type { DrawerMedicine } from './drawerMedicines.ts'
import type { PickedMedicine } from './usePrescription.ts'

/** A word is looked for when the user pauses in typing it. */
const pause = 300

const search = (drugName: string) => $read('/medicine/searchByNameDistinct', { drugName, page: 1, external: false })

/** What the add-prescription drawer offers for the text typed into it. */
export function useDrawer(isOpen: () => boolean) {
  const text = ref('')
  const items = shallowRef<readonly DrawerMedicine[]>()
  /** the text that `items` belongs to */
  const searched = ref('')
  const hasFailed = ref(false)
  const isCreating = ref(false)
  let reminds: Promise<Remind[] | undefined> | undefined
  let latest = 0
  let timer: number | undefined

  async function load(): Promise<void> {
    window.clearTimeout(timer)
    const mine = ++latest
    const typed = text.value.trim()
    reminds ??= $read('/remind/getRemindList1', { clockDate: today.value })
    const [found, taken] = await Promise.all([search(typed), reminds])
    if (!taken) reminds = undefined
    if (mine !== latest) return
    hasFailed.value = !found
    if (!found) return
    items.value = drawerMedicines(found.searchList ?? [], taken ?? [], typed, today.value)
    searched.value = typed
  }

  watch(
    isOpen,
    (open) => {
      if (!open) return
      text.value = ''
      reminds = undefined
      void load()
    },
    { immediate: true },
  )
  watch(text, () => {
    window.clearTimeout(timer)
    // What is on its way belongs to another text.
    latest++
    timer = window.setTimeout(load, pause)
  })
  onBeforeUnmount(() => window.clearTimeout(timer))

  /** Puts a medicine into the chest that has only a name. */
  async function quickCreate(): Promise<PickedMedicine | undefined> {
    const medicineName = text.value.trim()
    if (!medicineName || isCreating.value) return undefined
    isCreating.value = true
    const body = { medicineName, source: 3, medicineCount: 0, medicineThreshold: 0, picture: '' }
    // The drawer offers this only where no medicine has that name.
    const reply = await $create('/medicine/addMedicine', body, async () =>
      (await search(medicineName))?.searchList.filter((medicine) => medicine.medicineName === medicineName),
    ).finally(() => (isCreating.value = false))
    if (!isSuccess(reply) || !reply.data?.id) {
      if (reply) ToastError(reply.msg || '创建失败，请稍后重试', 1500)
      return undefined
    }
    tellScreens('chest')
    ToastSuccess('已添加')
    text.value = ''
    return { id: reply.data.id, medicineName }
  }

  return reactive({ text, items, searched, hasFailed, isCreating, load, quickCreate })
}

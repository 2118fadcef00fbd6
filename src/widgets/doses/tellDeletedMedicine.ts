import { sameId } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { isRecent } from '@/domain/recycleBin.ts'
import { escapeHtml } from '@/domain/text.ts'
import { $read } from '@/shell/backend/http.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { now } from '@/shell/time/now.ts'

/** Whether the medicine of a reminder is in the recycle bin: its doses go on counting down a stock that nobody sees. */
export async function isMedicineDeleted({ medicineId }: Pick<Remind, 'medicineId'>): Promise<boolean> {
  const deleted = medicineId ? await $read('/recycle/list', {}, { isUnseen: true }) : undefined
  return Boolean(deleted?.medicineList?.some((entry) => sameId(entry.id, medicineId) && isRecent(entry, now())))
}

/** Leads whoever has restarted a reminder to its deleted medicine. */
export async function tellDeletedMedicine(remind: Remind): Promise<void> {
  if (!(await isMedicineDeleted(remind))) return
  const question = {
    message: `「${escapeHtml(remind.medicineName)}」在药箱里已被删除，打卡扣减的余量看不到。可以在回收箱里恢复它。`,
    confirmButtonText: '去回收箱',
    cancelButtonText: '知道了',
  }
  if (await $modalOverlay.confirm(question)) void $routPush('/recycleBin')
}

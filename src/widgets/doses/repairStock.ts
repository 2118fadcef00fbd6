import { isSuccess } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import { $read } from '@/shell/backend/http.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { storeStock } from '../medicine/storeStock.ts'

/** The backend counts no dose of a medicine whose stock was never given: it gets one, and the user may try again. */
export async function repairStock(id: Id | undefined, isTaken: boolean): Promise<void> {
  if (!id) return
  const medicine = await $read('/medicine/findById', { id }, { skipBizToast: true })
  if (!medicine || Number(medicine.medicineCount)) return
  const medicineThreshold = medicine.medicineThreshold || 0
  const { data } = await storeStock(medicine, { medicineCount: 0, medicineThreshold })
  if (isSuccess(data)) ToastError(isTaken ? '检测到打卡失败，请重新打卡' : '取消失败，请重试')
}

import type { Id } from './core.ts'
import type { Medicine } from './medicine.ts'
import type { Remind } from './remind.ts'

export interface RecycleEndpoints {
  /** `updateTime` tells when each was deleted. */
  'GET /recycle/list': { data: { medicineList: Medicine[]; remindList: Remind[] } }
  /** Back into its chest, without its reminders. */
  'POST /recycle/restoreMedicine': { body: { id: Id }; data: null }
  /** With its history; a course with all its stages. */
  'POST /recycle/restoreRemind': { body: { id: Id }; data: null }
}

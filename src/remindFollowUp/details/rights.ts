import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import type { RemindShareUser } from '@/contract/remindShare.ts'

/** What somebody may do with a reminder, by his own entry among those who see it. */
export interface Rights {
  /** plan, remark and case: those of creator and taker */
  isReadOnly: boolean
  canEditPlan: boolean
  canAddRecord: boolean
  /** it was shared with him: he can leave it, but neither pause, end nor delete it */
  isMember: boolean
}

export function rightsOf(viewer: RemindShareUser | undefined, { isCutOff, isShare }: Pick<Remind, 'isCutOff' | 'isShare'>): Rights {
  const isReadOnly = !viewer || Number(viewer.shareType) === 2
  return {
    isReadOnly,
    canEditPlan: !isReadOnly && !isYes(isCutOff),
    canAddRecord: viewer?.isEdit == null || isYes(viewer.isEdit),
    isMember: viewer ? isReadOnly : isYes(isShare),
  }
}

export type MenuEntry = 'edit' | 'copy' | 'delete' | 'pause' | 'end' | 'case'

/** The menu of the page. A member finds only what he may do. */
export function menuOf(remind: Remind, { isMember, isReadOnly }: Rights): { name: string; entry: MenuEntry }[] {
  if (isMember) return [{ name: '删除', entry: 'delete' }]
  const isEnded = isYes(remind.isCutOff)
  return [
    isEnded ? { name: '复制', entry: 'copy' } : { name: '编辑', entry: 'edit' },
    { name: '删除', entry: 'delete' },
    ...(isEnded
      ? []
      : [
          { name: isYes(remind.isPause) ? '继续用药' : '暂停用药', entry: 'pause' as const },
          { name: '结束用药', entry: 'end' as const },
        ]),
    ...(remind.cases && !isReadOnly ? [{ name: '更换关联诊籍', entry: 'case' as const }] : []),
  ]
}

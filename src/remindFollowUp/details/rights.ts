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

export function rightsOf(
  viewer: RemindShareUser | undefined,
  { isCutOff, isShare }: Pick<Remind, 'isCutOff' | 'isShare'>,
): Rights {
  const isReadOnly = !viewer || Number(viewer.shareType) === 2
  return {
    isReadOnly,
    canEditPlan: !isReadOnly && !isYes(isCutOff),
    canAddRecord: viewer?.isEdit == null || isYes(viewer.isEdit),
    isMember: viewer ? isReadOnly : isYes(isShare),
  }
}

export type MenuEntry = 'edit' | 'copy' | 'delete' | 'pause' | 'end' | 'case'

interface MenuItem {
  name: MenuEntry
  text: string
  isDanger?: boolean
}

/** The menu of the page. A member finds only what he may do. */
export function menuOf(remind: Remind, { isMember, isReadOnly }: Rights): MenuItem[] {
  const leave: MenuItem = { name: 'delete', text: '删除', isDanger: true }
  if (isMember) return [leave]
  const isEnded = isYes(remind.isCutOff)
  const items: (MenuItem | false)[] = [
    isEnded ? { name: 'copy', text: '复制' } : { name: 'edit', text: '编辑' },
    leave,
    !isEnded && { name: 'pause', text: isYes(remind.isPause) ? '继续用药' : '暂停用药' },
    !isEnded && { name: 'end', text: '结束用药' },
    Boolean(remind.cases) && !isReadOnly && { name: 'case', text: '更换关联诊籍' },
  ]
  return items.filter((item) => item !== false)
}

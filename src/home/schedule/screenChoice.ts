import { readScreenType } from '@/domain/cardOrder.ts'
import type { SortMode } from '@/domain/cardOrder.ts'
import { localStore } from '@/shell/state/storage.ts'

const standard = '4,1,1'

/**
 * What the user chose in the filter sheet: order, member, view. The first reading on a device drops an order by
 * creation time, which nobody had chosen then.
 */
export function readScreenChoice() {
  const stored = localStore.get('screenType')
  const migrated = localStore.get('screenSortMigrated') === '1'
  const choice = readScreenType(stored, migrated)
  if (!migrated || !stored) {
    const [, ...others] = (stored || standard).split(',')
    localStore.set('screenType', [choice.sortMode, ...others].join())
    localStore.set('screenSortMigrated', '1')
  }
  return { ...choice, name: localStore.get('screenMember') ?? undefined }
}

/** The views as they are offered. Nothing is grouped yet in the last one: it shows the medicine cards. */
export const viewTexts = {
  '1': '药品视图',
  '4': '成员视图',
  '2': '时间视图（列表）',
  '3': '时间视图（图标）',
  '5': '分组视图',
} as const
export type ViewChoice = keyof typeof viewTexts

export function saveScreenChoice({
  sortMode,
  member,
  name,
  view,
}: {
  sortMode: SortMode
  member: number
  name?: string
  view: ViewChoice
}): void {
  localStore.set('screenType', [sortMode, member, view].join())
  nameMember(name)
}

/** The place of a member differs from day to day, his name does not. */
export function nameMember(name: string | undefined): void {
  if (name) localStore.set('screenMember', name)
  else localStore.remove('screenMember')
}

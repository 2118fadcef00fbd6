import { $modalOverlay } from './modalOverlay.ts'

/** Resolves to whether the user gives up what he has changed. */
export const askToDiscard = (): Promise<boolean> =>
  $modalOverlay.confirm({
    title: '放弃修改？',
    message: '当前修改尚未保存，退出后将丢失',
    confirmButtonText: '放弃修改',
    cancelButtonText: '继续编辑',
  })

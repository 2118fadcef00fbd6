import { $modalOverlay } from './modalOverlay.ts'
import { lastOverlay } from './overlay.ts'

let isGivenUp = false
let asked: Promise<boolean> | undefined

/** Resolves to whether the user gives up what he has changed. */
export function askToDiscard(): Promise<boolean> {
  if (isGivenUp) return Promise.resolve(true)
  return (asked = $modalOverlay.confirm({
    title: '放弃修改？',
    message: '当前修改尚未保存，退出后将丢失',
    confirmButtonText: '放弃修改',
    cancelButtonText: '继续编辑',
  }))
}

/** Until what was closed is gone, or has asked whether it may. */
const followed = () => new Promise((resolve) => window.setTimeout(resolve))

/**
 * Closes all that lies over the shown screen, for another one that can't wait, and asks before anything is lost: once,
 * where `isLost` says so, else whatever asks by itself. Resolves to whether the way is free.
 */
export async function makeWay(isLost: boolean): Promise<boolean> {
  if (isLost && !(await askToDiscard())) return false
  isGivenUp = isLost
  try {
    for (let close = lastOverlay(); close; close = lastOverlay()) {
      asked = undefined
      close()
      await followed()
      if (asked && !(await asked)) return false
      await followed()
      // It is being saved, or closes only by an answer: the other screen comes over it.
      if (lastOverlay() === close) break
    }
    return true
  } finally {
    isGivenUp = false
  }
}

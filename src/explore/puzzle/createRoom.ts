import { isSuccess, sameId } from '@/contract/core.ts'
import type { PuzzleInfo, PuzzleRoom } from '@/contract/puzzle.ts'
import { $create } from '@/shell/backend/createOnce.ts'
import { $read } from '@/shell/backend/http.ts'
import { ToastError } from '@/shell/toast/toast.ts'

/**
 * Makes a room, once also when its answer is lost. False: the user knows why. Whoever makes a room is in it. It needs no
 * picture.
 */
export async function createRoom(
  name: string,
  picture: PuzzleInfo | undefined,
  type: PuzzleRoom['type'],
): Promise<boolean> {
  const puzzleId = picture?.id
  const reply = await $create('/puzzle/room/add', { name, puzzleId, type }, async () => {
    const room = await $read('/puzzle/room/center')
    if (room === undefined) return undefined
    return room && room.name === name && room.type === type && (!picture || sameId(room.puzzleInfo?.id, puzzleId))
      ? [room]
      : []
  })
  if (reply && !isSuccess(reply)) ToastError(reply.msg)
  return isSuccess(reply)
}

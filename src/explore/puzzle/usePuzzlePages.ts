import { isSuccess } from '@/contract/core.ts'
import type { Reply } from '@/contract/core.ts'
import type { PuzzleInfo } from '@/contract/puzzle.ts'
import { $get } from '@/shell/backend/http.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { usePages } from '@/shell/backend/usePages.ts'

/** One page of the gallery's lists; undefined after a failure, which the user is told. */
export async function readPage<Data>(request: Promise<Reply<Data>>): Promise<Data | undefined> {
  const reply = await request.catch(() => undefined)
  if (isSuccess(reply)) return reply.data
  ToastError(reply?.msg || '加载失败，请重试')
  return undefined
}

/** The pictures that a puzzle can be made of. */
export const usePuzzlePictures = (pageSize: number) =>
  usePages<PuzzleInfo>(async (pageNum) => {
    const page = await readPage($get('/puzzle/info/list', { pageNum, pageSize }))
    return page && { items: page.puzzleInfoList, total: page.total }
  })

import { ref } from 'vue'
import type { PuzzleRoom } from '@/contract/puzzle.ts'
import { $get } from '@/shell/backend/http.ts'
import { usePages } from '@/shell/backend/usePages.ts'
import { readPage } from './usePuzzlePages.ts'

const everything = '全部'
const pageSize = 10
const readRooms = (pageNum: number, type: string) =>
  readPage($get('/puzzle/room/list', { pageNum, pageSize, puzzleType: type === everything ? '' : type }))

/** The rooms of the hall by category. */
export function useRoomList() {
  const activeTab = ref(everything)
  const puzzleTypeList = ref<string[]>([])

  const rooms = usePages<PuzzleRoom>(async (pageNum) => {
    const tab = activeTab.value
    const page = await readRooms(pageNum, tab)
    if (page && pageNum === 1 && tab === activeTab.value) puzzleTypeList.value = [everything, ...(page.typeList ?? [])]
    return page && { items: page.puzzleRoomList, total: page.total }
  })

  function changeActiveTabEvent(tab: string): void {
    activeTab.value = tab
    void rooms.restart()
  }

  /**
   * The room with this very code, wherever it is listed; null: there is none. Undefined: a page could not be read, or
   * nobody waits for the answer any more.
   */
  async function findRoom(code: string, isWanted: () => boolean): Promise<PuzzleRoom | null | undefined> {
    const isIt = ({ openId }: PuzzleRoom) => openId === code
    const known = rooms.items.find(isIt)
    if (known || !code) return known ?? null
    for (let pageNum = 1, seen = 0; ; pageNum++) {
      const page = await readRooms(pageNum, everything)
      if (!page || !isWanted()) return undefined
      const found = page.puzzleRoomList.find(isIt)
      if (found) return found
      seen += page.puzzleRoomList.length
      if (!page.puzzleRoomList.length || (page.total && seen >= page.total)) return null
    }
  }

  return { activeTab, puzzleTypeList, rooms, changeActiveTabEvent, findRoom }
}

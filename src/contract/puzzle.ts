import type { Id } from './core.ts'

/** A picture that a puzzle is made from. */
export interface PuzzleInfo {
  id: Id
  image: string
  /** a category in words */
  type: string
}

export interface PuzzleMember {
  id: Id
  userName: string
  /** avatar address, empty without one */
  userSculpture: string
}

/** A finished puzzle in a room's archive. */
export interface PuzzleRecord {
  id: Id
  name: string
  date: string
  puzzleInfo?: PuzzleInfo | null
}

/** One puzzle, alone or together with others. */
export interface PuzzleRoom {
  id: Id
  name: string
  /** 0 personal space, 1 collaboration room */
  type: 0 | 1
  /** by which others find it */
  openId: string
  /** none where no picture could be chosen */
  puzzleInfo?: PuzzleInfo | null
  /** pieces of the puzzle */
  totalCount?: number
  /** pieces that are lit */
  recordCount?: number
  /** those of today */
  todayCount?: number
  puzzleUserList: PuzzleMember[]
  puzzleInfoList: PuzzleRecord[]
  /** something has happened in the room since the user last looked */
  hasUpdate?: boolean
}

export interface PuzzleEndpoints {
  /** The room that the user is in; none before his first choice of a picture. */
  'GET /puzzle/room/center': { data: PuzzleRoom | null }
  /** Collaboration rooms, `pageNum` from 1. An empty `puzzleType` is all of them. */
  'GET /puzzle/room/list': {
    query: { pageNum: number; pageSize: number; puzzleType: string }
    data: { puzzleRoomList: PuzzleRoom[]; total: number; typeList: string[] }
  }
  'GET /puzzle/room/detail': { query: { id: Id }; data: PuzzleRoom }
  'GET /puzzle/info/list': {
    query: { pageNum: number; pageSize: number }
    data: { puzzleInfoList: PuzzleInfo[]; total: number }
  }
  'POST /puzzle/room/add': { body: { name: string; puzzleId?: Id; type: 0 | 1 }; data: null }
  'POST /puzzle/room/enter': { body: PuzzleRoom; data: null }
  'POST /puzzle/room/exit': { body: { id: Id }; data: null }
}

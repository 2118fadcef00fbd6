/*
 * Runs rooms in which accounts light the nine pieces of a puzzle picture. Rooms, memberships and
 * pieces are separate tables joined by the room's id, and the number of piece rows alone tells how
 * far a puzzle is. A full puzzle stays on view until the next piece is lit; only then is it
 * archived and the following picture begun. The order of the membership rows decides which room
 * gets an account's piece, so joining again changes the current room.
 */
import type { PuzzleEndpoints, PuzzleRecord, PuzzleRoom } from '../../src/contract/puzzle.ts'
import { accounts } from './accounts.ts'
import type { Account } from './accounts.ts'
import { knownPuzzles } from './catalogue/puzzles.ts'
import { serverDay } from './dates.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { handlers, known, Refusal } from './define.ts'
import { puzzleAddress } from './pictures.ts'

interface RoomRow extends Row {
  name: string
  type: 0 | 1
  openId: string
  /** place of its picture, -1: none */
  puzzle: number
  createBy: number
  archive: PuzzleRecord[]
}

interface MemberRow extends Row {
  roomId: number
  userId: number
  /** somebody else has lit a piece since he last looked */
  hasUpdate: boolean
}

interface PieceRow extends Row {
  roomId: number
  userId: number
  day: string
}

export const rooms = table<RoomRow>('puzzleRooms')
const members = table<MemberRow>('puzzleMembers')
const pieces = table<PieceRow>('puzzlePieces')
const piecesOfPuzzle = 9

/**
 * Rooms store a picture's place from 0 while the contract counts ids from 1, so place 0 goes out
 * as id 1.
 */
const infoOf = (at: number) => ({ id: at + 1, image: puzzleAddress(at), type: knownPuzzles[at]!.type })
const pictureOf = (room: RoomRow) => (room.puzzle < 0 ? null : infoOf(room.puzzle))
const membersOf = (db: Db, room: RoomRow) => db.rows(members).filter(({ roomId }) => roomId === room.id)
const piecesOf = (db: Db, room: RoomRow) => db.rows(pieces).filter(({ roomId }) => roomId === room.id)

function toRoom(db: Db, room: RoomRow, viewer: Account): PuzzleRoom {
  const lit = piecesOf(db, room)
  const inside = membersOf(db, room)
  return {
    id: room.id,
    name: room.name,
    type: room.type,
    openId: room.openId,
    puzzleInfo: pictureOf(room),
    totalCount: piecesOfPuzzle,
    recordCount: lit.length,
    todayCount: lit.filter(({ day }) => day === serverDay()).length,
    puzzleUserList: inside.flatMap(({ userId }) => {
      // A member whose account is gone is left out of the list, though his pieces still count.
      const account = db.find(accounts, userId)
      return account ? { id: userId, userName: account.userName ?? '', userSculpture: account.userSculpture ?? '' } : []
    }),
    puzzleInfoList: room.archive,
    hasUpdate: inside.some(({ userId, hasUpdate }) => userId === viewer.id && hasUpdate),
  }
}

/** The collaboration room that the user has joined last, else his own space. */
function currentRoom(db: Db, user: Account): RoomRow | undefined {
  // Memberships whose room is gone drop out here.
  const own = db
    .rows(members)
    .flatMap(({ roomId, userId }) => (userId === user.id ? (db.find(rooms, roomId) ?? []) : []))
  // With rooms of type 0, 1 and 0 joined in that order, the second one wins; without any of type 1
  // it is the last.
  return own.filter(({ type }) => type === 1).at(-1) ?? own.at(-1)
}

export function addRoom(
  db: Db,
  user: Account,
  { name, type, puzzle }: Pick<RoomRow, 'name' | 'type' | 'puzzle'>,
): RoomRow {
  const room = db.insert(rooms, { name, type, puzzle, createBy: user.id, openId: '', archive: [] })
  // The code is derived from the id, so it can only be set after the insert. Room 1 gives 7919,
  // which is `63Z` in base 36 and is padded to `00063Z`.
  room.openId = (room.id * 7919).toString(36).toUpperCase().padStart(6, '0').slice(-6)
  // Without this row `currentRoom` would not find the new room for its maker.
  db.insert(members, { roomId: room.id, userId: user.id, hasUpdate: false })
  return room
}

/**
 * The archive entry must be made before `room.puzzle` moves on, because `pictureOf` reads it.
 * Entries are numbered from 1 with the newest in front. A room without a picture archives null and
 * goes on with place 0, and the last picture is followed by the first.
 */
function finishPuzzle(db: Db, room: RoomRow, day: string): void {
  room.archive.unshift({
    id: room.archive.length + 1,
    name: `第${room.archive.length + 1}幅拼图`,
    date: day,
    puzzleInfo: pictureOf(room),
  })
  room.puzzle = (room.puzzle + 1) % knownPuzzles.length
  db.remove(pieces, ({ roomId }) => roomId === room.id)
}

/** What a room would be like if its maker had lit a piece on each of these days. */
export function lightDays(db: Db, room: RoomRow, days: string[]): void {
  for (const day of days) {
    // Checked before the insert, so nine days leave a full puzzle on view. Of ten days, the first
    // nine are archived under the date of the tenth, which lights the first piece of the next
    // puzzle.
    if (piecesOf(db, room).length >= piecesOfPuzzle) finishPuzzle(db, room, day)
    db.insert(pieces, { roomId: room.id, userId: room.createBy, day })
  }
}

/** The first dose of a day lights a piece. A finished puzzle goes into the archive, and the next one begins. */
export function lightPiece(db: Db, user: Account): void {
  const room = currentRoom(db, user)
  const day = serverDay()
  // This comes before the archiving, so a second dose on the same day cannot push a full puzzle
  // into the archive.
  if (!room || piecesOf(db, room).some((piece) => piece.userId === user.id && piece.day === day)) return
  if (piecesOf(db, room).length >= piecesOfPuzzle) finishPuzzle(db, room, day)
  db.insert(pieces, { roomId: room.id, userId: user.id, day })
  for (const member of membersOf(db, room)) member.hasUpdate = member.userId !== user.id
}

/**
 * Pages count from 1: page 2 with size 10 takes places 10 to 19. A page past the end is empty.
 */
const pageOf = <T>(list: T[], { pageNum, pageSize }: { pageNum: number; pageSize: number }): T[] =>
  list.slice((Number(pageNum) - 1) * Number(pageSize), Number(pageNum) * Number(pageSize))

export default handlers<PuzzleEndpoints>({
  'GET /puzzle/room/center': ({ db, user }) => {
    const room = currentRoom(db, user)
    if (!room) return null
    // Built before the flags are cleared, so this answer still reports the update and the next one
    // does not.
    const shown = toRoom(db, room, user)
    for (const member of membersOf(db, room)) if (member.userId === user.id) member.hasUpdate = false
    return shown
  },
  'GET /puzzle/room/list': ({ query, db, user }) => {
    const shared = db
      .rows(rooms)
      .filter(({ type }) => type === 1)
      .reverse()
    // A room without a picture has no type, so it is listed only when no type is asked for.
    const fitting = shared.filter(({ puzzle }) => !query.puzzleType || knownPuzzles[puzzle]?.type === query.puzzleType)
    return {
      puzzleRoomList: pageOf(fitting, query).map((room) => toRoom(db, room, user)),
      total: fitting.length,
      typeList: [...new Set(knownPuzzles.map(({ type }) => type))],
    }
  },
  'GET /puzzle/room/detail': ({ query, db, user }) => toRoom(db, known(db.find(rooms, query.id)), user),
  'GET /puzzle/info/list': ({ query }) => ({
    puzzleInfoList: pageOf(
      knownPuzzles.map((_, at) => infoOf(at)),
      query,
    ),
    total: knownPuzzles.length,
  }),
  'POST /puzzle/room/add': ({ body: { name, puzzleId, type }, db, user }) => {
    const puzzle = puzzleId === undefined ? -1 : Number(puzzleId) - 1
    if (!name?.trim()) throw new Refusal(401, '请输入空间名称')
    // An id of 0 also becomes -1 above, but it is refused here because an id was given.
    if (puzzleId !== undefined && !knownPuzzles[puzzle]) throw new Refusal(401, '请选择一张底图')
    addRoom(db, user, { name, type: type === 1 ? 1 : 0, puzzle })
    return null
  },
  'POST /puzzle/room/enter': ({ body, db, user }) => {
    const room = known(db.find(rooms, body.id))
    if (room.type !== 1) throw new Refusal(401, '空间不存在或已关闭')
    // Whoever enters again takes part in this room from now on.
    db.remove(members, ({ roomId, userId }) => roomId === room.id && userId === user.id)
    db.insert(members, { roomId: room.id, userId: user.id, hasUpdate: false })
    return null
  },
  'POST /puzzle/room/exit': ({ body, db, user }) => {
    const room = known(db.find(rooms, body.id))
    db.remove(members, ({ roomId, userId }) => roomId === room.id && userId === user.id)
    // The room goes with its last member, so his membership has to be removed first.
    if (!membersOf(db, room).length) db.remove(rooms, (row) => row === room)
    return null
  },
})

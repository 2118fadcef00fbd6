/*
 * Builds, from the field checks in `checks.ts`, one checker per record, which corrects the record
 * in place and returns that same object. Smaller checkers nest in larger ones, so a missing id
 * costs only the nearest list entry or nullable field around it.
 */
import { anyId, count, flagIfAny, list, numberId, record, recordIfAny, text, textIfAny } from './checks.ts'
import type { KnowledgeItem, KnowledgeLists } from './explore.ts'
import type { Plant } from './plant.ts'
import type { PuzzleInfo, PuzzleMember, PuzzleRecord, PuzzleRoom } from './puzzle.ts'

/** What replies about knowledge, plants and puzzles are checked for: see `replies.ts`. */

const knowledgeFields = {
  id: anyId,
  name: text,
  img: textIfAny,
  img1: textIfAny,
  category: textIfAny,
  flavor: textIfAny,
  purpose: textIfAny,
  effect: textIfAny,
  manu: textIfAny,
  compose: textIfAny,
  characteristic: textIfAny,
  remark: textIfAny,
  source: textIfAny,
  favoriteTime: textIfAny,
}
export const knowledgeItem = record<KnowledgeItem>(knowledgeFields)
/** Whoever asks for one entry knows its id. */
export const knowledgeEntry = record<KnowledgeItem>({ ...knowledgeFields, id: text })
/**
 * A missing list becomes an empty one; an entry without an id is dropped and the rest stay.
 */
export const knowledge = record<KnowledgeLists>({ exploreList: list(knowledgeItem), formulaList: list(knowledgeItem) })

/**
 * A `clockCount` of "12" becomes 12, and an absent one stays undefined. A null among `tags` turns
 * into an empty text, not dropped.
 */
export const plant = record<Plant>({
  id: numberId,
  name: text,
  ename: text,
  tags: list(text),
  rare: text,
  meaning: text,
  story: text,
  stages: list(text),
  clockCount: count,
  unlockMission: textIfAny,
  collectedAt: textIfAny,
  clockDate: textIfAny,
})

export const puzzleInfo = record<PuzzleInfo>({ id: anyId, image: text, type: text })
/**
 * An unreadable `puzzleInfo` becomes null, and its room or record survives.
 */
export const puzzleRoom = record<PuzzleRoom>({
  id: anyId,
  type: count,
  name: text,
  openId: text,
  puzzleInfo: recordIfAny(puzzleInfo),
  puzzleUserList: list(record<PuzzleMember>({ id: anyId, userName: text, userSculpture: text })),
  puzzleInfoList: list(
    record<PuzzleRecord>({ id: anyId, name: text, date: text, puzzleInfo: recordIfAny(puzzleInfo) }),
  ),
  hasUpdate: flagIfAny,
})

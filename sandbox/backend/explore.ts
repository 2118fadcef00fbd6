/*
 * Serves a fixed catalogue of herbs, medicines and formulas, and keeps each account's favourites
 * and error reports. The catalogue is joined into `entries` once at load, where each entry gets
 * its id and type. Only favourites and reports are stored; a favourite holds just the entry's id,
 * and the text is looked up on each request. Replies pass through `toEntry` for the favourite
 * mark, or through `inLists` where formulas go into a list of their own.
 */
import type { ExploreEndpoints, KnowledgeItem, KnowledgeLists } from '../../src/contract/explore.ts'
import type { Account } from './accounts.ts'
import { knownFormulas } from './catalogue/formulas.ts'
import { knownHerbs } from './catalogue/herbs.ts'
import { medicineTexts } from './catalogue/medicineTexts.ts'
import { serverTime } from './dates.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { handlers, known } from './define.ts'
import { knowledgeAddress } from './pictures.ts'

interface ReportRow extends Row {
  userId: number
  type: string
  remark: string
  name: string
  createTime: string
}

interface FavoriteRow extends Row {
  userId: number
  /** of an entry: no two have the same id, whatever their kinds */
  entry: number
  /**
   * Kept from the first time the entry was marked, since adding it again changes nothing.
   */
  favoriteTime: string
}

const reports = table<ReportRow>('errorReports')
export const favorites = table<FavoriteRow>('favorites')

/**
 * An id is the start of its kind plus the position: the third herb is 3, the third medicine 2003,
 * the third formula 4003. This keeps ids apart while there are at most 2000 herbs and 2000
 * medicines. Stored favourites refer to these ids, so new entries belong at the end of their list;
 * one put in the middle would shift those behind it.
 */
const entries: (KnowledgeItem & { id: number; type: 1 | 2 | 3 })[] = [
  ...knownHerbs.map(({ icon, ...herb }, at) => ({
    ...herb,
    id: 1 + at,
    type: 1 as const,
    img: knowledgeAddress(icon, '成品'),
    img1: knowledgeAddress(icon, '药材'),
  })),
  ...medicineTexts.map((medicine, at) => ({
    ...medicine,
    id: 2001 + at,
    type: 2 as const,
    img1: knowledgeAddress('pill', '药品'),
  })),
  ...knownFormulas.map((formula, at) => ({
    ...formula,
    id: 4001 + at,
    type: 3 as const,
    img: knowledgeAddress('teapot', '方剂'),
  })),
]

/**
 * Returns the stored row itself, which `cancelFavorite` relies on to remove it by identity.
 */
const favoriteOf = (db: Db, user: Account, id: number) =>
  db.rows(favorites).find(({ userId, entry }) => userId === user.id && entry === id)

/**
 * Copies the entry, because `entries` is shared by all accounts and the mark belongs to one.
 */
const toEntry = (db: Db, user: Account, entry: KnowledgeItem): KnowledgeItem => ({
  ...entry,
  favoriteStatus: favoriteOf(db, user, Number(entry.id)) ? 1 : 0,
})

const inLists = (list: KnowledgeItem[]): KnowledgeLists => ({
  exploreList: list.filter(({ type }) => type !== 3),
  formulaList: list.filter(({ type }) => type === 3),
})

/**
 * Ids from a query are text, hence the conversion. An id outside the catalogue is refused with
 * 1004.
 */
const entryOf = (id: unknown) => known(entries.find((entry) => entry.id === Number(id)))

/** Some entries that change with the day. */
const ofToday = (count: number) => {
  // Moves on by `count` entries a day. With 100 entries and a count of 8, day 20,000 starts at
  // 160,000 % 100 = 0 and the next day at 8. The day changes at midnight UTC, which is 08:00 on
  // the server's clock.
  const first = (Math.floor(Date.now() / 86_400_000) * count) % entries.length
  // The doubled list lets the slice run past the end: from 96 of 100 it takes 96 to 99 and then 0
  // to 3.
  return [...entries, ...entries].slice(first, first + count)
}

/**
 * Favourites come newest first: rows lie in the order of their creation, and the mapped copy is
 * reversed, not the table.
 */
export default handlers<ExploreEndpoints>({
  'GET /explore/indexCarouselList': ({ db, user }) => inLists(ofToday(8).map((entry) => toEntry(db, user, entry))),
  'GET /explore/indexRecommendList': ({ db, user }) =>
    inLists(entries.filter(({ type }) => type !== 2).map((entry) => toEntry(db, user, entry))),
  'GET /explore/medicineList': ({ query: { page, page_size, category }, db, user }) => {
    // Filtered before paging, so that `count` on each item tells the size of the whole category
    // and not of the page.
    const list = entries.filter((entry) => entry.type === 2 && entry.category === category)
    // Pages count from 1: page 2 with a size of 20 starts at 20. A page beyond the end is empty.
    const from = (Number(page) - 1) * Number(page_size)
    return list
      .slice(from, from + Number(page_size))
      .map((entry) => ({ ...toEntry(db, user, entry), count: list.length }))
  },
  'GET /explore/searchName': ({ query, db, user }) =>
    inLists(entries.filter(({ name }) => name.includes(query.name.trim())).map((entry) => toEntry(db, user, entry))),
  'GET /explore/findById': ({ query, db, user }) => toEntry(db, user, entryOf(query.id)),
  'GET /explore/findFormulaById': ({ query, db, user }) => toEntry(db, user, entryOf(query.id)),

  'GET /explore/favoriteList': ({ db, user }) =>
    inLists(
      db
        .rows(favorites)
        .filter(({ userId }) => userId === user.id)
        .map(({ entry, favoriteTime }) => ({ ...entryOf(entry), favoriteStatus: 1 as const, favoriteTime }))
        .reverse(),
    ),
  'POST /explore/addFavorite': ({ query, db, user }) => {
    // Refuses an unknown id before anything is stored, as `favoriteList` would later fail on an
    // entry it cannot find.
    const { id } = entryOf(query.id)
    if (!favoriteOf(db, user, id)) db.insert(favorites, { userId: user.id, entry: id, favoriteTime: serverTime() })
    return null
  },
  'POST /explore/cancelFavorite': ({ query, db, user }) => {
    // If the entry is no favourite, the lookup gives undefined, which equals no row, and nothing
    // is removed.
    db.remove(favorites, (row) => row === favoriteOf(db, user, Number(query.id)))
    return null
  },
  'POST /explore/addWrongDesc': ({ body: { type, remark, name }, db, user }) => {
    db.insert(reports, { userId: user.id, type, remark, name, createTime: serverTime() })
    return null
  },
})

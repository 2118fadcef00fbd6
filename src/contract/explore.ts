import type { Id } from './core.ts'

/** 1 Chinese herb, 2 western medicine, 3 formula */
export type KnowledgeType = 1 | 2 | 3

/** An entry of the knowledge base. Any field but the first three may be missing. */
export interface KnowledgeItem {
  id: Id
  type: KnowledgeType | `${KnowledgeType}`
  name: string
  /** addresses of pictures, as every further field whose name contains "img" */
  img?: string
  img1?: string
  category?: string
  /** herbs: nature, taste and meridians */
  flavor?: string
  /** functions and indications */
  purpose?: string
  /** herbs, western medicines: pharmacology; formulas: efficacy */
  effect?: string
  /** herbs: where they come from */
  manu?: string
  /** composition: a formula's ingredients with their amounts, "桂枝:三两,芍药:三两" */
  compose?: string
  /** formulas: features of the composition */
  characteristic?: string
  /** cautions */
  remark?: string
  /** formulas: the classical work, or "未知" */
  source?: string
  /** 1: among the user's favourites */
  favoriteStatus?: 0 | 1
  /** favourites only */
  favoriteTime?: string
  /** list of western medicines only: how many the category has */
  count?: number
}

/** Herbs and western medicines in one list, formulas in the other. */
export interface KnowledgeLists {
  exploreList: KnowledgeItem[]
  formulaList: KnowledgeItem[]
}

export interface ExploreEndpoints {
  'GET /explore/indexCarouselList': { data: KnowledgeLists }
  'GET /explore/indexRecommendList': { query: { page: 1 }; data: KnowledgeLists }
  'GET /explore/medicineList': {
    query: { page: number; page_size: number; category: string; type: 2 }
    data: KnowledgeItem[]
  }
  'GET /explore/searchName': { query: { name: string }; data: KnowledgeLists }
  /** A herb. */
  'GET /explore/findById': { query: { id: Id }; data: KnowledgeItem }
  /** An entry of any other kind. */
  'GET /explore/findFormulaById': { query: { id: Id }; data: KnowledgeItem }
  'GET /explore/favoriteList': { data: KnowledgeLists }
  'POST /explore/addFavorite': { query: { id: Id; type: KnowledgeItem['type'] }; data: null }
  'POST /explore/cancelFavorite': { query: { id: Id; type: KnowledgeItem['type'] }; data: null }
  /** Reports an error in a text: the causes joined by ",", and "药物原理-" or a kind of entry before its name. */
  'POST /explore/addWrongDesc': { body: { type: string; remark: string; name: string }; data: null }
}

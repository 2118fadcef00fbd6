import type { Id } from './core.ts'

export type QualitativeType = 'glucose' | 'pressure' | 'Bloodlipids' | 'heartRate' | 'weight' | 'bodyTemper' | 'custom'

/** One measured value of one field; the values of one reading share time and situation. */
export interface FlagRecord {
  id: number
  /** the number as entered */
  fieldVal: string
  /** when it was measured; read `createTime` where it is missing */
  valCreateTime?: string
  createTime: string
  /** measuring situation; empty: none ("整体") */
  tagId: Id
  tagName?: string
  remark: string
  /** goal in force when it was recorded, as centre and half-width */
  target: number | string
  fluctuation: number | string
}

/** One measured field of a template. */
export interface QualitativeField {
  id: number
  /** "admin": it comes with the application */
  createBy?: Id
  /** may carry a note in brackets, dropped where it serves as a label */
  fieldName: string
  /** empty or "单位": none */
  unit: string
  /** centre of the range */
  target: number | string
  /** half-width of the range; 0: the goal is the single value `target` */
  fluctuation: number | string
  /** in a tracked indicator: every value, oldest first */
  fieldValList?: FlagRecord[]
}

/** A measuring situation, such as "空腹". */
export interface SceneTag {
  id: Id
  tagName: string
  /** suggested range, where it differs from the field's */
  target?: number
  fluctuation?: number
}

/** A template: what an indicator measures. */
export interface Qualitative {
  id: number
  name: string
  type: QualitativeType
  /** "admin": offered to every user; else the account id of its owner */
  createBy: Id
  /** 2: measured in numbers */
  qualitativeType: number
  fieldList: QualitativeField[]
  tagList: SceneTag[]
  /** in a tracked indicator: the situations chosen */
  selectTagList?: SceneTag[]
}

/** An indicator that the user tracks. */
export interface Flag {
  id: number
  /** the user's own name for it; show the template's where it is empty */
  name: string
  qualitativeId: Id
  /** its template, with this indicator's goals and values */
  qualitative: Qualitative
  /** "90-140/60-90": one range a field */
  target: string
  /** days from `createTime` to the target date */
  reachTime: number | string
  reachReward: string
  createTime: string
  createBy: Id
  /** order in lists, written by no screen here */
  isTop?: number | boolean
  pinned?: number | boolean
  topFlag?: number | boolean
  pinSort?: number
  topSort?: number
}

/** A field with a value or a goal of its own, as sent; `tagId` makes it that of one situation. */
export interface FieldRow extends Omit<Partial<QualitativeField>, 'id'> {
  id: Id
  flagId?: Id
  fieldVal?: string | number
  /** goal in force for this value */
  valTarget?: string | number
  valFluctuation?: string | number
  tagId?: Id
  remark?: string
  /** when it was measured; now, where it is missing */
  valCreateTime?: string
}

export interface QualitativeEndpoints {
  /** The templates of the system and the user's own. */
  'GET /qualitative/getQualitativeList': { data: Qualitative[] }
  'GET /qualitative/getFlagList': { data: Flag[] }
  'GET /qualitative/getFlagById': { query: { id: Id }; data: Flag | null }
  /** Tracks an indicator; `id` 0 makes its template first. The rows' values become the first ones. */
  'POST /qualitative/addQualitative': {
    body: Partial<Omit<Qualitative, 'id' | 'fieldList'>> & {
      id: Id
      name: string
      flagName?: string
      fieldList: (Omit<FieldRow, 'id'> & { id?: Id })[]
      target?: string
      reachTime?: number | string
      reachReward?: string
    }
    data: { flagId: Id; id: Id }
  }
  /** Name and units of a template. With `flagId` instead: new current values of that indicator. */
  'POST /qualitative/updateQualitative': {
    body: Partial<Omit<Qualitative, 'id' | 'fieldList'>> & { id: Id; flagId?: Id; fieldList?: FieldRow[] }
    data: null
  }
  'POST /qualitative/deleteQualitative': { body: { id: Id }; data: null }
  /** Range text, reach time and reward, and with `fieldList` the goals of fields and situations. */
  'POST /qualitative/updateFlag': {
    body: Partial<Omit<Flag, 'id'>> & { id: Id; fieldList?: FieldRow[] }
    data: null
  }
  /** Deletes the indicator with all its values; the template stays. */
  'POST /qualitative/deleteFlag': { body: { id: Id }; data: null }
  /** One value a row; `id` and `flagId` are both the indicator's. */
  'POST /qualitative/addQualitativeVal': {
    body: Partial<Omit<Qualitative, 'id' | 'fieldList'>> & { id: Id; flagId: Id; tagId?: Id; fieldList: FieldRow[] }
    data: null
  }
  /** `createTime` is the new time of measuring. */
  'POST /qualitative/updateQualitativeVal': {
    body: { id: Id; fieldVal: string; createTime: string; remark: string; tagId: Id }[]
    data: null
  }
  'POST /qualitative/deleteQualitativeVal': { body: { id: Id }; data: null }
}

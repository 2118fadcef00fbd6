/*
 * Stores health indicators, their goals and their measured values, and joins them with a template
 * on reading. Templates are either presets from the catalogue, which are not in the database, or
 * rows of the account's own. `addFlag` creates an indicator from a template, `addValues` appends
 * measurements, and `toFlag` puts template, goals and values together for a reply. `flagFor`
 * settles who may see an indicator and has to run before the others are given its row.
 */
import type { Id } from '../../src/contract/core.ts'
import type { FieldRow, Flag, FlagRecord, Qualitative } from '../../src/contract/qualitative.ts'
import type { Account } from './accounts.ts'
import { caseFlags, casesOf } from './caseStore.ts'
import { presetIndicators } from './catalogue/indicators.ts'
import { serverTime } from './dates.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { known } from './define.ts'

/**
 * The aim for one field of the template, in one situation or in general.
 */
interface Goal {
  fieldId: number
  /** 0: whatever the situation */
  tagId: number
  /**
   * An empty text when no target was given, which is not the same as 0.
   */
  target: number | string
  fluctuation: number | string
}

/**
 * Stored with the id of its template only; `toFlag` fills in `qualitative` on reading, so later
 * changes to the template show up in existing indicators.
 */
export interface FlagRow extends Row, Omit<Flag, 'qualitative'> {
  qualitativeId: number
  createBy: number
  goals: Goal[]
}

/**
 * The name of the tag is not stored but looked up in the template on reading.
 */
interface ValueRow extends Row, Omit<FlagRecord, 'tagName'> {
  flagId: number
  fieldId: number
  /**
   * The time by which values are sorted. It may be sent with the value and otherwise equals
   * `createTime`.
   */
  valCreateTime: string
}

/** Everybody shares the preset templates, so a user's own names and units for them are kept beside. */
interface ChangeRow extends Row {
  userId: number
  qualitativeId: number
  name: string
  /**
   * By the id of the field, as text.
   */
  units: Record<string, string>
}

/**
 * Only templates that accounts made themselves. Preset ids must not coincide with the ids of these
 * rows, since `changeTemplate` tells the two kinds apart by looking here.
 */
export const templates = table<Qualitative & { createBy: number }>('indicatorTemplates')
const templateChanges = table<ChangeRow>('indicatorTemplateChanges')
export const flags = table<FlagRow>('flags')
export const flagValues = table<ValueRow>('flagValues')

/** The preset templates and the account's own. */
export function templatesOf(db: Db, userId: number): Qualitative[] {
  const changes = db.rows(templateChanges).filter((row) => row.userId === userId)
  const presets = presetIndicators.map((preset) => {
    const change = changes.find(({ qualitativeId }) => qualitativeId === preset.id)
    // This is the shared preset itself, not a copy, so callers must not change what they get in
    // place.
    if (!change) return preset
    // A unit that was cleared is an empty text and stays empty; only a field without an entry
    // falls back to the preset's unit.
    const fieldList = preset.fieldList.map((field) => ({ ...field, unit: change.units[field.id] ?? field.unit }))
    return { ...preset, name: change.name, fieldList }
  })
  return [...presets, ...db.rows(templates).filter(({ createBy }) => createBy === userId)]
}

/** A user's name and units of a template; of his own, the names of its fields as well. */
export function changeTemplate(
  db: Db,
  userId: number,
  template: Qualitative,
  name: string,
  fields: readonly FieldRow[],
): void {
  // Rows with a `tagId` are skipped, so the unit comes from a field's general row. A row without a
  // unit counts as an empty one.
  const units = Object.fromEntries(fields.filter(({ tagId }) => !tagId).map(({ id, unit = '' }) => [id, unit]))
  // Found only for a template of the database, which is changed in place. A preset goes on to the
  // change row below.
  const own = db.find(templates, template.id)
  if (own) {
    own.name = name
    for (const field of own.fieldList) {
      field.unit = units[field.id] ?? field.unit
      // An empty name keeps the old one, unlike an empty unit, which is taken over.
      field.fieldName = fields.find(({ id }) => Number(id) === field.id)?.fieldName || field.fieldName
    }
    return
  }
  // Replaces the earlier change, so each user has at most one per template and `templatesOf` finds
  // the latest.
  db.remove(templateChanges, (row) => row.userId === userId && row.qualitativeId === template.id)
  db.insert(templateChanges, { userId, qualitativeId: template.id, name, units })
}

export const flagsOf = (db: Db, user: Account) => db.rows(flags).filter(({ createBy }) => createBy === user.id)

/** The indicator, if it is the account's own or bound to a case that the account sees. */
export function flagFor(db: Db, user: Account, id: Id): FlagRow {
  const flag = known(db.find(flags, id))
  // A function, so that the cases are searched only when the indicator belongs to somebody else.
  const shared = () => new Set(db.rows(caseFlags).flatMap(({ flagId, caseId }) => (flagId === flag.id ? [caseId] : [])))
  // A missing right is answered with 1004 like a missing row, so the reply does not tell that the
  // indicator exists.
  return known(flag.createBy === user.id || casesOf(db, user).some((row) => shared().has(row.id)) ? flag : undefined)
}

/** The indicator with its template, goals and values, the oldest value first. */
export function toFlag(db: Db, { goals, ...flag }: FlagRow): Flag | undefined {
  // Looked up for the creator and not for the viewer, so everyone who sees the indicator through a
  // case gets the creator's names and units.
  const template = templatesOf(db, flag.createBy).find(({ id }) => id === flag.qualitativeId)
  // Without its template an indicator cannot be shown. Callers have to expect undefined.
  if (!template) return undefined
  // Values of the same time keep the order in which they were added, since ids only rise. `filter`
  // has made a new array, so the table is not reordered.
  const values = db
    .rows(flagValues)
    .filter(({ flagId }) => flagId === flag.id)
    .sort((a, b) => a.valCreateTime.localeCompare(b.valCreateTime) || a.id - b.id)
  const tagName = (id: Id) => template.tagList.find((tag) => tag.id === Number(id))?.tagName ?? ''
  const fieldList = template.fieldList.map((field) => {
    // The general goal replaces the field's own target and fluctuation; without one, those of the
    // template stand. Goals for a single situation are passed over here.
    const { target, fluctuation } = goals.find(({ fieldId, tagId }) => fieldId === field.id && !tagId) ?? field
    const own = values.filter(({ fieldId }) => fieldId === field.id)
    return {
      ...field,
      target,
      fluctuation,
      fieldValList: own.map((value) => ({ ...value, tagName: tagName(value.tagId) })),
    }
  })
  // The selected tags are not stored but follow from the goals: a tag counts as selected once a
  // goal names it.
  const chosen = new Set(goals.map(({ tagId }) => tagId))
  const selectTagList = template.tagList.filter(({ id }) => chosen.has(Number(id)))
  return { ...flag, qualitative: { ...template, fieldList, selectTagList } }
}

/**
 * Turns ids from a form into numbers, so that they can be compared strictly. A row with id "7" and
 * an empty tag becomes field 7, tag 0.
 */
export const toGoals = (rows: FieldRow[]): Goal[] =>
  rows.map(({ id, tagId, target = '', fluctuation = '' }) => ({
    fieldId: Number(id),
    tagId: Number(tagId) || 0,
    target,
    fluctuation,
  }))

/** One value a row, with the goal that was in force; a row without a value is no measurement. */
export function addValues(db: Db, flag: FlagRow, rows: FieldRow[], createTime = serverTime()): void {
  for (const row of rows) {
    // A measured 0 becomes the text "0" and is kept. Only null, undefined and blanks are skipped.
    const fieldVal = String(row.fieldVal ?? '').trim()
    if (!fieldVal) continue
    // The target is copied into the row, so changing the goal later leaves past values with the
    // old one. `valTarget` goes before `target`, and an empty text in it is kept.
    db.insert(flagValues, {
      flagId: flag.id,
      fieldId: Number(row.id),
      fieldVal,
      valCreateTime: row.valCreateTime || createTime,
      createTime,
      tagId: Number(row.tagId) || '',
      remark: row.remark ?? '',
      target: row.valTarget ?? row.target ?? '',
      fluctuation: row.valFluctuation ?? row.fluctuation ?? '',
    })
  }
}

/**
 * `values` may override the name, target text and goals, but not the template, owner and creation
 * time, which follow it. The default target text gives one range per field: 120 with a fluctuation
 * of 10 and 80 with 5 make "110-130/75-85".
 */
export function addFlag(db: Db, user: Account, template: Qualitative, values: Partial<FlagRow>): FlagRow {
  return db.insert(flags, {
    name: '',
    target: template.fieldList
      .map(({ target, fluctuation }) => `${round(+target - +fluctuation)}-${round(+target + +fluctuation)}`)
      .join('/'),
    reachTime: 36_500,
    reachReward: '',
    goals: toGoals(template.fieldList),
    ...values,
    qualitativeId: template.id,
    createBy: user.id,
    createTime: serverTime(),
  })
}

/**
 * Keeps three decimals, which hides the remainders of binary fractions: 0.2 + 0.1 gives
 * 0.30000000000000004 and becomes 0.3.
 */
const round = (value: number) => Math.round(value * 1000) / 1000

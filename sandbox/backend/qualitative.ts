/*
 * Answers the requests about health indicators: templates that say which fields are measured, the
 * indicators that accounts track by them, and the values over time. Adding an indicator settles
 * its template first, then stores the indicator with its goals and last its first values, because
 * each step needs ids from the one before.
 */
import type { FieldRow, QualitativeEndpoints, QualitativeField } from '../../src/contract/qualitative.ts'
import { caseFlags } from './caseStore.ts'
import { handlers, known, Refusal } from './define.ts'
import {
  addFlag,
  addValues,
  changeTemplate,
  flagFor,
  flags,
  flagsOf,
  flagValues,
  templates,
  templatesOf,
  toFlag,
  toGoals,
} from './flagStore.ts'

/**
 * What a row leaves out counts as unchanged, whereas an empty unit or name is a change.
 */
const isRenamed = (field: QualitativeField, { unit = field.unit, fieldName = field.fieldName }: Partial<FieldRow>) =>
  unit !== field.unit || fieldName !== field.fieldName

export default handlers<QualitativeEndpoints>({
  'GET /qualitative/getQualitativeList': ({ db, user }) => templatesOf(db, user.id),
  'GET /qualitative/getFlagList': ({ db, user }) => flagsOf(db, user).flatMap((flag) => toFlag(db, flag) ?? []),
  'GET /qualitative/getFlagById': ({ query, db, user }) => toFlag(db, flagFor(db, user, query.id)) ?? null,

  'POST /qualitative/addQualitative': ({ body, db, user }) => {
    const { id, name, flagName = '', target, reachTime, reachReward, fieldList: rows } = body
    let template = templatesOf(db, user.id).find((row) => row.id === Number(id))
    if (!template) {
      // A missing id or 0 asks for a new template; any other id has to be found.
      if (Number(id)) throw new Refusal(1004, '数据不存在')
      // Inserted without fields at first, since their ids are built from the template's own:
      // template 12 gets fields 120, 121 and so on.
      template = db.insert(templates, {
        name,
        type: 'custom',
        createBy: user.id,
        qualitativeType: 2,
        fieldList: [],
        tagList: [],
      })
      const { id: templateId } = template
      template.fieldList = rows.map(({ fieldName = '', unit = '', target = '', fluctuation = 0 }, index) => ({
        id: templateId * 10 + index,
        fieldName,
        unit,
        target,
        fluctuation,
      }))
    } else if (
      rows.some((row) => template!.fieldList.some((field) => field.id === Number(row.id) && isRenamed(field, row)))
    ) {
      // Reached only when a row renames a field or its unit, so tracking an unchanged template
      // does not touch it. The template's own name is passed, which means that `name` in the body
      // has no effect here.
      changeTemplate(
        db,
        user.id,
        template,
        template.name,
        rows.map((row) => ({ ...row, id: row.id! })),
      )
    }
    const { fieldList } = template
    // Rows of a new template bring no ids and take them by place, which works because `fieldList`
    // was built from the same rows in the same order.
    const measured = rows.map((row, index) => ({ ...row, id: row.id || fieldList[index]!.id }))
    const chosen = { name: flagName, target, reachTime, reachReward, goals: toGoals(measured) }
    // Drops only what is undefined; an empty name or target is still passed on.
    const given = Object.fromEntries(Object.entries(chosen).filter(([, value]) => value !== undefined))
    const flag = addFlag(db, user, template, given)
    addValues(db, flag, measured)
    return { flagId: flag.id, id: template.id }
  },
  'POST /qualitative/updateQualitative': ({ body, db, user }) => {
    // With a `flagId`, both ids are the indicator's and the rows are its new current values.
    if (body.flagId) {
      addValues(db, flagFor(db, user, body.flagId), body.fieldList ?? [])
      return null
    }
    const template = known(templatesOf(db, user.id).find(({ id }) => id === Number(body.id)))
    changeTemplate(db, user.id, template, body.name || template.name, body.fieldList ?? template.fieldList)
    return null
  },
  'POST /qualitative/deleteQualitative': ({ body, db, user }) => {
    const template = db.find(templates, body.id)
    // This also refuses an unknown id, because the creator is then undefined.
    if (template?.createBy !== user.id) throw new Refusal(401, '只能删除自己创建的指标')
    // Looks at the indicators of all accounts, since any of them may point to this template.
    if (db.rows(flags).some(({ qualitativeId }) => qualitativeId === template.id))
      throw new Refusal(401, '该指标正在使用中')
    db.remove(templates, (row) => row === template)
    return null
  },

  'POST /qualitative/updateFlag': ({ body, db, user }) => {
    const flag = flagFor(db, user, body.id)
    const { name = flag.name, target = flag.target, reachTime = flag.reachTime, reachReward = flag.reachReward } = body
    // Without a `fieldList` the last source is undefined, which `Object.assign` skips, so the
    // goals stay. A given list replaces them as a whole.
    Object.assign(flag, { name, target, reachTime, reachReward }, body.fieldList && { goals: toGoals(body.fieldList) })
    return null
  },
  'POST /qualitative/deleteFlag': ({ body, db, user }) => {
    const { id } = known(flagsOf(db, user).find((flag) => flag.id === Number(body.id)))
    db.remove(flags, (flag) => flag.id === id)
    // Values and links to cases hold the indicator's id and would otherwise point to nothing.
    db.remove(flagValues, ({ flagId }) => flagId === id)
    db.remove(caseFlags, ({ flagId }) => flagId === id)
    return null
  },

  'POST /qualitative/addQualitativeVal': ({ body, db, user }) => {
    addValues(db, flagFor(db, user, body.flagId ?? body.id), body.fieldList)
    return null
  },
  'POST /qualitative/updateQualitativeVal': ({ body, db, user }) => {
    // A reading may lack the value of a field: such an entry has no id.
    for (const { id, fieldVal, createTime, remark, tagId } of body.filter((entry) => entry.id)) {
      const value = known(db.find(flagValues, id))
      // A value knows its owner only through its indicator, so the account is matched there before
      // anything is written.
      flagFor(db, user, value.flagId)
      // The one time that is sent sets both times of the value; without it both stay.
      const times = createTime ? { createTime, valCreateTime: createTime } : {}
      // A tag of `'4'` is stored as 4, and a missing tag or 0 as an empty text.
      Object.assign(value, { fieldVal, remark, tagId: Number(tagId) || '' }, times)
    }
    return null
  },
  'POST /qualitative/deleteQualitativeVal': ({ body, db, user }) => {
    const value = known(db.find(flagValues, body.id))
    flagFor(db, user, value.flagId)
    db.remove(flagValues, (row) => row === value)
    return null
  },
})

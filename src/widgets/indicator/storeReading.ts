import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id, Reply } from '@/contract/core.ts'
import type { FieldRow, Flag, FlagRecord, Qualitative } from '@/contract/qualitative.ts'
import { isBlank } from '@/domain/indicators.ts'
import type { Reading } from '@/domain/readings.ts'
import { $create } from '@/shell/backend/createOnce.ts'
import { $post, $read, postInDoubt } from '@/shell/backend/http.ts'
import { isCarriedOut } from '@/shell/backend/isCarriedOut.ts'
import { areMeant } from './areMeant.ts'

/** An indicator as it was read before the change: values that it holds are not new ones. */
type Tracked = Pick<Flag, 'id' | 'qualitative'>

/** "doubled": the old reading is still there beside the new one. Undefined: not stored, and the user knows why. */
type Outcome = 'stored' | 'doubled' | Reply<unknown> | undefined

/** What to tell after "doubled". */
export const storedTwice = '已保存，但原来的记录没有删除，请手动删除'

/**
 * Stores the rows of the record form as one reading of an indicator, once, also when the answer is lost. `replaced` are
 * values that go when the new ones are there.
 */
export async function storeReading(flag: Tracked, rows: FieldRow[], replaced?: readonly Id[]): Promise<Outcome> {
  return (await areMeant(flag.qualitative.type, rows)) ? addReading(flag, rows, replaced) : undefined
}

/** The same for values of which the user was asked already. */
export async function addReading(
  { id, qualitative }: Tracked,
  fieldList: FieldRow[],
  replaced: readonly Id[] = [],
): Promise<Outcome> {
  const tagId = fieldList[0]?.tagId
  // Years of values need not travel with a new one.
  const rows = fieldList.map(({ fieldValList: _earlier, ...row }) => row)
  const body = { ...qualitative, fieldList: rows, flagId: id, id, ...(tagId ? { tagId } : {}) }
  const before = valueIds(qualitative)
  const reply = await $create('/qualitative/addQualitativeVal', body, async () => {
    const stored = await $read('/qualitative/getFlagById', { id })
    return stored ? newValues(stored.qualitative, before, fieldList) : undefined
  })
  if (!isSuccess(reply)) return reply
  return !replaced.length || (await removeValues(id, replaced)) ? 'stored' : 'doubled'
}

/** Gives a stored reading what the record form holds now. A field that it lacked gets its value. */
export async function correctReading(
  flag: Tracked,
  { tagId: scene, values }: Reading,
  rows: FieldRow[],
): Promise<Outcome> {
  if (!(await areMeant(flag.qualitative.type, rows))) return undefined
  const tagId = rows[0]?.tagId ?? ''
  // The range of a situation is kept with its newest value: one that comes from elsewhere would bring another along.
  const isMoved = !isBlank(tagId) && !sameId(tagId, scene)
  const storedFor = (row: FieldRow) =>
    isMoved ? undefined : values.find(({ field }) => sameId(field.id, row.id))?.value

  const changed = rows.flatMap((row) => {
    const { id } = storedFor(row) ?? {}
    return id
      ? { id, fieldVal: String(row.fieldVal), createTime: row.valCreateTime ?? '', remark: row.remark ?? '', tagId }
      : []
  })
  if (changed.length) {
    const response = await $post('/qualitative/updateQualitativeVal', changed).catch(() => undefined)
    if (!isSuccess(response?.data)) return response?.data
  }
  const added = rows.filter((row) => !storedFor(row))
  return added.length ? addReading(flag, added, isMoved ? values.map(({ value }) => value.id) : []) : 'stored'
}

/** Deletes values of an indicator. True once all are gone. */
export async function removeValues(flagId: Id, ids: readonly Id[]): Promise<boolean> {
  const isGone = async (id: Id) => {
    const flag = await $read('/qualitative/getFlagById', { id: flagId })
    return Boolean(flag) && !valueIds(flag!.qualitative).has(String(id))
  }
  const removals = ids.map((id) =>
    isCarriedOut(postInDoubt('/qualitative/deleteQualitativeVal', { id }), () => isGone(id)),
  )
  return (await Promise.all(removals)).every(Boolean)
}

const valueIds = ({ fieldList }: Qualitative): Set<string> =>
  new Set(fieldList.flatMap(({ fieldValList }) => (fieldValList ?? []).map(({ id }) => String(id))))

function newValues({ fieldList }: Qualitative, before: ReadonlySet<string>, rows: readonly FieldRow[]) {
  const [first] = rows
  const values = fieldList.find(({ id }) => sameId(id, first?.id))?.fieldValList ?? []
  const isSame = ({ fieldVal, tagId }: FlagRecord) =>
    Number(fieldVal) === Number(first?.fieldVal) && String(tagId ?? '') === String(first?.tagId ?? '')
  return values.filter((value) => !before.has(String(value.id)) && isSame(value))
}

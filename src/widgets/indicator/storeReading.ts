import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id, Reply } from '@/contract/core.ts'
import type { FieldRow, Flag, Qualitative } from '@/contract/qualitative.ts'
import { $create } from '@/shell/create.ts'
import { $read } from '@/shell/http.ts'

/**
 * Stores the rows of the record form as one reading of an indicator, once, also when the answer is lost. Resolves to
 * "stored", to a refusal, or to undefined when the user has been told already.
 *
 * `flag` is the indicator as it was read before the reading: values that it holds are not the new one.
 */
export async function storeReading(
  { id, qualitative }: Pick<Flag, 'id' | 'qualitative'>,
  fieldList: FieldRow[],
  scene: Id | undefined = '',
): Promise<'stored' | Reply<unknown> | undefined> {
  const tagId = scene || fieldList[0]?.tagId
  // Years of values need not travel with a new one.
  const rows = fieldList.map(({ fieldValList: _earlier, ...row }) => row)
  const body = { ...qualitative, fieldList: rows, flagId: id, id, ...(tagId ? { tagId } : {}) }
  const before = valueIds(qualitative)
  const reply = await $create('/qualitative/addQualitativeVal', body, async () => {
    const stored = await $read('/qualitative/getFlagById', { id })
    return stored ? newValues(stored.qualitative, before, fieldList) : undefined
  })
  return isSuccess(reply) ? 'stored' : reply
}

const valueIds = ({ fieldList }: Qualitative): Set<string> =>
  new Set(fieldList.flatMap(({ fieldValList }) => (fieldValList ?? []).map(({ id }) => String(id))))

function newValues({ fieldList }: Qualitative, before: ReadonlySet<string>, rows: readonly FieldRow[]) {
  const [first] = rows
  const values = fieldList.find(({ id }) => sameId(id, first?.id))?.fieldValList ?? []
  return values.filter(({ id, fieldVal }) => !before.has(String(id)) && Number(fieldVal) === Number(first?.fieldVal))
}

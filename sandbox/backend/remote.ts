/*
 * Answers drug lookups out of the built-in catalogue: what a code stands for, the effect text of a
 * name and the interactions between medicines, each worked out from the request alone, with
 * nothing stored between calls.
 */
import type { RemoteEndpoints } from '../../src/contract/remote.ts'
import { effectText, findByCode, findByName, interactionOf, interactionsOf, toRecognition } from './catalogue/lookUp.ts'
import { knownMedicines } from './catalogue/medicines.ts'
import { handlers, Refusal } from './define.ts'

const gravities = { serious: '严重', moderate: '中度', mild: '轻度' }

export default handlers<RemoteEndpoints>({
  'GET /remote/queryCode': ({ query }) => {
    const medicine = findByCode(query.code)
    if (!medicine) throw new Refusal(401, '未识别出可用信息')
    // A query value is text, so the age becomes a number; an absent one stays undefined, where
    // Number would make it NaN.
    return toRecognition(medicine, query.age === undefined ? undefined : Number(query.age))
  },
  'GET /remote/queryEffect': ({ query }) => ({
    id: knownMedicines.findIndex((medicine) => medicine === findByName(query.name)) + 1,
    result: effectText(query.name),
    badStatus: 0,
    goodStatus: 0,
  }),
  'POST /remote/interact': ({ body }) => ({
    interactList: interactionsOf(body.map(({ medicineName }) => medicineName)),
  }),
  'POST /remind/conflict': ({ body: names }) => {
    // Pairs each name only with later ones: A, B, C give AB, AC and BC.
    const pairs = names.flatMap((drugName1, place) =>
      names.slice(place + 1).flatMap((drugName2) => {
        const known = interactionOf(drugName1, drugName2)
        return known ? [{ level: known.level, pair: { drugName1, drugName2, warningMessage: known.reason } }] : []
      }),
    )
    // Every gravity gets a key, with an empty list where no pair has that level.
    const groups = Object.entries(gravities).map(([gravity, name]) => [
      gravity,
      pairs.filter(({ level }) => level === name).map(({ pair }) => pair),
    ])
    return Object.fromEntries(groups)
  },
  'POST /remote/interactReason': ({ body: [one, other] }) =>
    interactionOf(one?.medicineName ?? '', other?.medicineName ?? '')?.reason ?? '未发现这两种药物有明确的相互作用。',
})

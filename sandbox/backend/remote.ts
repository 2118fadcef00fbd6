import type { RemoteEndpoints } from '../../src/contract/remote.ts'
import { effectText, findByCode, findByName, interactionOf, interactionsOf, toRecognition } from './catalogue/lookUp.ts'
import { knownMedicines } from './catalogue/medicines.ts'
import { handlers, Refusal } from './define.ts'

export default handlers<RemoteEndpoints>({
  'GET /remote/queryCode': ({ query }) => {
    const medicine = findByCode(query.code)
    if (!medicine) throw new Refusal(401, '未识别出可用信息')
    return toRecognition(medicine, query.age === undefined ? undefined : Number(query.age))
  },
  'GET /remote/queryEffect': ({ query }) => ({
    id: knownMedicines.findIndex((medicine) => medicine === findByName(query.name)) + 1,
    result: effectText(query.name),
    badStatus: 0,
    goodStatus: 0,
  }),
  'POST /remote/interact': ({ body }) => ({ interactList: interactionsOf(body.map(({ medicineName }) => medicineName)) }),
  'POST /remote/interactReason': ({ body: [one, other] }) =>
    interactionOf(one?.medicineName ?? '', other?.medicineName ?? '')?.reason ?? '未发现这两种药物有明确的相互作用。',
})

/*
 * Checks the addresses that go onto NFC tags, and the titles under which targets are offered.
 * Links are built from the real list of functions, or from targets made out of small sample
 * records. What matters is that the path, the query and the touch parameter join correctly and
 * that awkward names survive the trip.
 */
import { expect, test } from 'vitest'
import type { Case } from '@/contract/case.ts'
import type { Flag } from '@/contract/qualitative.ts'
import { caseTargets, chestTargets, flagTargets, nfcFunctions, nfcLink } from './nfcLinks.ts'

const linksOf = (id: string) => {
  const one = nfcFunctions.find((each) => each.id === id)!
  // A function without fixed targets still gives one link, its bare path. The date is passed each
  // time but ends up only in the addReminder link.
  return (one.targets.length ? one.targets : [undefined]).map((target) => nfcLink(one, target, '2026-03-05'))
}

test('a tag holds the screen, what it shows, and what the touch does there', () => {
  expect(linksOf('medicine-reminder')).toEqual(['/remindMeds', '/addReminder?nfc=addReminder&time=2026-03-05'])
  expect(linksOf('Water')).toEqual(['/remindMeds?tabval=1&nfc=clock', '/remindMeds?tabval=1&nfc=water'])
  expect(linksOf('flag')).toEqual(['/newFlagsDetails'])
  const [target] = caseTargets([{ id: 7, caseName: '', nickName: '妈妈' } as Case])
  expect([target!.title, nfcLink({ path: '/medicalRecordDetails' }, target, '')]).toEqual([
    '记录诊籍 - 未命名诊籍·妈妈',
    '/medicalRecordDetails?id=7&nfc=details',
  ])
})

test('two indicators of one template are told apart', () => {
  // The second indicator has no name of its own and falls back to that of its template.
  const flags = ['妈妈的血压', ''].map(
    (name, id) => ({ id, name, qualitativeId: 1, qualitative: { name: '血压' } }) as Flag,
  )
  expect(flagTargets(flags).map(({ title }) => title)).toEqual(['记录指标 - 妈妈的血压', '记录指标 - 血压'])
})

test('a chest is found again, whatever its name', () => {
  // The name holds the characters that would cut or alter a query: & becomes %26, % becomes %25, #
  // becomes %23 and + becomes %2B. Decoding must give back the same chest.
  const chest = { id: 3, medicineChestName: '客厅&50% #1+', type: 1, createBy: 1, medicineCount: 0 }
  // The nameless copy is filtered out, so only the fixed pending entry follows the real chest.
  const [own, pending, ...others] = chestTargets([chest, { ...chest, medicineChestName: '' }])
  const link = nfcLink({ path: '/virtualMedicine' }, own, '')
  const query = new URLSearchParams(link.split('?')[1])
  expect([JSON.parse(query.get('medicineInfo')!), query.get('nfc')]).toEqual([chest, 'medicineChest'])
  expect([pending!.query, others]).toEqual([
    'medicineInfo={"medicineChestName":"待处理","createBy":"admin","id":-1}',
    [],
  ])
})

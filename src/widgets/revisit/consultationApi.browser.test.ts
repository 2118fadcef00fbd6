/*
 * Runs the calls for re-visits through one whole life of an entry, then through a refusal. Both
 * tests first sign in and borrow a case, since a re-visit belongs to one.
 */
import { expect, test } from 'vitest'
import { isSuccess } from '@/contract/core.ts'
import { $get } from '@/shell/backend/http.ts'
import { failNext, signInRegistered } from '../../../tests/setup/account.ts'
import { consultationApi } from './consultationApi.ts'

/**
 * Needs an account with at least one case: an empty list would throw at the first element.
 */
async function aCase() {
  await signInRegistered({ family: true })
  const reply = await $get('/case/caseList', { type: 1 })
  if (!isSuccess(reply)) throw new Error('no cases')
  return reply.data[0]!.id
}

test('a re-visit is added, found on its day, changed and deleted', async () => {
  const caseId = await aCase()
  const visit = { caseId, content: '复查', consultationTime: '2031-03-05 09:30:00' }
  await consultationApi.addConsultation(visit)
  const [found] = await consultationApi.getConsultationListByDate('2031-03-05')
  expect(found).toMatchObject(visit)
  await consultationApi.updateConsultation({ id: found!.id, content: '拆线' })
  // The update resolves with the bare reply even when refused, so only reading the entry again
  // proves the change.
  expect(await consultationApi.findByConsultationId(found!.id)).toMatchObject({ content: '拆线' })
  await consultationApi.deleteConsultation({ id: found!.id })
  expect(await consultationApi.getConsultationListByDate('2031-03-05')).toEqual([])
})

test('a refusal rejects with the words of the backend', async () => {
  const caseId = await aCase()
  // Set after the sign-in and just before the call that is meant to be refused.
  await failNext('/consultation/addConsultation', { code: 401, msg: '名称过长' })
  const visit = { caseId, content: '复查', consultationTime: '2031-03-05 09:30:00' }
  await expect(consultationApi.addConsultation(visit)).rejects.toMatchObject({ message: '名称过长', bizCode: 401 })
})

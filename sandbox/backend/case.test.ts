/*
 * Follows a case through the backend as two visitors see it. Before each test a fresh backend gets
 * a case of the first visitor, made from template 6 and so with a glucose indicator; the second
 * has no part in it yet. The tests then check what reminders do to the prescription, and what
 * joining and leaving change for the second visitor.
 */
import { beforeEach, expect, test } from 'vitest'
import { newVisitor } from './client.ts'
import type { Client } from './client.ts'
import { createBackend } from './server.ts'

let owner: Client
let member: Client
let caseId: number

beforeEach(async () => {
  const backend = createBackend()
  ;[owner, member] = [await newVisitor(backend), await newVisitor(backend)]
  // A new visitor already has one entry in this list, which becomes the subject of the case.
  const [self] = await owner.get('/remind/takeUserList')
  caseId = (
    await owner.post('/case/addCase', {
      caseName: '控糖',
      caseUser: self!.id,
      flagModel: { id: 6, tagList: [{ type: 'glucose' }] },
    })
  ).id
})

test('reminders bring their medicine into the prescription, and leave the case with it', async () => {
  const [self] = await owner.get('/remind/takeUserList')
  const remind = await owner.post('/remind/addRemind', {
    medicineName: '二甲双胍片',
    takeTime: '08:00',
    takeUser: self!.id,
    caseId,
  })
  const medicineId = remind.medicineId!
  // Nobody added the medicine to the case: it is listed because a reminder of the case uses it.
  expect((await owner.get('/case/caseDetail', { id: caseId }))!.medicineList).toMatchObject([
    { id: medicineId, remindCount: 1 },
  ])
  // The unpadded time is sent on purpose: `2026-3-5 9:05:03` must come back as `2026-03-05
  // 09:05:03`.
  const end = {
    remindId: remind.id,
    effectDesc: `已停服,${remind.id}`,
    recordStatus: '0',
    takePeriodEnd: '2026-3-5 9:05:03',
  } as const
  await owner.post('/remindFeedback/addRemindFeedback', end)
  // Sent twice to show that ending a reminder again adds no second record.
  await owner.post('/remindFeedback/addRemindFeedback', end)
  const { caseRecordList, medicineList } = (await owner.get('/case/caseDetail', { id: caseId }))!
  expect(caseRecordList).toMatchObject([{ caseContent: `已停服,${remind.id}`, recordTime: '2026-03-05 09:05:03' }])
  // The ended reminder is still linked, so the medicine stays, but it no longer counts as a plan.
  expect(medicineList).toMatchObject([{ id: medicineId, remindCount: 0 }])
  await owner.post('/case/deleteCaseMe', undefined, { caseId, medicineId })
  expect((await owner.get('/case/caseDetail', { id: caseId }))!.medicineList).toEqual([])
  // The reminder itself survives and only loses its case.
  expect(await owner.get('/remind/findRemind', { remindId: remind.id })).toMatchObject({ cases: null })
})

test('members see the whole case, under their own name for its subject, until they leave', async () => {
  const { id: userId } = await member.get('/remind/getCurrentUserT')
  const { userName } = await owner.get('/remind/getCurrentUserT')
  // He passes his own id, which lets him join a case that he cannot see yet.
  await member.post('/case/caseBindUser', { caseId, userId, userRuler: 2 })
  await owner.post('/consultation/addConsultation', { caseId, content: '复查', consultationTime: '2026-3-5 9:00:00' })

  // Type 1 lists one's own cases, type 2 those of others.
  expect(await member.get('/case/caseList', { type: 1 })).toEqual([])
  expect(await member.get('/case/caseList', { type: 2 })).toMatchObject([
    { nickName: userName, latestConsultation: { content: '复查' } },
  ])
  expect((await member.get('/case/caseDetail', { id: caseId }))!.flagList).toMatchObject([
    { qualitative: { type: 'glucose' } },
  ])
  expect(await member.get('/consultation/getConsultationListByDate', { date: '2026-3-5' })).toHaveLength(1)

  await member.post('/case/deleteCaseUser', { caseId, userId })
  // He is no longer a member here, yet the note about his own leaving is accepted.
  await member.post('/case/caseRecord', { caseId, operatorName: userId, operatorType: '{"type":3}' })
  expect(await member.get('/consultation/getConsultationList')).toEqual([])
  expect((await owner.get('/case/caseDetail', { id: caseId }))!.shareCaseRecordList).toHaveLength(1)
})

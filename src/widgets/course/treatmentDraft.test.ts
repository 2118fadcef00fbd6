/*
 * Checks the drafts of treatment courses: how stages are put, found and removed, what outlives a
 * restart, and who sees which draft. The tests share the drafts of one module, so the first has to
 * empty the new course's draft before the second fills it.
 */
import { expect, it, vi } from 'vitest'
import { computed } from 'vue'
import { enterAccount } from '@/shell/state/enterAccount.ts'
import { findStage, putStage, removeStage, resetTreatmentDraft, treatmentDraft } from './treatmentDraft.ts'

const stage = (medicineName: string) => ({ remind: { medicineName, takeTime: '08:00', takeUser: 1 }, isLocal: false })

it('replaces and removes a stage by its local id, and screens follow', () => {
  const draft = treatmentDraft()
  const names = computed(() => draft.stages.map(({ remind }) => remind.medicineName))
  putStage(draft, stage('甲'))
  putStage(draft, stage('乙'))
  expect(names.value).toEqual(['甲', '乙'])

  const { localId } = draft.stages[0]!
  putStage(draft, stage('丙'), localId)
  expect(findStage(draft, localId)?.remind.medicineName).toBe('丙')
  removeStage(draft, localId)
  expect(findStage(draft, localId)).toBeUndefined()
  // It comes back from the editor after it was removed.
  putStage(draft, stage('丁'), localId)
  // The id is no longer found, so putStage() adds the stage at the end, under a new id.
  expect(names.value).toEqual(['乙', '丁'])
  resetTreatmentDraft(draft)
  expect(names.value).toEqual([])
})

it('of what was begun a restart leaves only what was sent and never answered', async () => {
  const draft = treatmentDraft()
  Object.assign(draft, { name: '激素减量', baseDate: '2026-03-05' })
  putStage(draft, stage('甲'))
  const restart = async () => {
    // A fresh module starts with an empty map, so whatever it still knows comes from the local
    // store.
    vi.resetModules()
    return (await import('./treatmentDraft.ts')).treatmentDraft()
  }
  expect(await restart()).toMatchObject({ name: '', stages: [] })
  // The watcher is synchronous: this assignment alone writes the whole draft, stages included,
  // before the next line runs.
  draft.unanswered = { body: { medicineName: '激素减量', childRemindList: [] }, plain: '{}', since: 1 }
  expect(await restart()).toMatchObject({ ...draft, stages: [{ remind: { medicineName: '甲' } }] })
  resetTreatmentDraft(draft)
  expect((await restart()).stages).toEqual([])
})

it('each course keeps its own stages, and another person finds none', () => {
  enterAccount(1)
  for (const id of [12, 13]) putStage(treatmentDraft(id), stage('甲'))
  resetTreatmentDraft(treatmentDraft(13))
  const counts = () => [12, 13, undefined].map((id) => treatmentDraft(id).stages.length)
  expect(counts()).toEqual([1, 0, 0])
  // Another account clears the whole map, so each id gets a new, empty draft.
  enterAccount(2)
  expect(counts()).toEqual([0, 0, 0])
})

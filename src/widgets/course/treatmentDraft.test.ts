import { beforeEach, expect, it } from 'vitest'
import { computed } from 'vue'
import type { TakeUser } from '@/contract/takeUser.ts'
import * as draft from './treatmentDraft.ts'

const stage = (medicineName: string) => ({ medicineName, takeTime: '08:00', takeUser: 1 })
const names = () => draft.getChildReminds().map(({ medicineName }) => medicineName)

beforeEach(draft.resetTreatmentDraft)

it('keeps name, person and first day in their stored form', () => {
  draft.setPlanName(`  ${'疗'.repeat(25)}`)
  expect(draft.getPlanName()).toBe('疗'.repeat(20))
  draft.setPlanTakeUser({ id: 7, nickName: '奶奶', isOneself: 0 })
  expect(draft.getPlanTakeUser()).toEqual({ id: 7, nickName: '奶奶', avatar: '', isOneself: '0' })
  // The backend sends null for what a person lacks.
  draft.setPlanTakeUser({ id: 7, nickName: '奶奶', avatar: null, isOneself: null } as unknown as TakeUser)
  expect(draft.getPlanTakeUser()).toEqual({ id: 7, nickName: '奶奶', avatar: '', isOneself: '' })
  draft.setPlanTakeUser()
  expect(draft.getPlanTakeUser()).toEqual({ id: '', nickName: '', avatar: '', isOneself: '' })
  draft.setPlanBaseDate('2025/03/05 08:00')
  expect(draft.getPlanBaseDate()).toBe('2025-03-05')
})

it('replaces, changes and removes a stage by its local id, and screens follow', () => {
  const shown = computed(names)
  draft.addChildRemind(stage('甲'))
  draft.addChildRemind(stage('乙'))
  expect(shown.value).toEqual(['甲', '乙'])

  const { _localId } = draft.getChildReminds()[0]!
  draft.putChildRemind(_localId, stage('丙'))
  expect(draft.findChildRemind(_localId)?.medicineName).toBe('丙')
  expect(draft.patchChildRemind(_localId, { calendarId: '5' })).toMatchObject({ medicineName: '丙', calendarId: '5' })
  expect(shown.value).toEqual(['丙', '乙'])

  draft.removeChildRemind(_localId)
  expect(draft.patchChildRemind(_localId, { calendarId: '6' })).toBeNull()
  draft.putChildRemind(_localId, stage('丁'))
  expect(shown.value).toEqual(['乙', '丁'])
  expect(draft.findChildRemind(_localId)).toBeNull()
  expect(draft.findChildRemind('')).toBeNull()

  draft.clearChildReminds()
  expect(shown.value).toEqual([])
})

it('remembers the course that waits for further stages', () => {
  draft.lockPendingParent(12)
  expect(draft.getPendingParent()).toBe('12')
  draft.unlockPendingParent()
  expect(draft.getPendingParent()).toBe('')
})

/*
 * Runs the course endpoints against one backend that the tests share. The `beforeEach` hook signs
 * in a new visitor and stores a course with two stages, so no test depends on rows left by
 * another. It also fills `user`, `takeUser` and `parentId`, which `stage` and `read` use. The
 * tests then follow the numbering of stages, the refusal of a whole batch, the recycle bin and the
 * rights of other accounts.
 */
import { beforeEach, expect, test } from 'vitest'
import { newVisitor } from './client.ts'
import type { Client } from './client.ts'
import { createBackend } from './server.ts'

const backend = createBackend()
let user: Client
let takeUser: number
let parentId: number

/**
 * `takeUser` is read at the time of the call, so this works only once `beforeEach` has assigned
 * it. `values` comes last and overrides the defaults.
 */
const stage = (medicineName: string, values: object = {}) => ({
  medicineName,
  takeTime: '08:00',
  dose: '1',
  takeUser,
  remindTime: '2026-03-01',
  ...values,
})
/**
 * Puts the course's name and its numbered stages in one list, so that a single comparison covers
 * name, numbers and order. A course with two stages gives three items.
 */
const read = async (client = user) => {
  const { medicineName, childRemindList } = await client.get('/remind/getCourseRemindDetail', { parentId })
  return [medicineName, ...childRemindList.map((row) => `${row.stageNo} ${row.medicineName}`)]
}

beforeEach(async () => {
  user = await newVisitor(backend)
  takeUser = (await user.get('/remind/takeUserList'))[0]!.id
  const course = { medicineName: '降压疗程', remindType: 'COURSE_PARENT', takeUser }
  const { id } = await user.post('/remind/addRemind', {
    ...course,
    childRemindList: [stage('氨氯地平片'), stage('缬沙坦胶囊')],
  })
  parentId = id
})

test('stages are added behind the others, and one that is deleted leaves the rest', async () => {
  await user.post('/remind/addCourseStage', {
    parentId,
    medicineName: '血压',
    childRemindList: [stage('美托洛尔缓释片')],
  })
  expect(await read()).toEqual(['血压', '1 氨氯地平片', '2 缬沙坦胶囊', '3 美托洛尔缓释片'])
  const { childRemindList } = await user.get('/remind/getCourseRemindDetail', { parentId })
  await user.post('/remind/deleteCourseStage', { id: childRemindList[0]!.id })
  // An empty list adds no stage and is still accepted. The numbers do not close up after the
  // deletion: 2 and 3 stay.
  await user.post('/remind/addCourseStage', { parentId, medicineName: '血压', childRemindList: [] })
  expect(await read()).toEqual(['血压', '2 缬沙坦胶囊', '3 美托洛尔缓释片'])
})

test('a refused stage stores none of them', async () => {
  // The first stage is valid and the second is refused for its remark of 2001 characters. Storing
  // them one by one would leave the first behind.
  const stages = [stage('美托洛尔缓释片'), stage('阿司匹林肠溶片', { remark: '好'.repeat(2001) })]
  await expect(
    user.post('/remind/addCourseStage', { parentId, medicineName: '血压', childRemindList: stages }),
  ).rejects.toThrow('401')
  expect(await read()).toHaveLength(3)
})

test('a deleted course takes its stages along, and brings them back', async () => {
  await user.post('/remind/deleteCourseRemind', { id: parentId })
  expect(await user.get('/remind/getRemindList1')).toEqual([])
  await expect(read()).rejects.toThrow('1004')
  const { remindList } = await user.get('/recycle/list')
  // The stages are gone from the reminders too, but the bin lists the course alone.
  expect(remindList.map(({ id }) => id)).toEqual([parentId])
  await user.post('/recycle/restoreRemind', { id: parentId })
  expect(await read()).toHaveLength(3)
})

test('who shares one stage does not see the course, and a stranger nothing', async () => {
  const [friend, stranger] = [await newVisitor(backend), await newVisitor(backend)]
  const { childRemindList } = await user.get('/remind/getCourseRemindDetail', { parentId })
  const share = { type: 1 as const, isEdit: true, userCategory: 1 as const, remindIdList: [childRemindList[0]!.id] }
  await friend.get('/remind/share/bind', { code: (await user.post('/remind/share/add', share)) as string })
  // Whoever holds one stage is told that the right is lacking, whereas the stranger below gets the
  // same answer as for a course that does not exist.
  await expect(read(friend)).rejects.toThrow('8000 没有查看权限')
  await expect(friend.post('/remind/deleteCourseRemind', { id: parentId })).rejects.toThrow('8000')
  await expect(read(stranger)).rejects.toThrow('1004')
})

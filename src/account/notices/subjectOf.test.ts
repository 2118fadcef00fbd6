/*
 * Checks which word of an invitation decides its subject, above all when names contain such words
 * too.
 */
import { expect, test, vi } from 'vitest'
import { subjectOf } from './answerInvitation.ts'

vi.mock('@/shell/backend/http.ts', () => ({}))
vi.mock('@/shell/records/activityLog.ts', () => ({}))

test.each([
  ['爱整理药箱的妈妈邀请你成为TA的家庭成员', ''],
  ['诊籍管家邀请你加入用药分享', '用药分享'],
  ['用药分享达人邀请你加入共享诊籍“药箱旁的记录”', '诊籍'],
  ['李秀兰邀请你加入共享药箱“诊籍用药”', '药箱'],
  ['用药分享：李秀兰邀请你查看她的用药', '用药分享'],
  ['【药箱】李秀兰邀请你一起管理', '药箱'],
  ['诊籍管家的药箱：邀请你', '药箱'],
  ['李秀兰向你共享了诊籍和药箱', '药箱'],
  ['药箱里的用药分享给你', '用药分享'],
  ['有人想关联你的账号', ''],
])('"%s" is about "%s"', (message, subject) => expect(subjectOf({ message })).toBe(subject))

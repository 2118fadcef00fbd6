/*
 * Runs events of shared chests and cases through the text builders and back into the Chinese lines
 * that users read. Chest entries also pass through JSON and readActivity, while case entries go
 * straight from builder to lines. Further tests pin the numeric codes, the silence on unreadable
 * entries and the choice of a member's name.
 */
import { expect, it } from 'vitest'
import {
  caseActivityLines,
  caseActivityText,
  caseActivityTypes,
  chestActivityLines,
  chestActivityText,
  chestActivityTypes,
  concernedMember,
  readActivity,
} from './activityLines.ts'
import type { CaseEvent, ChestEvent } from './activityLines.ts'

const anna = { name: '安娜', number: 'ab12cd34' }

it.each<[ChestEvent, string[]]>([
  ['shared', ['添加了共享药箱']],
  ['memberLeft', ['退出了共享药箱']],
  ['medicineAdded', ['增加了药品 甲;乙']],
  ['medicineEdited', ['编辑了药品 甲;乙']],
  ['remindAdded', ['增加了用药提醒 甲;乙']],
  ['memberJoined', ['邀请了成员 安娜加入了共享药箱']],
  ['medicineDeleted', ['删除了药品 甲;乙']],
  ['medicinesMoved', ['移动药品 甲至感冒分类', '移动药品 乙至感冒分类']],
])('chest: %s', (event, lines) => {
  // JSON.stringify drops the undefined pushBy that an event such as medicineAdded gets. Only a
  // move splits at the semicolon: "甲;乙" makes two lines there and stays whole elsewhere.
  const text = chestActivityText(event, { text: '甲;乙', categoryName: '感冒分类' }, anna)
  expect(chestActivityLines(readActivity(JSON.stringify(text)))).toEqual(lines)
})

it.each<[CaseEvent, string]>([
  ['created', '给妈妈创建了此诊籍'],
  ['memberJoined', '邀请了成员 安娜加入了此诊籍'],
  ['memberLeft', '退出了此诊籍'],
  ['medicineAdded', '添加了药品 甲进入药方'],
  ['medicineRemoved', '从药方中删除了药品 甲'],
  ['photoAdded', '添加了一张相关诊单'],
  ['photoDeleted', '删除了一张相关诊单'],
  ['visitAdded', '添加了一条 甲的复诊信息'],
  ['visitDeleted', '删除了一条 甲的复诊信息'],
  ['recordSaved', '添加了一条疗效记录'],
  ['recordDeleted', '删除了一条疗效记录'],
  ['indicatorsBound', '绑定了一条 甲的身体指标'],
  ['indicatorUnbound', '解绑了一条 甲的身体指标'],
])('case: %s', (event, line) => {
  expect(caseActivityLines(caseActivityText(event, { text: '甲', caseUser: '妈妈' }, anna))).toEqual([line])
})

it("knows the codes that other phones write, and says nothing of later ones or of what can't be read", () => {
  expect(Object.values(chestActivityTypes)).toEqual([1, 2, 3, 4, 5, 6, 7, 8])
  expect(Object.values(caseActivityTypes)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13])
  // Code 14 parses but has no line, "{" makes JSON.parse throw, and "null" parses to a value that
  // can't be destructured; readActivity answers the last two with an empty object.
  for (const text of ['{"type":14}', '{', 'null']) {
    expect([...chestActivityLines(readActivity(text)), ...caseActivityLines(readActivity(text))]).toEqual([])
  }
})

it('names who joins as the user knows him, and who leaves as he calls himself', () => {
  const member = { userNickName: '小王', nickName: '儿子', userNumId: '1' }
  expect([concernedMember(member, false).name, concernedMember(member, true).name]).toEqual(['儿子', '小王'])
})

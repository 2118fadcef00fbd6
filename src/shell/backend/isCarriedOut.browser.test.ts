/*
 * Lets a deletion fail in different ways and checks that the result follows what is stored, and
 * which words the user sees.
 */
import { expect, test } from 'vitest'
import { failNext, signInVisitor } from '../../../tests/setup/account.ts'
import { $post, $read, postInDoubt } from './http.ts'
import { isCarriedOut } from './isCarriedOut.ts'

// Code 401 resolves, so its `msg` shows without a look at the list; 1004 rejects, and its toast is
// up before `isGone` finds the record gone.
test.each([
  ['the answer is lost', { lost: true, done: true }, true, ''],
  ['the request is lost', { lost: true }, false, '服务器无响应，请稍后重试'],
  ['the backend says no', { code: 401, msg: '现在不能删除' }, false, '现在不能删除'],
  ['an earlier try has done it', { code: 1004, done: true }, true, '数据不存在'],
  ['the backend is out of order', { code: 1005 }, false, '操作失败，请重试'],
])('%s: what is stored tells whether it was done', async (_, fault, isDone, words) => {
  await signInVisitor()
  const { id } = (await $post('/case/addCase', { caseName: '湿疹' })).data.data!
  // A failed read counts as not gone.
  const isGone = async () => (await $read('/case/caseList', { type: 1 }))?.every((one) => one.id !== id) ?? false
  await failNext('/case/deleteCase', fault)
  expect(await isCarriedOut(postInDoubt('/case/deleteCase', { id }), isGone)).toBe(isDone)
  expect(await isGone()).toBe(isDone)
  expect(document.body.textContent.trim()).toBe(words)
})

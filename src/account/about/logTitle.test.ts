/*
 * Feeds latestLogTitle small pieces of HTML, among them ones whose heading is missing or holds
 * nothing but its tag.
 */
import { expect, test } from 'vitest'
import { latestLogTitle } from './logTitle.ts'

test.each([
  ['<h3>【5.1】 新的首页</h3><h3>旧的</h3>', '新的首页'],
  ['<h1>日志</h1><H3 class="a"\n id="b">\n <b>【首页】</b>更<i>快</i> \n</H3>', '更快'],
  ['<h3>没有标签【在后面】</h3>', '没有标签【在后面】'],
  ['<h3>【只有标签】</h3>', ''],
  ['<p>没有标题</p>', ''],
])('the newest entry of %j is called %j', (notes, title) => expect(latestLogTitle(notes)).toBe(title))

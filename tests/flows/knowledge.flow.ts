/*
 * Searches for a formula, looks at one of its herbs, comes back and marks the formula as a
 * favourite. The steps back through the history matter as much as those forward, since each screen
 * left has to be there again. The favourite is then checked both on its own screen and in the
 * backend.
 */
import { expect, test } from 'vitest'
import type { KnowledgeLists } from '../../src/contract/explore.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

test('a formula that is found by its name becomes a favourite, and its herbs are a tap away', async () => {
  const login = await newLogin({ registered: true })
  const page = await openApp({ shell: 'Android', path: '/my', stored: login, phone: { token: login.token } })
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
  await button('发现').tap()
  await button('搜索').tap()
  await page.getByRole('searchbox').fill('桂枝汤')
  await page.keyboard.press('Enter')
  await button(/^桂枝汤/).tap()

  // Two taps lead to the herb, the second on a button that also names it as 中药, which is why two
  // steps back are needed to reach the formula again.
  await button(/^生姜/).tap()
  await button(/^生姜.*中药/).tap()
  await page.getByText('「性味归经」').waitFor()
  await page.goBack()
  await page.goBack()
  await page.getByText('「组成」').waitFor()
  await button('收藏').tap()
  await page.getByText('收藏成功~').waitFor()
  await page.goBack()
  await page.getByText('桂枝汤').waitFor()
  await page.goBack()

  // The formula's own button bears the same name 收藏, so the search is confined to the navigation
  // bar.
  await page.getByRole('navigation').getByRole('button', { name: '收藏' }).tap()
  await page.getByText('方剂(1)').waitFor()
  await button(/^桂枝汤/).waitFor()
  const { formulaList } = await api<KnowledgeLists>(login.token!, '/explore/favoriteList')
  // The herb was opened too, but only the formula may be among the favourite formulas.
  expect(formulaList.map(({ name }) => name)).toEqual(['桂枝汤'])
})

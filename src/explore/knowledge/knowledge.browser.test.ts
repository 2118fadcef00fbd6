/*
 * Walks through the knowledge screens in a browser as a signed-in user, from lists to details,
 * favourites and the search. Each test signs in before it opens a screen. Single replies are made
 * to fail or held back to reach the cases that depend on timing, and what was stored is asked of
 * the backend, not read off the page alone.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { $get, $post } from '@/shell/backend/http.ts'
import { goBack } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, holdNext, signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

/**
 * The exact match keeps 收藏 apart from the stars in the lists, whose names go on with that of the
 * entry, such as 收藏生姜.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const shows = (text: string | RegExp) => expect.element(page.getByText(text, { exact: true })).toBeVisible()
const favorites = async () => {
  const { exploreList, formulaList } = (await $get('/explore/favoriteList')).data!
  return [...exploreList, ...formulaList].map(({ name }) => name)
}

test('a herb that is made a favourite on its page is one in every list, until it is removed', async () => {
  await signInRegistered()
  await openScreen('/findMedicine')
  await button('中药').click()
  await button(/^生姜/).click()
  await isAt('/findDetail')
  await shows('「性味归经」')
  // The refusal has to be set up before the tap. It must leave the button unpressed, and the
  // second tap must get through: storeFavorite frees the entry's key after a failure as well.
  await failNext('/explore/addFavorite', { code: 401, msg: '稍后再试' })
  await button('收藏').click()
  await shows('稍后再试')
  await expect.element(button('收藏')).toHaveAttribute('aria-pressed', 'false')
  await button('收藏').click()
  await shows('收藏成功~')
  expect(await favorites()).toEqual(['生姜'])

  goBack()
  await isAt('/chineseMedicine')
  goBack()
  await isAt('/findMedicine')
  await page.getByRole('navigation').getByRole('button', { name: '收藏' }).click()
  await shows('全部(1)')
  // 生姜 does not contain 桂枝, so the filter leaves nothing although there is one favourite; 姜 brings
  // it back.
  await page.getByRole('searchbox').fill('桂枝')
  await shows('暂无收藏')
  await page.getByRole('searchbox').fill('姜')
  await button('取消收藏生姜').click()
  await button('删除').click()
  await shows('全部(0)')
  expect(await favorites()).toEqual([])
  await shows('暂无收藏')

  // Something was added meanwhile, and can't be read: that is not an empty list.
  goBack()
  await isAt('/findMedicine')
  await failNext('/explore/favoriteList', { code: 1005 })
  await page.getByRole('navigation').getByRole('button', { name: '收藏' }).click()
  await shows('收藏没有加载出来')
  await expect.element(page.getByText('暂无收藏')).not.toBeInTheDocument()
})

test('the recommendations stay as they are while their entries are looked at, and hear of favourites made elsewhere', async () => {
  await signInRegistered()
  await openScreen('/findMedicine')
  const cards = page.getByRole('article')
  await expect.element(cards.first()).toBeVisible()
  const names = () => cards.elements().map((card) => card.querySelector('strong')!.textContent)
  const shown = names()
  await cards.first().getByRole('button').first().click()
  await expect.element(button('分享')).toBeEnabled()
  // The screen that was left has a 收藏 button in its navigation. The click waits until a single one
  // is found, or it could not tell which is meant.
  await expect.element(button('收藏')).toHaveLength(1)
  await button('收藏').click()
  await shows('收藏成功~')
  goBack()
  await isAt('/findMedicine')
  // The star goes without a new reading of the list: the names below must still be the same, in
  // the same order.
  await expect.element(button(`收藏${shown[0]}`)).not.toBeInTheDocument()
  await expect.element(button(`收藏${shown[1]}`)).toBeVisible()
  expect(names()).toEqual(shown)

  await button(`收藏${shown[1]}`).click()
  await page.getByRole('dialog').getByRole('button', { name: '收藏' }).click()
  await expect.element(button(`收藏${shown[1]}`)).not.toBeInTheDocument()
  // Sets are compared, because the order of the favourites does not matter here.
  expect(new Set(await favorites())).toEqual(new Set(shown.slice(0, 2)))
})

test('a favourite that is stored late marks its own entry, and not the one on show by then', async () => {
  await signInRegistered()
  const release = await holdNext('/explore/addFavorite')
  await openScreen('/findMedicine')
  const card = page.getByRole('article').first()
  await card.getByRole('button', { name: /^收藏/ }).click()
  // Which entry comes first is not known beforehand, so its name is read from the card. The herb
  // opened next must be another one: 菊花 if the card shows 生姜, else 生姜.
  const chosen = card.element().querySelector('strong')!.textContent
  await page.getByRole('dialog').getByRole('button', { name: '收藏' }).click()
  await page.getByRole('navigation').getByRole('button', { name: '中药' }).click()
  await button(chosen === '生姜' ? /^菊花/ : /^生姜/).click()
  await shows('「性味归经」')
  await release()
  await expect.poll(favorites).toEqual([chosen])
  // The button is unpressed before the late reply has any effect, so a check made at once would
  // pass whatever happens. The pause gives a wrong mark time to appear.
  await new Promise((resolve) => window.setTimeout(resolve, 200))
  await expect.element(button('收藏')).toHaveAttribute('aria-pressed', 'false')
})

test('a tapped category stays marked where the list cannot scroll that far', async () => {
  await signInRegistered()
  await openScreen('/recipeMedicine')
  await button('驱虫剂').click()
  // Scroll events follow the tap with a delay and could move the mark to another category; the
  // check comes after them.
  await new Promise((resolve) => window.setTimeout(resolve, 100))
  await expect.element(button('驱虫剂')).toHaveAttribute('aria-current', 'true')
  // Once the list is scrolled by other means, the mark follows its position again.
  document.querySelector('.list')!.scrollTop = 0
  await expect.element(button('辛温解表剂')).toHaveAttribute('aria-current', 'true')
})

test('an ingredient leads to its herb and back, and only words that were answered are remembered', async () => {
  await signInRegistered()
  await openScreen('/findSearch')
  const field = page.getByRole('searchbox')
  // The first search for 桂枝 fails and the second try succeeds, so the word ends up in the history.
  await failNext('/explore/searchName', { code: 1005 })
  await field.fill('桂枝')
  await button('搜索').click()
  await shows('搜索结果没有加载出来')
  await button('重试').click()
  await button(/^桂枝汤/).click()
  await button(/^大枣/).click()
  await expect.element(field).toHaveValue('大枣')
  await button(/^大枣.*中药/).click()
  await shows('「产地分布」')
  goBack()
  await expect.element(field).toHaveValue('大枣')
  goBack()
  await shows('「组成」')
  goBack()
  // One search screen serves all: it begins anew, and its history has both words.
  const release = await holdNext('/explore/searchName')
  // The field is emptied while the answer is held. When it comes, it must neither cover the
  // history nor add 菊花 to it.
  await field.fill('菊花')
  await button('搜索').click()
  await field.fill('')
  await release()
  await shows('搜索历史')
  await button('大枣').click()
  await button(/^大枣.*中药/).click()
  // The latest word stands first, and 大枣 is there once although it was searched for twice.
  expect(localStore.readJson('historyRecord')).toEqual(['大枣', '桂枝'])
})

test('western medicines come category by category, and a stored favourite loses its star', async () => {
  await signInRegistered()
  // Stored before the screen opens, so this star must be missing from the first reading on.
  await $post('/explore/addFavorite', {}, { id: 2013, type: 2 })
  await openScreen('/westernMedicine')
  // Waiting for the name comes first: in a list that is still empty, the missing star would prove
  // nothing.
  await shows('铝碳酸镁咀嚼片')
  await expect.element(button('收藏铝碳酸镁咀嚼片')).not.toBeInTheDocument()
  await button('收藏碘伏消毒液').click()
  await expect.element(button('收藏碘伏消毒液')).not.toBeInTheDocument()
  const list = document.querySelector('.list')!
  await expect
    .poll(() => {
      // The list grows as categories arrive, so each try scrolls to the new end until there are
      // three headings.
      list.scrollTop = list.scrollHeight
      return list.querySelectorAll('h2').length
    })
    .toBe(3)
  expect(await favorites()).toEqual(['碘伏消毒液', '铝碳酸镁咀嚼片'])
})

/*
 * Opens the page of the day in a browser and checks its sentence, its countdown and the picture
 * that is shared. The clock is set by hand and the server's answers are prepared before the
 * request that uses them, so the order of those steps matters. Together the tests cover sharing, a
 * failed load with a retry, and the change of day.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { ShellName } from '@/contract/native.ts'
import { answerNext, failNext, signInRegistered } from '../../../tests/setup/account.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'

const shows = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible()

// The title of 39 characters is the longest that the card shows uncut, and the 400 characters of
// notes are cut to 144. The page itself still shows the notes in full.
test.each<ShellName>(['IOS', 'HOM'])(
  'on %s the sentence of the day is shared as a picture of one size, however long it is',
  async (shell) => {
    const phone = hostedBy(shell)
    setClock('2027-02-06T08:00')
    await signInRegistered()
    await answerNext('/remind/queryTitle', { id: 3, title: '养生--素问' })
    await answerNext('/remind/queryTitleById', { id: 3, originalText: '春'.repeat(39), notes: '夏'.repeat(400) })
    await openScreen('/EveryHealth')
    await shows(/正月初一.*距离春节0天/)
    await shows('夏'.repeat(400))
    await page.getByRole('button', { name: '健康分享' }).click()
    // The picture is drawn after the click, so the share action is awaited for up to 10 seconds.
    const shared = await vi.waitFor(() => {
      const action = phone.actions.find(({ operation }) => operation === 'sharePicture')
      expect(action).toBeDefined()
      return JSON.stringify(action)
    }, 10_000)
    // Decoding the PNG gives its real pixel size, whatever the page was scaled to.
    const picture = new Image()
    picture.src = /data:image\/png;base64,[\w+/=]+/.exec(shared)![0]
    await picture.decode()
    expect([picture.naturalWidth, picture.naturalHeight]).toEqual([686, 932])
  },
)

test('without the sentence the day shows all the same, and it can be asked for again', async () => {
  await signInRegistered()
  setClock('2027-01-02T08:00')
  // One request fails; the retry below gets an ordinary answer.
  await failNext('/remind/queryTitleById', { code: 1005 })
  await openScreen('/EveryHealth')
  await shows('今天的内容没有加载出来')
  await shows(/距离小寒3天/)
  await page.getByRole('button', { name: '重试' }).click()
  await shows('每日一学 为健康打卡')
})

test('a page that is left open overnight goes over to the new day and its sentence', async () => {
  await signInRegistered()
  setClock('2027-01-02T23:59')
  await answerNext('/remind/queryTitleById', { id: 1, originalText: '昨日之言', notes: '' })
  await openScreen('/EveryHealth')
  await shows('昨日之言')
  // The new answer must be ready before the clock reaches midnight, because the page then asks by
  // itself.
  await answerNext('/remind/queryTitleById', { id: 2, originalText: '今日之言', notes: '' })
  setClock('2027-01-03T00:00')
  await shows('今日之言')
  await shows(/距离小寒2天/)
})

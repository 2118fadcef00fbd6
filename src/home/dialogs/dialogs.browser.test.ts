/*
 * Checks the dialogs and notices of the home page: the celebration after the last dose, the first
 * choice of a view, and the notice about family news. Each test signs in, prepares plans or
 * messages, and opens the page. Answers that are held back or given in advance bring about the
 * awkward orders, such as an old answer that arrives after the user has closed a notice.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Locator } from 'vitest/browser'
import { $post, $read } from '@/shell/backend/http.ts'
import { localStore } from '@/shell/state/storage.ts'
import { answerNext, holdNext, signInRegistered, signInVisitor } from '../../../tests/setup/account.ts'
import { addReminds, openHome, standStill } from '../../../tests/setup/home.ts'
import { lookAgain } from '../../../tests/setup/lookAgain.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name })
const dose = (name: string) => page.getByRole('checkbox', { name })

// Both settings are in place before a page opens, so each test starts from the same state.
beforeEach(() => {
  localStore.set('isGuide', 'true')
  localStore.set('screenSortMigrated', '1')
})

test('the last dose of the day is celebrated where that is switched on, and a feeling written down with it', async () => {
  await signInVisitor()
  // Times just after midnight have come at almost any hour at which the test may run.
  await addReminds(
    { medicineName: '钙片', takeTime: '00:00' },
    { medicineName: '铁片', takeTime: '00:01' },
    { medicineName: '停用片', takeTime: '00:02' },
  )
  const reminds = (await $read('/remind/getRemindList1')) ?? []
  // The paused plan stays unrecorded, so the celebration below shows that it does not count
  // towards finishing the day.
  await $post('/remind/pauseToggle', { id: reminds.find(({ medicineName }) => medicineName === '停用片')!.id })
  localStore.set('screenType', '4,1,2')
  localStore.set('isClockStatus', 'true')
  await openHome()

  await dose('00:00 钙片').click()
  await expect.element(page.getByText('打卡成功', { exact: true })).toBeVisible()
  // One of the two running plans is still open, so there is a toast but no celebration yet.
  await expect.element(button('记录感受')).not.toBeInTheDocument()
  // It is there for three seconds, which a busy machine can take for the tap alone.
  const opensNote = vi.waitFor(() => (button('记录感受').element() as HTMLElement).click(), 40_000)
  await dose('00:01 铁片').click()
  await opensNote
  await expect.element(page.getByRole('dialog').getByText('@铁片').first()).toBeVisible()
})

test('the celebration closes by itself, and does not come again when that is wished', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片', takeTime: '00:00' })
  localStore.set('isClockStatus', 'true')
  await openHome()
  // Begins to watch before the tap, because the celebration is short. It acts once the countdown,
  // such as "关闭(3s)", is on show, and clicks the switch but not the close button, so the dialog
  // has to go by itself.
  const switchesOff = vi.waitFor(() => {
    expect(button(/^关闭\(\ds\)$/).elements()).toHaveLength(1)
    ;(page.getByText('关闭打卡成功动效').element() as HTMLElement).click()
  }, 40_000)
  await dose('00:00').click()
  await switchesOff
  await expect.element(button('记录感受')).not.toBeInTheDocument()
  expect(localStore.get('isClockStatus')).toBe('false')
})

test('who is new is asked once how his medication shall show', async () => {
  await signInVisitor()
  await openHome({ isNew: true })
  // The mascot greets him first.
  await page.getByText('成员视图').click()
  await button('确定').click()
  await expect.element(page.getByText('用药人员(0)')).toBeVisible()
  // The 4 at the end of `screenType` is the member view, and the second setting records that the
  // question was answered.
  expect([localStore.get('screenType'), localStore.get('isViewSelect')]).toEqual(['4,1,4', 'true'])
})

/** What arrives only after a look waits for the next one. */
const lookAgainFor = (notice: Locator) =>
  vi.waitFor(() => {
    // Looks again on each try, since the answer may arrive after any one of them. The failed
    // expectation is what makes `waitFor` go on.
    lookAgain()
    expect(notice.query()).not.toBeNull()
  })

test('a notice moves no dose under a hand: it is there when its user looks again, and stays away once it was closed', async () => {
  await signInRegistered({ family: true })
  // The messages are held back until `tell`, so they arrive while the doses already stand still.
  const tell = await holdNext('/pushMessage/findMessage')
  await openHome()
  const notice = page.getByText('妈妈本周的用药打卡记录已更新')
  await expect.element(button('消息，有新内容')).toBeVisible()
  await standStill()
  await tell()
  // Gives a notice that wrongly appears the time to do so; checked at once, its absence would
  // prove nothing.
  await new Promise((resolve) => setTimeout(resolve, 500))
  await expect.element(notice).not.toBeInTheDocument()
  await lookAgainFor(notice)
  // Holds an answer that still reports something unread. It is released after the notice was
  // closed and must not bring it back.
  const release = await holdNext('/pushMessage/queryIsRead', { data: 1 })
  window.dispatchEvent(new Event('online'))
  await button('关闭通知').click()
  await expect.element(notice).not.toBeInTheDocument()
  // Closing has to reach the backend too. Without an answer the expression is undefined, and the
  // poll goes on.
  await expect.poll(async () => (await $read('/pushMessage/findMessage'))?.every(({ isRead }) => isRead)).toBe(true)
  await release()
  await new Promise((resolve) => setTimeout(resolve, 300))
  await expect.element(notice).not.toBeInTheDocument()
})

test('a notice that was read elsewhere does not come back with the next one', async () => {
  await signInRegistered({ family: true })
  await openHome()
  const [notice, dot] = [page.getByText('妈妈本周的用药打卡记录已更新'), button('消息，有新内容')]
  await expect.element(dot).toBeVisible()
  await lookAgainFor(notice)
  // Sent past the page, as from another device, so the page learns of it with the `online` event.
  await $post('/pushMessage/readMessage', {})
  window.dispatchEvent(new Event('online'))
  await expect.element(dot).not.toBeInTheDocument()
  lookAgain()
  await expect.element(notice).not.toBeInTheDocument()
  // The page hears of something new while the messages themselves are held back. All it has then
  // is the old notice, which must not be shown in place of the new one.
  await answerNext('/pushMessage/queryIsRead', 1)
  const release = await holdNext('/pushMessage/findMessage')
  window.dispatchEvent(new Event('online'))
  await expect.element(dot).toBeVisible()
  lookAgain()
  await new Promise((resolve) => setTimeout(resolve, 200))
  // Checked while the messages are still held; `release` then lets the request finish.
  expect(notice.query()).toBeNull()
  await release()
})

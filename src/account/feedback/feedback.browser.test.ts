/*
 * Walks through the feedback forms and the dialogue as a signed-in user. holdNext keeps a request
 * waiting until its release is called, which leaves time to submit or to leave the screen during
 * an upload, and failNext makes the next request to a path fail. A stored picture is followed by
 * its public address, taken from the browser's resource timings, and by its key in publicPictures.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { $read } from '@/shell/backend/http.ts'
import { localStore } from '@/shell/state/storage.ts'
import { isFormBegun } from '@/shell/navigation/typedInput.ts'
import { failNext, holdNext, signInRegistered } from '../../../tests/setup/account.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const picture = () =>
  new File(
    [
      Uint8Array.from(
        atob('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mNk+A8AAQUBAScY42YAAAAASUVORK5CYII='),
        (char) => char.charCodeAt(0),
      ),
    ],
    'a.png',
    { type: 'image/png' },
  )

test('a report waits for its picture, and what is missing is told in the order of the form', async () => {
  await signInRegistered()
  await openScreen('/questFeedBack/tab1/1')
  const submit = button('提交反馈')
  const content = page.getByPlaceholder('请描述您遇到的问题~')
  // Eight characters, two short of the ten required; the next text has twelve.
  await content.fill('桌面卡片不见了呀')
  await submit.click()
  await expect.element(page.getByText('必填内容不得少于10个字')).toBeVisible()
  await content.fill('桌面卡片更新以后就不见了')
  await submit.click()
  await expect.element(page.getByText('复现频率不能为空')).toBeVisible()
  await page.getByRole('radio', { name: '高' }).click()
  await submit.click()
  await expect.element(page.getByText('问题流程不能为空')).toBeVisible()
  await page.getByPlaceholder(/^例如/).fill('更新应用')
  await submit.click()
  await expect.element(page.getByText('问题截图不能为空')).toBeVisible()

  // Held before the file is chosen, because the upload starts with the choice. The submission then
  // has to wait in addresses() until the release.
  const release = await holdNext('/tmpSecret/getTmpSecret')
  await userEvent.upload(page.getByLabelText('点击上传'), picture())
  await submit.click()
  await expect.element(button('正在提交…')).toBeVisible()
  await release()
  // The report has not been confirmed yet, so what was typed still counts as begun; after the
  // success message it no longer does.
  expect(isFormBegun()).toBe(true)
  await expect.element(page.getByText('提交成功，谢谢你的反馈')).toBeVisible()
  expect(isFormBegun()).toBe(false)
  const tickets = await $read('/ticket/user/info/list', { pageNum: 1, pageSize: 10 })
  expect(tickets?.pageVo.data).toMatchObject([
    { type: 0, rate: '高', imageList: [expect.stringContaining('community')] },
  ])
})

/**
 * Undefined until the browser has recorded a request for such a picture. find returns the first
 * match, so each test clears the timings beforehand, or it would get the picture of an earlier
 * one.
 */
const storedAddress = () =>
  performance.getEntriesByType('resource').find(({ name }) => /community.*\/default\/[^/]+\.png$/.test(name))?.name
const statusOf = async (address: string) => (await fetch(address)).status

// After either refusal notSent() finds that the screen was left and withdraws the picture, hence
// 404. An accepted report keeps its picture within reach.
test.each([
  ['with its picture', undefined, 200],
  ['in vain, and nobody can fetch its picture', { code: 401, msg: '请稍后再发' }, 404],
  ['against an error, and nobody can fetch its picture', { code: 1005, msg: '操作失败，请重试' }, 404],
])('a report goes on its way when its writer leaves: %s', async (_, refusal, status) => {
  await signInRegistered()
  performance.clearResourceTimings()
  await openScreen('/questFeedBack/tab1/1')
  await page.getByPlaceholder('请描述您遇到的问题~').fill('桌面卡片更新以后就不见了')
  await page.getByRole('radio', { name: '高' }).click()
  await page.getByPlaceholder(/^例如/).fill('更新应用')
  if (refusal) await failNext('/ticket/user/info/add', refusal)
  const release = await holdNext('/tmpSecret/getTmpSecret')
  await userEvent.upload(page.getByLabelText('点击上传'), picture())
  await button('提交反馈').click()
  // The screen is left while the picture still waits for its credentials, so the upload, the
  // report and its answer all come after the form is gone.
  await button('我的').last().click()
  await expect.element(button('正在提交…')).not.toBeInTheDocument()
  await release()
  await expect.element(page.getByText(refusal?.msg ?? '提交成功')).toBeVisible()
  // The message can appear before the picture has been withdrawn, so the status is asked for
  // repeatedly.
  await expect.poll(() => statusOf(storedAddress()!)).toBe(status)
  // The next start removes what it finds there.
  await expect.poll(() => localStore.has('publicPictures')).toBe(false)
  const tickets = await $read('/ticket/user/info/list', { pageNum: 1, pageSize: 10 })
  expect(tickets?.pageVo.data.flatMap(({ imageList }) => imageList)).toHaveLength(refusal ? 0 : 1)
})

test.each(['删除', '我的'])('a picture that was not sent after all can be fetched by nobody: %s', async (leave) => {
  await signInRegistered()
  performance.clearResourceTimings()
  await openScreen('/questFeedBack/tab1/1')
  await userEvent.upload(page.getByLabelText('点击上传'), picture())
  await expect.poll(storedAddress).toBeDefined()
  await expect.element(page.getByText('上传中')).not.toBeInTheDocument()
  const status = () => statusOf(storedAddress()!)
  // Without this check a picture that never arrived would pass as one that was removed.
  expect(await status()).toBe(200)
  // Should the application end now, the next start removes it.
  expect(storedAddress()).toContain(localStore.readJson('publicPictures')![0])
  // 删除 takes the picture out of the form, while 我的 leaves the screen and disposes of the form's
  // scope; both ways end in withdraw().
  await button(leave).last().click()
  await expect.poll(status).toBe(404)
})

// The last one: some seconds after it a box asks how its reader likes the app.
test('a refused message stays typed; one that is sent is there, with the answer to it', async () => {
  await signInRegistered({ family: true })
  await openScreen('/questFeedBack/tab2/1')
  await button(/^建议/).click()
  await expect.poll(() => location.hash).toContain('/questDialogue/')
  const field = page.getByPlaceholder('快来说两句')
  await field.fill('妈妈也想看')
  // Only one request is refused, so the second press sends the same text without its being typed
  // again.
  await failNext('/ticket/user/msg/add', { code: 401, msg: '请稍后再发' })
  await button('发送').click()
  await expect.element(page.getByText('请稍后再发')).toBeVisible()
  await expect.element(field).toHaveValue('妈妈也想看')
  await button('发送').click()
  await expect.element(page.getByText('谢谢补充', { exact: false })).toBeVisible()
  await expect.element(field).toHaveValue('')
})

/*
 * Runs the list of indicators and the screen that binds them to a case, with the router and the
 * backend taking part. Failures are arranged just before the step they are meant for, and results
 * are checked on screen as well as by reading the backend again.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { $read } from '@/shell/backend/http.ts'
import { router } from '@/shell/navigation/router.ts'
import { sessionFlags } from '@/shell/state/storage.ts'
import { failNext, signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string) => page.getByRole('button', { name, exact: true })

test('the list shows how each indicator stands, deletes one with its values, and leads back to where it was opened', async () => {
  await signInRegistered({ family: ['indicators'] })
  // Set before the screen opens, so that its first load fails and the retry button has something
  // to do.
  await failNext('/qualitative/getFlagList', { status: 500 })
  await openScreen('/flags')
  await button('重试').click()
  await expect.element(page.getByText('3项稳定')).toBeVisible()

  const card = page.getByRole('button', { name: /我的血压/ }).element()
  // The touch is held until the menu shows; touchend follows only then, as an earlier one would
  // make it a tap.
  card.dispatchEvent(new TouchEvent('touchstart', { bubbles: true }))
  await expect.element(page.getByText('编辑', { exact: true })).toBeVisible()
  card.dispatchEvent(new TouchEvent('touchend', { bubbles: true, cancelable: true }))
  // The request for the deletion is disturbed, yet the screen must end with the success message
  // and two indicators, both shown and stored.
  await failNext('/qualitative/deleteFlag', { lost: true, done: true })
  await button('删除').click()
  await button('确认').click()
  await expect.element(page.getByText('删除成功')).toBeVisible()
  await expect.element(page.getByText('2项稳定')).toBeVisible()
  expect(await $read('/qualitative/getFlagList')).toHaveLength(2)

  await page.getByRole('button', { name: /身体围度/ }).click()
  await isAt('/newFlagsDetails')
  // The index is a string in the query and counts from 0 in the list as it stands after the
  // deletion.
  expect(router.currentRoute.value.query).toMatchObject({ index: '1' })
  await expect.element(page.getByText('最近记录')).toBeVisible()
  router.back()
  await isAt('/flags')
  await expect.element(page.getByText('最近记录')).not.toBeInTheDocument()
  // Set after the return to the list, so that its own back button has to follow this entry and not
  // the browser's history.
  sessionFlags.set('flagsFromPage', '/remindMeds')
  await button('返回').click()
  await isAt('/remindMeds')
})

test('indicators are bound to a case, with a line in its log', async () => {
  await signInRegistered({ family: ['cases', 'indicators'] })
  const [record] = (await $read('/case/caseList', { type: 1 }))!
  await openScreen('/selectFlagList', { caseId: record!.id })
  await expect.element(page.getByRole('checkbox', { name: /妈妈的血压/ })).toBeDisabled()
  await button('绑定指标').click()
  await expect.element(page.getByText('请先选择要绑定的指标！')).toBeVisible()
  await page.getByRole('checkbox', { name: /血糖/ }).click()
  await page.getByRole('checkbox', { name: /我的体重/ }).click()
  await page.getByRole('button', { name: '绑定指标' }).click()
  await isAt('/remindMeds')
  const stored = await $read('/case/caseDetail', { id: record!.id })
  // arrayContaining ignores order and allows for indicators that were bound before.
  expect(stored!.flagList.map(({ name, qualitative }) => name || qualitative.name)).toEqual(
    expect.arrayContaining(['血糖', '我的体重']),
  )
  // Polled, because the line in the log may be written after the screen has changed. Searching the
  // JSON text keeps the test independent of where in the records the names stand.
  await expect
    .poll(async () => JSON.stringify((await $read('/case/caseDetail', { id: record!.id }))?.shareCaseRecordList))
    .toContain('血糖,我的体重')
})

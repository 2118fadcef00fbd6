/*
 * Raises two messages in a row over a loading indicator and checks in a browser page that the
 * messages replace each other while the indicator stays until it is closed.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { closeLoading, openLoading, ToastError, ToastSuccess } from './toast.ts'

test('the newest message replaces the one on display and leaves the loading indicator alone', async () => {
  openLoading('保存中')
  ToastError('甲')
  // Zero is falsy, so `show` takes 1500 ms, which exceeds 1 character × 150.
  ToastSuccess('乙', 0)
  await expect.element(page.getByText('乙')).toBeVisible()
  await expect.element(page.getByText('甲')).not.toBeInTheDocument()
  await expect.element(page.getByText('保存中...')).toBeVisible()

  // A duration of 0 is the usual one.
  await expect.element(page.getByText('乙')).not.toBeInTheDocument()
  closeLoading()
  await expect.element(page.getByText('保存中...')).not.toBeInTheDocument()
})

/*
 * Lets the first fetch of a lazily loaded part fail and checks that only a second tap on the same
 * control fetches it again.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, ref } from 'vue'
import { loadedWhenNeeded } from './loadedWhenNeeded.ts'

test('a sheet that could not be fetched opens with the second tap', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const load = vi.fn(async () => ({ default: { render: () => h('p', '筛选条件') } }))
  load.mockRejectedValueOnce(new Error('offline'))
  const Sheet = loadedWhenNeeded(load)
  render(
    defineComponent(() => {
      const isOpen = ref(false)
      // The button toggles, so the retrying tap must not reach it: it would set `isOpen` to false
      // and take the sheet away.
      return () => [
        h('button', { onClick: () => (isOpen.value = !isOpen.value) }, [h('span', '筛选')]),
        h('button', '别的'),
        isOpen.value && h(Sheet),
      ]
    }),
  )
  await page.getByText('筛选').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('请检查网络后重试')
  // A tap on another control must not retry, hence still a single call of `load`.
  await page.getByText('别的').click()
  expect(load).toHaveBeenCalledTimes(1)
  await page.getByText('筛选').click()
  await expect.element(page.getByText('筛选条件')).toBeVisible()
})

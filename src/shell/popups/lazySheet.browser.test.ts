/*
 * Opens a small sheet through `lazySheet` and checks what the user sees while its code is fetched,
 * when that fails, and when it comes too late. `open` renders the screen and taps its button; the
 * `load` passed in decides when and how the code arrives.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, ref } from 'vue'
import { lazySheet } from './lazySheet.ts'
import PopBox from './PopBox.vue'

const FilterBox = defineComponent({
  props: { visible: Boolean, list: { type: Array<string>, default: () => [] } },
  emits: ['close'],
  setup:
    (props, { emit }) =>
    () =>
      h(PopBox, { open: props.visible, cancelText: '取消', onCancel: () => emit('close') }, () => props.list.join()),
})

/** A screen with a button that opens the sheet. Its code comes with the answers of `load`. */
async function open(load: () => Promise<{ default: typeof FilterBox }>) {
  // Each call has its own `sheet`, so nothing that one test has fetched is there for the next.
  const Sheet = lazySheet(load)
  const isOpen = ref(false)
  await render(
    defineComponent(() => () => [
      h('button', { onClick: () => (isOpen.value = true) }, '筛选'),
      h(Sheet, { visible: isOpen.value, list: ['甲', '乙'], onClose: () => (isOpen.value = false) }),
    ]),
  )
  await page.getByRole('button', { name: '筛选' }).click()
  return isOpen
}

test('a sheet is fetched when it first opens, and opens again without being fetched', async () => {
  const load = vi.fn(async () => ({ default: FilterBox }))
  const isOpen = await open(load)
  await expect.element(page.getByText('甲,乙')).toBeVisible()
  // `onClose` is no prop of the placeholder: it reaches `FilterBox` through `attrs`, and so this
  // tap turns the flag off.
  await page.getByRole('button', { name: '取消' }).click()
  expect(isOpen.value).toBe(false)
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await page.getByRole('button', { name: '筛选' }).click()
  await expect.element(page.getByText('甲,乙')).toBeVisible()
  expect(load).toHaveBeenCalledOnce()
})

test('a sheet that could not be fetched says so and closes, and the next tap opens it', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  // Only the first fetch fails. `fail` emits `close`, which turns `isMissing` off; the next tap
  // turns it on again, and the watcher fetches anew.
  const isOpen = await open(vi.fn(async () => ({ default: FilterBox })).mockRejectedValueOnce(new Error('offline')))
  await expect.element(page.getByRole('alert')).toHaveTextContent('请检查网络后重试')
  expect(isOpen.value).toBe(false)
  await page.getByRole('button', { name: '筛选' }).click()
  await expect.element(page.getByText('甲,乙')).toBeVisible()
})

test('a wait is shown, ends with the sheet, and what comes after that opens nothing', async () => {
  let answer = (_module: { default: typeof FilterBox }) => {}
  const isOpen = await open(() => new Promise((resolve) => (answer = resolve)))
  await expect.element(page.getByText('加载中')).toBeVisible()
  isOpen.value = false
  await expect.element(page.getByText('加载中')).not.toBeInTheDocument()
  // The late code is still stored and rendered, since the sheet was opened once, but with
  // `visible` false, so no dialog may appear.
  answer({ default: FilterBox })
  await new Promise((resolve) => window.setTimeout(resolve, 50))
  expect(page.getByRole('dialog').elements()).toEqual([])
})

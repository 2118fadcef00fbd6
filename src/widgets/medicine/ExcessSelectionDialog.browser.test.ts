/*
 * Tests the dialog that asks for an amount and a unit, by typing into it, turning its wheel and
 * reading what `onConfirm` gets. That call has two arguments: the amount as text, and the unit in
 * a list, or an empty string while the wheel stands where it began. `open` mounts the dialog for a
 * test, which then plays the parent and changes the props by `rerender`.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import ExcessSelectionDialog from './ExcessSelectionDialog.vue'

const wheel = (defaultIndex: number) => ({ data: [{ defaultIndex, values: ['单位', '片', '粒', '袋'] }] })
const warning = page.getByText('设置为0会导致余量更新不成功')

type Props = InstanceType<typeof ExcessSelectionDialog>['$props']

/**
 * The given props win over the base by a shallow spread: `reminderData: {}` takes away both the id
 * and the count.
 */
async function open(props: Props) {
  const onConfirm = vi.fn()
  const onClose = vi.fn()
  const base = { visible: true, pickerData: wheel(1), reminderData: { id: 7, medicineCount: 12 } }
  const screen = await render(ExcessSelectionDialog, { props: { ...base, ...props, onConfirm, onClose } as Props })
  const confirm = () => screen.getByRole('button', { name: '确定' }).click()
  return { screen, amount: screen.getByRole('textbox', { name: '余量' }), confirm, onConfirm, onClose }
}

test('the amount keeps digits, one point and two decimals', async () => {
  const { amount, confirm, onConfirm } = await open({})
  await expect.element(amount).toHaveValue('12')
  await amount.fill('')
  for (const [typed, left] of [
    ['1', '1'],
    ['1a', '1'],
    ['1.2.35', '1.23'],
  ] as const) {
    await amount.fill(typed)
    await expect.element(amount).toHaveValue(left)
  }
  await confirm()
  expect(onConfirm).toHaveBeenLastCalledWith('1.23', '')
  // A point with nothing behind it does not reach `onConfirm`: "5." gives "5", and "." alone gives
  // an empty amount.
  for (const [typed, count] of [
    ['5.', '5'],
    ['.', ''],
  ] as const) {
    await amount.fill(typed)
    await confirm()
    expect(onConfirm).toHaveBeenLastCalledWith(count, '')
  }
})

test('half a tablet typed over an amount, as a fraction, never reads as twelve, nor does "one to two"', async () => {
  const { amount } = await open({})
  await amount.click()
  // Keys come one by one, unlike `fill`, so the field passes through "1/" before it can work out 1
  // / 2 = 0.5.
  await userEvent.keyboard('1/2')
  await expect.element(amount).toHaveValue('0.5')
  await amount.clear()
  await userEvent.keyboard('1-2')
  await expect.element(amount).toHaveValue('')
})

test('a comma typed between two digits is the point, and the next digit comes behind it', async () => {
  const { amount } = await open({})
  await amount.click()
  // The caret stands between 1 and 2: the comma makes "1.2", and the 7 goes in right behind the
  // point, not at the end, which would give "1.27".
  await userEvent.keyboard('{End}{ArrowLeft},7')
  await expect.element(amount).toHaveValue('1.72')
})

test('zero is warned of for a medicine that exists, and stays as typed; a point may begin ".5"', async () => {
  const { screen, amount } = await open({ reminderData: {} })
  await amount.fill('0')
  await screen.rerender({ reminderData: { id: 7 } })
  await amount.click()
  await userEvent.keyboard('.')
  await expect.element(amount).toHaveValue('0.')
  // "0." may still become 0.5, so the warning waits for the next digit; at "0.0" the amount is
  // zero.
  expect(warning.query()).toBeNull()
  await userEvent.keyboard('0')
  await expect.element(warning).toBeVisible()
  await expect.element(amount).toHaveValue('0.0')
})

test('the wheel starts at the unit of each medicine that it opens for', async () => {
  const { screen, confirm, onConfirm } = await open({ isExistInput: false })
  await screen.getByText('粒', { exact: true }).click()
  // A new wheel object with the same contents must not undo the choice of 粒 while the dialog is
  // open.
  await screen.rerender({ pickerData: wheel(1) })
  await confirm()
  expect(onConfirm).toHaveBeenLastCalledWith('12', ['粒'])

  await screen.rerender({ visible: false })
  await screen.rerender({ visible: true, pickerData: wheel(3), reminderData: { id: 8, medicineCount: 0 } })
  await confirm()
  // The wheel now starts at 袋 and was not moved, hence the empty unit; a count of 0 goes out as
  // "0", not as an empty amount.
  expect(onConfirm).toHaveBeenLastCalledWith('0', '')
})

test('the wheel turns by keys, and says what is chosen', async () => {
  const { screen, confirm, onConfirm } = await open({})
  const unit = screen.getByRole('slider', { name: '单位' })
  await expect.element(unit).toHaveAttribute('aria-valuetext', '片')
  ;(unit.element() as HTMLElement).focus()
  // From index 1 the keys lead to 2, to 3 and back to 2, which is 粒.
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{ArrowDown}')
  await expect.element(unit).toHaveAttribute('aria-valuetext', '粒')
  await confirm()
  expect(onConfirm).toHaveBeenLastCalledWith('12', ['粒'])
})

test('after a cancel the next opening offers what the record holds, not an empty amount', async () => {
  const { screen, amount, onClose } = await open({})
  await amount.fill('3')
  await screen.getByRole('button', { name: '取消' }).click()
  expect(onClose).toHaveBeenCalledOnce()
  await screen.rerender({ visible: false })
  await screen.rerender({ visible: true })
  await expect.element(amount).toHaveValue('12')
  await screen.rerender({ reminderData: { id: 7, medicineCount: 11 } })
  await expect.element(amount).toHaveValue('11')
})

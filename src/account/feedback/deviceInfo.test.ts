/*
 * Checks which name a phone gets from what its shell has told, down to an empty one.
 */
import { expect, test } from 'vitest'
import { deviceName } from './deviceInfo.ts'

// "Redmi K70" contains its brand already, so only the maker goes before it; a brand without a
// market name gives nothing.
test.each([
  [{ devicesName: '小安的手机', marketName: 'Pura 70' }, '小安的手机'],
  [{ marketName: 'Pura 70', brand: 'HUAWEI', manufacture: 'HUAWEI' }, 'HUAWEI Pura 70'],
  [{ marketName: 'Redmi K70', brand: 'Redmi', manufacture: 'Xiaomi' }, 'Xiaomi Redmi K70'],
  [{ brand: 'HUAWEI' }, ''],
])('%o is called "%s"', (info, name) => {
  expect(deviceName(info)).toBe(name)
})

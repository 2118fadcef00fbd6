/*
 * Checks through the requests how templates, tracked indicators and their values depend on each
 * other. Each test has a backend and a visitor of its own, so changes to a preset do not reach the
 * next test.
 */
import { beforeEach, expect, test } from 'vitest'
import { newVisitor } from './client.ts'
import type { Client } from './client.ts'
import { createBackend } from './server.ts'

let user: Client

beforeEach(async () => {
  user = await newVisitor(createBackend())
})

test('a tracked indicator keeps its goals and each value the goal of its time', async () => {
  const glucose = (await user.get('/qualitative/getQualitativeList')).find(({ type }) => type === 'glucose')!
  const [field] = glucose.fieldList
  // Both rows are for the same field, with one goal for no tag and one for tag 4. The second has
  // an empty value, so it adds a goal but no reading.
  const { flagId } = await user.post('/qualitative/addQualitative', {
    ...glucose,
    flagName: '妈妈的血糖',
    target: '4-6',
    fieldList: [
      { ...field!, target: 5, fluctuation: 1, fieldVal: '5.4' },
      { ...field!, target: 6, fluctuation: 2, fieldVal: '', tagId: 4 },
    ],
  })
  await user.post('/qualitative/addQualitativeVal', {
    id: flagId,
    flagId,
    fieldList: [
      { ...field!, fieldVal: '7.1', valTarget: '6', valFluctuation: '2', tagId: 4, valCreateTime: '2020-1-2 8:00:00' },
    ],
  })
  const flag = await user.get('/qualitative/getFlagById', { id: flagId })
  expect(flag).toMatchObject({
    name: '妈妈的血糖',
    target: '4-6',
    qualitative: { selectTagList: [{ tagName: '餐后2小时' }] },
  })
  // The reading of 2020 was added last but comes first, so the order follows the measuring time.
  // It keeps the goal 6 that was sent with it, while the field itself shows the goal without a
  // tag.
  expect(flag!.qualitative.fieldList).toMatchObject([
    {
      target: 5,
      fieldValList: [
        { fieldVal: '7.1', valCreateTime: '2020-01-02 08:00:00', tagName: '餐后2小时', target: '6' },
        { fieldVal: '5.4', tagId: '', target: 5 },
      ],
    },
  ])
})

test('a new name or unit of a preset template stays with the user who gave it', async () => {
  const [preset] = await user.get('/qualitative/getQualitativeList')
  await user.post('/qualitative/updateQualitative', { ...preset!, name: '我的血压' })
  expect((await user.get('/qualitative/getQualitativeList'))[0]!.name).toBe('我的血压')
  // From here the same client acts for another account on the same backend.
  await user.post('/user/login', { phone: '', password: '', accountSource: 3 })
  expect((await user.get('/qualitative/getQualitativeList'))[0]!.name).toBe(preset!.name)
})

test('with the id of a tracked indicator, the template request only adds values', async () => {
  const [preset] = await user.get('/qualitative/getQualitativeList')
  const { flagId, id } = await user.post('/qualitative/addQualitative', { ...preset!, fieldList: preset!.fieldList })
  const rows = preset!.fieldList.map((field) => ({ ...field, fieldVal: '88' }))
  // The name `x` must have no effect: `flagId` makes this a request for values, and `id` is the
  // indicator's here.
  await user.post('/qualitative/updateQualitative', { ...preset!, name: 'x', id: flagId, flagId, fieldList: rows })
  const flag = await user.get('/qualitative/getFlagById', { id: flagId })
  expect(flag!.qualitative.fieldList.map(({ fieldValList }) => fieldValList!.at(-1)!.fieldVal)).toEqual(['88', '88'])
  // This `id` is the template's, as the adding request answered it.
  expect((await user.get('/qualitative/getQualitativeList')).find((row) => row.id === id)!.name).toBe(preset!.name)
})

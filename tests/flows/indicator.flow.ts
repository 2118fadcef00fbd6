/*
 * Follows health indicators from their set-up to the places that show them. The first test records
 * blood pressure, corrects it, compares what the backend holds, and then zooms the chart from a
 * year down to a day with two-finger gestures. The second starts from a case without indicators,
 * creates one on the way, binds it and returns to the case. Each button press depends on the
 * screen the one before it has opened.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Flag } from '../../src/contract/qualitative.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

/** Two fingers that are put down beside each other and spread. */
async function spread(chart: Locator): Promise<void> {
  // Without a box, as for a hidden chart, there would be nowhere to put the fingers, and the test
  // fails here.
  const { x, y, width, height } = (await chart.boundingBox())!
  const session = await chart.page().context().newCDPSession(chart.page())
  // Both fingers keep their ids, 0 on the left and 1 on the right, so that each move continues the
  // same touch. In a chart 300 wide that starts at x = 0 the centre is 180, and fingers(30) puts
  // them at 150 and 210.
  const fingers = (apart: number) =>
    [-1, 1].map((side, id) => ({ id, x: x + width * 0.6 + side * apart, y: y + height / 2 }))
  await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: fingers(30) })
  // The gap between the fingers grows from 60 to 80, 100 and 140 pixels.
  for (const apart of [40, 50, 70])
    await session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: fingers(apart) })
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

test('an indicator is set up, recorded and corrected, and two fingers lead from a year of it to a day', async () => {
  const stored = await newLogin({ registered: true })
  const page = await openApp({ shell: 'Android', path: '/listOfIndicators', stored })
  // For a string the whole name has to match. Playwright ignores exact for a pattern, so patterns
  // bring their own ^ where the rest of the name varies.
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
  const value = (name: string) => page.getByRole('textbox', { name, exact: true })

  await button(/^血压/).click()
  await page.getByRole('textbox', { name: '指标名称' }).fill('爸爸的血压')
  // The two fields share one label and are told apart by position: 150 goes into the first, 95
  // into the second.
  for (const [at, number] of ['150', '95'].entries())
    await page.getByRole('textbox', { name: '当前值' }).nth(at).fill(number)
  await button('立即开启').click()
  await page.waitForURL(/newFlagsDetails/)
  // Two readings of one second count as one, and no hand is that fast.
  await page.waitForTimeout(1000)
  await button('记录爸爸的血压').click()
  await value('收缩压').fill('138')
  await value('舒张压').fill('58')
  await button('添加记录').click()
  // The lower value was entered wrongly on purpose, and a press on the record opens it for
  // correction.
  await button(/138\/58 mmHg/).click()
  await value('舒张压').fill('85')
  await button('保存修改').click()
  await button(/138\/85 mmHg/).waitFor()

  const [flag] = await api<Flag[]>(stored.token!, '/qualitative/getFlagList')
  // One list per field, with the set-up reading first. A correction stored as a further record
  // would show up here as a third value.
  expect(flag!.qualitative.fieldList.map(({ fieldValList }) => fieldValList!.map(({ fieldVal }) => fieldVal))).toEqual([
    ['150', '138'],
    ['95', '85'],
  ])

  await button('更多').last().click()
  await button('近一年').click()
  await button('确定').click()
  // Every spread moves one level closer. The message of each level is awaited before the next
  // gesture, so none is swallowed by a change still under way.
  for (const level of ['近半年', '近3个月', '30天', '7天', '单日']) {
    await spread(page.locator('.trend-plot'))
    await page.getByText(`已切换到 ${level}`).waitFor()
  }
  // getMonth counts from 0, and neither month nor day is padded: 9 March 2025 reads 2025/3/9. The
  // two records are the set-up reading and the corrected one.
  const today = new Date()
  await page
    .getByText(`${today.getFullYear()}/${today.getMonth() + 1}/${today.getDate()} · 2 条记录`, { exact: true })
    .waitFor()
})

test('a case without indicators gets one that is set up on the way there', async () => {
  const stored = await newLogin({ registered: true })
  const { id: caseId } = await api<{ id: number }>(stored.token!, '/case/addCase', { caseName: '控糖' })
  const page = await openApp({ shell: 'OpenHarmony', path: `/caseMetrics?caseId=${caseId}`, stored })
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })

  await button('添加指标').click()
  await button('新增').click()
  await button(/^血糖/).click()
  await page.getByRole('textbox', { name: '指标名称' }).fill('妈妈的血糖')
  await page.getByRole('textbox', { name: '当前值' }).fill('7.2')
  await button('立即开启').click()
  // Setting the indicator up does not bind it to the case; it still has to be ticked and
  // confirmed.
  await page.getByRole('checkbox', { name: /妈妈的血糖/ }).click()
  await button(/^绑定指标/).click()
  await page.getByText('待改善').waitFor()

  await page.getByText('妈妈的血糖').click()
  await page.getByRole('heading', { name: '最近记录' }).waitFor()
  await button('返回').last().click()
  // The prefix leaves room for further parameters behind the id.
  await page.waitForURL((url) => url.hash.startsWith(`#/medicalRecordDetails?id=${caseId}`))
  await page.getByText('7.2').first().waitFor()
})

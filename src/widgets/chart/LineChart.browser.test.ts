/*
 * Mounts the chart in a real browser, since the pointer test needs a laid-out plot with a true
 * width.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import LineChart from './LineChart.vue'

test('what lies beyond the axis stands at its edge, and a finger on a place finds its true values', async () => {
  const series = [
    { name: '完成率', values: [100, 140, null], colour: '#3b82f6', isFilled: true },
    { name: '准时率', values: [0, 50, 25], colour: '#10b981', isDashed: true },
  ]
  await render(LineChart, {
    props: {
      labels: ['03/03', '03/04', '03/05'],
      titles: ['周一', '周二', '周三'],
      series,
      ticks: [0, 50, 100],
      unit: '%',
    },
  })
  await expect.element(page.getByText('周二：完成率140%，准时率50%')).toBeInTheDocument()
  await expect.element(page.getByText('周三：准时率25%')).toBeInTheDocument()
  // Six values less the null make five points.
  await expect.poll(() => document.querySelectorAll('circle').length).toBe(5)
  const heights = [...document.querySelectorAll('circle')].map((circle) => circle.getAttribute('cy'))
  // 140 is drawn as high as 100, the top tick, while the texts keep 140.
  expect(heights[1]).toBe(heights[0])

  const plot = document.querySelector('.plot')!
  const { left, width, top } = plot.getBoundingClientRect()
  // The event does not bubble by default, so it goes to the plot itself. At 60% of the width, the
  // middle one of three places is expected.
  plot.dispatchEvent(new PointerEvent('pointerdown', { clientX: left + width * 0.6, clientY: top + 5 }))
  await expect.element(page.getByText('完成率 140%')).toBeVisible()
})

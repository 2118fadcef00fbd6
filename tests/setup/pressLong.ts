import type { Locator, Page } from 'playwright-core'

/** A finger that rests on the middle of something for `time` ms, and lifts where a sheet may have opened meanwhile. */
export async function pressLong(page: Page, target: Locator, time = 650): Promise<void> {
  await target.scrollIntoViewIfNeeded()
  const session = await page.context().newCDPSession(page)
  const { x, y, width, height } = (await target.boundingBox())!
  await session.send('Input.dispatchTouchEvent', {
    type: 'touchStart',
    touchPoints: [{ x: x + width / 2, y: y + height / 2 }],
  })
  await page.waitForTimeout(time)
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

import type { Browser } from 'playwright-core'

/** A photo as a phone takes it and the application stores it: about a megabyte. */
export async function drawPhoto(browser: Browser): Promise<string> {
  const page = await browser.newPage()
  try {
    return await page.evaluate(() => {
      const canvas = Object.assign(document.createElement('canvas'), { width: 1500, height: 2000 })
      const surface = canvas.getContext('2d')!
      const picture = surface.createImageData(canvas.width, canvas.height)
      for (let at = 0; at < picture.data.length; at++) picture.data[at] = at % 4 === 3 ? 255 : 200 + ((at * 7919) % 31)
      surface.putImageData(picture, 0, 0)
      surface.font = '80px sans-serif'
      for (let line = 1; line < 20; line++) surface.fillText('检验报告单　总胆固醇　5.9', 100, line * 95)
      return canvas.toDataURL('image/jpeg', 0.92)
    })
  } finally {
    await page.close()
  }
}

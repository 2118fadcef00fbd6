/*
 * Checks that a photo whose pixels lie on their side gets an upright tile, by way of a bitmap as
 * well as of an image element. A photo is built with a turn written into it, `imageTile` makes the
 * tile, and `colourAt` reads single pixels back.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { imageTile } from './imageIcon.ts'
import { quarterTurn, readPicture } from './readPicture.ts'

afterEach(() => vi.unstubAllGlobals())

/** Red on the left and blue on the right, with the word of the camera that its left side belongs on top. */
async function photoHeldUpright(): Promise<Blob> {
  const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 400 })
  const surface = canvas.getContext('2d')!
  surface.fillStyle = '#ff0000'
  surface.fillRect(0, 0, 200, 400)
  surface.fillStyle = '#0000ff'
  surface.fillRect(200, 0, 200, 400)
  const photo = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg'))
  // A JPEG opens with a two-byte start marker, so the segment with the turn is put in right behind
  // it.
  return new Blob([photo!.slice(0, 2), quarterTurn, photo!.slice(2)], { type: 'image/jpeg' })
}

async function colourAt(address: string, x: number, y: number): Promise<string> {
  const canvas = Object.assign(document.createElement('canvas'), { width: 360, height: 360 })
  const surface = canvas.getContext('2d')!
  surface.drawImage((await readPicture(address))!, 0, 0)
  const [red = 0, , blue = 0] = surface.getImageData(x, y, 1, 1).data
  // JPEG shifts colours a little, hence limits instead of exact values.
  return red > 200 && blue < 50 ? 'red' : blue > 200 && red < 50 ? 'blue' : 'neither'
}

it.each(['with bitmaps', 'on an old web view'])('a photo stands upright in its tile, %s', async (phone) => {
  if (phone === 'on an old web view') vi.stubGlobal('createImageBitmap', () => Promise.reject(new Error('unknown')))
  const tile = await imageTile(await photoHeldUpright())
  // The colours meet at 180 of 360. Unturned, x = 90 would be red and x = 270 blue at any height.
  expect([await colourAt(tile, 90, 40), await colourAt(tile, 270, 40)]).toEqual(['red', 'red'])
  expect([await colourAt(tile, 90, 320), await colourAt(tile, 270, 320)]).toEqual(['blue', 'blue'])
})

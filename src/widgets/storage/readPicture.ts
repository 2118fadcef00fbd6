/** A picture by its address, ready to be drawn; undefined when it can't be read. */
export async function readPicture(address: string): Promise<HTMLImageElement | undefined> {
  const image = new Image()
  // Of a foreign picture that was fetched otherwise the page may see nothing that it draws.
  if (address.startsWith('http')) image.crossOrigin = 'anonymous'
  image.src = address
  try {
    await image.decode()
    return image
  } catch {
    return undefined
  }
}

/**
 * A photo for its tile, to be closed once it is drawn. An image element leaves the whole picture behind in the memory of the
 * web view, some 10 MB for each of hundreds. Undefined where only an image element can read it.
 */
export async function readBitmap(photo: Blob): Promise<ImageBitmap | undefined> {
  turnsBitmaps ??= seeTurned().catch(() => false)
  return (await turnsBitmaps) ? createImageBitmap(photo).catch(() => undefined) : undefined
}

let turnsBitmaps: Promise<boolean> | undefined

/** What a camera writes into a photo that has to be turned by a quarter. */
export const quarterTurn = new Uint8Array(
  [0xff, 0xe1, 0, 34, 0x45, 0x78, 0x69, 0x66, 0, 0, 0x4d, 0x4d, 0, 42, 0, 0, 0, 8, 0, 1]
    .concat([1, 0x12, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0])
    .concat([0, 0, 0, 0]),
)

/** Older web views have no bitmaps, or leave such a photo lying on its side. */
async function seeTurned(): Promise<boolean> {
  const canvas = Object.assign(document.createElement('canvas'), { width: 2, height: 1 })
  const photo = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg'))
  const bitmap = await createImageBitmap(new Blob([photo!.slice(0, 2), quarterTurn, photo!.slice(2)]))
  const { width, height } = bitmap
  bitmap.close()
  return width < height
}

/** A picture by its address, ready to be drawn; undefined when it can't be read. */
export async function readPicture(address: string): Promise<HTMLImageElement | undefined> {
  const image = Object.assign(new Image(), { src: address })
  try {
    await image.decode()
    return image
  } catch {
    return undefined
  }
}

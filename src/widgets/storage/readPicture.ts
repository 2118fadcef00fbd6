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

import { sharePicture } from '../phone/nativeBridge.ts'

/**
 * Draws an element of the page and hands the picture to the shell, which lets the user share it. What is not on the page
 * itself goes into `PictureToShare.vue`. A drawing that fails shares nothing: the promise, which
 * never rejects, then resolves to false.
 */
export async function shareAsPicture(element: HTMLElement): Promise<boolean> {
  try {
    const pictures = Array.from(element.querySelectorAll('img'), (picture) => {
      // Outside the view it would wait for ever.
      picture.loading = 'eager'
      return picture.decode().catch(() => {})
    })
    const [{ domToPng }] = await Promise.all([import('modern-screenshot'), ...pictures])
    sharePicture(await domToPng(element, { width: element.offsetWidth, height: element.scrollHeight, scale: 2 }))
    return true
  } catch (error) {
    console.error('the picture to share could not be drawn', error)
    return false
  }
}

import type { Medicine } from '@/contract/medicine.ts'
import { openPhotos } from '@/shell/photoViewer/index.ts'
import { imageCache } from '@/widgets/storage/imageCache.ts'

/** Shows the picture from which a medicine's own icon was made. */
export async function openThumbnail({ image, thumbnail }: Medicine): Promise<void> {
  if (!image.includes('/') || !thumbnail) return
  const address = await imageCache.findImage(thumbnail)
  if (address) void openPhotos([address])
}

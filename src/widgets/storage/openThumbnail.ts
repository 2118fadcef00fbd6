import { openPhotos } from '@/shell/photoViewer/index.ts'
import { findRecordPicture, hasOwnPicture } from './recordPicture.ts'

/** Shows the photo from which a medicine's own icon was made, and the icon where there is none: it is as small as it looks. */
export async function openThumbnail({
  image,
  thumbnail,
}: {
  image?: string | null
  thumbnail?: string | null
}): Promise<void> {
  if (!hasOwnPicture(image)) return
  const address = (thumbnail && (await findRecordPicture(thumbnail))) || (await findRecordPicture(image))
  if (address) void openPhotos([address])
}

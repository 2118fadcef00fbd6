import { computed, ref, shallowRef, watch } from 'vue'
import { usePhoto } from '@/shell/mixins/usePhoto.ts'
import { openPhotos } from '@/shell/photoViewer/index.ts'
import { medicinePictures, pictureAddress } from '@/shell/pictures.ts'
import { ToastSuccess } from '@/shell/toast.ts'
import { imageCache } from '@/widgets/storage/imageCache.ts'
import { imageDownscale } from '@/widgets/storage/imageDownscale.ts'
import { imageIcon } from '@/widgets/storage/imageIcon.ts'
import { findRecordPicture, hasOwnPicture } from '@/widgets/storage/recordPicture.ts'
import type { Photo, RemindForm } from '../form/remindForm.ts'

/** What a picture is taken for. */
export type PhotoKind = 'imageIdentify' | 'custom' | 'headAvatar'

export interface Icon {
  name: string
  /** file of a preset, or picture key */
  pictureId: string
  /** address to show it by */
  src: string
  thumbnail?: string
}

export const mostPhotos = 2
const uploadLimit = 20_000

const purposes: Record<PhotoKind, string> = {
  imageIdentify: '用于药品识别添加药品信息',
  custom: '用于拍摄或选择图片设置药品图标',
  headAvatar: '用于拍摄或选择设置成员头像',
}
const presets: Icon[] = medicinePictures.map(({ name, file }) => ({ name, pictureId: file, src: pictureAddress(file) ?? '' }))

/** Resolves to the picture's key; empty when it could not be stored, which the user has been told. */
function upload(picture: string): Promise<string> {
  const limit = new Promise<string>((resolve) => window.setTimeout(resolve, uploadLimit, ''))
  return Promise.race([imageCache.getTmpSecret(picture), limit])
}

/** The medicine's icon, the photos of its box or prescription, and the avatars of new members. */
export function usePictures(form: RemindForm, hooks: { onAvatar: (avatar: Photo) => void }) {
  const imgCustormList = shallowRef<Icon[]>([])
  /** the chosen medicine's own icon */
  const medicineIcon = shallowRef<Icon>()
  const imgList = computed(() => [...imgCustormList.value, ...(medicineIcon.value ? [medicineIcon.value] : []), ...presets])

  function setImgVal({ pictureId, thumbnail }: Icon) {
    form.reminderData.image = pictureId
    if (thumbnail) form.reminderData.thumbnail = thumbnail
  }

  function addIcon(icon: Omit<Icon, 'name'>) {
    imgCustormList.value = [...imgCustormList.value, { name: '自定义', ...icon }]
    form.reminderData.image = icon.pictureId
  }

  /** The picture that the user may crop; empty: none. */
  const clipped = ref('')
  const showCut = computed(() => clipped.value !== '')
  let takePhotoType: PhotoKind = 'custom'
  const { photograph } = usePhoto({ handleTakePhotoResult: (picture) => (clipped.value = picture) })

  function pullPhotograph(kind: PhotoKind) {
    takePhotoType = kind
    photograph(purposes[kind])
  }

  /** The user has confirmed the crop: stores the picture for what it was taken. */
  async function imgConfirm(picture: string) {
    const kind = takePhotoType
    const [photo, icon] = await Promise.all([imageDownscale(picture), kind === 'headAvatar' ? '' : imageIcon(picture)])
    if (!photo) ToastSuccess('图片保存失败,可保存数据！')
    const [photoKey, iconKey] = photo ? await Promise.all([upload(photo), icon && upload(icon)]) : ['', '']
    clipped.value = ''
    if (kind === 'headAvatar') {
      if (photoKey) hooks.onAvatar({ image: picture, pictureID: photoKey })
      return
    }
    if (photoKey) form.reminderData.thumbnail = photoKey
    if (photoKey && kind === 'imageIdentify') form.imgSrcList.push({ image: picture, pictureID: photoKey })
    if (iconKey) addIcon({ src: icon, pictureId: iconKey, thumbnail: photoKey })
  }

  const cancelCut = () => (clipped.value = '')

  /** Stores the picture that a look-up has found on the web. */
  async function addFoundPicture(address: string) {
    const { medicineName } = form.reminderData
    const key = await imageCache.getTmpSecret(address)
    if (!key || form.reminderData.medicineName !== medicineName) return
    form.imgSrcList.push({ image: address, pictureID: key, isMedicines: true })
    form.reminderData.thumbnail = key
    addIcon({ src: address, pictureId: key, thumbnail: key })
    // It goes with this medicine when another one takes its place.
    Object.assign(form.medicine, { image: key, thumbnail: key })
  }

  // A medicine of the chest brings its own icon and photos along.
  watch(
    () => form.medicine,
    async (medicine) => {
      const { image = '', thumbnail = '', picture = '' } = medicine
      const photos = picture.split(';').filter(Boolean).map((pictureID) => ({ pictureID, image: '', isMedicines: true }))
      form.imgSrcList = [...form.imgSrcList.filter(({ isMedicines }) => !isMedicines), ...photos]
      const icon = { name: '自定义', pictureId: image, thumbnail, src: '' }
      medicineIcon.value = hasOwnPicture(image) ? icon : undefined

      // They are part of the form at once, and are seen as they arrive.
      if (medicineIcon.value) {
        const src = await findRecordPicture(image)
        if (medicineIcon.value?.pictureId === image) medicineIcon.value = { ...icon, src }
      }
      for (const { pictureID } of photos) {
        const address = await findRecordPicture(pictureID)
        const photo = form.imgSrcList.find((each) => each.pictureID === pictureID)
        if (photo) photo.image = address
      }
    },
  )

  const removePhoto = (photo: Photo) => (form.imgSrcList = form.imgSrcList.filter((other) => other !== photo))
  /** The picture itself, or the web address at which it lies. */
  const readPhoto = ({ image, pictureID }: Photo) => (image.startsWith('blob:') ? imageCache.findPictrue(pictureID) : image)
  const showPhotos = (start: number) => openPhotos(form.imgSrcList.map(({ image }) => image), start)

  return {
    imgList,
    setImgVal,
    clipped,
    showCut,
    pullPhotograph,
    imgConfirm,
    cancelCut,
    addFoundPicture,
    removePhoto,
    readPhoto,
    showPhotos,
  }
}
export type PicturesEditor = ReturnType<typeof usePictures>

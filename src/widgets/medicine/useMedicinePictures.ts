import { computed, reactive, ref, shallowRef } from 'vue'
import { openPhotos } from '@/shell/photoViewer/index.ts'
import { medicinePictures, pictureAddress } from '@/shell/pictures/pictures.ts'
import { cosStorage } from '../storage/cosStorage.ts'
import { imageCache } from '../storage/imageCache.ts'
import { imageIcon } from '../storage/imageIcon.ts'
import { findRecordPicture, hasOwnPicture } from '../storage/recordPicture.ts'
import { usePhotoUpload } from '../storage/usePhotoUpload.ts'
import type { Photo } from '../storage/storePhoto.ts'

/** An icon that the user can choose for a medicine. */
export interface Icon {
  name: string
  /** what the record keeps in `image`: file of a preset, or picture key */
  pictureId: string
  /** address to show it by; empty while it is not there yet */
  src: string
  thumbnail?: string
  /** a whole photo, from which the icon is still to be cut */
  isPhoto?: boolean
}

export const presetIcons: readonly Icon[] = medicinePictures.map(({ name, file }) => ({
  name,
  pictureId: file,
  src: pictureAddress(file) ?? '',
}))

/** The pictures in a medicine or a reminder. */
export interface PicturedRecord {
  /** icon: file of a preset, or picture key */
  image: string
  /** picture key of a small picture */
  thumbnail: string
  /** picture keys of the photos, joined by ";" */
  picture: string
}

export interface PictureOptions {
  mostPhotos?: number
  /** which new pictures become the icon at once; the others are only offered as one */
  chooses?: readonly ('icon' | 'photo')[]
  /** told to the user where he takes a photo */
  photoPurpose?: string
  /** photos are stored as they were taken, without an offer to crop them */
  isPlain?: boolean
  /** what the user is told when a picture can't be stored, if not the usual */
  failure?: string
  /** icons made here are offered from the newest to the oldest */
  isNewestFirst?: boolean
}

interface OwnPhoto extends Photo {
  /** it came with a record, and goes with it */
  isOfRecord: boolean
  hasFailed?: boolean
}

const iconOf = ({ pictureID, image }: Photo): Icon => ({
  name: '自定义',
  pictureId: pictureID,
  thumbnail: pictureID,
  src: image,
  isPhoto: true,
})

/**
 * Icon and photos of a medicine or a reminder, in a form:
 *
 *   const pictures = useMedicinePictures(form)         // writes image, thumbnail and picture
 *   <MedicineIcons :pictures="pictures" />
 *   <MedicinePhotos :pictures="pictures" :recognition="recognition" />
 *   <PhotoUpload :upload="pictures.upload" />          // once in the screen
 *
 * A form that is filled from a record calls `show(record)`: its photos belong to the form at once, and are seen as they
 * arrive.
 */
export function useMedicinePictures(
  record: PicturedRecord,
  {
    mostPhotos = 3,
    chooses = ['icon', 'photo'],
    photoPurpose = '用于药品识别添加药品信息',
    isPlain = false,
    failure,
    isNewestFirst = false,
  }: PictureOptions = {},
) {
  const upload = usePhotoUpload()

  const photos = ref<OwnPhoto[]>([])
  function setPhotos(list: OwnPhoto[]): void {
    photos.value = list
    record.picture = list.map(({ pictureID }) => pictureID).join(';')
  }

  /** made here */
  const newIcons = shallowRef<Icon[]>([])
  /** what the shown record came with */
  const recordIcon = shallowRef<Icon>()
  /** it was the chosen one when another was made: that one follows it */
  const isRecordFirst = ref(false)
  const icons = computed<Icon[]>(() => {
    const known = recordIcon.value ? [recordIcon.value] : []
    const own = isRecordFirst.value ? [...known, ...newIcons.value] : [...newIcons.value, ...known]
    const isUsed = ({ pictureID }: Photo) => own.some(({ thumbnail }) => thumbnail === pictureID)
    const fromPhotos = photos.value.filter((photo) => photo.image && !isUsed(photo)).map(iconOf)
    return [...own, ...fromPhotos, ...presetIcons]
  })

  function chooseIcon(icon: Icon): void {
    record.image = icon.pictureId
    if (icon.thumbnail) record.thumbnail = icon.thumbnail
    if (!icon.isPhoto) return
    if (!newIcons.value.includes(icon))
      newIcons.value = isNewestFirst ? [icon, ...newIcons.value] : [...newIcons.value, icon]
    void cutIcon(icon)
  }

  /** Icons are shown often and small: one of its own takes the photo's place as soon as it is stored. */
  async function cutIcon(photo: Icon): Promise<void> {
    const src = await imageIcon(photo.src)
    const pictureId = src && (await cosStorage.getTmpSecret({ base64: src }))
    if (!pictureId) return
    const icon = { ...photo, src, pictureId, isPhoto: false }
    newIcons.value = newIcons.value.map((other) => (other === photo ? icon : other))
    if (record.image === photo.pictureId) record.image = pictureId
  }

  /** how often the form has turned to another record: a photo that is still on its way belongs to the one before */
  let turn = 0
  const ofThisRecord = (take: (photo: Photo) => void) => {
    const taken = turn
    return (photo: Photo) => void (taken === turn && take(photo))
  }

  /** Lets the user take a picture for the icon. */
  const takeIcon = (): void =>
    upload.take({
      purpose: '用于拍摄或选择图片设置药品图标',
      failure,
      onStored: ofThisRecord((photo) => {
        record.thumbnail = photo.pictureID
        if (chooses.includes('icon')) return chooseIcon(iconOf(photo))
        isRecordFirst.value = record.image === recordIcon.value?.pictureId
        newIcons.value = [iconOf(photo), ...newIcons.value]
      }),
    })

  /** Lets the user take a photo of the box or the prescription. */
  const takePhoto = (): void =>
    upload.take({
      purpose: photoPurpose,
      isPlain,
      failure,
      onStored: ofThisRecord((photo) => {
        // One that is only kept beside the icon does not stand for the medicine.
        if (!isPlain) record.thumbnail = photo.pictureID
        setPhotos([...photos.value, { ...photo, isOfRecord: false }].slice(-mostPhotos))
        if (chooses.includes('photo')) chooseIcon(iconOf(photo))
      }),
    })

  /**
   * Stores the picture that a look-up has found on the web, as photo and icon of the recognised medicine, unless the form
   * is about another one by then. Resolves to its key.
   */
  async function addFound(address: string, isWanted: () => boolean): Promise<string> {
    const image = address.replace(/^http:/, 'https:')
    const pictureID = await imageCache.getTmpSecret(image)
    if (!pictureID || !isWanted()) return ''
    setPhotos([...photos.value, { pictureID, image, isOfRecord: true }])
    recordIcon.value = { ...iconOf({ pictureID, image }), isPhoto: false }
    chooseIcon(recordIcon.value)
    return pictureID
  }

  /** Before the form turns to another record: what the user has added to this one must not get into that. */
  function clear(): void {
    turn++
    newIcons.value = []
    isRecordFirst.value = false
    setPhotos([])
  }

  /** The form is filled from another record: its pictures take the place of those of the one before. */
  function show({ image = '', thumbnail = '', picture = '' }: Partial<PicturedRecord>): void {
    const own = photos.value.filter(({ isOfRecord }) => !isOfRecord)
    const stored = picture
      .split(';')
      .filter(Boolean)
      .map((pictureID) => ({ pictureID, image: '', isOfRecord: true }))
    setPhotos([...own, ...stored])
    for (const { pictureID } of stored) void readPhoto(pictureID)
    recordIcon.value = hasOwnPicture(image) ? { name: '自定义', pictureId: image, thumbnail, src: '' } : undefined
    if (recordIcon.value) void readIcon(recordIcon.value)
  }

  async function readIcon(icon: Icon): Promise<void> {
    const src = await findRecordPicture(icon.pictureId)
    if (recordIcon.value === icon) recordIcon.value = { ...icon, src }
  }

  async function readPhoto(pictureID: string): Promise<void> {
    const image = await findRecordPicture(pictureID)
    const photo = photos.value.find((each) => each.pictureID === pictureID)
    if (photo) Object.assign(photo, { image, hasFailed: !image })
  }

  const removePhoto = (photo: Photo): void =>
    setPhotos(photos.value.filter(({ pictureID }) => pictureID !== photo.pictureID))

  /** Opens the photos, beginning with this one; one that could not be read before is read again. */
  function showPhoto({ pictureID, image }: Photo): void {
    if (!image) return void readPhoto(pictureID)
    const seen = photos.value.filter((photo) => photo.image)
    void openPhotos(
      seen.map((photo) => photo.image),
      seen.findIndex((photo) => photo.pictureID === pictureID),
    )
  }

  /** The picture itself, or the web address at which it lies: what the recognition needs. */
  const contentOf = async ({ image, pictureID }: Photo): Promise<string> =>
    /^(data|https?):/.test(image) ? image : imageCache.findPictrue(pictureID)

  return reactive({
    upload,
    photos,
    mayAddPhoto: computed(() => photos.value.length < mostPhotos),
    icons,
    chosenIcon: computed(() => icons.value.find(({ pictureId }) => pictureId === record.image)),
    chooseIcon,
    takeIcon,
    takePhoto,
    addFound,
    clear,
    show,
    removePhoto,
    showPhoto,
    contentOf,
  })
}
export type MedicinePictures = ReturnType<typeof useMedicinePictures>

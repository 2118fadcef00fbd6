/**
 * The pictures that records name by a file ("nainai.png", "medicine_2.png") and those of empty states. They are SVG
 * files in `assets/pictures`, found here by name, whatever folder and ending the record gives. A picture loads when
 * it is shown: the table holds addresses.
 */
const files = import.meta.glob<string>('../../assets/pictures/*.svg', {
  query: '?url&no-inline',
  import: 'default',
  eager: true,
})

const addresses = new Map(Object.entries(files).map(([path, address]) => [stem(path), address]))

function stem(path: string): string {
  return path.slice(path.lastIndexOf('/') + 1).replace(/\.\w+$/, '')
}

/** The address of a picture that comes with the application; undefined for any other name. */
export function pictureAddress(name: string | null | undefined): string | undefined {
  return name ? addresses.get(stem(name)) : undefined
}

/** The avatars that a member can choose from, in the order shown. */
export const presetAvatars =
  'nanhai nvhai tfboy keai yeye nainai chengnian chengniannv yunv shushu lamei kugai yihunan yihunv cat dog'
    .split(' ')
    .map((name) => `${name}.png`)

/** The picture of a member's `avatar`: its preset, else the one that stands for everybody. */
export function avatarAddress(avatar: string | null | undefined): string {
  const preset = avatar && presetAvatars.includes(avatar) ? avatar : 'chengnian.png'
  return pictureAddress(preset) ?? ''
}

/** The picture of an account that has none of its own. */
export const accountPicture = 'static/L1_ic_1Logged.png'

export const standardMedicinePicture = 'medicine_2.png'

/** The icons that a medicine can choose from, in the order shown. */
export const medicinePictures = [
  { name: '默认', file: standardMedicinePicture },
  { name: '药丸', file: 'medicine_1.png' },
  { name: '药片', file: 'medicine_3.png' },
  { name: '冲剂', file: 'medicine_4.png' },
  { name: '口服液', file: 'medicine_5.png' },
  { name: '喷剂', file: 'medicine_6.png' },
  { name: '乳膏', file: 'medicine_7.png' },
  { name: '注射类', file: 'medicine_8.png' },
  { name: '膏药贴', file: 'medicine_9.png' },
  { name: '滴液', file: 'medicine_10.png' },
  { name: '体温计', file: 'medicine_11.png' },
  { name: '碘伏', file: 'medicine_12.png' },
]

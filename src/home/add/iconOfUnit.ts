import { medicinePictures, standardMedicinePicture } from '@/shell/pictures/pictures.ts'

/** The icon that a unit suggests: the first row of which it contains a word. */
const icons: [words: string[], icon: string][] = [
  [['片', '粒', '颗'], '药片'],
  [['袋', '包'], '冲剂'],
  [['毫升(ml)', '匙'], '口服液'],
  [['支', '针'], '注射类'],
  [['喷', '吸', '剂'], '喷剂'],
  [['滴'], '滴液'],
  [['涂', '揿'], '乳膏'],
  [['克(g)', '毫克(mg)'], '药丸'],
]

export function iconOfUnit(unit: string): string {
  const icon = icons.find(([words]) => words.some((word) => unit.trim().toLowerCase().includes(word)))?.[1]
  return medicinePictures.find(({ name }) => name === icon)?.file ?? standardMedicinePicture
}

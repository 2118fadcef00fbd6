import type { CaseDetail } from '@/contract/case.ts'
import { dayOfDate, weekDaily } from '@/domain/days.ts'
import { toDate } from '@/domain/dates.ts'

/** A photo of a paper that belongs to a case. */
export interface DocumentPhoto {
  /** picture key */
  key: string
  name: string
}

type StoredPhotos = Pick<CaseDetail, 'casePhoto' | 'casePhotoName'>

const split = (text: string | null | undefined): string[] => (text ? text.split(';') : [])

/** The number of a name that was given by counting; a name that the user wrote has none. */
const numberOf = (name: string): number | undefined => {
  const [, digits] = /^照片(\d+)$/.exec(name) ?? []
  return digits === undefined ? undefined : Number(digits)
}

/** The name of the next photo: the first number that is free. */
export function nextPhotoName(names: readonly string[]): string {
  const used = new Set(names.map(numberOf))
  let number = 1
  while (used.has(number)) number++
  return `照片${number}`
}

/** The photos of a case in their stored order. An earlier version counted some wrongly: those get a free number. */
export function photosOf({ casePhoto, casePhotoName }: StoredPhotos): DocumentPhoto[] {
  const names = split(casePhotoName)
  names.forEach((name, at) => {
    if (name === '照片NaN') names[at] = nextPhotoName(names)
  })
  return split(casePhoto).flatMap((key, at) => (key ? { key, name: names[at] ?? '' } : []))
}

/** A ";" in a name would shift all names behind it. */
const plainName = (name: string) => name.trim().replace(/;/g, '；')

export const storedPhotos = (photos: readonly DocumentPhoto[]): StoredPhotos => ({
  casePhoto: photos.map(({ key }) => key).join(';'),
  casePhotoName: photos.map(({ name }) => plainName(name)).join(';'),
})

/** When a photo was stored, in ms; 0 where its key doesn't tell. */
export const photoTime = (key: string): number => Number(/(?:^|\D)(\d{13})\.(?:png|mp4|jpe?g)/i.exec(key)?.[1] ?? 0)

/** The latest first; those of an unknown time stay in their order at the end. */
export const latestPhotosFirst = (photos: readonly DocumentPhoto[]): DocumentPhoto[] =>
  [...photos].sort((a, b) => photoTime(b.key) - photoTime(a.key))

/** The latest day first. */
export function photoDays(photos: readonly DocumentPhoto[]): { label: string; photos: DocumentPhoto[] }[] {
  const days = new Map<string, DocumentPhoto[]>()
  for (const photo of latestPhotosFirst(photos)) {
    const label = dayLabel(photoTime(photo.key))
    days.set(label, [...(days.get(label) ?? []), photo])
  }
  return [...days].map(([label, ofDay]) => ({ label, photos: ofDay }))
}

function dayLabel(time: number): string {
  if (!time) return '更早'
  const date = toDate(time)
  return `${dayOfDate(date)} 周${weekDaily[date.getDay()]}`
}

/*
 * Checks the pure rules for document photos: counting names, pairing keys with names, and grouping
 * by day of upload.
 */
import { expect, test } from 'vitest'
import { nextPhotoName, photoDays, photosOf, storedPhotos } from './photoRules.ts'

// The lowest free number wins, so a gap is filled; 照片01 counts as 1, and a name such as 化验单 uses
// up no number.
test.each([
  [[], '照片1'],
  [['照片1', '照片3'], '照片2'],
  [['照片01', '化验单'], '照片2'],
  [['照片2', '照片1'], '照片3'],
])('after %j comes %s', (names, next) => expect(nextPhotoName(names)).toBe(next))

test('photos and names stay in pairs, and no name parts itself', () => {
  // Three keys but two names: 照片NaN gets the free number 1, and the third photo an empty name.
  const photos = photosOf({ casePhoto: 'a;b;c', casePhotoName: '照片2;照片NaN' })
  expect(photos).toEqual([
    { key: 'a', name: '照片2' },
    { key: 'b', name: '照片1' },
    { key: 'c', name: '' },
  ])
  expect(storedPhotos([{ key: 'a', name: '血常规;尿常规 ' }])).toEqual({
    casePhoto: 'a',
    casePhotoName: '血常规；尿常规',
  })
  expect(photosOf({ casePhoto: '', casePhotoName: '' })).toEqual([])
})

test('photos stand by the day of their upload, the latest first, and those without one at the end', () => {
  // Months count from 0, so 2 is March; the 13 digits before ".png" are the upload time in ms.
  const at = (day: number, hour: number) => `139/${new Date(2026, 2, day, hour).getTime()}.png`
  const [old, early, late] = ['documents/a.svg', at(5, 8), at(5, 9)]
  const photos = [old, early, late, at(4, 23), 'documents/b.svg'].map((key) => ({ key, name: '' }))
  expect(photoDays(photos).map((day) => [day.label, day.photos.map(({ key }) => key)])).toEqual([
    ['2026-03-05 周四', [late, early]],
    ['2026-03-04 周三', [at(4, 23)]],
    ['更早', [old, 'documents/b.svg']],
  ])
})

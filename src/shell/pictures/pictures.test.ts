/*
 * Checks that picture names lead to drawings that exist, and that other avatars fall back.
 */
import { expect, test } from 'vitest'
import { accountPicture, avatarAddress, medicinePictures, pictureAddress, presetAvatars } from './pictures.ts'

test('every picture that records may name is there', () => {
  // Names without an address remain in the list, so a failure shows which drawings are lacking.
  const names = [...presetAvatars, ...medicinePictures.map(({ file }) => file), accountPicture]
  expect(names.filter((name) => !pictureAddress(name))).toEqual([])
})

test.each(['default', '', null, 'unknown.png', '13800000000/1700000000000.png'])(
  'the avatar %j shows the picture that stands for everybody',
  (avatar) => {
    expect(avatarAddress(avatar)).toBe(pictureAddress('chengnian.png'))
  },
)

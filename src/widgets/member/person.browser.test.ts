/*
 * Checks which picture stands for a person and how an account is found by phone. The picture tests
 * mount `MemberPicture` and poll the `src` of its image, as the address may change after mounting.
 * The search test keeps one mounted `AccountSearch` throughout, so the calls of its spy add up
 * from one search to the next.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import type { User } from '@/contract/user.ts'
import { formatReplace } from '@/shell/pictures/uploadAddress.ts'
import { accountPicture, avatarAddress, pictureAddress } from '@/shell/pictures/pictures.ts'
import { localStore } from '@/shell/state/storage.ts'
import { signInRegistered, signInVisitor } from '../../../tests/setup/account.ts'
import { cosStorage } from '../storage/cosStorage.ts'
import { imageCache } from '../storage/imageCache.ts'
import AccountSearch from './AccountSearch.vue'
import MemberPicture from './MemberPicture.vue'

let friend: User
beforeEach(async () => {
  friend = await signInRegistered()
  localStore.clear()
  await signInVisitor()
})

const photo =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg=='
const standard = avatarAddress('')
const noPicture = pictureAddress(accountPicture)

// As a member, a chosen drawing or 'default' goes before the account's photo, which shows only
// when `avatar` is empty. One's own record shows the stored head picture even over a drawing. As
// an account, `avatar` is ignored.
test.each([
  [{ avatar: 'nainai.png' }, 'member', avatarAddress('nainai.png')],
  [{ avatar: 'default', userAvatar: photo }, 'member', standard],
  [{ avatar: '', userAvatar: photo }, 'member', photo],
  [{ avatar: 'yeye.png', isOneself: 1 }, 'member', photo],
  [{ userAvatar: '', userSculpture: accountPicture }, 'account', noPicture],
  [{ userAvatar: photo, avatar: 'nainai.png' }, 'account', photo],
] as const)('%o shows as %s', async (person, as, address) => {
  // Set for each row, though only the `isOneself` row has no other source for the photo.
  localStore.set('headImgUrl', photo)
  const { container } = await render(MemberPicture, { props: { person, as } })
  await expect.poll(() => container.querySelector('img')?.getAttribute('src')).toBe(address)
})

test('an uploaded photo takes the place of the drawing once it is there', async () => {
  const avatar = await imageCache.getTmpSecret(photo)
  const { container } = await render(MemberPicture, { props: { person: { avatar } } })
  const picture = container.querySelector('img')!
  // Read without waiting after the mount, to catch the drawing before the photo replaces it.
  expect(picture.getAttribute('src')).toBe(standard)
  await expect.poll(() => picture.src).toMatch(/^blob:/)
})

test('a photo of the public store shows, whether or not the record gives its whole address', async () => {
  const location = await cosStorage.getTmpSecret({ base64: photo, type: 'community' })
  // Both forms of the address must end in the same `src`.
  for (const userAvatar of [location, formatReplace(location)]) {
    const { container } = await render(MemberPicture, { props: { person: { userAvatar }, as: 'account' } })
    const picture = container.querySelector('img')!
    await expect.poll(() => picture.src).toBe(formatReplace(location))
    // Rejects when the image cannot be loaded, so the address is proved to serve a picture and not
    // merely to be spelled right.
    await picture.decode()
  }
})

test('an account is found by its phone; one of the known people is found as the same record', async () => {
  const onFound = vi.fn()
  const screen = await render(AccountSearch, { props: { onFound } })
  const search = async (text: string) => {
    await page.getByRole('searchbox').fill(text)
    await page.getByRole('button', { name: '搜索' }).click()
  }
  // Part of a phone number finds nobody, and the listener is told so with undefined.
  await search('1380013')
  await expect.element(page.getByText('未查询到此人')).toBeVisible()
  expect(onFound).toHaveBeenLastCalledWith(undefined)

  await search(` ${friend.phone} `)
  // The second call is the first that can carry a person; the failed search made the other.
  await vi.waitFor(() => expect(onFound).toHaveBeenCalledTimes(2))
  expect(onFound).toHaveBeenLastCalledWith(
    expect.objectContaining({ userId: friend.id, invitee: { phone: friend.phone } }),
  )

  // The `userId` is given as text here. The record has no `invitee`, so a freshly built result
  // would not equal it.
  const known = [{ userId: String(friend.id), nickName: '妈妈' }]
  await screen.rerender({ known } as object)
  await search(friend.phone!)
  await vi.waitFor(() => expect(onFound).toHaveBeenLastCalledWith(known[0]))
})

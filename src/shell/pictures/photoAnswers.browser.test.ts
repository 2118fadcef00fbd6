/*
 * Plays the part of the native shell: it calls the callbacks that usePhoto and useImageIdentify
 * install on the window and checks which screen hears what. A table first covers readPhoto alone,
 * which turns each shell's answer into a picture address. The other tests mount small screens,
 * since the callbacks are installed when a screen is mounted or activated. The stored phone model
 * decides how an answer is read, so tests that depend on it set it before rendering.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, KeepAlive, nextTick, ref } from 'vue'
import type { Component } from 'vue'
import type { NativeCallbacks, PhoneModel } from '@/contract/native.ts'
import { localStore } from '../state/storage.ts'
import { useImageIdentify } from './useImageIdentify.ts'
import { readPhoto, usePhoto } from './usePhoto.ts'

const shell = window as unknown as NativeCallbacks
// Otherwise later tests would still find the message handlers of iOS on the window.
afterEach(() => void delete (window as { webkit?: unknown }).webkit)

// Only one quote at each end is dropped: the one inside the first answer stays. A pair of quotes
// with nothing between gives an empty text, not a bare data prefix.
test.each<[PhoneModel, answer: Parameters<typeof readPhoto>[0], picture: string]>([
  ['Android', '"AA"B=="', 'data:image/png;base64,AA"B=='],
  ['Android', "'AA=='", 'data:image/png;base64,AA=='],
  ['IOS', { Image: 'AA==' }, 'data:image/png;base64,AA=='],
  ['HOM', 'https://a.example/a.png', 'https://a.example/a.png'],
  ['OpenHarmony', 'data:image/jpeg;base64,AA==', 'data:image/jpeg;base64,AA=='],
  ['Android', '""', ''],
  ['IOS', { Image: '' }, ''],
  ['HOM', 'error', ''],
])('%s hands over a photo as %j', (phoneModel, answer, picture) => expect(readPhoto(answer, phoneModel)).toBe(picture))

test('answers reach the screen that was shown last, on iOS also by the message handler', async () => {
  localStore.set('phoneModel', 'IOS')
  // The handler has to exist before the screens are mounted, and starts by doing nothing: photos
  // are seen only if the composable puts its own function there.
  const messageHandlers = { takePhotoResult: { onmessage: (_answer: object) => {} } }
  Object.assign(window, { webkit: { messageHandlers } })

  const seen = vi.fn()
  const screen = (name: string) =>
    defineComponent({
      name,
      setup() {
        usePhoto({ handleTakePhotoResult: (picture) => seen(name, picture) })
        useImageIdentify({ handleImageIdentifyResult: (answer) => seen(name, answer) })
        return () => h('p', name)
      },
    })
  const screens = [screen('first'), screen('second')]
  const shown = ref(0)
  // KeepAlive keeps the first screen while the second is shown, so its return activates it without
  // mounting it again; only onActivated can then win the answers back.
  render(defineComponent(() => () => h(KeepAlive, () => h(screens[shown.value]!))))

  // The loop assigns straight to the ref, so each pass switches the screen; the tick lets the
  // hooks run before the shell answers.
  for (shown.value of [0, 1, 0]) {
    await nextTick()
    messageHandlers.takePhotoResult.onmessage({ Image: 'AA==' })
    shell.imageIdentifyResult('error')
  }
  const photo = 'data:image/png;base64,AA=='
  expect(seen.mock.calls).toEqual(
    ['first', 'second', 'first'].flatMap((name) => [
      [name, photo],
      [name, 'error'],
    ]),
  )
})

test('who asks for a photo gets it, whatever took the answers over meanwhile', async () => {
  const seen = vi.fn()
  // The sheet gets a fresh ref that is false, which ends the nesting after one level.
  const asks = (name: string, shown = ref(false)): Component =>
    defineComponent(() => {
      const { photograph } = usePhoto({ handleTakePhotoResult: () => seen(name) })
      return () => [h('button', { onClick: () => photograph('') }, name), shown.value && h(asks('sheet'))]
    })
  const isSheetOpen = ref(true)
  const { getByRole } = await render(asks('screen', isSheetOpen))
  isSheetOpen.value = false
  await getByRole('button', { name: 'screen' }).click()
  // The handler notes only who was told, so any answer that is neither empty nor "error" will do.
  shell.takePhotoResult('a.png')
  expect(seen.mock.calls).toEqual([['screen']])
})

// The second row has the Android object but no camera action on it.
test.each<[PhoneModel, shell: object]>([
  ['unKnow', {}],
  ['Android', { AndroidWebView: {} }],
])('where %s has no camera, the user picks a picture', async (phoneModel, shellObjects) => {
  localStore.set('phoneModel', phoneModel)
  const picked = vi.spyOn(HTMLInputElement.prototype, 'click').mockReturnValue()
  Object.assign(window, shellObjects)
  const screen = defineComponent(() => {
    const { photograph } = usePhoto({ handleTakePhotoResult: () => {} })
    return () => h('button', { onClick: () => photograph('') }, '拍照')
  })
  const { getByRole } = await render(screen)
  await getByRole('button').click()
  // Removed before the check, so that a failing one leaves no shell object behind.
  for (const name of Object.keys(shellObjects)) delete (window as unknown as Record<string, unknown>)[name]
  expect(picked).toHaveBeenCalledOnce()
  picked.mockRestore()
})

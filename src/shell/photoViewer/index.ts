import { createApp } from 'vue'
import type PhotoViewer from './PhotoViewer.vue'
import { ToastError } from '../toast/toast.ts'

let viewer: Promise<InstanceType<typeof PhotoViewer>> | undefined

/**
 * Shows pictures over the whole view, beginning with the one at `start`. Resolves when they are closed.
 * A reactive list may change meanwhile; `onTurn` hears which of them is on show.
 */
export async function openPhotos(
  pictures: readonly string[],
  start = 0,
  onTurn?: (at: number) => unknown,
): Promise<void> {
  viewer ??= mount()
  try {
    const { open } = await viewer
    await open(pictures, start, onTurn)
  } catch {
    viewer = undefined
    ToastError('图片没有打开，请检查网络后重试')
  }
}

async function mount() {
  const { default: component } = await import('./PhotoViewer.vue')
  const place = document.body.appendChild(document.createElement('div'))
  return createApp(component).mount(place) as InstanceType<typeof component>
}

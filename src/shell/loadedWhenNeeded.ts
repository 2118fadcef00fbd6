import { defineAsyncComponent } from 'vue'
import type { Component } from 'vue'
import { ToastError } from './toast.ts'

let lastTap: Event | undefined
window.addEventListener('click', (event) => (lastTap = event), { capture: true })

const controlOf = (tap?: Event) => (tap?.target instanceof Element ? (tap.target.closest('button, a, label') ?? tap.target) : null)

/**
 * A sheet or another part of a screen that is fetched when it is first shown. Where that fails, the user is told, and
 * a second tap on what he tapped tries again. The screen doesn't hear of it: there, the sheet is open all the while.
 */
export function loadedWhenNeeded<Part extends Component>(load: () => Promise<{ default: Part }>): Part {
  let opened: Event | undefined
  return defineAsyncComponent({
    async loader() {
      opened = lastTap
      return (await load()).default
    },
    onError(error, retry) {
      console.error('a part of the screen could not be loaded', error)
      ToastError('没有加载出来，请检查网络后重试')
      const tryAgain = (tap: Event) => {
        if (tap === opened || controlOf(tap) !== controlOf(opened)) return
        tap.stopPropagation()
        window.removeEventListener('click', tryAgain, { capture: true })
        retry()
      }
      window.addEventListener('click', tryAgain, { capture: true })
    },
  })
}

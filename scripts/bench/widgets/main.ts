import { createApp, h, ref } from 'vue'
import type { Component } from 'vue'
import { installDirectives } from '@/shell/directives/index.ts'
import { installRootFontSize } from '@/shell/rootFontSize.ts'
import { pinia } from '@/shell/store.ts'
import '@/shell/base.css'

/** A page with nothing on it, where a measure opens one widget at a time. */
const widgets = import.meta.glob<{ default: Component }>('../../../src/widgets/**/*.vue')

declare global {
  interface Window {
    /** Shows a widget, named by its file under `src/widgets`. Resolves to the milliseconds from its loaded code to its first frame. */
    openWidget: (file: string, props?: object) => Promise<number>
  }
}

installRootFontSize()

window.openWidget = async (file, props = {}) => {
  const { default: widget } = await widgets[`../../../src/widgets/${file}`]!()
  const isOpen = ref(false)
  const place = document.body.appendChild(document.createElement('div'))
  createApp(() => isOpen.value && h(widget, props)).use(pinia).use(installDirectives).mount(place)
  await nextFrame()

  const start = performance.now()
  isOpen.value = true
  await nextFrame()
  return performance.now() - start
}

/** Resolves when the browser has drawn what stands now. */
function nextFrame(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel()
      port2.addEventListener('message', () => resolve())
      port2.start()
      port1.postMessage('')
    })
  })
}

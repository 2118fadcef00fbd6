import { defineComponent, h, onMounted, ref, shallowRef } from 'vue'
import type { Component, ShallowRef } from 'vue'
import { render } from 'vitest-browser-vue'

/**
 * Opens a widget as a screen does: by a flag, on a page that stands already. What `render` mounts is not on the page
 * yet, and can't take the focus. Resolves to a reference to the widget.
 */
export async function openOnScreen<Fields>(widget: Component, props: object): Promise<ShallowRef<Fields | null>> {
  const reference = shallowRef<Fields | null>(null)
  await render(
    defineComponent(() => {
      const isOpen = ref(false)
      onMounted(() => (isOpen.value = true))
      return () => isOpen.value && h(widget, { ...props, ref: reference })
    }),
  )
  return reference
}

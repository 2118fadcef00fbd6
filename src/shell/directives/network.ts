/*
 * Tells an element's listener of connection changes for as long as the element is mounted, through
 * its own pair of window listeners.
 */
import type { Directive } from 'vue'

type Listener = (state: 'link' | 'notWork') => void

/**
 * Kept so that `unmounted` can hand `removeEventListener` the very function that `mounted` added.
 */
const bound = new WeakMap<HTMLElement, { listener: unknown; tell: (event: Event) => void }>()

/** Calls its value with "link" when the device comes back online, and with "notWork" when it goes offline. */
export const network: Directive<HTMLElement, Listener | undefined> = {
  mounted(element, { value }) {
    const binding = {
      listener: value as unknown,
      tell: ({ type }: Event) => {
        if (typeof binding.listener === 'function') binding.listener(type === 'online' ? 'link' : 'notWork')
      },
    }
    bound.set(element, binding)
    window.addEventListener('online', binding.tell)
    window.addEventListener('offline', binding.tell)
  },
  updated(element, { value }) {
    const binding = bound.get(element)
    // Only the listener is swapped: `tell` reads it at each event, so the window listeners can
    // stay.
    if (binding) binding.listener = value
  },
  unmounted(element) {
    const binding = bound.get(element)
    if (!binding) return
    window.removeEventListener('online', binding.tell)
    window.removeEventListener('offline', binding.tell)
  },
}

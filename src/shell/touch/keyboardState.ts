import { useAppStore } from '../state/store.ts'

let isFollowed = false

/** From now on the tab bar gives way to the on-screen keyboard, which makes the page lower. Each tab calls it. */
export function getKeyboardState(): void {
  if (isFollowed) return
  isFollowed = true
  // To ask for it now would lay out the page once more than it needs.
  let originalHeight = 0
  window.requestAnimationFrame(() => (originalHeight = window.innerHeight))
  window.addEventListener('resize', () => {
    // A page can also be made lower by a split screen: then nobody types.
    const isTyping = document.activeElement?.matches('input, textarea, [contenteditable="true"]') ?? false
    useAppStore().setIsTabbar(!(isTyping && originalHeight - window.innerHeight > 50))
  })
}

import { useAppStore } from '@/shell/store.ts'

/** From now on the tab bar gives way to the on-screen keyboard, which makes the page lower. */
export function getKeyboardState(): void {
  const originalHeight = window.innerHeight
  window.addEventListener('resize', () => {
    // A page can also be made lower by a split screen: then nobody types.
    const isTyping = document.activeElement?.matches('input, textarea, [contenteditable="true"]') ?? false
    useAppStore().setIsTabbar(!(isTyping && originalHeight - window.innerHeight > 50))
  })
}

/**
 * A passing message is gone after a moment, and on a busy machine a test looks later than that: each message is shown
 * on for a while, unless a newer one takes its place. Answers a function that clears the page of them.
 * Runs in the page, also when a flow hands it over as text, so it uses nothing from outside itself.
 */
export function keepMessages(): () => void {
  const { setTimeout } = window
  let copy: HTMLElement | undefined
  let original: Node | undefined

  const observer = new MutationObserver((records) => {
    for (const { addedNodes, removedNodes } of records) {
      for (const node of addedNodes) {
        const message = node instanceof Element && node.querySelector<HTMLElement>(':scope > .toast:not(.loading)')
        if (!message) continue
        copy?.remove()
        copy = message.cloneNode(true) as HTMLElement
        original = node
      }
      const kept = copy
      if (!kept || !original || ![...removedNodes].includes(original)) continue
      original = undefined
      document.body.append(kept)
      setTimeout(() => kept.remove(), 5000)
    }
  })
  const start = () => observer.observe(document.body, { childList: true })
  if (document.body) start()
  else document.addEventListener('DOMContentLoaded', start)

  return () => {
    for (const message of document.querySelectorAll('body > .toast, body > :has(> .toast)')) message.remove()
    observer.takeRecords()
    copy = original = undefined
  }
}

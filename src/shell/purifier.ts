import create from 'dompurify'
import type { Config } from 'dompurify'

/**
 * The rules of the one sanitiser. It keeps what the note editor writes: paragraphs, lists, bold, colours, line breaks,
 * and mentions with their data attributes. Screens use it through `sanitise.ts`, which loads it when it is first
 * needed; only what loads on demand itself imports it directly.
 */
const config: Config = {
  USE_PROFILES: { html: true },
  // The styles of our own components go by data attributes too: only those of mentions stay.
  ALLOW_DATA_ATTR: false,
  ADD_ATTR: ['contenteditable', 'target', 'data-id', 'data-value', 'data-denotation-char'],
  // A note can't ask for input, play or move by itself, nor dress or name parts of our own pages.
  FORBID_TAGS: [
    'style', 'form', 'input', 'button', 'select', 'textarea', 'dialog', 'audio', 'video', 'marquee', 'map', 'area',
  ],
  FORBID_ATTR: ['id', 'name', 'width', 'height', 'align', 'background'],
}

/** None that could reach beyond the place of the note: a size or a margin can lay a link over the whole page. */
const keptStyles = /^(color|background-color|font-(weight|style)|text-(align|decoration-line))$/
const keptClasses = /^mention/
/** Not into the application itself. */
const keptLinks = /^(https?:|mailto:|tel:)/i

const purifier = create(window)
purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element.hasAttribute('contenteditable')) element.setAttribute('contenteditable', 'false')
  if (element.hasAttribute('class')) {
    element.className = [...element.classList].filter((name) => keptClasses.test(name)).join(' ')
  }
  if (element.hasAttribute('style')) {
    const { style } = element as HTMLElement
    for (const property of Array.from(style)) if (!keptStyles.test(property)) style.removeProperty(property)
  }
  if (element.tagName === 'A') {
    if (!keptLinks.test(element.getAttribute('href') ?? '')) element.removeAttribute('href')
    element.setAttribute('target', '_blank')
    element.setAttribute('rel', 'noopener noreferrer')
  }
})

export const purify = (html: string): string => purifier.sanitize(html, config)

import create from 'dompurify'
import type { Config } from 'dompurify'

/**
 * The rules of the one sanitiser. It keeps what the note editor writes: paragraphs, lists, bold, colours, line breaks,
 * and mentions with their data attributes. Screens use it through `sanitise.ts`, which loads it when it is first
 * needed; only what loads on demand itself imports it directly.
 */
const config: Config = {
  USE_PROFILES: { html: true },
  ADD_ATTR: ['contenteditable', 'target'],
  // A note can neither ask for input nor dress or name parts of our own pages.
  FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'dialog'],
  FORBID_ATTR: ['id', 'name'],
}

const keptStyles = /^(color|background-color|font-(weight|style|size)|text-(align|indent|decoration.*)|line-height|(margin|padding).*)$/
const keptClasses = /^mention/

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
    element.setAttribute('target', '_blank')
    element.setAttribute('rel', 'noopener noreferrer')
  }
})

export const purify = (html: string): string => purifier.sanitize(html, config)

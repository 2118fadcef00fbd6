import { computed, ref, toValue, watchEffect } from 'vue'
import type { ComputedRef, MaybeRefOrGetter } from 'vue'
import type { Config, DOMPurify } from 'dompurify'
import { escapeHtml } from '@/domain/text.ts'

/**
 * The one sanitiser. Every text that another person or the backend wrote goes through it before it is shown as
 * mark-up. It keeps what the note editor writes: paragraphs, lists, bold, colours, line breaks, and mentions with
 * their data attributes. It loads when it is first needed.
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

function keepOwnFormats(purifier: DOMPurify): DOMPurify {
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
  return purifier
}

let purifier: DOMPurify | undefined
let loading: Promise<DOMPurify> | undefined

async function load(): Promise<DOMPurify> {
  loading ??= import('dompurify').then(({ default: create }) => (purifier = keepOwnFormats(create(window))))
  try {
    return await loading
  } catch (error) {
    loading = undefined
    throw error
  }
}

/** Plain text is its own mark-up. */
const isPlain = (html: string) => !/[<&]/.test(html)

/** What is left when the sanitiser can't be had: the text with its line breaks. */
function textOnly(html: string): string {
  const broken = html.replace(/<br\s*\/?>|<\/(p|li|div|h\d)>/gi, '\n')
  const text = new DOMParser().parseFromString(broken, 'text/html').body.textContent
  return escapeHtml(text?.trim()).replace(/\n+/g, '<br>')
}

export async function sanitise(html: string): Promise<string> {
  if (isPlain(html)) return html
  try {
    return (await load()).sanitize(html, config)
  } catch {
    return textOnly(html)
  }
}

/**
 * The same for a template: `v-html="safe"`. Undefined until the sanitiser is there, which is a moment at the first
 * use in a run and never after that. In a list use the component `SafeHtml`.
 */
export function useSafeHtml(source: MaybeRefOrGetter<string | null | undefined>): ComputedRef<string | undefined> {
  const late = ref<{ source: string; safe: string }>()
  const html = computed(() => String(toValue(source) ?? ''))

  watchEffect(async () => {
    const asked = html.value
    if (purifier || isPlain(asked)) return
    const safe = await sanitise(asked)
    if (asked === html.value) late.value = { source: asked, safe }
  })

  return computed(() => {
    if (isPlain(html.value)) return html.value
    if (late.value?.source === html.value) return late.value.safe
    return purifier?.sanitize(html.value, config)
  })
}

import { computed, ref, toValue, watchEffect } from 'vue'
import type { ComputedRef, MaybeRefOrGetter } from 'vue'
import { escapeHtml } from '@/domain/text.ts'

/**
 * The one sanitiser. Every text that another person or the backend wrote goes through it before it is shown as
 * mark-up. Its rules are in `purifier.ts`, which loads when it is first needed.
 */
type Purify = (html: string) => string

let purify: Purify | undefined
let loading: Promise<Purify> | undefined

async function load(): Promise<Purify> {
  loading ??= import('./purifier.ts').then((purifier) => (purify = purifier.purify))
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
    return (await load())(html)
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
    if (purify || isPlain(asked)) return
    const safe = await sanitise(asked)
    if (asked === html.value) late.value = { source: asked, safe }
  })

  return computed(() => {
    if (isPlain(html.value)) return html.value
    if (late.value?.source === html.value) return late.value.safe
    return purify?.(html.value)
  })
}

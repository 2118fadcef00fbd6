import { computed, shallowRef, toValue, watchEffect } from 'vue'
import type { ComputedRef, MaybeRefOrGetter } from 'vue'
import { useSafeHtml } from '@/shell/safeHtml/sanitise.ts'

/** Undefined until it is there; false when it could not be had. */
const converter = shallowRef<{ render: (text: string) => string } | false>()
let loading: Promise<void> | undefined

const asItCame = (text: string) => text.replaceAll('\n', '<br>')
const report = (error: unknown) => console.error('[AI] markdown render error', error)

/** Gets the converter. Call it ahead, so that the first answer need not wait. */
export function loadMarkdown(): Promise<void> {
  loading ??= import('markdown-it').then(
    ({ default: create }) => void (converter.value = create({ html: true, linkify: true, breaks: true })),
    (error) => {
      report(error)
      converter.value = false
      loading = undefined
    },
  )
  return loading
}

/** Items to tick are for reading here: "[ ]" and "[x]" become boxes. */
const tickBoxes = (text: string) =>
  text.replace(/^(\s*(?:[-*+]|\d+[.)])\s+)\[([ xX])\](?=\s)/gm, (_, lead, mark) => lead + (mark === ' ' ? '☐' : '☑'))

/** A text in which nothing can be Markdown or mark-up. */
const isPlain = (text: string) => !/[\n*_`~#<>&[\]|\\+:-]|\d[.)]|\w\.\w/.test(text)

/**
 * Markdown as safe mark-up for `v-html`. Undefined as long as something is still loading; a text that can't be
 * converted is shown as it came, made safe as well.
 */
export function useMarkdown(source: MaybeRefOrGetter<string>): ComputedRef<string | undefined> {
  const isWaiting = computed(() => converter.value === undefined && !isPlain(toValue(source)))
  watchEffect(() => isWaiting.value && void loadMarkdown())

  const html = computed(() => {
    const text = toValue(source)
    if (isPlain(text)) return text
    if (!converter.value) return asItCame(text)
    try {
      return converter.value.render(tickBoxes(text))
    } catch (error) {
      report(error)
      return asItCame(text)
    }
  })
  const safe = useSafeHtml(() => (isWaiting.value ? '' : html.value))
  return computed(() => (isWaiting.value ? undefined : safe.value))
}

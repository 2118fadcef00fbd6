import { computed } from 'vue'
import type { ComputedRef } from 'vue'
import type { ThemeVars } from '@/shell/looks/themeColours.ts'
import { useAppearance } from '@/shell/looks/useAppearance.ts'
import { caseTemplateStyle } from '@/widgets/case/caseTemplates.ts'
import type { CaseTemplate } from '@/widgets/case/caseTemplates.ts'

/** The tone of each template's accent in which text is read on light grounds. */
const readingTones: Record<string, string> = {
  default: '#285cda',
  child: '#b93a00',
  maternity: '#8a0fe3',
  pets: '#9a4100',
  surgery: '#00695f',
  bloodPressure: '#1d4ed8',
  bloodGlucose: '#b93a00',
}

/** On dark grounds the pale line colour is the one that can be read, unless it looks white there. */
const darkTones: Record<string, string> = { default: '#adc6ff', maternity: '#d9b0ff' }

/** The colours of a template over the user's own look, light or dark, for one card or row. */
export function caseColours({ id }: CaseTemplate, dark: boolean): ThemeVars {
  const colours = caseTemplateStyle(id)
  const [accent, soft, line] = [colours['--hm-accent']!, colours['--hm-soft']!, colours['--hm-line']!]
  if (dark) {
    const tone = darkTones[id] ?? line
    return { '--accent': tone, '--accent-strong': tone, '--accent-soft': `${accent}33`, '--case-line': `${accent}55` }
  }
  return {
    '--accent': accent,
    '--accent-strong': readingTones[id] ?? readingTones.default!,
    '--accent-soft': soft,
    '--case-line': line,
  }
}

/**
 * The colours of a case's screen, as the style of its root element:
 *
 *     const colours = useCaseColours(() => record.template)      // <main :style="colours">
 */
export function useCaseColours(template: () => CaseTemplate): ComputedRef<ThemeVars> {
  const { appearance } = useAppearance()
  return computed(() => {
    const { dark } = appearance.value
    const page: ThemeVars = dark ? {} : { '--page': caseTemplateStyle(template().id)['--hm-page']! }
    return { ...caseColours(template(), dark), ...page }
  })
}

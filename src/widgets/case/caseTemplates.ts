/*
 * Holds the looks of the case screens in two tables: one describes the templates with their
 * pictures and card colours, the other gives the style variables of a whole screen. A case leads
 * to its template by `modelId`, and the template's `id` then leads to its row of variables. Both
 * lookups fall back to the standard look, so an unknown number or id still gets colours. Nothing
 * here changes after loading.
 */
import { h } from 'vue'
import type { Component, FunctionalComponent } from 'vue'
import IconBaby from '~icons/ph/baby-bold'
import IconBandage from '~icons/ph/bandaids-bold'
import IconDrop from '~icons/ph/drop-bold'
import IconFlower from '~icons/ph/flower-bold'
import IconHeart from '~icons/ph/heartbeat-bold'
import IconLeaf from '~icons/ph/leaf-bold'
import IconPaw from '~icons/ph/paw-print-bold'
import IconPerson from '~icons/ph/user-bold'
import IconThermometer from '~icons/ph/thermometer-simple-bold'
import type { Id } from '@/contract/core.ts'

/** The looks that a case can have. A case names its own by `modelId`. */
export interface CaseTemplate {
  /**
   * Also the key into `colours`. An id that has no row there gets the default variables without
   * any error.
   */
  id: string
  name: string
  emoji: string
  /**
   * Compared as text, so a case may hold 5 or '5'. Numbers must differ between templates, as the
   * first match wins.
   */
  modelId: number
  /** small and white, for a badge in `activeColor` */
  icon: Component
  /** large and faint, behind the case's card or page */
  html: Component
  /** accent: badges, dots, active states */
  activeColor: string
  /** name of the colour family */
  colorScheme: string
  description: string
  /** kinds of indicators that belong to the template */
  flagTemplates: string[]
  /** offered to choose from */
  isShow: boolean
  bgColor: string
  borderColor: string
  /** text; missing: `activeColor` */
  fontColor?: string
}

/**
 * Makes a component that draws the picture at a fixed size and colour. Sizes are given in pixels
 * at a root font of 16 and turned into rem, so 80 becomes 5rem and grows with the root font size.
 * The drawing is decoration, so it is hidden from screen readers.
 */
function drawing(picture: Component, size: number, color: string): FunctionalComponent {
  const length = `${size / 16}rem`
  return () => h(picture, { style: { width: length, height: length, color }, 'aria-hidden': 'true' })
}
/**
 * White shows only on a coloured ground, so whoever draws the badge has to put `activeColor`
 * behind it. The size 16 comes to 1rem.
 */
const badge = (picture: Component) => drawing(picture, 16, '#ffffff')

/**
 * The standard template has to stay first, because `caseTemplateOf` falls back to place 0. Its
 * `isShow: false` only keeps it out of the picker; a case with `modelId` -1 still finds it. The
 * order of the others is the order in which the picker gets them. Where a picture's colour has
 * eight hex digits, the last two are its opacity: 1f is 31 of 255, about 12%.
 */
export const caseTemplates: CaseTemplate[] = [
  {
    id: 'default',
    name: '标准',
    emoji: '🌸',
    modelId: -1,
    icon: badge(IconPerson),
    html: drawing(IconLeaf, 64, '#51a2ff1a'),
    activeColor: '#5586f1',
    colorScheme: 'blue',
    description: '通用健康管理模板',
    flagTemplates: [],
    isShow: false,
    bgColor: '#eff6ff',
    borderColor: '#beccea',
  },
  {
    id: 'child',
    name: '儿童发烧',
    emoji: '🤒',
    modelId: 1,
    icon: badge(IconBaby),
    html: drawing(IconThermometer, 80, '#ff89041f'),
    activeColor: '#ff6900',
    colorScheme: 'orange',
    description: '儿童健康监测和发烧护理',
    flagTemplates: ['bodyTemper', 'weight'],
    isShow: true,
    bgColor: '#fffaf3',
    borderColor: '#ffd7a8',
    fontColor: '#f54a00',
  },
  {
    id: 'maternity',
    name: '孕期呵护',
    emoji: '✨',
    modelId: 2,
    icon: badge(IconFlower),
    html: drawing(IconFlower, 80, '#ed6bff1f'),
    activeColor: '#9810fa',
    colorScheme: 'purple',
    description: '孕期健康和产检管理',
    flagTemplates: ['weight'],
    isShow: true,
    bgColor: '#fcecff',
    borderColor: '#e9d4ff',
    fontColor: '#9810fa',
  },
  {
    id: 'pets',
    name: '宠物护理',
    emoji: '🐾',
    modelId: 3,
    icon: badge(IconPaw),
    html: drawing(IconPaw, 40, '#fe9a001f'),
    activeColor: '#fe9a00',
    colorScheme: 'amber',
    description: '宠物健康和日常护理',
    flagTemplates: ['weight'],
    isShow: true,
    bgColor: '#fff8ed',
    borderColor: '#fee685',
    fontColor: '#bb4d00',
  },
  {
    id: 'surgery',
    name: '术后恢复',
    emoji: '🩹',
    modelId: 4,
    icon: badge(IconBandage),
    html: drawing(IconBandage, 80, '#00bba72e'),
    activeColor: '#009689',
    colorScheme: 'teal',
    description: '术后康复和伤口护理',
    flagTemplates: ['bodyTemper'],
    isShow: true,
    bgColor: '#ddf6f3',
    borderColor: '#96f7e4',
    fontColor: '#009689',
  },
  {
    id: 'bloodPressure',
    name: '护压日志',
    emoji: '\u2764\uFE0F\u200D\u{1FA79}',
    modelId: 5,
    icon: badge(IconHeart),
    html: drawing(IconHeart, 80, '#dbeafe'),
    activeColor: '#2563eb',
    colorScheme: 'rose',
    description: '血压记录与日常监测',
    flagTemplates: ['pressure'],
    isShow: true,
    bgColor: '#f1f7ff',
    borderColor: '#93c5fd',
    fontColor: '#1d4ed8',
  },
  {
    id: 'bloodGlucose',
    name: '控糖日记',
    emoji: '🩸',
    modelId: 6,
    icon: badge(IconDrop),
    html: drawing(IconDrop, 80, '#ffd6a7'),
    activeColor: '#f54a00',
    colorScheme: 'blue',
    description: '血糖记录与饮食用药提醒',
    flagTemplates: ['glucose'],
    isShow: true,
    bgColor: '#ffefdc',
    borderColor: '#ffd6a7',
    fontColor: '#be123c',
  },
]

/** The template of a case; the standard one for a number that none has. */
export const caseTemplateOf = (modelId: Id | null | undefined): CaseTemplate =>
  caseTemplates.find((template) => String(template.modelId) === String(modelId)) ?? caseTemplates[0]!

/** What a template picker offers. */
export const visibleCaseTemplates = (): CaseTemplate[] => caseTemplates.filter(({ isShow }) => isShow)

/**
 * A name added here needs a further colour in the rows below: `caseTemplateStyle` pairs them by
 * place, and a row that is too short would give undefined, which the `!` hides from the type
 * check.
 */
const names = ['--hm-accent', '--hm-soft', '--hm-page', '--hm-ink', '--hm-line'] as const
/** in the order of `names` */
const colours: Record<string, string[]> = {
  default: ['#5586f1', '#e8f1ff', '#eff6ff', '#1e3a8a', '#dbe7fb'],
  child: ['#ff6900', '#fff1e6', '#fffbf5', '#7e2a0c', '#ffd7a8'],
  maternity: ['#ad46ff', '#f6edff', '#faf5ff', '#3c0366', '#e9d4ff'],
  pets: ['#fe9a00', '#fff4d6', '#fffbe6', '#7b3306', '#fee685'],
  surgery: ['#009689', '#e6faf6', '#f0fdfa', '#0b4f4a', '#96f7e4'],
  bloodPressure: ['#2563eb', '#e8f0fe', '#eff6ff', '#1e3a8a', '#93c5fd'],
  bloodGlucose: ['#ff6900', '#fff1e6', '#FCF8F4', '#ca3500', '#ffd6a7'],
}

/** The colours of the case screens, as style variables for their root element. */
export function caseTemplateStyle(templateId: string): Record<`--hm-${string}`, string> {
  // Expects a template's `id`, not its `modelId`: 'child' finds its row, while '1' would get the
  // default one.
  const set = colours[templateId] ?? colours.default!
  // For 'pets', place 0 gives `--hm-accent` as #fe9a00 and place 4 gives `--hm-line` as #fee685.
  // The three variables written out below are the same for all templates. The accent comes from
  // this table and not from `activeColor`, so a new accent has to be entered in both places.
  return {
    ...Object.fromEntries(names.map((name, at) => [name, set[at]!])),
    '--hm-muted': '#64748b',
    '--hm-faint': '#94a3b8',
    '--hm-card': '#ffffff',
  }
}

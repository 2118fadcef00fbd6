/** The colours of the home screen's skins, as the style variables that `base.css` names. */
export type SkinId = 'classic' | 'minimal'
export type AccentId = 'blue' | 'clay' | 'green' | 'pink'
export type ThemeVars = Record<`--${string}`, string>

/** A colour with an opacity, from "#rrggbb". */
function fade(colour: string, opacity: number): string {
  const [red, green, blue] = [1, 3, 5].map((at) => parseInt(colour.slice(at, at + 2), 16))
  return `rgba(${red}, ${green}, ${blue}, ${opacity})`
}

function inkVars(ink: string, opacities: number[]): ThemeVars {
  const names = ['soft', 'faint', 'mid', 'line', 'wash', 'dim', 'mute', 'disabled', 'hairline', 'press', 'label']
  return {
    '--ink': ink,
    ...Object.fromEntries(names.map((name, at) => [`--ink-${name}`, fade(ink, opacities[at] ?? 1)])),
  }
}

const lightNames =
  'page surface ink accent accent-deep accent-soft badge selected track wash wave record bar line'.split(' ')
const lightInk = [0.45, 0.4, 0.55, 0.18, 0.05, 0.25, 0.35, 0.2, 0.15, 0.08, 0.75]

/** One light set for each accent, whatever the skin; colours in the order of `lightNames`. */
const lightColours: Record<AccentId, string> = {
  blue: '#f5f8fc #ffffff #33475b #3c7bff #1f4ec8 #d6e6ff #d6e6ff #e8f0ff #d9e6f7 #e7f0fa #eef4fb #e8f1fb #b9d0ee #d5e3f5',
  clay: '#faf7f2 #fffdf9 #5c5347 #c96f4a #9c4e30 #f4d9cb #f5e3d8 #f3ede3 #efe5d8 #f0e6d9 #f7efe6 #f5eee6 #ddc7b0 #ece3d8',
  green:
    '#f7f5f1 #ffffff #3d4a42 #2f7d5a #1b5c40 #d5ebdf #d7eee2 #e7f0ea #e3eee6 #e7f2ea #eef6f1 #e8f3ec #b7d4c6 #d5e4db',
  pink: '#f7f5f1 #fffbfa #8f4e5e #c47b8a #9d5468 #f3e0e4 #f6e4e8 #f6eeef #f3e6e9 #f4e8eb #f8f1f2 #f6eeef #e4c8cf #f0e4e7',
}

const isAccent = (accent: string): accent is AccentId => Object.keys(lightColours).includes(accent)

function lightVars(accent: string): ThemeVars {
  if (!isAccent(accent)) return {}
  const colours = lightColours[accent].split(' ')
  const vars: ThemeVars = Object.fromEntries(lightNames.map((name, at) => [`--${name}`, colours[at]]))
  const { '--ink': ink = '', '--accent': accentColour = '' } = vars
  return {
    ...vars,
    ...inkVars(ink, lightInk),
    '--accent-shadow': fade(accentColour, 0.35),
    '--shadow': fade(ink, accent === 'blue' ? 0.1 : 0.06),
  }
}

const darkInk = [0.55, 0.42, 0.62, 0.16, 0.08, 0.28, 0.38, 0.22, 0.12, 0.1, 0.78]

const minimalDark: ThemeVars = {
  '--page': '#221e1b',
  '--surface': '#2c2723',
  ...inkVars('#f3ece4', darkInk),
  '--selected': '#3a332c',
  '--track': '#3a332c',
  '--wash': '#342e29',
  '--wave': '#3a342e',
  '--record': '#322c27',
  '--line': '#3d362f',
  '--shadow': 'rgba(0, 0, 0, 0.28)',
}

const classicDark: ThemeVars = {
  '--page': '#1b2330',
  '--surface': '#243044',
  ...inkVars('#e7eef8', darkInk),
  '--selected': '#2f3e57',
  '--track': '#334155',
  '--wash': '#1b2330',
  '--wave': '#2a3850',
  '--record': '#2a3850',
  '--line': '#334155',
  '--shadow': 'rgba(0, 0, 0, 0.28)',
}

/** accent, deep accent, soft accent, bar */
const darkAccents: Record<AccentId, [string, string, string, string]> = {
  blue: ['#8eb0ff', '#7ea2f2', '#243044', '#7f97c4'],
  clay: ['#e09572', '#d08a68', '#4a332b', '#a8846c'],
  green: ['#7dbaa2', '#6eae96', '#243830', '#6d9a86'],
  pink: ['#e7aebc', '#dea8b6', '#4a3036', '#b88996'],
}

function darkAccentVars(accent: AccentId, soft?: string): ThemeVars {
  const [colour, deep, minimalSoft, bar] = darkAccents[accent]
  return {
    '--accent': colour,
    '--accent-deep': deep,
    '--accent-soft': soft ?? minimalSoft,
    '--badge': soft ?? minimalSoft,
    '--bar': bar,
    '--accent-shadow': fade(colour, 0.28),
  }
}

/**
 * The variables of a skin with an accent. The classic skin gets its light set also when `dark`: screens that show it
 * dark lay `classicDarkVars` over it, as `useAppearance` does.
 */
export function getThemeVars(skin: string, accent: string, dark: boolean): ThemeVars {
  const light = lightVars(accent)
  if (skin !== 'minimal' || !dark) return light
  return { ...light, ...minimalDark, ...darkAccentVars(isAccent(accent) ? accent : 'clay') }
}

export function classicDarkVars(accent: string): ThemeVars {
  const known = accent === 'green' || accent === 'pink' ? accent : 'blue'
  return { ...classicDark, ...darkAccentVars(known, fade(darkAccents[known][0], known === 'blue' ? 0.18 : 0.22)) }
}

/** For each accent: the tone of it in which text is read, light and dark, and how strong the quiet ink is on light. */
const readingTones: Record<AccentId, [string, string, number]> = {
  blue: ['#285cda', '#adc6ff', 0.8],
  clay: ['#994c2f', '#e09572', 0.9],
  green: ['#297352', '#a5d0bf', 0.8],
  pink: ['#944f62', '#eec0cc', 0.97],
}

/** What lies over the set of an accent, so that text has a contrast of 4.5:1 or more on all of its grounds. */
export function readingVars(accent: AccentId, dark: boolean, { '--ink': ink = '' }: ThemeVars): ThemeVars {
  const [onLight, onDark, quiet] = readingTones[accent]
  return dark ? { '--accent-strong': onDark } : { '--accent-strong': onLight, '--ink-label': fade(ink, quiet) }
}

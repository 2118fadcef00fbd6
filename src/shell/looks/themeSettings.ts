import { firstOf } from '@/domain/text.ts'
import { now } from '../time/now.ts'
import { localStore } from '../state/storage.ts'
import type { AccentId, SkinId } from './themeColours.ts'

/**
 * What the user chose for the look of the home screen and the sheets on it: skin, accent, light or dark, header text,
 * folding. Nothing is drawn here: screens and sheets take their colours through `useAppearance`.
 */
export { getThemeVars } from './themeColours.ts'
export type { AccentId, SkinId } from './themeColours.ts'

// ---- skins and accents ----

export interface Skin {
  id: SkinId
  label: string
  desc: string
}
export interface Accent {
  id: AccentId
  label: string
  swatch: string
  soft: string
}

const skins: Skin[] = [
  { id: 'classic', label: '经典', desc: '分区更清晰' },
  { id: 'minimal', label: '极简', desc: '界面更简洁' },
]

const blue: Accent = { id: 'blue', label: '经典蓝', swatch: '#3c7bff', soft: '#d6e6ff' }
const clay: Accent = { id: 'clay', label: '陶土', swatch: '#c96f4a', soft: '#f4d9cb' }
const green: Accent = { id: 'green', label: '翠绿', swatch: '#2f7d5a', soft: '#d5ebdf' }
const pink: Accent = { id: 'pink', label: '豆沙粉', swatch: '#c47b8a', soft: '#f3e0e4' }
const sage: Accent = { id: 'green', label: '鼠尾草绿', swatch: '#568B77', soft: '#E4EFE8' }

/** The first accent of a skin is its default. */
const accentsOf: Record<SkinId, [Accent, ...Accent[]]> = {
  classic: [blue, sage, pink],
  minimal: [green, clay, blue, pink],
}

const isSkin = (skin: unknown): skin is SkinId => skin === 'classic' || skin === 'minimal'

function validAccent(skin: SkinId, accent: unknown): AccentId | undefined {
  return accentsOf[skin].find(({ id }) => id === accent)?.id
}

export const listSkins = (): Skin[] => skins.map((skin) => ({ ...skin }))

/** The accents that a skin offers; without a skin, the four base accents. */
export function listAccents(skin?: string): Accent[] {
  const accents = skin ? (isSkin(skin) ? accentsOf[skin] : []) : [blue, clay, green, pink]
  return accents.map((accent) => ({ ...accent }))
}

const accentMap = () => asRecord<Partial<Record<SkinId, AccentId>>>(localStore.readJson('homeAccentMap')) ?? {}

export function readSkinAccent(): { skin: SkinId; accent: AccentId } {
  const stored = localStore.get('homeSkin')
  const skin = isSkin(stored) ? stored : localStore.get('homeTheme') === 'minimal' ? 'minimal' : 'classic'
  const accent = accentMap()[skin] || localStore.get('homeAccent')
  return { skin, accent: validAccent(skin, accent) ?? accentsOf[skin][0].id }
}

/** Answers what was saved: an accent that the skin lacks gives way to the one remembered for it, or to its default. */
export function saveSkinAccent(wantedSkin: string, wantedAccent: string): { skin: SkinId; accent: AccentId } {
  const skin = isSkin(wantedSkin) ? wantedSkin : 'classic'
  const remembered = accentMap()
  const accent = validAccent(skin, wantedAccent) ?? validAccent(skin, remembered[skin]) ?? accentsOf[skin][0].id
  localStore.writeJson('homeAccentMap', { ...remembered, [skin]: accent })
  localStore.set('homeSkin', skin)
  localStore.set('homeAccent', accent)
  localStore.set('homeTheme', skin)
  return { skin, accent }
}

// ---- light and dark ----

export type DisplayMode = 'light' | 'dark' | 'auto'
export type DisplayModes = Record<SkinId, DisplayMode>

const cleanMode = (mode: unknown): DisplayMode => (mode === 'dark' || mode === 'auto' ? mode : 'light')

export function readDisplayModes(): DisplayModes {
  const stored = asRecord<Partial<DisplayModes>>(localStore.readJson('homeDisplayMode'))
  if (stored) return { classic: cleanMode(stored.classic), minimal: cleanMode(stored.minimal) }

  // A device that only has the flags of an earlier version.
  const auto = localStore.get('homeDarkAuto') === '1'
  const from = (flag: string | null): DisplayMode => (auto ? 'auto' : flag === '1' ? 'dark' : 'light')
  const modes = { classic: from(localStore.get('homeClassicDark')), minimal: from(localStore.get('homeDark')) }
  localStore.writeJson('homeDisplayMode', modes)
  return modes
}

export function saveDisplayModes(wanted: Partial<Record<SkinId, string>>): DisplayModes {
  const modes = { classic: cleanMode(wanted.classic), minimal: cleanMode(wanted.minimal) }
  localStore.writeJson('homeDisplayMode', modes)
  localStore.set('homeDark', flag(modes.minimal === 'dark'))
  localStore.set('homeClassicDark', flag(modes.classic === 'dark'))
  localStore.set('homeDarkAuto', flag(modes.minimal === 'auto' || modes.classic === 'auto'))
  return modes
}

export function isDarkMode(mode: DisplayMode, autoActive: boolean): boolean {
  return mode === 'dark' || (mode === 'auto' && autoActive)
}

// ---- the nightly range of the automatic mode, in minutes of the day ----

export interface DarkAutoRange {
  start: number
  end: number
}

const standardRange: DarkAutoRange = { start: 20 * 60, end: 6 * 60 + 30 }

const isMinuteOfDay = (minutes: unknown): minutes is number =>
  Number.isInteger(minutes) && (minutes as number) >= 0 && (minutes as number) < 24 * 60

function cleanRange(range: Partial<DarkAutoRange> | undefined): DarkAutoRange {
  const clean = (bound: keyof DarkAutoRange) => {
    const value: unknown = range?.[bound]
    const minutes = typeof value === 'number' ? Math.round(value) : undefined
    return isMinuteOfDay(minutes) ? minutes : standardRange[bound]
  }
  return { start: clean('start'), end: clean('end') }
}

export const readDarkAutoRange = (): DarkAutoRange => cleanRange(asRecord(localStore.readJson('homeDarkAutoRange')))

export function saveDarkAutoRange(range: Partial<DarkAutoRange>): DarkAutoRange {
  const clean = cleanRange(range)
  localStore.writeJson('homeDarkAutoRange', clean)
  return clean
}

/** From start, inclusive, to end, exclusive; across midnight when start is after end; never when they are equal. */
export function isInDarkAutoRange(time: Date = now(), range: DarkAutoRange = readDarkAutoRange()): boolean {
  const { start, end } = range
  const minute = time.getHours() * 60 + time.getMinutes()
  return start <= end ? minute >= start && minute < end : minute >= start || minute < end
}

export function darkAutoRangeText({ start, end }: DarkAutoRange): string {
  if (start === end) return '开始和结束相同，不会自动切换'
  return `每天 ${minutesToClock(start)}–${start > end ? '次日 ' : ''}${minutesToClock(end)} 使用深色`
}

export function minutesToClock(minutes: number): string {
  const valid = isMinuteOfDay(minutes) ? minutes : 0
  return [Math.floor(valid / 60), valid % 60].map((part) => String(part).padStart(2, '0')).join(':')
}

export function clockToMinutes(text: string, fallback: number): number {
  const [, hours, minutes] = /^(\d{1,2}):([0-5]\d)$/.exec(text) ?? []
  return hours && Number(hours) < 24 ? Number(hours) * 60 + Number(minutes) : fallback
}

// ---- header text and folding ----

const cutHeaderText = (text: string) => firstOf(text, 8)

export const readHeaderText = (): string => cutHeaderText(localStore.get('homeHeaderText') ?? '')

export function saveHeaderText(text: string): string {
  const cut = cutHeaderText(text)
  localStore.set('homeHeaderText', cut)
  return cut
}

/** Whether doses that were taken fold to the end of the list. */
export const readFoldClocked = (): boolean => (localStore.get('homeFoldClocked') ?? '1') === '1'

export function saveFoldClocked(fold: boolean): boolean {
  localStore.set('homeFoldClocked', flag(fold))
  return fold
}

function flag(on: boolean): '1' | '0' {
  return on ? '1' : '0'
}

function asRecord<T extends object>(value: unknown): T | undefined {
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as T) : undefined
}

import { localStore } from '../state/storage.ts'

/**
 * The grounds of days by how far their doses were taken, chosen in the health calendar and shown on the home screen too:
 * 0 nothing to take, 1 all taken, 2 some, 3 none.
 */
export type StatusColours = Record<0 | 1 | 2 | 3, string>

export const statusColorPresets = {
  classic: { 0: '#f7f6f4', 1: '#e2fbd3', 2: '#fff8dc', 3: '#fce7e7' },
  /** people with colour weakness can tell them apart */
  colorWeak: { 0: '#f7f6f4', 1: '#d6e9ff', 2: '#fff3c2', 3: '#e9d8fd' },
} as const satisfies Record<string, StatusColours>

/** Undefined: none were chosen. */
export function readStatusColours(): StatusColours | undefined {
  const stored = localStore.readJson('statusColorMap')
  const { 0: none = statusColorPresets.classic[0], 1: all, 2: some, 3: open } = stored ?? {}
  return all && some && open ? { 0: none, 1: all, 2: some, 3: open } : undefined
}

/** Tells the whole page by a class whether its user needs the colours for people with colour weakness. */
export function applyColorWeak(colours: StatusColours | undefined): void {
  const isWeak = ([1, 2, 3] as const).every((status) => colours?.[status] === statusColorPresets.colorWeak[status])
  document.body.classList.toggle('color-weak', isWeak)
}

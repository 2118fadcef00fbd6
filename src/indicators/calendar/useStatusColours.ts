import { computed, onActivated, shallowRef } from 'vue'
import type { DayStatus } from '@/domain/dayStatus.ts'
import { applyColorWeak, readStatusColours, statusColorPresets } from '@/shell/looks/statusColours.ts'
import type { StatusColours } from '@/shell/looks/statusColours.ts'
import { localStore } from '@/shell/state/storage.ts'
import { useAppearance } from '@/shell/looks/useAppearance.ts'

export type PresetName = keyof typeof statusColorPresets

const inTheDark: StatusColours = {
  0: 'var(--ink-press)',
  1: 'var(--day-done)',
  2: 'var(--day-part)',
  3: 'var(--day-open)',
}

/** The colours of days, of the user's choice or the usual ones. */
export function useStatusColours() {
  const { dark } = useAppearance()
  const colours = shallowRef<StatusColours>(statusColorPresets.classic)

  function show(chosen: StatusColours): void {
    colours.value = chosen
    applyColorWeak(chosen)
  }
  onActivated(() => show(readStatusColours() ?? colours.value))

  function choose(chosen: StatusColours): void {
    localStore.writeJson('statusColorMap', chosen)
    show(chosen)
  }

  const isPreset = (name: PresetName) =>
    ([0, 1, 2, 3] as const).every((status) => colours.value[status] === statusColorPresets[name][status])

  /** The usual colours have dark ones beside them. */
  const isDark = computed(() => dark.value && isPreset('classic'))
  const grounds = computed(() => (isDark.value ? inTheDark : colours.value))
  /** How a day is drawn. One with nothing to take, or of which nothing is known yet, never takes a colour of the user's. */
  function lookOf(status: DayStatus | undefined) {
    const plain = dark.value ? inTheDark[0] : statusColorPresets.classic[0]
    if (status === undefined || status === -1) return { background: plain }
    // The user's colours are light ones, in the dark as well.
    return { background: grounds.value[status], color: isDark.value ? undefined : '#33475b' }
  }

  return {
    colours,
    lookOf,
    isPreset,
    pickStatusColor: (status: keyof StatusColours, colour: string) => choose({ ...colours.value, [status]: colour }),
    applyPreset: (name: PresetName) => choose(statusColorPresets[name]),
  }
}
export type DayColours = ReturnType<typeof useStatusColours>

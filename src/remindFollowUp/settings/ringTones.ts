import type { Id } from '@/contract/core.ts'
import type { RingTone } from '@/contract/system.ts'

/** A tone as it is listed. */
export interface Tone {
  id: Id
  name: string
  /** empty: it can't be heard */
  url: string
  durationText: string
}

/** The system's own sound stands in the list like a tone. */
export const followSystem: Tone = { id: -1, name: '跟随系统', url: '', durationText: '' }

/** "1分35秒". Values above 1000 are milliseconds. */
export function formatDuration(duration: unknown): string {
  const value = Number(duration) || 0
  if (!value) return ''
  const seconds = Math.round(value > 1000 ? value / 1000 : value)
  return seconds < 60 ? `${seconds}秒` : `${Math.floor(seconds / 60)}分${String(seconds % 60).padStart(2, '0')}秒`
}

type Listed = Partial<RingTone> | null

/** Those that are offered to everybody, and the one that the account has chosen. */
export function readTones(answer: unknown): { tones: Tone[]; savedId: Id } {
  const { data } = (answer ?? {}) as { data?: unknown }
  const list = [answer, data].find(Array.isArray) as Listed[] | undefined
  const offered = list?.filter((tone) => tone?.id && (!tone.createBy || tone.createBy === 'admin')) ?? []
  const tones = offered.map((tone) => ({
    id: tone!.id!,
    name: tone!.name || '未命名',
    url: tone!.keyValue || '',
    durationText: formatDuration(tone!.duration),
  }))
  return { tones, savedId: list?.[0]?.checkAudioId ?? 0 }
}

import type { LocationQuery } from 'vue-router'
import { dayOf } from '@/domain/days.ts'

/** Whose day a screen was opened for, and which. */
export interface ShownDay {
  /** id of the person among the user's members */
  takeUser: string
  /** his account; empty without one */
  userId: string
  /** YYYY-MM-DD; null: today, also when the screen outlives midnight */
  day: string | null
}

/** Undefined when the address names no day: whoever comes back by it means the one that was shown before. */
export function readShownDay({ takeUser, userId, time }: LocationQuery): ShownDay | undefined {
  try {
    const chosen = JSON.parse(String(time)) as { formatTime?: string; value?: unknown } | null
    const day = dayOf(chosen?.formatTime)
    if (!day) return undefined
    return { takeUser: String(takeUser ?? ''), userId: String(userId ?? ''), day: chosen?.value === '今' ? null : day }
  } catch {
    return undefined
  }
}

import type { Id } from '@/contract/core.ts'

/**
 * The browser's storage as a phone needs it: it never throws. It may be full, or switched off by the shell; what it
 * refuses is kept in memory until the run ends, so that what is read is always what was written last.
 */
class SafeArea {
  private readonly storage: () => Storage
  /** what the storage did not take: texts, and null for keys that it would not remove */
  private readonly refused = new Map<string, string | null>()
  private isGone = false

  constructor(storage: () => Storage) {
    this.storage = storage
  }

  get(key: string): string | null {
    const kept = this.refused.get(key)
    if (kept !== undefined || this.isGone) return kept ?? null
    try {
      return this.storage().getItem(key)
    } catch {
      return null
    }
  }

  /** Null removes the key. */
  set(key: string, value: string | null): void {
    try {
      if (value === null) this.storage().removeItem(key)
      else this.storage().setItem(key, value)
      if (!this.isGone) return void this.refused.delete(key)
    } catch {
      // Kept below.
    }
    this.refused.set(key, value)
  }

  keys(): string[] {
    let stored: string[] = []
    try {
      stored = this.isGone
        ? []
        : Array.from({ length: this.storage().length }, (_, place) => this.storage().key(place) ?? '')
    } catch {
      // Only what is kept here.
    }
    return [...new Set([...stored, ...this.refused.keys()])]
  }

  clear(): void {
    this.refused.clear()
    try {
      this.storage().clear()
    } catch {
      this.isGone = true
    }
  }
}

/** Texts and JSON by the keys of their tables. */
export class KeyedStore<Texts, Records = Record<never, never>, ById = Record<never, never>> {
  private readonly area: SafeArea
  constructor(area: () => Storage) {
    this.area = new SafeArea(area)
  }

  get<Key extends keyof Texts & string>(key: Key): Texts[Key] | null {
    return this.area.get(key) as Texts[Key] | null
  }

  /** The text, unless it is missing, empty or "undefined" (left by an earlier version). */
  known<Key extends keyof Texts & string>(key: Key): Texts[Key] | null {
    const value = this.get(key)
    return value && value !== 'undefined' ? value : null
  }

  has(key: (keyof Texts | keyof Records) & string): boolean {
    return this.area.get(key) !== null
  }

  set<Key extends keyof Texts & string>(key: Key, value: Texts[Key]): void {
    this.area.set(key, String(value))
  }

  readJson<Key extends keyof Records & string>(key: Key): Records[Key] | undefined {
    return this.parse(key) as Records[Key] | undefined
  }

  writeJson<Key extends keyof Records & string>(key: Key, value: Records[Key]): void {
    this.area.set(key, JSON.stringify(value))
  }

  readJsonOf<Key extends keyof ById & string>(key: Key, id: Id): ById[Key] | undefined {
    return this.parse(`${key}${id}`) as ById[Key] | undefined
  }

  hasOf(key: keyof ById & string, id: Id): boolean {
    return this.area.get(`${key}${id}`) !== null
  }

  writeJsonOf<Key extends keyof ById & string>(key: Key, id: Id, value: ById[Key]): void {
    this.area.set(`${key}${id}`, JSON.stringify(value))
  }

  removeOf(key: keyof ById & string, id: Id): void {
    this.area.set(`${key}${id}`, null)
  }

  remove(...keys: ((keyof Texts | keyof Records) & string)[]): void {
    for (const key of keys) this.area.set(key, null)
  }

  /** Removes every key, known or not, that neither is nor begins with one of these (those of `ById` end with an id). */
  removeAllBut(kept: readonly string[]): void {
    for (const key of this.area.keys()) {
      if (!kept.some((name) => key === name || (name.endsWith('_') && key.startsWith(name)))) this.area.set(key, null)
    }
  }

  clear(): void {
    this.area.clear()
  }

  private parse(key: string): unknown {
    const text = this.area.get(key)
    if (text == null) return undefined
    try {
      return JSON.parse(text) ?? undefined
    } catch {
      return undefined
    }
  }
}

/*
 * Keeps binary content under numeric ids, with the same operations for both places of storage; the
 * folder given at construction decides which one serves.
 */
import fs from 'node:fs'
import path from 'node:path'

/** Bytes by number: files in a folder, or in memory without one. */
export class Blobs {
  private readonly held = new Map<number, Uint8Array>()
  private readonly folder?: string

  constructor(folder?: string) {
    this.folder = folder
  }

  write(id: number, bytes: Uint8Array): void {
    if (!this.folder) return void this.held.set(id, bytes)
    // Made at each write, since clear removes the folder itself.
    fs.mkdirSync(this.folder, { recursive: true })
    fs.writeFileSync(path.join(this.folder, String(id)), bytes)
  }

  read(id: number): Uint8Array | undefined {
    if (!this.folder) return this.held.get(id)
    const file = path.join(this.folder, String(id))
    // A missing file reads as undefined, just like a missing map entry.
    return fs.existsSync(file) ? fs.readFileSync(file) : undefined
  }

  remove(id: number): void {
    this.held.delete(id)
    // With `force`, removing what was never written is no error.
    if (this.folder) fs.rmSync(path.join(this.folder, String(id)), { force: true })
  }

  clear(): void {
    this.held.clear()
    if (this.folder) fs.rmSync(this.folder, { recursive: true, force: true })
  }
}

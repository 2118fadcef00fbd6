import fs from 'node:fs'
import path from 'node:path'
import type { Id } from '../../src/contract/core.ts'
import { Blobs } from './blobs.ts'

export interface Row {
  id: number
}

/** Names a list of rows and their type. Each resource declares its own: `const chests = table<ChestRow>('chests')`. */
export interface Table<R extends Row> {
  readonly name: string
  readonly row?: R
}

export const table = <R extends Row>(name: string): Table<R> => ({ name })

const saveDelay = 100

/** The sandbox's data: in memory, and soon after each change in a file, so that it survives a restart. */
export class Db {
  /** bytes that belong to rows, such as pictures */
  readonly blobs: Blobs
  private tables: Record<string, Row[]> = {}
  private lastId = 1000
  private stored = ''
  private timer?: NodeJS.Timeout
  private readonly file?: string

  constructor(file?: string) {
    this.file = file
    this.blobs = new Blobs(file && path.join(path.dirname(file), 'objects'))
    if (file && fs.existsSync(file)) {
      this.stored = fs.readFileSync(file, 'utf8')
      const { lastId, tables } = JSON.parse(this.stored)
      Object.assign(this, { lastId, tables })
    }
  }

  /** The rows themselves, in the order of their creation: change them in place. */
  rows<R extends Row>({ name }: Table<R>): R[] {
    return (this.tables[name] ??= []) as R[]
  }

  find<R extends Row>(table: Table<R>, id: Id | null | undefined): R | undefined {
    const key = Number(id)
    return this.rows(table).find((row) => row.id === key)
  }

  /** Adds a row under a new id, whatever id the values carry. */
  insert<R extends Row>(table: Table<R>, values: Omit<R, 'id'>): R {
    const row = { ...values, id: ++this.lastId } as R
    this.rows(table).push(row)
    return row
  }

  /** Takes out the rows that match and returns them. */
  remove<R extends Row>(table: Table<R>, matches: (row: R) => boolean): R[] {
    const rows = this.rows(table)
    const gone = rows.filter(matches)
    if (gone.length) this.tables[table.name] = rows.filter((row) => !gone.includes(row))
    return gone
  }

  get isEmpty(): boolean {
    return Object.values(this.tables).every((rows) => !rows.length)
  }

  clear(): void {
    this.tables = {}
    this.blobs.clear()
  }

  saveSoon(): void {
    if (this.file) this.timer ??= setTimeout(() => this.save(), saveDelay)
  }

  /** Writes the file if anything changed. A crash in between leaves the old one whole. */
  save(): void {
    clearTimeout(this.timer)
    this.timer = undefined
    if (!this.file) return
    const text = JSON.stringify({ lastId: this.lastId, tables: this.tables })
    if (text === this.stored) return
    fs.mkdirSync(path.dirname(this.file), { recursive: true })
    fs.writeFileSync(`${this.file}.new`, text)
    fs.renameSync(`${this.file}.new`, this.file)
    this.stored = text
  }
}

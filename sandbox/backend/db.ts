import fs from 'node:fs'
import path from 'node:path'
import type { User } from '../../src/contract/user.ts'

export interface Account extends User {
  id: number
  password?: string
}

export interface Session {
  token: string
  accountId: number
  expires: number
}

/** What the backend keeps. Each table is a list; rows of an account carry its id. */
export interface Tables {
  accounts: Account[]
  sessions: Session[]
}

const empty = (): Tables => ({ accounts: [], sessions: [] })

/** The sandbox's data: in memory, and after each change in a file, so that it survives a restart. */
export class Db {
  tables: Tables = empty()
  private lastId = 1000
  private readonly file?: string

  constructor(file?: string) {
    this.file = file
    if (file && fs.existsSync(file)) {
      const stored = JSON.parse(fs.readFileSync(file, 'utf8'))
      this.tables = { ...empty(), ...stored.tables }
      this.lastId = stored.lastId
    }
  }

  nextId(): number {
    return ++this.lastId
  }

  reset(): void {
    this.tables = empty()
    this.save()
  }

  save(): void {
    if (!this.file) return
    fs.mkdirSync(path.dirname(this.file), { recursive: true })
    fs.writeFileSync(`${this.file}.new`, JSON.stringify({ lastId: this.lastId, tables: this.tables }))
    fs.renameSync(`${this.file}.new`, this.file)
  }
}

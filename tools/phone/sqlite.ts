/** The databases of the application: real ones. */

import { mkdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import Database from 'better-sqlite3'
import type { Device } from './device'
import { Emitter } from './emitter'

type Values = Readonly<Record<string, unknown>>

export function sqliteModule({ folder, databases }: Device) {
  class NativeDatabase extends Emitter {
    readonly #database: Database.Database

    constructor(path: string) {
      super()
      this.#database = new Database(path)
      databases.add(this.#database)
    }
    async initAsync() {}
    async execAsync(sql: string) {
      this.#database.exec(sql)
    }
    async prepareAsync(statement: NativeStatement, sql: string) {
      statement.prepared = this.#database.prepare(sql)
    }
  }

  class NativeStatement extends Emitter {
    prepared?: Database.Statement
    #rows: unknown[] = []

    async runAsync(_database: NativeDatabase, values: Values, _blobs: Values, _isList: boolean) {
      const { prepared } = this
      if (!prepared) throw new Error('Access to closed resource')
      const list = Object.values(values)
      if (prepared.reader) this.#rows = prepared.raw().all(list)
      else prepared.run(list)
      return { lastInsertRowId: 0, changes: 0, firstRowValues: this.#rows.shift() ?? [] }
    }
    async getAllAsync(_database: NativeDatabase) {
      return this.#rows
    }
    async getColumnNamesAsync() {
      return this.prepared?.reader ? this.prepared.columns().map(({ name }) => name) : []
    }
    async finalizeAsync(_database: NativeDatabase) {
      delete this.prepared
    }
  }

  return {
    defaultDatabaseDirectory: join(folder, 'SQLite'),
    NativeDatabase,
    NativeStatement,
    async ensureDatabasePathExistsAsync(path: string) {
      mkdirSync(dirname(path), { recursive: true })
    },
  }
}

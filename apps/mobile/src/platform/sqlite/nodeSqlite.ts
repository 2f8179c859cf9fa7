import BetterSqlite3 from 'better-sqlite3'
import type { SqliteConnection, SqliteRow, SqliteStatement, SqliteValue } from './connection'

/** SQLite for tests, benchmarks and tools, which run in Node. */
export async function openNodeSqlite(path: string): Promise<SqliteConnection> {
  const database = new BetterSqlite3(path)
  database.pragma('journal_mode = wal')
  database.pragma('synchronous = full')
  database.pragma('temp_store = memory')
  return {
    execute: (sql) => answerLater(() => void database.exec(sql)),
    prepare: (sql) => answerLater(() => wrapStatement(database.prepare(sql))),
    close: () => answerLater(() => void database.close()),
  }
}

function wrapStatement(
  statement: BetterSqlite3.Statement<SqliteValue[], SqliteRow>,
): SqliteStatement {
  return {
    run: (values) => answerLater(() => void statement.run(...values)),
    all: (values) => answerLater(() => statement.all(...values)),
    release: async () => {},
  }
}

/**
 * Devices and browsers answer from another thread, on a later turn of the event loop. The object layer
 * relies on that to update its cache between two answers, so Node answers in the same way.
 */
function answerLater<Answer>(work: () => Answer): Promise<Answer> {
  return new Promise((resolve, reject) => {
    setImmediate(() => {
      try {
        resolve(work())
      } catch (error) {
        reject(error)
      }
    })
  })
}

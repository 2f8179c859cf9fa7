/** For tests that kill the application between any two of its steps and open its files again. */

import type { OpenSqlite, SqliteConnection } from '../platform/sqlite/connection'
import { openNodeSqlite } from '../platform/sqlite/nodeSqlite'

export interface MortalProcess {
  readonly openSqlite: OpenSqlite
  /** To be awaited before each step that is none of SQLite's. */
  takeStep(): Promise<void>
  /** Answers whether the work came to its end. */
  run(work: () => Promise<void>): Promise<'finished' | 'died'>
}

/** Dies after so many steps. SQLite then loses what was not committed; nothing else is ever answered. */
export function startMortalProcess(steps: number): MortalProcess {
  const connections: SqliteConnection[] = []
  let stepsLeft = steps
  let reportDeath = () => {}
  const death = new Promise<void>((resolve) => {
    reportDeath = resolve
  })

  async function takeStep(): Promise<void> {
    stepsLeft--
    if (stepsLeft >= 0) return
    if (stepsLeft === -1) await end()
    await new Promise(() => {})
  }

  async function end(): Promise<void> {
    for (const connection of connections) await connection.close()
    reportDeath()
  }

  return {
    takeStep,
    async openSqlite(name) {
      const connection = await openNodeSqlite(name)
      // The system keeps what a dead process has written; waiting for the disk only takes time here.
      await connection.execute('pragma synchronous = off')
      connections.push(connection)
      return withSteps(connection, takeStep)
    },
    async run(work) {
      const outcome = await Promise.race([
        work().then(() => 'finished' as const),
        death.then(() => 'died' as const),
      ])
      if (outcome === 'finished') await end()
      return outcome
    },
  }
}

function withSteps(connection: SqliteConnection, takeStep: () => Promise<void>): SqliteConnection {
  return {
    close: () => connection.close(),
    async execute(sql) {
      await takeStep()
      await connection.execute(sql)
    },
    async prepare(sql) {
      const statement = await connection.prepare(sql)
      return {
        release: () => statement.release(),
        async run(values) {
          await takeStep()
          await statement.run(values)
        },
        async all(values) {
          await takeStep()
          return statement.all(values)
        },
      }
    },
  }
}

/**
 * The embedded database has one connection, which a transaction holds until it ends: for seconds, if a shop sends the
 * stocktake of 10,000 SKUs. Questions about other shops are asked in the middle of it, since none of its rows answer them.
 */

import { setImmediate } from 'node:timers/promises'
import type { PGlite, Transaction } from '@electric-sql/pglite'
import { serveOthers, TURN } from '../serveOthers'
import type { Sql } from './database'

export interface SharedConnection {
  transaction<Result>(work: (sql: Sql) => Promise<Result>, tenantId?: string): Promise<Result>
  /** Questions about the tenant, or about nothing that a shared transaction writes. */
  reads(tenantId?: string): Sql
}

/** A transaction that writes for one tenant only, from the moment when it begins to wait for its turn. */
interface Host {
  readonly tenantId: string
  /** Nothing if it couldn't be answered there. */
  ask<Row>(...question: Parameters<Sql['query']>): Promise<readonly Row[] | undefined>
}

export function shareConnection(postgres: PGlite): SharedConnection {
  const alone = sqlOver(postgres)
  /** In the order in which they have their turn. */
  const hosts = new Set<Host>()

  async function share<Result>(
    work: (sql: Sql) => Promise<Result>,
    tenantId: string,
  ): Promise<Result> {
    const takeTurn = createTurns()
    let open: Sql | undefined
    let begin = () => {}
    const begun = new Promise<void>((resolve) => {
      begin = resolve
    })
    const host: Host = {
      tenantId,
      ask: async (...question) => {
        await begun
        return takeTurn(() => open && askInside(open, ...question))
      },
    }
    const end = () => {
      hosts.delete(host)
      open = undefined
      begin()
    }
    hosts.add(host)
    try {
      return await postgres.transaction(async (transaction) => {
        const own = sqlOver(transaction)
        let pausedAt = performance.now()
        open = own
        begin()
        try {
          return await work({
            query: async (statement, values) => {
              if (performance.now() - pausedAt > TURN) {
                // Requests only arrive between two turns of this thread.
                await serveOthers()
                pausedAt = performance.now()
              }
              return takeTurn(() => own.query(statement, values))
            },
            execute: (statements) => takeTurn(() => own.execute(statements)),
          })
        } finally {
          end()
          // The last question is answered before the commit.
          await takeTurn(() => {})
        }
      })
    } finally {
      end()
    }
  }

  return {
    transaction: (work, tenantId) =>
      tenantId === undefined
        ? postgres.transaction((transaction) => work(sqlOver(transaction)))
        : share(work, tenantId),
    reads: (tenantId) => ({
      ...alone,
      query: async <Row>(...question: Parameters<Sql['query']>) => {
        await setImmediate()
        const isQuestion = question[0].trimStart().startsWith('select')
        const host = isQuestion && [...hosts].find((other) => other.tenantId !== tenantId)
        return (host && (await host.ask<Row>(...question))) || alone.query<Row>(...question)
      },
    }),
  }
}

/** A question that fails must not take the transaction along. */
async function askInside<Row>(
  transaction: Sql,
  ...question: Parameters<Sql['query']>
): Promise<readonly Row[] | undefined> {
  try {
    await transaction.execute('savepoint question')
  } catch {
    // The transaction has failed by itself.
    return undefined
  }
  try {
    return await transaction.query<Row>(...question)
  } catch {
    return undefined
  } finally {
    await transaction.execute('rollback to question; release question')
  }
}

/** Each task begins when the one before it has ended. */
export function createTurns() {
  let last: Promise<unknown> = Promise.resolve()
  return <Result>(task: () => Result | Promise<Result>): Promise<Result> => {
    const next = last.then(task)
    last = next.catch(() => {})
    return next
  }
}

export function sqlOver(connection: PGlite | Transaction): Sql {
  return {
    query: async <Row>(statement: string, values: readonly unknown[] = []) =>
      (await connection.query<Row>(statement, [...values])).rows,
    execute: async (statements) => {
      await connection.exec(statements)
    },
  }
}

/**
 * The first pull brings everything that a shop has. It can be broken off at any page and goes on from there, and
 * with many rows it writes without indexes, which are cheaper to build once at the end.
 */

import { parseStoredJson } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { z } from 'zod'
import { buildInitialPullHeldIndexes, findMissingIndexes } from '../../../database/heldIndexes'
import { dedupeProductHeads } from './headDedupe'

const CURSOR_KEY = '__corvane_initial_pull_cursor'

const cursorSchema = z.object({
  cursor: z.string().min(1),
  /** A cursor of another schema leaves out what that one didn't have. */
  schemaVersion: z.number(),
  /** How many rows had come by then. */
  storedRows: z.number(),
})
export type InitialPullCursor = Readonly<z.infer<typeof cursorSchema>>

/** Nothing when no pull was broken off, or when its place can't be read. */
export async function readInitialPullCursor(
  database: Database,
): Promise<InitialPullCursor | undefined> {
  const text = await database.adapter.getLocal(CURSOR_KEY)
  if (!text) return undefined
  const { data } = cursorSchema.safeParse(parseStoredJson(text))
  if (!data) await clearInitialPullCursor(database)
  return data
}

export async function writeInitialPullCursor(
  database: Database,
  cursor: InitialPullCursor,
): Promise<void> {
  await database.adapter.setLocal(CURSOR_KEY, JSON.stringify(cursor))
}

export async function clearInitialPullCursor(database: Database): Promise<void> {
  await database.adapter.removeLocal(CURSOR_KEY)
}

export function holdInitialPullIndexes(database: Database): Promise<void> {
  const indexes = buildInitialPullHeldIndexes(database.schema)
  return runStatements(
    database,
    indexes.map(({ dropSql }) => dropSql),
    'sync-initial-pull-index-hold',
  )
}

/**
 * Also after a pull that was broken off: people work with what is there. Without its index a product may have
 * come twice, and the index can't be built until one of them is gone.
 */
export async function releaseInitialPullIndexes(database: Database): Promise<void> {
  const missing = await findMissingIndexes(database)
  if (missing.length === 0) return
  await dedupeProductHeads(database)
  await runStatements(
    database,
    missing.map(({ createSql }) => createSql),
    'sync-initial-pull-index-release',
  )
}

/** All of them or none, in one message to the database: one for each would take a second in a browser. */
function runStatements(
  database: Database,
  statements: readonly string[],
  description: string,
): Promise<void> {
  const sqlString = statements.join(';')
  return database.write(() => database.adapter.unsafeExecute({ sqlString }), description)
}

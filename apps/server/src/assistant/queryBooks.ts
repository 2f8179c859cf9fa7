/** Asks the books in SQL. What a model has written runs in a sandbox, on a copy of the books that it names. */

import type { Sql } from '../database/database'
import type { Book } from './books'
import type { Cell, Sandbox } from './sandbox/sandbox'

export type QueryRow = Readonly<Record<string, Cell>>

/** With the books as tables before it; the statement is this server's own. */
export function queryBooks<Row extends QueryRow>(
  sql: Sql,
  books: readonly Book[],
  statement: string,
): Promise<readonly Row[]> {
  const tables = namedBooks(books, statement).map(({ name, source }) => `${name} as (${source})`)
  return sql.query<Row>(`with ${tables.join(', ')} ${statement}`)
}

/** For a statement that somebody else wrote: it can reach these books and nothing else. */
export async function queryCopiedBooks(
  sql: Sql,
  books: readonly Book[],
  sandbox: Sandbox,
  statement: string,
): Promise<readonly QueryRow[]> {
  for (const { name, columns, source } of namedBooks(books, statement)) {
    if (sandbox.has(name)) continue
    await sandbox.addTable(name, columns, await sql.query<QueryRow>(source))
  }
  return sandbox.query(statement)
}

function namedBooks(books: readonly Book[], statement: string): readonly Book[] {
  return books.filter(({ name }) => new RegExp(`\\b${name}\\b`, 'i').test(statement))
}

/** What a condition may hold when its query runs once for each chunk of a long list of values. */

import type { Clause } from '@nozbe/watermelondb/QueryDescription'

/** The most values that one condition lists: SQLite parses longer lists slowly and refuses very long ones. */
export const SQLITE_ONE_OF_CHUNK_SIZE = 200

const PAGING_OR_SORTING: ReadonlySet<string> = new Set(['sortBy', 'skip', 'take'])

/** An order or a page within one chunk says nothing about the whole list. */
export function assertChunkBaseClausesSafe(clauses: readonly Clause[]): void {
  for (const clause of clauses) {
    const kinds = withNested(clause)
      .map(({ type }) => type)
      .filter((type) => PAGING_OR_SORTING.has(type))
    if (kinds.length === 0) continue
    throw new Error(
      `Chunk helper clauses must not include pagination or sorting (${kinds.join(', ')}). ` +
        'Fetch all matching rows per chunk, then sort/page in application code.',
    )
  }
}

export function maxOneOfArityInClauses(clauses: readonly Clause[]): number {
  return clauses.flatMap(withNested).reduce((most, clause) => Math.max(most, oneOfArity(clause)), 0)
}

export function assertOneOfAritySafe(
  clauses: readonly Clause[],
  limit = SQLITE_ONE_OF_CHUNK_SIZE,
): void {
  const arity = maxOneOfArityInClauses(clauses)
  if (arity > limit) throw new Error(`A condition lists ${arity} values, more than ${limit}`)
}

function withNested(clause: Clause): readonly Clause[] {
  return 'conditions' in clause ? [clause, ...clause.conditions.flatMap(withNested)] : [clause]
}

function oneOfArity(clause: Clause): number {
  if (clause.type !== 'where' || clause.comparison.operator !== 'oneOf') return 0
  const { right } = clause.comparison
  return 'values' in right ? right.values.length : 0
}

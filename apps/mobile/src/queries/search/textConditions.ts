import { sqliteLikeContainsPattern } from '@corvane/shared/catalog'
import { Q } from '@nozbe/watermelondb'

/** Holds where the column has the text in it, in capitals or not; for a blank text, where the column is empty. */
export function buildTextContainsClause(column: string, text: string): Q.Where | Q.Or {
  const wanted = text.trim()
  const pattern = sqliteLikeContainsPattern(wanted)
  if (pattern) return Q.where(column, Q.like(pattern))
  if (wanted === '') return Q.where(column, '')
  // Here "%" and "_" are meant as written, and only LIKE overlooks capitals.
  const forms = new Set([wanted, wanted.toLowerCase(), wanted.toUpperCase()])
  return anyOf([...forms].map((form) => Q.where(column, Q.includes(form))))
}

export function buildTextContainsOr(columns: readonly string[], text: string): Q.Where | Q.Or {
  return anyOf(columns.map((column) => buildTextContainsClause(column, text)))
}

function anyOf(conditions: readonly (Q.Where | Q.Or)[]): Q.Where | Q.Or {
  const [only, ...others] = conditions
  return only && others.length === 0 ? only : Q.or(...conditions)
}

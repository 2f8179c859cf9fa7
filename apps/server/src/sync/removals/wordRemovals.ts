/**
 * One device removes a colour, size or category while another gives it to goods. Devices that come later never get what
 * is removed, and couldn't sell these goods. So it stays or comes back, or the goods take what has its name by now.
 */

import { cleanAttributeName } from '@corvane/shared/catalog'
import type { SyncRecord } from '@corvane/shared/sync'
import type { Sql } from '../../database/database'
import type { PushedRow } from '../rows/pushedRows'
import { findRows, type Write } from '../rows/storedRows'

const USES = [
  { words: 'colors', goods: 'product_skus', field: 'colorId', column: 'color_id' },
  { words: 'sizes', goods: 'product_skus', field: 'sizeId', column: 'size_id' },
  { words: 'product_categories', goods: 'products', field: 'categoryId', column: 'category_id' },
] as const

type Use = (typeof USES)[number]

export function isWordRemoval({ table, stored, next }: PushedRow): boolean {
  const isWord = USES.some(({ words }) => words === table)
  return isWord && stored?.isDeleted === false && next.isDeleted === true
}

/** Of those that the push removes, what other devices have given to goods. */
export async function findUsedWords(
  sql: Sql,
  tenantId: string,
  rows: readonly PushedRow[],
): Promise<ReadonlySet<string>> {
  const removals = rows.filter(isWordRemoval)
  if (removals.length === 0) return new Set()
  const ids = JSON.stringify(removals.map(({ next }) => next.id))
  const questions = USES.map(
    ({ goods, column }) =>
      `select '${goods}/' || id as goods, ${column} as word from ${goods} where tenant_id = $1 and not is_deleted
         and ${column} = any(array(select json_array_elements_text($2::json)))`,
  )
  // Seldom asked: no index is kept for it.
  const uses = await sql.query<{ readonly goods: string; readonly word: string }>(
    questions.join(' union all '),
    [tenantId, ids],
  )
  // Its own goods may have got another word just before, or went with it.
  const pushed = new Map(rows.map(({ table, next }) => [`${table}/${next.id}`, next]))
  const isUse = ({ goods, word }: (typeof uses)[number]) => {
    const own = pushed.get(goods)
    return !own || (own.isDeleted !== true && USES.some(({ field }) => own[field] === word))
  }
  return new Set(uses.filter(isUse).map(({ word }) => word))
}

/** The same rows come back unless somebody has made anew what goods of the push name. */
export async function withPresentWords(
  sql: Sql,
  tenantId: string,
  rows: readonly PushedRow[],
): Promise<readonly PushedRow[]> {
  let present = rows
  for (const use of USES) {
    const named = rows.filter((row) => row.table === use.goods && row.changes.includes(use.field))
    const goods = named.map(({ next }) => next).filter(({ isDeleted }) => isDeleted !== true)
    const heirs = await findHeirs(sql, tenantId, use, goods)
    if (heirs.size > 0) present = present.map((row) => inherit(row, use, heirs))
  }
  return present
}

/** The same for goods that are stored, and were removed themselves. */
export async function withHeirs(
  sql: Sql,
  tenantId: string,
  goods: readonly Write[],
): Promise<readonly Write[]> {
  let present = goods
  for (const use of USES) {
    const { field } = use
    const rows = goods.filter(({ table }) => table === use.goods).map(({ row }) => row)
    const heirs = await findHeirs(sql, tenantId, use, rows)
    present = present.map(({ table, row }) => {
      const heir = table === use.goods && heirs.get(row[field])
      return { table, row: heir ? { ...row, [field]: heir } : row }
    })
  }
  return present
}

/** By the ids of what was removed. */
async function findHeirs(
  sql: Sql,
  tenantId: string,
  use: Use,
  goods: readonly SyncRecord[],
): Promise<ReadonlyMap<unknown, string>> {
  const removed = await findRemoved(sql, tenantId, use, goods)
  const names = removed.map(({ name }) => cleanAttributeName(String(name)))
  const others = await findRows(sql, use.words, tenantId, 'name', names)
  const keyOf = ({ name, parentId }: SyncRecord) => [parentId, name].join('/')
  const present = others.filter(({ isDeleted }) => isDeleted !== true)
  const heirs = new Map(present.map((other) => [keyOf(other), other.id]))
  return new Map(
    removed.flatMap((word) => {
      const heir = heirs.get(keyOf(word))
      return heir ? [[word.id, heir] as const] : []
    }),
  )
}

function inherit(row: PushedRow, { goods, field }: Use, heirs: ReadonlyMap<unknown, string>) {
  const heir = row.table === goods ? heirs.get(row.next[field]) : undefined
  if (!heir) return row
  const isKnown = row.stored?.[field] === heir
  const changes = isKnown ? row.changes.filter((change) => change !== field) : row.changes
  return { ...row, next: { ...row.next, [field]: heir }, changes }
}

/** What was removed before the push, which brings goods that have it. */
export async function findReturningWords(
  sql: Sql,
  tenantId: string,
  writes: readonly Write[],
): Promise<readonly Write[]> {
  const returning: Write[] = []
  for (const use of USES) {
    const goods = writes
      .filter(({ table, row }) => table === use.goods && row.isDeleted !== true)
      .map(({ row }) => row)
    for (const word of await findRemoved(sql, tenantId, use, goods)) {
      returning.push({ table: use.words, row: { ...word, isDeleted: false } })
    }
  }
  return returning
}

async function findRemoved(
  sql: Sql,
  tenantId: string,
  { words, field }: Use,
  goods: readonly SyncRecord[],
): Promise<readonly SyncRecord[]> {
  const ids = new Set(goods.flatMap((row) => (row[field] ? String(row[field]) : [])))
  const found = await findRows(sql, words, tenantId, 'id', ids)
  return found.filter(({ isDeleted }) => isDeleted === true)
}

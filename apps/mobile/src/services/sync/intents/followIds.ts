/** Carts, and the sales that are parked of them, are plain data that names rows by their ids. */

import { CODE_SEPARATOR } from '@corvane/shared/catalog'
import { isPlainRecord, parseStoredJson } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../../database/models'
import { type DbMutationPlan, emptyDbMutationPlan } from '../mutations/plan'
import type { ReplacedIds } from '../products/rewire'

/** The sale is still there when the customer comes back, on this device and all others. */
export async function planParkedSales(
  database: Database,
  ids: ReplacedIds,
): Promise<DbMutationPlan> {
  const parked = await recordsOf(database, 'sales_drafts')
    .query(Q.where('is_deleted', false))
    .fetch()
  const named = parked.filter(({ payloadJson }) =>
    [...ids.keys()].some((id) => payloadJson.includes(id)),
  )
  const fieldUpdates = named.map((record) => {
    const payloadJson = JSON.stringify(followIds(parseStoredJson(record.payloadJson), ids))
    return { record, assignments: { payloadJson } }
  })
  return { ...emptyDbMutationPlan(), fieldUpdates }
}

/** Two colours of a line may become one: their pieces add up. What names none of the rows is given back as it is. */
export function followIds<Data>(data: Data, ids: ReplacedIds): Data
export function followIds(data: unknown, ids: ReplacedIds): unknown {
  if (typeof data === 'string') return followText(data, ids)
  if (Array.isArray(data)) return followList(data, ids)
  return isPlainRecord(data) ? followRecord(data, ids) : data
}

/** The key of a cell is made of two ids. */
function followText(text: string, ids: ReplacedIds): string {
  const parts = text.split(CODE_SEPARATOR)
  return parts.map((part) => ids.get(part) ?? part).join(CODE_SEPARATOR)
}

function followList(list: readonly unknown[], ids: ReplacedIds): readonly unknown[] {
  const followed = list.map((entry) => followIds(entry, ids))
  if (followed.every((entry, place) => entry === list[place])) return list
  const keys = new Set<unknown>()
  return followed.filter((entry) => {
    const key = isPlainRecord(entry) ? (entry.id ?? entry) : entry
    return !keys.has(key) && keys.add(key)
  })
}

function followRecord(record: Readonly<Record<string, unknown>>, ids: ReplacedIds): object {
  const followed: Record<string, unknown> = {}
  let isSame = true
  for (const [key, value] of Object.entries(record)) {
    const [newKey, newValue] = [followText(key, ids), followIds(value, ids)]
    isSame &&= newKey === key && newValue === value
    followed[newKey] = Object.hasOwn(followed, newKey) ? join(followed[newKey], newValue) : newValue
  }
  return isSame ? record : followed
}

function join(one: unknown, other: unknown): unknown {
  if (!isPlainRecord(one) || !isPlainRecord(other)) return one
  const [pieces, more] = [Number(one.quantity), Number(other.quantity)]
  return Number.isNaN(pieces + more)
    ? one
    : { ...(pieces > 0 ? one : other), quantity: pieces + more }
}

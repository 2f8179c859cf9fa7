/** Carts, and the sales that are parked of them, are plain data that names rows by their ids. */

import { CODE_SEPARATOR, generateId } from '@corvane/shared/catalog'
import { isPlainRecord, parseStoredJson } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../../../database/models'
import type { RecordOf } from '../../../../database/recordClass'
import {
  type DbMutationPlan,
  emptyDbMutationPlan,
  mergeDbMutationPlans,
} from '../../mutations/plan'
import type { ReplacedIds } from '../../products/rewire'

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
  return mergeDbMutationPlans(
    ...named.map((sale) =>
      sale.syncStatus === 'created' ? planRewriting(sale, ids) : planReplacement(sale, ids),
    ),
  )
}

type ParkedSale = RecordOf<'sales_drafts'>

function planRewriting(record: ParkedSale, ids: ReplacedIds): DbMutationPlan {
  const assignments = { payloadJson: rewritePayload(record, ids) }
  return { ...emptyDbMutationPlan(), fieldUpdates: [{ record, assignments }] }
}

/** What the server has of parked sales is never changed: another one takes its place. */
function planReplacement(record: ParkedSale, ids: ReplacedIds): DbMutationPlan {
  const id = generateId()
  const payload = rewritePayload(record, new Map([...ids, [record.id, id]]))
  const raw = { ...record._raw, id, payload_json: payload, _status: 'created', _changed: '' }
  const deletion = { status: 'deleted', isDeleted: true, deletedAt: new Date() }
  return {
    ...emptyDbMutationPlan(),
    restoreRaws: [{ collection: record.collection, raw }],
    fieldUpdates: [{ record, assignments: deletion }],
  }
}

function rewritePayload({ payloadJson }: ParkedSale, ids: ReplacedIds): string {
  return JSON.stringify(followIds(parseStoredJson(payloadJson), ids))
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

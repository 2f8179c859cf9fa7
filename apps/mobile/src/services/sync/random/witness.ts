/** For tests: remembers what was saved on any device, and asks in the end what became of it. */

import { normalizePaymentSourceBillNo, normalizeReceiptSourceBillNo } from '@corvane/shared/ledger'
import { isDeleteInducedInventoryCheckRemark } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { readWorkSetAside } from '../../session/workSetAside/workSetAside'
import { readDiscardedWork } from '../discardedWork'
import { onMergedRow } from '../intents/repair/mergedRows'
import { readColumn } from '../orders/keys'
import type { Books } from './books'

export interface Witness {
  /** To be called after each thing that happens. */
  readonly note: (database: Database) => Promise<void>
  /** The business ids of removed products and SKUs. Devices that never had them can't tell a server that has lost them. */
  readonly removed: ReadonlySet<string>
  /** Saved things that nobody has any more and of which no user was told, and sales in any case. */
  readonly findUntold: (books: Books, databases: readonly Database[]) => Promise<readonly string[]>
  readonly close: () => void
}

/** Where a thing's name stands, as its user is told it. */
const NAMES = {
  sales_orders: 'bill_no',
  purchase_orders: 'bill_no',
  sales_exchanges: 'bill_no',
  purchase_returns: 'bill_no',
  inventory_transfers: 'bill_no',
  inventory_checks: 'bill_no',
  receipts: 'bill_no',
  payments: 'bill_no',
  customers: 'name',
  products: 'code',
} as const

export function createWitness(): Witness {
  const saved = new Map<string, string>()
  const removed = new Set<string>()
  const sales = new Set<string>()
  // Two devices have entered the same customer: one of the rows stands for both.
  const merged = new Map<string, string>()
  const close = onMergedRow(({ localId, serverId }) => merged.set(localId, serverId))
  return {
    close,
    removed,
    async note(database) {
      for (const table of ['products', 'product_skus']) {
        const rows = await database.get(table).query(Q.where('is_deleted', true)).fetch()
        for (const row of rows) {
          removed.add(readColumn(row, 'business_id'))
          saved.delete(readColumn(row, 'code'))
        }
      }
      for (const [table, column] of Object.entries(NAMES)) {
        const unsent = await database.get(table).query(Q.where('_status', 'created')).fetch()
        for (const row of unsent.filter(isEntry)) {
          // A product that was entered twice goes by its code.
          const key = table === 'products' ? readColumn(row, 'code') : row.id
          saved.set(key, sourceOf(readColumn(row, column)))
          // Of two that take the place of one sale, one is given up.
          if (table === 'sales_orders' && !readColumn(row, 'original_order_id')) sales.add(key)
        }
      }
    },
    async findUntold(books, databases) {
      const rows = [...books.values()].flat()
      const known = new Set(rows.flatMap(({ id, code }) => [id, String(code)]))
      const discarded = await Promise.all(databases.map(readDiscardedWork))
      const left = (await Promise.all(databases.map(readWorkSetAside))).flat()
      const works = [...discarded.flat(), ...left.flatMap((own) => own.works)]
      const told = new Set(works.map(({ name }) => name))
      return [...saved]
        .filter(([key, name]) => {
          return !known.has(merged.get(key) ?? key) && (sales.has(key) || !told.has(name))
        })
        .map(([, name]) => name)
    },
  }
}

/** No later version, and no voiding: what another device has voided or paid as well is dropped without harm. */
function isEntry(row: Model): boolean {
  const eventType = readColumn(row, 'event_type') || 'created'
  // Nobody has counted a deleted product; the stocktake goes with the deletion.
  const isOwn = !isDeleteInducedInventoryCheckRemark(readColumn(row, 'remark'))
  return isOwn && eventType === 'created' && !(Number(row._getRaw('amount')) < 0)
}

function sourceOf(name: string): string {
  return normalizeReceiptSourceBillNo(normalizePaymentSourceBillNo(name))
}

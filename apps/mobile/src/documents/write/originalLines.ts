/** Goods that come back cost what they cost when they went: the line of the original order tells. */

import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { findOptionalById, listLatestDetailsByBillNo } from '../../database/queries/versionedRows'
import { type ReturnedGoods, readReturnedGoods } from './exchangesOfSale'

export interface OriginalLine {
  readonly id: string
  /** Pieces, and what they cost in all. */
  readonly baseQty: number
  readonly totalCost: number | null
}

/** By SKU business id. */
export type OriginalLines = ReadonlyMap<string, OriginalLine>

const LINE_TABLES = {
  sales_orders: 'sales_order_details',
  purchase_orders: 'purchase_order_details',
} as const

/** The id may be that of any version of the order. */
export async function readOriginalLines(
  database: Database,
  headerTable: keyof typeof LINE_TABLES,
  orderId: string | null | undefined,
): Promise<OriginalLines> {
  if (!orderId) return new Map()
  const order = await findOptionalById(recordsOf(database, headerTable), orderId)
  if (!order) return new Map()
  const lines = await listLatestDetailsByBillNo(database, LINE_TABLES[headerTable], order)
  const returned = headerTable === 'sales_orders' ? await readReturnedGoods(database, order) : []
  const returnedOf = groupBy(returned, ({ skuBusinessId }) => skuBusinessId)
  // Of two lines of one SKU the first one counts: a piece cost the same on both.
  return new Map(
    [...lines].reverse().map((line) => {
      const { id, quantity: baseQty } = line
      const sku = line.skuBusinessId ?? ''
      const totalCost = 'totalCost' in line ? line.totalCost : line.amount
      return [sku, withoutReturned({ id, baseQty, totalCost }, returnedOf.get(sku) ?? [])]
    }),
  )
}

/** Pieces that come back one by one are each rounded to the cent: the last one takes what is left of the cost. */
function withoutReturned(line: OriginalLine, returned: readonly ReturnedGoods[]): OriginalLine {
  const costs = returned.flatMap(({ totalCost }) => totalCost ?? [])
  const baseQty = safeSubtract(line.baseQty, safeAdd(...returned.map(({ quantity }) => quantity)))
  const totalCost = safeSubtract(line.totalCost ?? 0, safeAdd(...costs))
  // Old returns don't say what their goods cost.
  const isKnown = costs.length === returned.length && baseQty > 0 && totalCost > 0
  return isKnown ? { ...line, baseQty, totalCost } : line
}

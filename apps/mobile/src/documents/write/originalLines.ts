/** Goods that come back cost what they cost when they went: the line of the original order tells. */

import type { Database } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { findOptionalById, listLatestDetailsByBillNo } from '../../database/queries/versionedRows'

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
  // Of two lines of one SKU the first one counts: a piece cost the same on both.
  return new Map(
    [...lines].reverse().map((line) => {
      const { id, quantity: baseQty } = line
      const totalCost = 'totalCost' in line ? line.totalCost : line.amount
      return [line.skuBusinessId ?? '', { id, baseQty, totalCost }]
    }),
  )
}

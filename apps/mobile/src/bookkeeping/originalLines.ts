/** Goods that come back cost what they cost when they went: the line of the original order tells. */

import {
  type Goods,
  type GoodsLine,
  indexGoods,
  type LineOfSale,
  pickLine,
  resolveProportionalCost,
} from '@corvane/shared/ledger'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { recordsOf } from '../database/models'
import {
  type BillKey,
  findOptionalById,
  listLatestDetailsByBillNo,
} from '../database/queries/versionedRows'
import { type ReturnedGoods, readLinesOfSale } from './exchangesOfSale'

export interface OriginalLine {
  readonly id: string
  /** Pieces, and what they cost in all. */
  readonly baseQty: number
  readonly totalCost: number | null
}

export interface OriginalLines {
  /** Nothing for goods that the order doesn't have. */
  readonly find: (goods: Goods) => OriginalLine | undefined
}

/** The id may be that of any version of the order. */
export async function readOriginalLines(
  database: Database,
  headerTable: 'sales_orders' | 'purchase_orders',
  orderId: string | null | undefined,
): Promise<OriginalLines> {
  const order = orderId && (await findOptionalById(recordsOf(database, headerTable), orderId))
  if (!order) return { find: () => undefined }
  const lines: readonly CostedLine[] =
    headerTable === 'sales_orders'
      ? await readLinesOfSale(database, order)
      : await readBoughtLines(database, order)
  const find = indexGoods(lines)
  return {
    find(goods) {
      const line = pickLine(find(goods).same, goods)
      return line && withoutReturned(line)
    },
  }
}

/** Nothing that goes back to a supplier is linked to what went before. */
async function readBoughtLines(database: Database, order: BillKey): Promise<readonly CostedLine[]> {
  const lines = await listLatestDetailsByBillNo(database, 'purchase_order_details', order)
  return lines.map((line) => {
    const { id, skuBusinessId, productCode, colorName, sizeName, unitPrice } = line
    const goods = { skuBusinessId, productCode, colorName, sizeName, unitPrice }
    const { quantity, amount: totalCost } = line
    return { line: { id, ...goods, quantity, totalCost }, left: quantity, returned: [] }
  })
}

type CostedGoods = GoodsLine & Pick<OriginalLine, 'id' | 'totalCost'>
type CostedLine = LineOfSale<CostedGoods, ReturnedGoods>

/** Pieces that come back one by one are each rounded to the cent: the last one takes what is left of the cost. */
function withoutReturned({ line, left, returned }: CostedLine): OriginalLine {
  const { id, quantity, totalCost } = line
  const costs = returned.flatMap(({ goods, quantity: pieces }) =>
    goods.totalCost === null
      ? []
      : resolveProportionalCost(goods.totalCost, goods.quantity, pieces),
  )
  const costLeft = safeSubtract(totalCost ?? 0, safeAdd(...costs))
  // Old returns don't say what their goods cost.
  const isKnown = costs.length === returned.length && left > 0 && costLeft > 0
  return isKnown ? { id, baseQty: left, totalCost: costLeft } : { id, baseQty: quantity, totalCost }
}

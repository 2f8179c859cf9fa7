/** A slip is easily photographed twice: its goods would be in stock, and owed for, twice. */

import { DAY_MS } from '@corvane/shared/catalog'
import { safeAdd } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { readEffectiveRowsByField } from '../../database/queries/effectiveRows'

export interface GoodsLine {
  readonly productBusinessId: string
  readonly quantity: number
  readonly amount: number
}

/**
 * How much of these goods the others hold, as many of each and for as much. Nothing unless it is most of them: not every
 * photo is read alike.
 */
export function describeSame(
  others: readonly GoodsLine[],
  goods: readonly GoodsLine[],
): string | undefined {
  const known = sumUp(others)
  const own = [...sumUp(goods)]
  const same = own.filter(([product, sum]) => known.get(product) === sum)
  if (same.length <= own.length / 2) return undefined
  return `有 ${same.length} 款的件数和价格一样，共 ${own.length} 款`
}

/** Pieces and amount of each product. */
function sumUp(lines: readonly GoodsLine[]): ReadonlyMap<string, string> {
  const products = groupBy(lines, ({ productBusinessId }) => productBusinessId)
  return new Map(
    [...products].map(([product, own]) => {
      const pieces = own.reduce((sum, { quantity }) => sum + quantity, 0)
      return [product, `${pieces} ${safeAdd(...own.map(({ amount }) => amount))}`]
    }),
  )
}

interface Delivery {
  readonly tenantId: string
  readonly shopId: string
  readonly supplierId: string
  readonly goods: readonly GoodsLine[]
}

/** Later the same goods are another delivery. */
const PHOTOGRAPHED_AGAIN_WITHIN_MS = 3 * DAY_MS

/** The latest purchase that holds the same goods of this supplier, and wasn't voided. */
export async function findSamePurchase(
  database: Database,
  { tenantId, shopId, supplierId, goods }: Delivery,
) {
  const lines = await readEffectiveRowsByField(database, {
    table: 'purchase_order_details',
    tenantId,
    field: 'product_business_id',
    values: goods.map(({ productBusinessId }) => productBusinessId),
    clauses: [Q.where('created_at', Q.gte(Date.now() - PHOTOGRAPHED_AGAIN_WITHIN_MS))],
  })
  const bills = groupBy(lines, ({ billNo }) => billNo)
  const purchases = await readEffectiveRowsByField(database, {
    table: 'purchase_orders',
    tenantId,
    field: 'bill_no',
    values: [...bills.keys()],
    clauses: [Q.where('supplier_id', supplierId), Q.where('shop_id', shopId)],
  })
  return purchases
    .flatMap(({ billNo, billDate }) => {
      const same = describeSame(bills.get(billNo) ?? [], goods)
      return same ? { billNo, billDate, same } : []
    })
    .sort((a, b) => b.billDate.getTime() - a.billDate.getTime())[0]
}

/** A slip is easily photographed twice: its goods would be in stock, and owed for, twice. */

import { safeAdd } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { readEffectiveRowsByField } from '../../database/queries/effectiveRows'
import type { RecordOf } from '../../database/recordClass'

export interface GoodsLine {
  readonly productBusinessId: string
  readonly quantity: number
  readonly amount: number
}

/** Whether the others hold most of these goods, as many of each and for as much: not every photo is read alike. */
export function areAmong(others: readonly GoodsLine[], goods: readonly GoodsLine[]): boolean {
  const known = sumUp(others)
  const own = [...sumUp(goods)]
  const same = own.filter(([product, sum]) => known.get(product) === sum)
  return same.length > own.length / 2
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

/** The latest purchase that holds the same goods of this supplier, and wasn't voided. */
export async function findSamePurchase(
  database: Database,
  { tenantId, shopId, supplierId, goods }: Delivery,
): Promise<RecordOf<'purchase_orders'> | undefined> {
  const lines = await readEffectiveRowsByField(database, {
    table: 'purchase_order_details',
    tenantId,
    field: 'product_business_id',
    values: goods.map(({ productBusinessId }) => productBusinessId),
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
    .filter(({ billNo }) => areAmong(bills.get(billNo) ?? [], goods))
    .sort((a, b) => b.billDate.getTime() - a.billDate.getTime())[0]
}

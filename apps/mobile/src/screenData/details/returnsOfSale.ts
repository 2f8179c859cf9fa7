/** What has come back of a sale, and what still can. Voided exchanges don't count. */

import { countLeftOfSale } from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { fetchFields } from '../../database/queries/fields'
import { type BillKey, latestDetailsByBillNo } from '../../database/queries/versionedRows'
import { readReturnedGoods } from '../../documents/write/exchangesOfSale'

/** Pieces by SKU business id, of all that was sold. */
export async function readReturnableOfSale(
  database: Database,
  sale: BillKey,
): Promise<ReadonlyMap<string, number>> {
  const [sold, returned] = await Promise.all([
    fetchFields(latestDetailsByBillNo(database, 'sales_order_details', sale), [
      'skuBusinessId',
      'quantity',
    ]),
    readReturnedGoods(database, sale),
  ])
  const left = countLeftOfSale(sold, returned)
  return new Map(sold.map(({ skuBusinessId: sku }) => [sku, Math.max(0, left.get(sku) ?? 0)]))
}

interface SoldLine {
  readonly skuBusinessId: string
  readonly quantity: number
}

export interface LineLeft<Line> {
  readonly line: Line
  /** The pieces that can still come back. */
  readonly left: number
}

/** Lines of which nothing is left are missing. Where several have the same SKU, the first ones are filled first. */
export function linesLeftToReturn<Line extends SoldLine>(
  lines: readonly Line[],
  returnable: ReadonlyMap<string, number>,
): readonly LineLeft<Line>[] {
  const rest = new Map(returnable)
  return lines.flatMap((line) => {
    const { skuBusinessId: sku, quantity } = line
    const ofSku = rest.get(sku) ?? 0
    const left = Math.min(quantity, ofSku)
    rest.set(sku, safeSubtract(ofSku, left))
    return left > 0 ? [{ line, left }] : []
  })
}

/*
 * Finds the goods whose prices a given purchase should not be taken to have set last, because a
 * purchase with a later bill date has them too. Headers are read first and narrowed to other bills
 * still in force, then the lines of those bills are read and gathered into sets of business ids,
 * once for all suppliers and once for the supplier given.
 */
import { isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import { type Database, Q } from '@nozbe/watermelondb'
import {
  type BillKey,
  fetchLiveVersions,
  latestByTenant,
} from '../../../database/queries/versionedRows'

export interface DatedPurchase extends BillKey {
  readonly billDate: Date
  readonly supplierId: string
}

/** By business ids. */
export interface BoughtGoods {
  readonly products: ReadonlySet<string>
  /**
   * Holds null when a line names no SKU.
   */
  readonly skus: ReadonlySet<string | null>
}

/** What was bought after a purchase: its prices are newer, whenever it was entered. */
export async function readBoughtSince(
  database: Database,
  { tenantId, billNo, billDate, supplierId }: DatedPurchase,
): Promise<{ readonly fromAnyone: BoughtGoods; readonly fromSupplier: BoughtGoods }> {
  const isLater = Q.where('bill_date', Q.gt(billDate.getTime()))
  const later = await latestByTenant(database, 'purchase_orders', tenantId, isLater).fetch()
  // The purchase's own bill is left out even if its stored date is later than the one passed in.
  const purchases = later.filter(
    (purchase) => purchase.billNo !== billNo && !isDocumentTerminalCancelled(purchase),
  )
  const billNos = purchases.map((purchase) => purchase.billNo)
  const ofSupplier = new Set(
    purchases.flatMap((one) => (one.supplierId === supplierId ? one.billNo : [])),
  )
  const table = 'purchase_order_details'
  const lines = await fetchLiveVersions(database, table, tenantId, 'bill_no', billNos)
  // A gift says nothing about the price.
  const paid = lines.filter(({ unitPrice }) => unitPrice > 0)
  // The supplier's goods are picked from the same paid lines, so they are always part of those
  // from anyone.
  return {
    fromAnyone: goodsOf(paid),
    fromSupplier: goodsOf(paid.filter((line) => ofSupplier.has(line.billNo))),
  }
}

function goodsOf(
  lines: readonly { readonly productBusinessId: string; readonly skuBusinessId: string | null }[],
): BoughtGoods {
  return {
    products: new Set(lines.map(({ productBusinessId }) => productBusinessId)),
    skus: new Set(lines.map(({ skuBusinessId }) => skuBusinessId)),
  }
}

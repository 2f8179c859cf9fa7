import { isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import { type Database, Q } from '@nozbe/watermelondb'
import {
  type BillKey,
  fetchLiveVersions,
  latestByTenant,
} from '../../../database/queries/versionedRows'

/** What was bought after a purchase: its prices are newer, whenever it was entered. By business ids. */
export async function readBoughtSince(
  database: Database,
  { tenantId, billNo, billDate }: BillKey & { readonly billDate: Date },
): Promise<{ readonly products: ReadonlySet<string>; readonly skus: ReadonlySet<string | null> }> {
  const isLater = Q.where('bill_date', Q.gt(billDate.getTime()))
  const purchases = await latestByTenant(database, 'purchase_orders', tenantId, isLater).fetch()
  const billNos = purchases
    .filter((purchase) => purchase.billNo !== billNo && !isDocumentTerminalCancelled(purchase))
    .map((purchase) => purchase.billNo)
  const table = 'purchase_order_details'
  const lines = await fetchLiveVersions(database, table, tenantId, 'bill_no', billNos)
  // A gift says nothing about the price.
  const paid = lines.filter(({ unitPrice }) => unitPrice > 0)
  return {
    products: new Set(paid.map(({ productBusinessId }) => productBusinessId)),
    skus: new Set(paid.map(({ skuBusinessId }) => skuBusinessId)),
  }
}

/** Whom a copied order was bought from, and what was noted on it. */

import type { Database } from '@nozbe/watermelondb'
import type { PurchaseHandoff } from '../../../handoff/payloads'
import { readSupplier } from '../prefill/partner'
import { choosePurchaseSupplier, fillLineSuppliers, purchaseCheckout } from './checkout'

/** The supplier that the user has chosen stays. */
export async function applyPurchaseHandoffHeader(
  { remark, supplierId, originalOrderId }: PurchaseHandoff,
  database: Database,
): Promise<void> {
  if (remark !== undefined) purchaseCheckout.change({ remark })
  if (originalOrderId) purchaseCheckout.change({ originalOrderId })
  const isChosen = purchaseCheckout.read().selectedSupplier !== null
  const supplier = supplierId && !isChosen && (await readSupplier(database, supplierId))
  if (supplier) choosePurchaseSupplier(supplier)
  else fillLineSuppliers()
}

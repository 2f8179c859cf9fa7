/** Whom a copied order was bought from, and what was noted on it. */

import type { Database } from '@nozbe/watermelondb'
import { recordsOf } from '../../../database/models'
import { findOptionalById } from '../../../database/queries/versionedRows'
import type { PurchaseHandoff } from '../../detail/handoff/payloads'
import { choosePurchaseSupplier, fillLineSuppliers, purchaseCheckout } from './checkout'

/** The supplier that the user has chosen stays. One that was deleted meanwhile is left out: the user is asked. */
export async function applyPurchaseHandoffHeader(
  { remark, supplierId }: PurchaseHandoff,
  database: Database,
): Promise<void> {
  if (remark !== undefined) purchaseCheckout.change({ remark })
  const isChosen = purchaseCheckout.read().selectedSupplier !== null
  const suppliers = recordsOf(database, 'suppliers')
  const row = supplierId && !isChosen ? await findOptionalById(suppliers, supplierId) : undefined
  if (row && !row.isDeleted) choosePurchaseSupplier({ id: row.id, name: row.name })
  else fillLineSuppliers()
}

/** Whom a handoff names, as he is called now. One who was deleted meanwhile is left out: the user is asked. */

import type { Database } from '@nozbe/watermelondb'
import { recordsOf } from '../../../database/models'
import { findOptionalById } from '../../../database/queries/versionedRows'
import type { SalesHandoff } from '../../../handoff/payloads'
import type { PickedSupplier } from '../../../services/selectorResults'
import type { ChosenCustomer } from '../frame/formFields'

export async function readCustomer(
  database: Database,
  id: string,
): Promise<ChosenCustomer | undefined> {
  const row = await findOptionalById(recordsOf(database, 'customers'), id)
  return row && !row.isDeleted ? { id, name: row.name, phone: row.phone } : undefined
}

/**
 * A document that is written anew goes on naming a customer who was deleted since. It is refused until somebody else is
 * chosen, and till then nothing counts as paid: a walk-in customer would have paid in full.
 */
export function customerBefore({
  customer,
  isReopened,
}: Pick<SalesHandoff, 'customer' | 'isReopened'>): ChosenCustomer | undefined {
  return isReopened && customer
    ? { id: customer.id, name: customer.name ?? '', phone: '' }
    : undefined
}

export async function readSupplier(
  database: Database,
  id: string,
): Promise<PickedSupplier | undefined> {
  const row = await findOptionalById(recordsOf(database, 'suppliers'), id)
  return row && !row.isDeleted ? { id, name: row.name } : undefined
}

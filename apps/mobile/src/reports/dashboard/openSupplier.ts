/*
 * Finds a supplier within one tenant and opens its detail screen. The id is tried before the name,
 * and a failure of both goes through alertAndDenyNavigation.
 */
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { findOptionalById } from '../../database/queries/versionedRows'
import { createLogger } from '../../log/logger'
import type { MainNavigation } from '../../ui/navigation/useMainNavigation'
import { alertAndDenyNavigation } from './denyNavigation'

const logger = createLogger('openSupplierDetail')

/** By id, or by name where the id is gone; false when there is no such supplier. */
export async function openSupplierDetail({
  database,
  navigation,
  tenantId,
  supplierId,
  supplierName,
}: {
  readonly database: Database
  readonly navigation: Pick<MainNavigation, 'navigate'>
  readonly tenantId: string
  readonly supplierId?: string | undefined
  readonly supplierName?: string | undefined
}): Promise<boolean> {
  const suppliers = recordsOf(database, 'suppliers')
  const ofTenant = Q.where('tenant_id', tenantId)
  const byId = supplierId ? await findOptionalById(suppliers, supplierId, ofTenant) : undefined
  // The name is queried only when the id found nothing and the name isn't empty. An empty result
  // leaves `supplier` undefined; of several namesakes, just one is taken.
  const [supplier] =
    byId || !supplierName
      ? [byId]
      : await suppliers.query(ofTenant, Q.where('name', supplierName), Q.take(1)).fetch()
  if (!supplier) {
    const context = { supplierId, supplierName }
    return alertAndDenyNavigation(logger, '供应商不存在或已删除', 'Supplier not found', context)
  }
  // Uses the id of the record found, which differs from the one asked for after a match by name.
  navigation.navigate('SupplierDetail', { supplierId: supplier.id })
  return true
}

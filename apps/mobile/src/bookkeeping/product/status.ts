/** Puts products on sale and takes them off it. */

import { isInventorySaleProductCode } from '@corvane/shared/catalog'
import type { ProductStatus } from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { fetchLiveVersions } from '../../database/queries/versionedRows'
import { createLogger } from '../../log/logger'
import {
  assertCanWriteSyncTable,
  buildUserSyncWriteOptions,
} from '../../services/rights/writeOptions'
import { dbWriter } from '../dbWriter'
import {
  assertValidBatchIds,
  assertValidContext,
  type ProductCommandContext,
} from './commandContext'
import { prepareNextVersion } from './versions'

export interface StatusChange {
  readonly productBusinessIds: readonly string[]
  readonly status: ProductStatus
}

const log = createLogger('ProductEditCommandService')

/**
 * Checks the context, the ids and the user's right before it goes to the writer, so a refused
 * command prepares nothing. Success means that the write went through, not that every product
 * changed.
 */
export async function handleBatchUpdateProductStatus(
  { database }: { readonly database: Database },
  { context, payload }: { readonly context: ProductCommandContext; readonly payload: StatusChange },
): Promise<{ readonly success: true }> {
  const { productBusinessIds, status } = payload
  const { tenantId, userId, permissions } = context
  assertValidContext(context)
  assertValidBatchIds(productBusinessIds)
  // The right is asked for the very event and status that the new versions will carry.
  assertCanWriteSyncTable(permissions, {
    table: 'products',
    operation: 'update',
    record: { eventType: 'updated', status },
    label: '商品上下架',
  })
  // A repeated id counts once: ['a', 'b', 'a'] becomes ['a', 'b'], so a missing product is logged
  // a single time.
  const ids = [...new Set(productBusinessIds)]
  await dbWriter(
    database,
    async () => {
      const products = await fetchLiveVersions(database, 'products', tenantId, 'business_id', ids)
      for (const id of ids) {
        // A product that isn't found is only logged; the others of the batch still change.
        const isThere = products.some(({ businessId }) => businessId === id)
        if (!isThere)
          log.warn('Product not found for batch status update', { productBusinessId: id })
      }
      // Products that already have the status get no new version, so repeating the command yields
      // no operations. Inventory sale products are left out silently, without an error or a log
      // entry.
      const changed = products.filter(
        (product) => !isInventorySaleProductCode(product.code) && product.status !== status,
      )
      const ops = changed.map((product) =>
        prepareNextVersion(product, { eventType: 'updated', updates: { status } }),
      )
      return { ops, result: undefined }
    },
    buildUserSyncWriteOptions({ tenantId, userId, permissions }),
  )
  return { success: true }
}

import { groupBy } from '@corvane/shared/records'
import type { IdentityConflict, SyncConflict, SyncTableName } from '@corvane/shared/sync'
import type { Sql } from '../../database/database'
import { findRows } from './storedRows'

/** A device that joins its product to the server's needs the SKUs and supplier prices that the server has of it. */
export async function withProductHeads(
  sql: Sql,
  tenantId: string,
  conflicts: readonly SyncConflict[],
): Promise<SyncConflict[]> {
  const products = conflicts.filter(isProductMerge).map(({ serverRecord }) => serverRecord)
  if (products.length === 0) return [...conflicts]
  const businessIds = products.map((product) => String(product.businessId))
  const find = async (table: SyncTableName) => {
    const heads = await findRows(sql, table, tenantId, 'product_business_id', businessIds)
    return groupBy(heads, ({ productBusinessId }) => productBusinessId)
  }
  const skuHeads = await find('product_skus')
  const supplierHeads = await find('product_suppliers')
  const skuSupplierHeads = await find('product_sku_suppliers')
  return conflicts.map((conflict) => {
    if (!isProductMerge(conflict)) return conflict
    const { serverRecord } = conflict
    const { businessId } = serverRecord
    return {
      ...conflict,
      serverRecord: {
        ...serverRecord,
        skuHeads: [...(skuHeads.get(businessId) ?? [])],
        supplierHeads: [...(supplierHeads.get(businessId) ?? [])],
        skuSupplierHeads: [...(skuSupplierHeads.get(businessId) ?? [])],
      },
    }
  })
}

function isProductMerge(conflict: SyncConflict): conflict is IdentityConflict {
  return conflict.type === 'identity_conflict' && conflict.table === 'products'
}

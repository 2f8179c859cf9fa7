import { unfitForSync } from '@corvane/shared/records'
import { evaluateProductSkuSupplierParentIntegrity } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import type { Supplier } from '../../../database/models'
import { findLatestByBusinessId, findOptionalById } from '../../../database/queries/versionedRows'

type Text = string | null | undefined

export interface SkuSupplierLink {
  readonly tenantId?: Text
  readonly productBusinessId?: Text
  readonly skuBusinessId?: Text
  readonly supplierId?: Text
  readonly isDeleted?: boolean | null | undefined
}

/** To pass before a link is written: the server would refuse one whose product, SKU or supplier is missing. */
export async function assertProductSkuSupplierParentIntegrityPreflight(
  database: Database,
  link: SkuSupplierLink,
): Promise<void> {
  const tenantId = trimmed(link.tenantId)
  if (!tenantId) throw unfitForSync('Missing tenantId in product_sku_suppliers record')
  const refs = {
    productBusinessId: trimmed(link.productBusinessId),
    skuBusinessId: trimmed(link.skuBusinessId),
    supplierId: trimmed(link.supplierId),
  }
  const [product, sku, supplier] = await Promise.all([
    findLatestByBusinessId(database, 'products', tenantId, refs.productBusinessId),
    findLatestByBusinessId(database, 'product_skus', tenantId, refs.skuBusinessId),
    findOptionalById(
      database.get<Supplier>('suppliers'),
      refs.supplierId,
      Q.where('tenant_id', tenantId),
      Q.where('is_deleted', false),
    ),
  ])
  const check = evaluateProductSkuSupplierParentIntegrity({
    tenantId,
    refs,
    resolved: { product, sku, supplier },
    linkIsDeleted: link.isDeleted === true,
  })
  if (!check.ok) throw unfitForSync(check.message)
}

function trimmed(text: Text): string {
  return text?.trim() ?? ''
}

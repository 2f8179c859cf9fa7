import { ValidationError } from '@corvane/shared/records'
import { evaluateProductSkuSupplierParentIntegrity } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import type { Supplier } from '../../../database/models'
import { findLatestByBusinessId, findOptionalById } from '../../../database/queries/versionedRows'

const REFUSED = '数据不符合同步提交要求，未写入本地数据库：'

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
  if (!tenantId) {
    throw new ValidationError(`${REFUSED}Missing tenantId in product_sku_suppliers record`)
  }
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
  if (!check.ok) throw new ValidationError(REFUSED + check.message)
}

function trimmed(text: Text): string {
  return text?.trim() ?? ''
}

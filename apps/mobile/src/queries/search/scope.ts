import { Q } from '@nozbe/watermelondb'
import { uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import type { ProductSearchContext } from '../products/productRow'

export async function getSupplierProductBusinessIds(
  { database, tenantId }: ProductSearchContext,
  supplierId: string,
): Promise<ReadonlySet<string>> {
  const ofSupplier = Q.where('supplier_id', supplierId)
  const links = await fetchFields(
    latestByTenant(database, 'product_suppliers', tenantId, ofSupplier),
    ['productBusinessId'],
  )
  return new Set(uniqueNonEmptyStrings(links.map((link) => link.productBusinessId)))
}

/** Null stands for products without a category. */
export async function getSupplierProductCategoryIds(
  context: ProductSearchContext,
  supplierId: string,
): Promise<ReadonlySet<string | null>> {
  const ids = await getSupplierProductBusinessIds(context, supplierId)
  if (ids.size === 0) return new Set()
  const ofSupplier = isAnyOf('products', 'business_id', [...ids])
  const { database, tenantId } = context
  const products = await fetchFields(latestByTenant(database, 'products', tenantId, ofSupplier), [
    'categoryId',
  ])
  return new Set(products.map(({ categoryId }) => categoryId || null))
}

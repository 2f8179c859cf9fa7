/** Which products a search may find: the conditions that the caller's filters put on them. */

import { INVENTORY_SALE_PRODUCT_CODE } from '@corvane/shared/catalog'
import { sqlText } from '@corvane/shared/ledger'
import { Q } from '@nozbe/watermelondb'
import { uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import type { ProductSearchContext } from '../products/productRow'
import { fetchInventoryProjectionReadiness } from '../stock/balances'

export interface CatalogueFilters {
  /** Any other word than "active" and "inactive" stands for all products. */
  readonly status?: string | undefined
  readonly categoryIds?: readonly string[] | undefined
  /** Counts when `categoryIds` names none. */
  readonly categoryId?: string | undefined
}

export interface ProductSearchFilters extends CatalogueFilters {
  readonly supplierId?: string | undefined
  /** Only these, none if the list is empty. */
  readonly productBusinessIds?: readonly string[] | undefined
  /** In stock in the shop of the search. */
  readonly onlyWithStock?: boolean | undefined
  /** Leaves out what that shop has none of. Goods of which it sold too many stay in sight. */
  readonly hideZeroStock?: boolean | undefined
  /** Leaves out the product under which stock is sold without naming a style: it is nobody's goods. */
  readonly hideSystemProduct?: boolean | undefined
  readonly includeSupplierInfo?: boolean | undefined
  readonly browseAll?: boolean | undefined
}

/** Conditions on the products, or null when none can fulfil them. */
export type ProductQueryScope = readonly Q.Clause[] | null

export async function resolveProductQueryScope(
  context: ProductSearchContext,
  filters: ProductSearchFilters,
  shopId: string | undefined,
): Promise<ProductQueryScope> {
  const { supplierId, productBusinessIds, onlyWithStock, hideZeroStock } = filters
  const { statuses, categoryIds } = readCatalogueFilters(filters)
  const clauses: Q.Clause[] = statuses.map((status) => Q.where('status', status))
  if (filters.hideSystemProduct) {
    clauses.push(Q.where('code', Q.notEq(INVENTORY_SALE_PRODUCT_CODE)))
  }
  if (productBusinessIds) {
    if (uniqueNonEmptyStrings(productBusinessIds).length === 0) return null
    clauses.push(isAnyOf('products', 'business_id', productBusinessIds))
  }
  if (supplierId) {
    const supplied = await getSupplierProductBusinessIds(context, supplierId)
    if (supplied.size === 0) return null
    clauses.push(isAnyOf('products', 'business_id', [...supplied]))
  }
  if (categoryIds.length > 0) clauses.push(isAnyOf('products', 'category_id', categoryIds))
  if (onlyWithStock || hideZeroStock) {
    if (!shopId) return null
    clauses.push(await hasStock(context, shopId, onlyWithStock ? '> 0' : '<> 0'))
  }
  return clauses
}

/** Empty lists ask for nothing. */
export function readCatalogueFilters({ status, categoryIds = [], categoryId }: CatalogueFilters) {
  const listed = uniqueNonEmptyStrings(categoryIds)
  return {
    statuses: status === 'active' || status === 'inactive' ? [status] : [],
    categoryIds: listed.length > 0 ? listed : uniqueNonEmptyStrings([categoryId]),
  }
}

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

/** SQLite asks this last, of the products that fulfil all else. */
async function hasStock(
  { database, tenantId }: ProductSearchContext,
  shopId: string,
  isWanted: '> 0' | '<> 0',
): Promise<Q.Clause> {
  const { useProjectionTable } = await fetchInventoryProjectionReadiness(database, tenantId)
  const isHere = (rows: string) =>
    `${rows}.tenant_id = ${sqlText(tenantId)} AND ${rows}.shop_id = ${sqlText(shopId)}`
  return Q.unsafeSqlExpr(
    useProjectionTable
      ? `EXISTS (
          SELECT 1 FROM product_inventory_balances b
          WHERE b.product_business_id = "products"."business_id" AND ${isHere('b')} AND b.total_quantity ${isWanted}
        )`
      : `(
          SELECT SUM(m.quantity) FROM product_skus s
          JOIN stock_movements m ON m.sku_business_id = s.business_id
          WHERE s.product_business_id = "products"."business_id" AND s.is_latest = 1 AND s.is_deleted = 0
            AND ${isHere('m')} AND m.is_deleted = 0
        ) ${isWanted}`,
  )
}

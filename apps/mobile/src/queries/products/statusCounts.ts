/*
 * Counts a tenant's products under the given filters, in all and by status. The filters become
 * query clauses once, and three counts then run side by side on them, differing only in the status
 * they add.
 */
import { Q } from '@nozbe/watermelondb'
import { latestByTenant } from '../../database/queries/versionedRows'
import { type ProductSearchFilters, resolveProductQueryScope } from '../search/scope'
import { EMPTY_PRODUCT_STATUS_COUNTS, type ProductStatusCounts } from '../stock/facetCube'
import type { ProductSearchContext } from './productRow'

/** How many products the filters leave, and how many of them are on sale. */
export async function countProductsByStatus(
  context: ProductSearchContext,
  filters: Omit<ProductSearchFilters, 'status'>,
  shopId: string,
): Promise<ProductStatusCounts> {
  const scope = await resolveProductQueryScope(context, filters, shopId)
  if (!scope) return EMPTY_PRODUCT_STATUS_COUNTS
  const { database, tenantId } = context
  const count = (...clauses: readonly Q.Clause[]) =>
    latestByTenant(database, 'products', tenantId, ...scope, ...clauses).fetchCount()
  const [total, active, inactive] = await Promise.all([
    count(),
    count(Q.where('status', 'active')),
    count(Q.where('status', 'inactive')),
  ])
  // A product with a third status counts in the total alone, so the two parts need not add up to
  // it.
  return { total, active, inactive }
}

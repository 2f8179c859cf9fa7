/** Counts the products of the catalogue, and those in stock, by category and status. */

import { INVENTORY_SALE_PRODUCT_CODE } from '@corvane/shared/catalog'
import { type Database, Q } from '@nozbe/watermelondb'
import { type Observable, of, switchMap } from 'rxjs'
import { observeTables } from '../../database/objectLayer/liveQueries'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { fetchFields } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import { createLogger } from '../../log/logger'
import { SharedStreams } from '../sharedStreams'
import { sqlFirst } from '../sqlFirst'
import {
  buildFacetCube,
  type CategoryProductCounts,
  deriveCategoryProductCounts,
  type FacetCube,
  mapFacetCubeRawRows,
  resolveProductFacetStatus,
} from './facetCube'
import type { ShopOfTenant } from './productBalances'
import { inStockSql } from './products'

/** A pull or an edit of many products counts as one change. */
export const PRODUCT_FACET_CUBE_DEBOUNCE_MS = 300

const logger = createLogger('ProductFacetCube')
const sharedCubes = new SharedStreams<FacetCube>()

export async function fetchProductFacetCube(
  database: Database,
  tenantId: string,
): Promise<FacetCube> {
  if (tenantId === '') return []
  return sqlFirst(database, {
    inSql: async () => {
      const values = [tenantId, INVENTORY_SALE_PRODUCT_CODE]
      return mapFacetCubeRawRows(await fetchSqlRows(database, CATALOGUE_SQL, values))
    },
    inMemory: async () => {
      const isGoods = Q.where('code', Q.notEq(INVENTORY_SALE_PRODUCT_CODE))
      const products = latestByTenant(database, 'products', tenantId, isGoods)
      return buildFacetCube(await fetchFields(products, ['categoryId', 'status']))
    },
    onFailure: (error) =>
      logger.warn('SQL product facet cube failed; falling back to latest-row scan', error),
  })
}

export function observeProductFacetCube$(
  database: Database,
  tenantId: string,
): Observable<FacetCube> {
  if (tenantId === '') return of([])
  return sharedCubes.share(database, [tenantId], () =>
    observeTables(database, ['products'], PRODUCT_FACET_CUBE_DEBOUNCE_MS).pipe(
      switchMap(() => fetchProductFacetCube(database, tenantId)),
    ),
  )
}

/** From the balances, and while these aren't ready from the ledger. */
export async function fetchInStockFacetCube(
  database: Database,
  shop: ShopOfTenant,
): Promise<FacetCube> {
  const source = await inStockSql(database, shop)
  if (!source) return []
  const { sql, params } = source
  const counted = `SELECT category_id AS categoryId, status, COUNT(DISTINCT product_business_id) AS cnt
    ${sql} GROUP BY category_id, status`
  return mapFacetCubeRawRows(await fetchSqlRows(database, counted, params))
}

/** Of every category, whichever is chosen: the list shows what the others hold. */
export async function queryInStockCategoryProductCounts(
  database: Database,
  { filters, ...shop }: ShopOfTenant & { readonly filters?: { readonly status?: string } },
): Promise<CategoryProductCounts> {
  const cube = await fetchInStockFacetCube(database, shop)
  return deriveCategoryProductCounts(cube, resolveProductFacetStatus(filters?.status))
}

/**
 * Values: tenant, code of the product that no list shows. By its row, since the index that has all the rest
 * lacks the codes.
 */
const CATALOGUE_SQL = `
  SELECT category_id AS categoryId, status, COUNT(*) AS cnt FROM products
  WHERE tenant_id = ? AND is_latest = 1 AND is_deleted = 0
    AND rowid NOT IN (SELECT rowid FROM products WHERE code = ?)
  GROUP BY category_id, status`

/** The SKUs of all products on a screen with their stock: one live read for a whole cart. */

import { analyzeSkuRefinement, DEFAULT_SKU_IDENTIFIERS } from '@corvane/shared/catalog'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import isEqual from 'fast-deep-equal/es6/index.js'
import {
  combineLatest,
  distinctUntilChanged,
  firstValueFrom,
  map,
  type Observable,
  of,
  scan,
  switchMap,
} from 'rxjs'
import type { ProductSku } from '../../database/models'
import { observeTables } from '../../database/objectLayer/liveQueries'
import { type FieldsOf, fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import { fetchSpecNames } from '../../queries/products/names'
import type { ShopOfTenant } from '../../queries/stock/productBalances'
import type { CartItem } from '../line'
import type { ProductSkuData } from './skuBatchStore'
import { observeSkuInventoryMap$ } from './skuInventory'

const SHOWN_FIELDS = [
  'id',
  'businessId',
  'productBusinessId',
  'colorId',
  'sizeId',
  'sku',
  'costPrice',
  'retailPrice',
] as const

export type ShownSku = FieldsOf<ProductSku, (typeof SHOWN_FIELDS)[number]>

export interface ProductSkus extends ProductSkuData {
  readonly skus: readonly ShownSku[]
}

/** By product business id. */
export type ProductSkuMap = ReadonlyMap<string, ProductSkus>

/** A product of which nothing has changed keeps its entry, so that its lines aren't drawn again. */
export function observeProductSkus$(
  database: Database,
  { tenantId, shopId }: ShopOfTenant,
  productBusinessIds: readonly string[],
): Observable<ProductSkuMap> {
  return observeSkus(database, tenantId, productBusinessIds).pipe(
    switchMap((skus) => {
      const ids = skus.map(({ businessId }) => businessId)
      return combineLatest([
        observeSkuInventoryMap$(database, tenantId, shopId, ids),
        readNames(database, tenantId, skus),
      ]).pipe(map(([stock, namesOf]) => describeProducts(productBusinessIds, skus, stock, namesOf)))
    }),
    scan(keepEqualEntries),
  )
}

/** What the shop has of the goods on the lines, read once. */
export function readStock(
  database: Database,
  shop: ShopOfTenant,
  lines: readonly Pick<CartItem, 'productBusinessId'>[],
): Promise<ProductSkuMap> {
  const ids = lines.map(({ productBusinessId }) => productBusinessId)
  return firstValueFrom(observeProductSkus$(database, shop, ids))
}

type NamesOf = (sku: ShownSku) => { readonly colorName: string; readonly sizeName: string }

/** Without records: with them a cart of 200 products took ten times as long. */
function observeSkus(
  database: Database,
  tenantId: string,
  productBusinessIds: readonly string[],
): Observable<readonly ShownSku[]> {
  if (!tenantId || productBusinessIds.length === 0) return of([])
  const ofProducts = isAnyOf('product_skus', 'product_business_id', productBusinessIds)
  const skus = latestByTenant(database, 'product_skus', tenantId, ofProducts)
  return observeTables(database, ['product_skus'], 0).pipe(
    switchMap(() => fetchFields(skus, SHOWN_FIELDS)),
    distinctUntilChanged(isEqual),
  )
}

/** A SKU without a colour or size bears the default name; one whose row is missing bears none. */
async function readNames(
  database: Database,
  tenantId: string,
  skus: readonly ShownSku[],
): Promise<NamesOf> {
  const namesOf = await fetchSpecNames(database, tenantId, skus)
  return (sku) => {
    const { colorName, sizeName } = namesOf(sku)
    return {
      colorName: sku.colorId ? colorName : DEFAULT_SKU_IDENTIFIERS.COLOR_NAME,
      sizeName: sku.sizeId ? sizeName : DEFAULT_SKU_IDENTIFIERS.SIZE_NAME,
    }
  }
}

function describeProducts(
  productBusinessIds: readonly string[],
  allSkus: readonly ShownSku[],
  stock: ReadonlyMap<string, number>,
  namesOf: NamesOf,
): ProductSkuMap {
  const skusByProduct = groupBy(allSkus, (sku) => sku.productBusinessId)
  const describe = (skus: readonly ShownSku[]): ProductSkus => {
    const inventoryMap = new Map(
      skus.map(({ businessId }) => [businessId, stock.get(businessId) ?? 0]),
    )
    const { hasRefinedSkus, defaultSkuInventory } = analyzeSkuRefinement(
      skus.map((sku) => ({ businessId: sku.businessId, ...namesOf(sku) })),
      Object.fromEntries(inventoryMap),
    )
    // What lies on the default SKU belongs to some colour and size that nobody has named.
    const canAccuratelyCalculate = !hasRefinedSkus || defaultSkuInventory === 0
    return { skus, inventoryMap, canAccuratelyCalculate, hasRefinedSkus }
  }
  return new Map(productBusinessIds.map((id) => [id, describe(skusByProduct.get(id) ?? [])]))
}

function keepEqualEntries(before: ProductSkuMap, next: ProductSkuMap): ProductSkuMap {
  return new Map(
    [...next].map(([id, entry]) => {
      const known = before.get(id)
      return [id, known && isEqual(known, entry) ? known : entry]
    }),
  )
}

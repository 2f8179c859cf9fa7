/** Deleted products stay in the database, marked as such; their stock has to be gone before. */

import { isInventorySaleProductCode } from '@corvane/shared/catalog'
import { safeAdd } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import type { Database, Model } from '@nozbe/watermelondb'
import type {
  Product,
  ProductSku,
  ProductSkuSupplier,
  ProductSupplier,
} from '../../database/models'
import { fetchSkuQuantitiesFromMovementsGroupedByShop } from '../../database/projections/stockFromMovements'
import { type ListedValues, uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { liveByTenant } from '../../database/queries/liveRows'
import { fetchLiveVersions } from '../../database/queries/versionedRows'
import type { OperationLogService } from '../services/operationLog'
import { readStoredGoods } from './storedGoods'
import { prepareNextVersion } from './versions'

/**
 * What one SKU has in one shop. A SKU with stock in two shops gives two of these.
 */
export interface NonZeroSkuShopBalance {
  readonly productBusinessId: string
  readonly productCode: string
  readonly skuBusinessId: string
  readonly shopId: string
  /** Below 0 when more was sold than was there. */
  readonly quantity: number
}

export interface ShopBalance {
  readonly shopId: string
  readonly shopName: string
  readonly balance: number
}

export interface BlockedProduct {
  readonly productBusinessId: string
  readonly productCode: string
  readonly nonZeroShops: readonly ShopBalance[]
}

/**
 * Each distinct id asked about is in exactly one of the two lists. Being deletable means only that
 * no stock stands in the way: an id without a live product is listed there too, and
 * loadProductSoftDeleteEntries later reports such an id as missing.
 */
export interface DeletePrecheck {
  readonly deletable: readonly string[]
  readonly blocked: readonly BlockedProduct[]
}

export interface ProductSoftDeleteEntry {
  readonly productBusinessId: string
  readonly current: Product
  readonly skus: readonly ProductSku[]
  readonly suppliers: readonly ProductSupplier[]
  readonly skuSuppliers: readonly ProductSkuSupplier[]
}

export const DELETE_BLOCKED_INVENTORY_ALERT_TITLE = '还有库存'

/** The product under which stock is sold by its hang tags must stay. */
export async function partitionDeletableProductIds(
  database: Database,
  tenantId: string,
  productBusinessIds: readonly string[],
) {
  // Only the code tells whether a product is protected, so the rows have to be read first. An id
  // without a live row can't be recognised as protected and stays a candidate.
  const products = await fetchLiveVersions(
    database,
    'products',
    tenantId,
    'business_id',
    productBusinessIds,
  )
  const isProtected = new Set(
    products.filter(({ code }) => isInventorySaleProductCode(code)).map((row) => row.businessId),
  )
  const candidateIds = productBusinessIds.filter((id) => !isProtected.has(id))
  // Order and repetitions are kept, so a shorter list can only mean that something protected was
  // left out: of three ids with one protected, two remain, and 2 < 3.
  return { candidateIds, hasSystemProtected: candidateIds.length < productBusinessIds.length }
}

/** Added up from the movements themselves: nothing may be deleted by a figure that is out of date. */
export async function collectNonZeroSkuShopBalancesForProducts(
  database: Database,
  tenantId: string,
  productBusinessIds: ListedValues,
): Promise<readonly NonZeroSkuShopBalance[]> {
  const ids = uniqueNonEmptyStrings(productBusinessIds)
  const [products, skus] = await Promise.all([
    fetchLiveVersions(database, 'products', tenantId, 'business_id', ids),
    fetchLiveVersions(database, 'product_skus', tenantId, 'product_business_id', ids),
  ])
  // Without SKUs there can't be any stock, so the movements needn't be added up.
  if (skus.length === 0) return []
  const codes = new Map(products.map(({ businessId, code }) => [businessId, code]))
  const skuIds = skus.map(({ businessId }) => businessId)
  const shops = await fetchSkuQuantitiesFromMovementsGroupedByShop(database, tenantId, skuIds)
  // Looks up every SKU in every shop. With { s1: { a: 3, b: 0 }, s2: { a: -2 } } and the SKUs a
  // and b, the result is 3 for a in s1 and -2 for a in s2. SKU b is left out of both, since a
  // missing entry counts as 0.
  return skus.flatMap(({ businessId: skuBusinessId, productBusinessId }) =>
    Object.entries(shops).flatMap(([shopId, quantities]) => {
      const quantity = quantities[skuBusinessId] ?? 0
      const productCode = codes.get(productBusinessId) ?? ''
      const balance = { productBusinessId, productCode, skuBusinessId, shopId, quantity }
      // The check for finite numbers is needed beside the one for 0, because NaN !== 0 is true and
      // would otherwise block a product with a balance nobody can read.
      return Number.isFinite(quantity) && quantity !== 0 ? [balance] : []
    }),
  )
}

/** A shop counts also when a SKU too many and one too few cancel each other out. */
export function aggregateSkuBalancesToNonZeroShopsByProduct(
  balances: readonly NonZeroSkuShopBalance[],
  shopNames: ReadonlyMap<string, string>,
): ReadonlyMap<string, readonly ShopBalance[]> {
  const named = balances.filter(({ productBusinessId, shopId }) => productBusinessId && shopId)
  const products = groupBy(named, ({ productBusinessId }) => productBusinessId)
  // Products without balances get no entry at all, so a lookup that finds nothing means that no
  // stock is in the way. deletePrecheck relies on this.
  return new Map(
    [...products].map(([productBusinessId, ofProduct]) => {
      // A shop whose name isn't known is shown by its id rather than dropped, since its stock
      // blocks the deletion all the same.
      const shops = [...groupBy(ofProduct, ({ shopId }) => shopId)].map(([shopId, ofShop]) => ({
        shopId,
        shopName: shopNames.get(shopId) ?? shopId,
        balance: balanceOf(ofShop.map(({ quantity }) => quantity)),
      }))
      // Sorted by id so that the order doesn't depend on the order of the movements. Ids can't be
      // equal here, as each group has its own.
      return [productBusinessId, shops.sort((a, b) => (a.shopId < b.shopId ? -1 : 1))]
    }),
  )
}

export function formatShopBalance({ shopName, balance }: Omit<ShopBalance, 'shopId'>): string {
  // The sign is told by the word and the number is shown without it: a balance of -3 reads as 欠货 3
  // 件, one of 3 as 剩余 3 件.
  return `${shopName}：${balance > 0 ? '剩余' : '欠货'} ${Math.abs(balance)} 件`
}

export function buildDeleteBlockedInventoryAlertMessage({
  nonZeroShops,
}: Pick<BlockedProduct, 'nonZeroShops'>): string {
  const offer = '确认后将按店盘点清零，再删除商品。'
  if (nonZeroShops.length === 0) return offer
  return `${offer}\n\n${nonZeroShops.map(formatShopBalance).join('\n')}`
}

export async function deletePrecheck(
  database: Database,
  tenantId: string,
  productBusinessIds: readonly string[],
): Promise<DeletePrecheck> {
  // Repeated ids are dropped first, or a product listed twice would be reported as blocked twice.
  const ids = [...new Set(productBusinessIds)]
  if (ids.length === 0) return { deletable: [], blocked: [] }
  // The three reads don't depend on each other and run side by side. Nothing is changed, so the
  // answer holds only for the moment of reading.
  const [products, shops, balances] = await Promise.all([
    fetchLiveVersions(database, 'products', tenantId, 'business_id', ids),
    liveByTenant(database, 'shops', tenantId).fetch(),
    collectNonZeroSkuShopBalancesForProducts(database, tenantId, ids),
  ])
  const names = new Map(shops.map(({ id, name }) => [id, name]))
  const shopsByProduct = aggregateSkuBalancesToNonZeroShopsByProduct(balances, names)
  // Goes through the ids rather than the balances, so that blocked products keep the order in
  // which they were asked for. A product with an empty code is shown by its id.
  const blocked = ids.flatMap((productBusinessId) => {
    const product = products.find(({ businessId }) => businessId === productBusinessId)
    const nonZeroShops = shopsByProduct.get(productBusinessId)
    if (!product || !nonZeroShops) return []
    return [{ productBusinessId, productCode: product.code || productBusinessId, nonZeroShops }]
  })
  const isBlocked = new Set(blocked.map(({ productBusinessId }) => productBusinessId))
  return { deletable: ids.filter((id) => !isBlocked.has(id)), blocked }
}

export async function loadProductSoftDeleteEntries(
  database: Database,
  tenantId: string,
  productBusinessIds: ListedValues,
): Promise<{
  readonly found: readonly ProductSoftDeleteEntry[]
  readonly missing: readonly string[]
}> {
  const ids = uniqueNonEmptyStrings(productBusinessIds)
  const { products, skus, suppliers, skuSuppliers } = await readStoredGoods(database, tenantId, ids)
  // Gathers each product with its own SKUs and links from the rows read for all ids at once. An id
  // without a current product gives no entry, even if SKUs or links of it were read.
  const found = ids.flatMap((productBusinessId) => {
    const current = products.find(({ businessId }) => businessId === productBusinessId)
    const isOwn = (row: { readonly productBusinessId: string }) =>
      row.productBusinessId === productBusinessId
    if (!current) return []
    return [
      {
        productBusinessId,
        current,
        skus: skus.filter(isOwn),
        suppliers: suppliers.filter(isOwn),
        skuSuppliers: skuSuppliers.filter(isOwn),
      },
    ]
  })
  const isFound = new Set(found.map(({ productBusinessId }) => productBusinessId))
  // Missing ids are returned instead of thrown, which leaves it to the caller whether they matter.
  return { found, missing: ids.filter((id) => !isFound.has(id)) }
}

/**
 * Only prepares the operations; the caller has to write them together, or SKUs could outlive their
 * product. Stock isn't checked here, so it has to be cleared or ruled out before.
 */
export function prepareProductSoftDeleteOps({
  operationLogService,
  tenantId,
  userId,
  entries,
}: {
  readonly operationLogService: OperationLogService
  readonly tenantId: string
  readonly userId: string
  readonly entries: readonly ProductSoftDeleteEntry[]
}): readonly Model[] {
  // Products and SKUs are marked as deleted, their supplier links as archived. All of them carry
  // isDeleted, which is what takes them out of the live rows.
  const deleted = { eventType: 'deleted', isDeleted: true } as const
  const archived = { eventType: 'archived', isDeleted: true } as const
  return entries.flatMap(({ productBusinessId, current, skus, suppliers, skuSuppliers }) => [
    prepareNextVersion(current, deleted),
    ...skus.map((sku) => prepareNextVersion(sku, deleted)),
    ...suppliers.map((link) => prepareNextVersion(link, archived)),
    ...skuSuppliers.map((link) => prepareNextVersion(link, archived)),
    operationLogService.prepareLogOp({
      userId,
      tenantId,
      operationType: 'delete',
      module: 'product',
      action: 'delete_product',
      resourceType: 'product',
      resourceId: productBusinessId,
    }),
  ])
}

/**
 * The sum of a shop's quantities or, if they cancel out, the one furthest from 0, so that a
 * blocking shop never shows a balance of 0. [3, -1] gives 2. [2, 3, -5] adds up to 0, so the
 * search goes from 2 to 3 to -5 and returns -5. For [3, -3] the first stays, because only a
 * strictly larger amount replaces it.
 */
function balanceOf(quantities: readonly number[]): number {
  const sum = safeAdd(...quantities)
  if (sum !== 0) return sum
  return quantities.reduce((most, one) => (Math.abs(one) > Math.abs(most) ? one : most), 0)
}

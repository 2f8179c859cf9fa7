/**
 * A purchase sets prices in the catalogue. Its log keeps what they were, so that a void leaves none behind that only
 * the voided purchase has known.
 */

import { groupBy, type PurchasePricingConfig } from '@corvane/shared/records'
import type { Database, Model } from '@nozbe/watermelondb'
import { resolvePurchaseRetailFillCandidate } from '../../cart/purchaseDraft/suggestedRetail'
import { Product, ProductSku, ProductSkuSupplier, ProductSupplier } from '../../database/models'
import { listLatestDetailsByBillNo } from '../../database/queries/versionedRows'
import type { Entry } from '../moneyRows'
import { createOperationLogService } from '../services/operationLog'
import {
  type CatalogPrices,
  type Change,
  listUndone,
  PRICE_LOG,
  type PriceChanges,
  type PriceLog,
  type Quote,
  readPriceChanges,
  type UndoneChange,
} from './priceLog'
import {
  type DatedPurchase,
  isBoughtSince,
  type Purchases,
  paidSince,
  readPurchases,
} from './purchasesOfGoods'
import { readStoredGoods, type StoredGoods } from './storedGoods'
import { buildSupplierLinkQuotePayload } from './supplierLinks'
import { prepareNextVersion } from './versions'

/** A supplier's first price goes with the purchase that told it. */
const NO_QUOTE = buildSupplierLinkQuotePayload({ supplierPrice: 0 })

/** Reads the prices before anything is prepared, and answers what prepares the log once all of the purchase is. */
export function watchPrices(
  database: Database,
  stored: StoredGoods,
  { tenantId, operatedBy: userId }: Entry,
  pricingConfig: PurchasePricingConfig,
): (purchaseId: string, ops: readonly Model[]) => readonly Model[] {
  const catalogPrices = new Map<Model, CatalogPrices>(
    [...stored.products, ...stored.skus].map((row) => [row, catalogPricesOf(row)]),
  )
  const quotes = new Map<Model, Quote>(
    [...stored.suppliers, ...stored.skuSuppliers].map((row) => [row, quoteOf(row)]),
  )
  const quoteChange = (row: ProductSupplier | ProductSkuSupplier) =>
    changeOf(row, quotes.get(row) ?? NO_QUOTE, quoteOf(row))
  return (purchaseId, ops) => {
    const suggested = listSuggested(ops, pricingConfig)
    const catalogChange = (row: Product | ProductSku) => {
      const after = catalogPricesOf(row)
      const typed = suggested.has(row.businessId) ? null : after.retailPrice
      const before = catalogPrices.get(row) ?? { costPrice: null, retailPrice: typed }
      return changeOf(row, before, after)
    }
    const changes: PriceLog = {
      products: ops.flatMap((row) => (row instanceof Product ? catalogChange(row) : [])),
      skus: ops.flatMap((row) => (row instanceof ProductSku ? catalogChange(row) : [])),
      suppliers: ops.flatMap((row) => (row instanceof ProductSupplier ? quoteChange(row) : [])),
      skuSuppliers: ops.flatMap((row) =>
        row instanceof ProductSkuSupplier ? quoteChange(row) : [],
      ),
    }
    if (Object.values(changes).every((rows) => rows.length === 0)) return []
    return [
      createOperationLogService(database).prepareLogOp({
        userId,
        tenantId,
        operationType: 'update',
        module: 'product',
        action: 'update_product',
        resourceType: PRICE_LOG,
        // Its number may have been given to another one, and change.
        resourceId: purchaseId,
        changes,
      }),
    ]
  }
}

/**
 * Prices go back unless somebody has changed them since, or the goods were bought again. Those of purchases that were
 * voided before go along, if only this one has kept them.
 */
export async function readPricesBefore(
  database: Database,
  purchase: DatedPurchase,
): Promise<() => readonly Model[]> {
  const { tenantId } = purchase
  const lines = await listLatestDetailsByBillNo(database, 'purchase_order_details', purchase)
  const purchases = await readPurchases(database, purchase, lines)
  const changes = await readPriceChanges(database, tenantId, purchases)
  const ids = lines.map(({ productBusinessId }) => productBusinessId)
  const goods = await readStoredGoods(database, tenantId, ids)
  return () => [
    ...restoreCatalogPrices(goods, purchases, changes),
    ...restoreQuotes(goods, purchases, changes),
  ]
}

function restoreCatalogPrices(
  goods: StoredGoods,
  purchases: Purchases,
  { costs, retail }: PriceChanges,
): readonly Model[] {
  const withoutVoided = <Row extends Product | ProductSku>(
    row: Row,
    productId: string,
    costWithout: (change: UndoneChange<number | null>) => number | null,
  ) => {
    const { businessId } = row
    const bought = purchases.get(businessId)
    // Sizes that weren't bought have got a retail price with the others.
    const undoneRetail = listUndone(businessId, purchases.get(productId), retail)
    const updates = {
      costPrice: goBack(row.costPrice, listUndone(businessId, bought, costs), costWithout),
      retailPrice: goBack(row.retailPrice, undoneRetail, ({ purchase, before, after }) =>
        isBoughtSince(bought, purchase) ? after : before,
      ),
    }
    return { row, updates }
  }
  const skus = goods.skus.map((row) =>
    withoutVoided(
      row,
      row.productBusinessId,
      ({ purchase, before }) => paidSince(purchases.get(row.businessId), purchase) ?? before,
    ),
  )
  const sizes = groupBy(skus, ({ row }) => row.productBusinessId)
  const products = goods.products.map((row) =>
    withoutVoided(row, row.businessId, ({ before, after }) => {
      // Sizes that weren't bought again may have no cost but the product's.
      const isCost = sizes.get(row.businessId)?.every(({ updates }) => updates.costPrice === after)
      return isCost ? after : before
    }),
  )
  return [...products, ...skus].flatMap(({ row, updates }) =>
    isSame(updates, catalogPricesOf(row))
      ? []
      : prepareNextVersion<Product | ProductSku>(row, { eventType: 'updated', updates }),
  )
}

function restoreQuotes(
  { suppliers, skuSuppliers }: StoredGoods,
  purchases: Purchases,
  { quotes }: PriceChanges,
): readonly Model[] {
  const restore = (row: ProductSupplier | ProductSkuSupplier, goodsId: string) => {
    const bought = purchases.get(goodsId)?.filter((one) => one.supplierId === row.supplierId)
    const undone = listUndone(row.businessId, bought, quotes)
    const updates = goBack(quoteOf(row), undone, ({ purchase, before, after }) => {
      const supplierPrice = paidSince(bought, purchase)
      return supplierPrice === undefined ? before : { ...after, supplierPrice }
    })
    if (isSame(updates, quoteOf(row))) return []
    const change = { eventType: 'price_updated', updates } as const
    return [prepareNextVersion<ProductSupplier | ProductSkuSupplier>(row, change)]
  }
  return [
    ...suppliers.flatMap((row) => restore(row, row.productBusinessId)),
    ...skuSuppliers.flatMap((row) => restore(row, row.skuBusinessId)),
  ]
}

function goBack<Price>(
  present: Price,
  undone: readonly UndoneChange<Price>[],
  priceWithout: (change: UndoneChange<Price>) => Price,
): Price {
  return undone.reduce(
    (price, change) => (isSame(price, change.after) ? priceWithout(change) : price),
    present,
  )
}

/**
 * What a markup made of the price that was paid nobody has typed: it goes with that price. The product's goes, too, as
 * it stands for all colours and sizes without one.
 */
function listSuggested(
  ops: readonly Model[],
  pricingConfig: PurchasePricingConfig,
): ReadonlySet<string> {
  const ids = ops.flatMap((row) => {
    if (!(row instanceof ProductSku) || row.costPrice === null) return []
    const suggestion = resolvePurchaseRetailFillCandidate(row.costPrice, pricingConfig, undefined)
    return row.retailPrice === suggestion ? [row.businessId, row.productBusinessId] : []
  })
  return new Set(ids)
}

function changeOf<Prices extends object>(
  {
    businessId,
    prevEventId: from,
    eventId: to,
  }: Pick<Product, 'businessId' | 'prevEventId' | 'eventId'>,
  before: Prices,
  after: Prices,
): readonly Change<Prices>[] {
  return isSame(before, after) ? [] : [{ businessId, before, after, from, to }]
}

function isSame(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other)
}

function catalogPricesOf({ costPrice, retailPrice }: Product | ProductSku): CatalogPrices {
  return { costPrice, retailPrice }
}

function quoteOf({
  supplierPrice,
  isPackPrice,
  packRatio,
  packUnitName,
}: ProductSupplier | ProductSkuSupplier): Quote {
  return { supplierPrice, isPackPrice, packRatio, packUnitName }
}

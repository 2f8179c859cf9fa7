/**
 * A purchase sets prices in the catalogue. Its log keeps what they were, so that a void leaves none behind that only
 * the voided purchase has known.
 */

import { groupBy, type PurchasePricingConfig } from '@corvane/shared/records'
import type { Database, Model } from '@nozbe/watermelondb'
import { resolvePurchaseRetailFillCandidate } from '../../cart/purchaseDraft/suggestedRetail'
import { Product, ProductSku, ProductSkuSupplier, ProductSupplier } from '../../database/models'
import { fetchLiveVersions, listLatestDetailsByBillNo } from '../../database/queries/versionedRows'
import type { Entry } from '../moneyRows'
import { createOperationLogService } from '../services/operationLog'
import { type DatedPurchase, readOtherPurchases } from './otherPurchases'
import {
  type CatalogPrices,
  type Change,
  PRICE_LOG,
  type PriceLog,
  type Quote,
  readPriceChanges,
} from './priceLog'
import type { StoredGoods } from './storedGoods'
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

/** Prices go back unless somebody has changed them since, or the goods were bought again. */
export async function readPricesBefore(
  database: Database,
  purchase: DatedPurchase,
): Promise<() => readonly Model[]> {
  const { tenantId } = purchase
  const changes = await readPriceChanges(database, purchase)
  if (!changes) return () => []
  const lines = await listLatestDetailsByBillNo(database, 'purchase_order_details', purchase)
  const { fromAnyone, fromSupplier } = await readOtherPurchases(database, purchase, lines)
  const fetch = <
    Table extends 'products' | 'product_skus' | 'product_suppliers' | 'product_sku_suppliers',
  >(
    table: Table,
    rows: readonly { readonly businessId: string }[],
  ) => {
    const ids = rows.map(({ businessId }) => businessId)
    return fetchLiveVersions(database, table, tenantId, 'business_id', ids)
  }
  const [products, skus, suppliers, skuSuppliers] = await Promise.all([
    fetch('products', changes.products),
    fetch('product_skus', changes.skus),
    fetch('product_suppliers', changes.suppliers),
    fetch('product_sku_suppliers', changes.skuSuppliers),
  ])
  const catalogChanges = byBusinessId([
    ...changes.products,
    ...changes.skus.map(({ before, ...change }) => {
      const other = fromAnyone.get(change.businessId)
      const costPrice = other?.isEnteredLater ? other.price : before.costPrice
      return { ...change, before: { ...before, costPrice } }
    }),
  ])
  const quoteChanges = byBusinessId([...changes.suppliers, ...changes.skuSuppliers])
  const isBoughtSince = ({ businessId }: Product | ProductSku) =>
    Boolean(fromAnyone.get(businessId)?.isSince)
  const sizes = groupBy(skus, ({ productBusinessId }) => productBusinessId)
  return () => [
    ...[...products, ...skus].flatMap((row) => {
      const isSince = isBoughtSince(row)
      // Sizes that weren't bought again may have no cost but the product's.
      const areSizesSince = (sizes.get(row.businessId) ?? []).every(isBoughtSince)
      const keeps = { retailPrice: isSince, costPrice: isSince && areSizesSince }
      return restoreCatalogPrices(row, catalogChanges, keeps)
    }),
    ...suppliers.flatMap((row) =>
      fromSupplier.get(row.productBusinessId)?.isSince ? [] : restoreQuote(row, quoteChanges),
    ),
    ...skuSuppliers.flatMap((row) =>
      fromSupplier.get(row.skuBusinessId)?.isSince ? [] : restoreQuote(row, quoteChanges),
    ),
  ]
}

function byBusinessId<Prices>(
  changes: readonly Change<Prices>[],
): ReadonlyMap<string, Change<Prices>> {
  return new Map(changes.map((change) => [change.businessId, change]))
}

function restoreCatalogPrices(
  row: Product | ProductSku,
  changes: ReadonlyMap<string, Change<CatalogPrices>>,
  keeps: Readonly<Record<keyof CatalogPrices, boolean>>,
): readonly Model[] {
  const change = changes.get(row.businessId)
  if (!change) return []
  const { before, after } = change
  const present = catalogPricesOf(row)
  const goBack = (field: keyof CatalogPrices) =>
    present[field] === after[field] && !keeps[field] ? before[field] : present[field]
  const updates = { costPrice: goBack('costPrice'), retailPrice: goBack('retailPrice') }
  if (isSame(updates, present)) return []
  return [prepareNextVersion<Product | ProductSku>(row, { eventType: 'updated', updates })]
}

function restoreQuote(
  row: ProductSupplier | ProductSkuSupplier,
  changes: ReadonlyMap<string, Change<Quote>>,
): readonly Model[] {
  const change = changes.get(row.businessId)
  if (!change || !isSame(quoteOf(row), change.after)) return []
  const { before: updates } = change
  return [
    prepareNextVersion<ProductSupplier | ProductSkuSupplier>(row, {
      eventType: 'price_updated',
      updates,
    }),
  ]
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

function isSame(one: object, other: object): boolean {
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

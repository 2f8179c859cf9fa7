/** Fills a cart with lines that were decided elsewhere: copied from a document, suggested, just created. */

import { isDefaultSkuByFields, nameAmongOthers, type SpecMode } from '@corvane/shared/catalog'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { BusinessValidationError } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import type { CartAddOptions } from '../../../cart/adding/request'
import {
  type DocumentDetailRow,
  isAiPrefillItem,
  isSnapshotPrefillItem,
  type PrefillItem,
  projectDocumentDetailForPrefill,
  resolvePrefillPiecePrice,
  type SnapshotPrefillItem,
} from '../../../cart/prefill'
import { isEphemeralBusinessId } from '../../../cart/tempIds'
import type { CartActions } from '../../../cart/ui/stores/cartActions'
import { fetchLiveVersions } from '../../../database/queries/versionedRows'
import { createLogger } from '../../../log/logger'
import type { SearchProduct } from '../../../queries/products/searchProduct'
import { loadSpecModeMap } from '../../../queries/reports/readers'
import { ProductSearchService } from '../../../queries/search/ProductSearchService'
import { collapsePrefillItemsToCartLines, type SnapshotLine } from './fold'
import { buildAiPrefillCartOptions, snapshotCartOptions } from './options'

export interface PrefillContext {
  readonly database: Database
  readonly tenantId: string
  readonly shopId: string
}

export interface PrefillOptions {
  /** Emptied first, unless this is false. */
  readonly clearCart?: boolean | undefined
  /** Goods that are gone are left out and named; otherwise they fail the whole load. */
  readonly skipUnavailableLines?: boolean | undefined
  /** Goods that are no longer sold count as gone. */
  readonly onSaleOnly?: boolean | undefined
  /** They are taken back, or written anew: removed, or packed otherwise since, they stay what they were. */
  readonly areTraded?: boolean | undefined
  /** They come back from a sale. */
  readonly areOfSale?: boolean | undefined
  readonly collapseMultiSkuByProduct?: boolean | undefined
  /** The products were created a moment ago. */
  readonly markAsNewProduct?: boolean | undefined
}

export interface PrefillResult {
  readonly skippedLabels: readonly string[]
  /** Lines that the cart would not take, and colours and sizes that it could not count. */
  readonly refusedLabels: readonly string[]
}

export const NO_GAPS: PrefillResult = { skippedLabels: [], refusedLabels: [] }

export type PrefilledCart = Pick<CartActions, 'clearCart' | 'addProductToCart' | 'countPieces'>

interface Catalogue {
  readonly products: ReadonlyMap<string, SearchProduct>
  readonly productIdBySku: ReadonlyMap<string, string>
}

const log = createLogger('orderPrefill')

export async function loadPrefillItemsToCart(
  items: readonly PrefillItem[],
  cart: PrefilledCart,
  context: PrefillContext,
  options: PrefillOptions = {},
): Promise<PrefillResult> {
  if (items.length === 0) return NO_GAPS
  log.info('预填充开始', { count: items.length, items: items.slice(0, 8).map(summarize) })
  // Before anything is emptied: a load that fails should find the cart as it was.
  const catalogue = await readCatalogue(items, context, options)
  const found = items.map((item) => resolveItem(item, catalogue, options))
  const missing = found.filter(({ isAvailable }) => !isAvailable)
  if (missing.length > 0 && !options.skipUnavailableLines) {
    const what = missing.some(({ item }) => !item.productBusinessId) ? ' SKU' : '商品'
    throw new BusinessValidationError(
      `复制/重开失败：存在已下架、删除或失效的${what}，请先处理主数据`,
    )
  }

  if (options.clearCart !== false) cart.clearCart()
  const kept = found.flatMap(({ item, isAvailable }) => (isAvailable ? [item] : []))
  const refusedLabels: string[] = []
  for (const { productBusinessId, label, specs, ...wish } of toWishes(kept, catalogue, options)) {
    const before = cart.countPieces(productBusinessId)
    const added = await cart.addProductToCart({
      productBusinessId,
      options: {
        ...wish.options,
        isNewProduct: options.markAsNewProduct,
        isOfSale: options.areOfSale,
      },
    })
    // Goods that came without a colour and a size wait for these on their line, where that is still empty.
    const isLost = specs !== undefined && cart.countPieces(productBusinessId) === before
    if (added.outcome === 'rejected') refusedLabels.push(label)
    else if (isLost && (specs || before > 0)) refusedLabels.push(`${label}${specs && ` ${specs}`}`)
  }
  const skippedLabels = missing.map(({ item }) => labelOf(item))
  log.info('预填充完成', { kept: kept.length, skippedLabels, refusedLabels })
  return { skippedLabels, refusedLabels }
}

/** One line that was suggested for a product of the catalogue. Whether the cart takes it is for the caller to see. */
export async function applyAiPrefillLineToCart(
  item: PrefillItem,
  cart: Pick<PrefilledCart, 'addProductToCart'>,
  context: PrefillContext,
  options?: CartAddOptions,
): Promise<void> {
  const { productBusinessId } = item
  const { database, tenantId } = context
  const specModes = await loadSpecModeMap(database, tenantId, [productBusinessId])
  const specMode = specModes.get(productBusinessId) === 'multi' ? 'multi' : 'single'
  await cart.addProductToCart({
    productBusinessId,
    options: buildAiPrefillCartOptions(item, specMode, options),
  })
}

/** Lines of inventory documents may name only their SKU. */
export async function normalizeInventoryDocumentPrefillItems(
  database: Database,
  tenantId: string,
  lines: readonly DocumentDetailRow[],
): Promise<readonly SnapshotPrefillItem[]> {
  const unnamed = lines.filter(({ productBusinessId }) => !productBusinessId)
  const productIdBySku = await readProductIds(
    database,
    tenantId,
    unnamed.map(({ skuBusinessId }) => skuBusinessId),
  )
  return lines.flatMap((line) => {
    const detail = projectDocumentDetailForPrefill(line)
    const { productCode = 'N/A', skuBusinessId = '', quantity = 0, unitPrice } = detail
    const productBusinessId = detail.productBusinessId || productIdBySku.get(skuBusinessId)
    if (!productBusinessId) return []
    const linePricing = line.linePricing ?? undefined
    const price = resolvePrefillPiecePrice({ unitPrice, linePricing })
    const named = { ...detail, productBusinessId, productCode, skuBusinessId, quantity }
    return [{ ...named, unitPrice: price, linePricing }]
  })
}

async function readCatalogue(
  items: readonly PrefillItem[],
  { database, tenantId, shopId }: PrefillContext,
  { onSaleOnly = false, areTraded = false }: PrefillOptions,
): Promise<Catalogue> {
  const productIdBySku = await readProductIds(
    database,
    tenantId,
    items.map(({ skuBusinessId }) => skuBusinessId).filter((id) => !isEphemeralBusinessId(id)),
  )
  const ids = items.map((item) => productIdOf(item, productIdBySku)).filter(Boolean)
  const search = new ProductSearchService(database, tenantId)
  const wanted = [...new Set(ids)]
  const products = await (areTraded
    ? search.findTradedGoods(wanted, shopId)
    : search.searchByBusinessIds(wanted, shopId))
  const offered = products.filter(({ status }) => !onSaleOnly || status === 'active')
  return {
    productIdBySku,
    products: new Map(offered.map((product) => [product.productBusinessId, product])),
  }
}

async function readProductIds(
  database: Database,
  tenantId: string,
  skuIds: readonly (string | undefined | null)[],
): Promise<ReadonlyMap<string, string>> {
  const skus = await fetchLiveVersions(database, 'product_skus', tenantId, 'business_id', skuIds)
  return new Map(skus.map(({ businessId, productBusinessId }) => [businessId, productBusinessId]))
}

function productIdOf(
  { productBusinessId, skuBusinessId = '' }: PrefillItem,
  productIdBySku: Catalogue['productIdBySku'],
): string {
  return productIdBySku.get(skuBusinessId) ?? productBusinessId
}

/**
 * Where goods may be left out, a SKU that is gone goes with them; where all must come, or have been traded, its colour
 * and size are looked up by name.
 */
function resolveItem(
  item: PrefillItem,
  { products, productIdBySku }: Catalogue,
  { skipUnavailableLines = false, areTraded = false }: PrefillOptions,
) {
  const { skuBusinessId = '' } = item
  const productBusinessId = productIdOf(item, productIdBySku)
  const hasSku =
    isAiPrefillItem(item) ||
    skuBusinessId === '' ||
    isEphemeralBusinessId(skuBusinessId) ||
    productIdBySku.has(skuBusinessId)
  const isAvailable =
    products.has(productBusinessId) && (hasSku || areTraded || !skipUnavailableLines)
  return { item: { ...item, productBusinessId }, isAvailable }
}

function toWishes(
  items: readonly PrefillItem[],
  { products }: Catalogue,
  { collapseMultiSkuByProduct = false, areTraded = false }: PrefillOptions,
) {
  const specModeOf = (id: string): SpecMode => products.get(id)?.specMode ?? 'single'
  const rows = items.filter(isSnapshotPrefillItem).map((item): SnapshotLine => {
    const sku = products
      .get(item.productBusinessId)
      ?.skus.find(({ id }) => id === item.skuBusinessId)
    // What one SKU holds together only the document tells apart.
    const isSplit = sku?.colorName && sku.sizeName && !isDefaultSkuByFields(sku)
    const present = isSplit ? { ...item, colorName: sku.colorName, sizeName: sku.sizeName } : item
    return {
      ...present,
      ...namesInCart(present),
      skuBusinessId: sku?.id,
    }
  })
  const lines = collapsePrefillItemsToCartLines(rows, {
    shouldCollapseProduct: (id) => collapseMultiSkuByProduct && specModeOf(id) === 'multi',
  })
  const suggested = items.filter(isAiPrefillItem)
  return [
    ...lines.map((line) => ({
      ...wishOf(line),
      specs: undefined,
      options: snapshotCartOptions(line, areTraded),
    })),
    ...suggested.map((item) => ({
      ...wishOf(item),
      specs: [item.colorName, item.sizeName].filter(Boolean).join(''),
      options: buildAiPrefillCartOptions(item, specModeOf(item.productBusinessId)),
    })),
  ]
  function wishOf({ productBusinessId }: Pick<PrefillItem, 'productBusinessId'>) {
    const code = products.get(productBusinessId)?.productCode
    const label = formatIdentifierCodeForDisplay(code) || '商品'
    return { productBusinessId, label }
  }
}

/** Beside a real colour, the one size of the catalogue says in a cart that there are none. */
function namesInCart(item: SnapshotPrefillItem) {
  if (isDefaultSkuByFields(item)) return {}
  return {
    colorName: nameAmongOthers('color', item.colorName),
    sizeName: nameAmongOthers('size', item.sizeName),
  }
}

function labelOf({ productCode, skuBusinessId, productBusinessId }: PrefillItem): string {
  return productCode || skuBusinessId || productBusinessId || '商品'
}

function summarize(item: PrefillItem) {
  const { productBusinessId, skuBusinessId, quantity, unitPrice, colorName, sizeName } = item
  return { productBusinessId, skuBusinessId, quantity, unitPrice, colorName, sizeName }
}

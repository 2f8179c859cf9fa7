/** The catalogue prices of a line and of its colour × size cells, and the step that ends every change of them. */

import {
  allCells,
  applyAllocationUnitPrice,
  applyCatalogPricesToMatrixSkuState,
  buildSkuAllocationKey,
  finalizeMatrixSkuState,
  isMatrixSkuState,
  type MatrixSkuState,
  mapCells,
  resolveCellRetail,
  type SkuAllocation,
  type SkuCatalogPrices,
  type SkuState,
  seedUnpricedAllocationsFromRowEntered,
  setCatalogUnitPrice,
  withLayer,
} from '@corvane/shared/catalog'
import {
  firstExplicitCatalogPrice,
  isExplicitFiniteUnitPrice,
  isWritableUnitPrice,
  type PriceKind,
  readExplicitPrice,
  readSkuPrice,
  resolvePriceKindForCartScene,
  type StoredPrice,
} from '@corvane/shared/money'
import { buildSearchProductPriceSummaries } from '../../queries/products/searchProduct'
import { type CartItem, type CartSku, ensureCartSkuState, isPurchaseNewProductDraft } from '../line'
import type { SalesProductCatalogDraft } from '../salesDraft/record'
import { ensureCartLinePricing } from './layers'
import { buildSkuPriceMapFromSearchSkus, summarizeSearchSkusPrice } from './searchLabels'
import {
  buildSkuBusinessIdByAllocationKeyWithFallback,
  cleanName,
  findAllocationByAttributeNames,
  findSkuByContext,
} from './skuLookup'

export interface CatalogReconcile {
  readonly skuState: SkuState
  readonly skus: readonly CartSku[]
  readonly kind: PriceKind
  readonly product?: SkuCatalogPrices | undefined
  /** Stands in for the cost of a product that isn't given. */
  readonly rowUnitPrice?: StoredPrice
}

export interface SearchPricing extends CatalogReconcile {
  /** What the user said, typed or photographed. */
  readonly explicitUnitPrice?: StoredPrice
  readonly explicitColorName?: string | undefined
  readonly explicitSizeName?: string | undefined
}

/** Ends a change of colours or sizes: those that the line had no cell for before may take its price. */
export function finalizeCartItemMatrix(
  line: CartItem,
  { previousAllocationKeys }: { readonly previousAllocationKeys: readonly string[] },
): void {
  const known = new Set(previousAllocationKeys)
  const newKeys = captureMatrixAllocationKeys(line).filter((key) => !known.has(key))
  recalcCartLinePricing(line)
  if (!line.skuState || newKeys.length === 0) return
  line.skuState = seedUnpricedAllocationsFromRowEntered(line.skuState, line.linePricing?.entered, {
    onlyAllocationKeys: newKeys,
    seedWhenNoExistingEntered: line.specMode === 'single',
  })
}

export function captureMatrixAllocationKeys({ skuState }: Pick<CartItem, 'skuState'>): string[] {
  return allCells(skuState).map((cell) => cell.key)
}

/** Completes the cells and reads their catalogue prices anew, in the kind of price that the scene trades at. */
export function recalcCartLinePricing(line: CartItem): void {
  const skuState = finalizeMatrixSkuState(ensureCartSkuState(line))
  const { skus = [], salesNewProductDraft } = line
  const newGoods = salesNewProductDraft?.catalogDraft
  const kind = resolvePriceKindForCartScene(line.scene)
  if (isMatrixSkuState(skuState)) {
    line.skuState = skuState
    if (newGoods) line.skuState = readRetailOfNewGoods(skuState, newGoods)
    else if (skus.length > 0) {
      line.skuState = reconcileCartItemCatalogPrices({ skuState, skus, kind, product: line })
    }
    return
  }
  const [sku] = skus
  if (isPurchaseNewProductDraft(line) || !(sku || newGoods)) return
  const price = newGoods
    ? newGoods.spuRetailPrice
    : firstExplicitCatalogPrice(readSkuPrice(sku, kind), readSkuPrice(line, kind))
  line.linePricing = setCatalogUnitPrice(ensureCartLinePricing(line), price)
}

/**
 * On a document that is written anew, what sells at the same as goods that were on it costs the same. Nothing is free
 * because another size was a gift.
 */
export function handOnDealPrices(skuState: SkuState): SkuState {
  if (!isMatrixSkuState(skuState)) return skuState
  const retailOf = ({ archiveRetailPrice, catalog }: SkuAllocation) => archiveRetailPrice ?? catalog
  const dealt = allCells(skuState).filter(({ entered = 0 }) => entered > 0)
  return mapCells(skuState, (cell) => {
    const alike = dealt.filter((other) => retailOf(other) === retailOf(cell))
    const dearest = Math.max(0, ...alike.map(({ entered = 0 }) => entered))
    return withLayer(cell, 'entered', cell.entered ?? (dearest || undefined))
  })
}

export function reconcileCartItemCatalogPrices(request: CatalogReconcile): SkuState {
  const { skuState, skus, kind } = request
  if (!isMatrixSkuState(skuState)) return skuState
  const { costPrice, retailPrice } = productFallbacks(request)
  return applyCatalogPricesToMatrixSkuState({
    skuState,
    kind,
    skuBusinessIdByAllocationKey: buildSkuBusinessIdByAllocationKeyWithFallback(skuState, skus),
    skuPricesByBusinessId: buildSkuPriceMapFromSearchSkus(skus),
    productRetailPrice: retailPrice,
    purchaseContext: { productCostPrice: costPrice },
    stampRetailPrice: kind === 'cost',
  })
}

/** The catalogue's prices, and over them the one that was said, on the cells that it was said of. */
export function applySearchCatalogPricesToSkuState(pricing: SearchPricing): SkuState {
  const { skus, kind, explicitUnitPrice, explicitColorName, explicitSizeName } = pricing
  const skuState = reconcileCartItemCatalogPrices(pricing)
  if (!isWritableUnitPrice(explicitUnitPrice) || !isMatrixSkuState(skuState)) return skuState
  const enter = (state: SkuState, allocationKey: string) =>
    applyAllocationUnitPrice({ skuState: state, allocationKey, unitPrice: explicitUnitPrice })
  if (cleanName(explicitColorName) || cleanName(explicitSizeName) || skus.length <= 1) {
    const named = findNamedCell(skuState, pricing)
    return named === undefined ? skuState : enter(skuState, named)
  }
  const { costPrice: defaultCostPrice, retailPrice: defaultRetailPrice } = productOf(pricing)
  const { shape } = summarizeSearchSkusPrice({ skus, kind, defaultCostPrice, defaultRetailPrice })
  // One price can't stand for SKUs that the shop prices apart.
  if (shape === 'mixed') return skuState
  return allCells(skuState)
    .filter((cell) => !isExplicitFiniteUnitPrice(cell.entered))
    .reduce<SkuState>((state, cell) => enter(state, cell.key), skuState)
}

function findNamedCell(
  skuState: MatrixSkuState,
  { skus, explicitColorName: colorName, explicitSizeName: sizeName }: SearchPricing,
): string | undefined {
  const { colorId, sizeId } = findSkuByContext(skus, { colorName, sizeName }) ?? {}
  if (colorId && sizeId) return buildSkuAllocationKey(colorId, sizeId)
  return findAllocationByAttributeNames(skuState, colorName, sizeName)?.key
}

/** A purchase also fills the archive's retail prices, so cells without a SKU need more than the product says. */
function productFallbacks(request: CatalogReconcile): SkuCatalogPrices {
  const product = productOf(request)
  if (request.kind === 'retail') return product
  const summaries = buildSearchProductPriceSummaries({ ...product, skus: request.skus })
  return {
    costPrice: product.costPrice ?? summaries.costPriceSummary?.uniformPrice,
    retailPrice: product.retailPrice ?? summaries.retailPriceSummary?.uniformPrice,
  }
}

/** Each cell costs what the catalogue will say of it once the product exists. */
function readRetailOfNewGoods(
  sold: MatrixSkuState,
  { pricing, spuRetailPrice }: SalesProductCatalogDraft,
): MatrixSkuState {
  return mapCells(sold, (cell) => {
    const own = pricing && resolveCellRetail(pricing, cell.colorId, cell.sizeId)
    return withLayer(cell, 'catalog', own ?? readExplicitPrice(spuRetailPrice))
  })
}

function productOf({ product, rowUnitPrice }: CatalogReconcile): SkuCatalogPrices {
  return product ?? { costPrice: rowUnitPrice }
}

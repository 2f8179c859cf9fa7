/** Makes a sales line of a new product that was spoken of or suggested. */

import type { AddSalesProductParams, ProductLinePricingPlan } from '@corvane/shared/ai'
import {
  allCells,
  buildPrefillMatrixCell,
  buildSkuAllocationKey,
  calculateSkuStateQuantity,
  createMatrixPricingState,
  createSingleSkuState,
  generateId,
  isMatrixSkuState,
  isValidSpecQuantity,
  type MarkupSetting,
  type MatrixPricingState,
  type MatrixSkuState,
  mergePrefillMatrixSkuStates,
  type PrefillMatrixCell,
  type SpecMode,
  sumPrefillSkuEntryQuantities,
  type UniformPrices,
} from '@corvane/shared/catalog'
import { isWritableUnitPrice } from '@corvane/shared/money'
import {
  hasExplicitSpokenProductMatrixAxis,
  planSpokenProductMatrixAddition,
  type SpecProfile,
} from '@corvane/shared/recognition'
import {
  DEFAULT_PURCHASE_MARKUP_RATE_PERCENT,
  DEFAULT_PURCHASE_TAIL_DIGIT,
} from '@corvane/shared/records'
import type { CartItem, SpecEditStash } from '../line'
import { buildCartLinePricingLayers } from '../pricing/layers'
import { applyProductLinePricingPlan } from '../pricing/plans'
import { productGridOf } from './productGrid'
import type { SalesNewProductDraft } from './record'

/** What is wanted, as the screen agent's tool takes it. */
export type SalesProductIntent = AddSalesProductParams

/**
 * As first built, skuState is there exactly when the mode is multi, and quantity is then the sum
 * of its cells. Without it, the quantity stands by itself.
 */
export interface SalesProductDraftAddParams {
  readonly productBusinessId: string
  readonly productCode: string
  readonly quantity: number
  readonly quantityDenomination: 'screen'
  readonly salePrice?: number | undefined
  readonly initialSpecMode: SpecMode
  readonly skuState?: MatrixSkuState | undefined
  readonly salesNewProductDraft: SalesNewProductDraft
  readonly specEditStash?: SpecEditStash | undefined
  readonly isExpanded: boolean
}

/**
 * Applies when the caller hands over no markup; it is used only by pricing plans.
 */
const DEFAULT_MARKUP: MarkupSetting = {
  markupRatePercent: DEFAULT_PURCHASE_MARKUP_RATE_PERCENT,
  tailDigit: DEFAULT_PURCHASE_TAIL_DIGIT,
}

/** Fails with a code, which the caller turns into an answer. */
export function buildSalesProductDraftAddParams(
  intent: SalesProductIntent,
  productBusinessId: string = generateId(),
  profile: SpecProfile = 'apparel',
  markup: MarkupSetting = DEFAULT_MARKUP,
): SalesProductDraftAddParams {
  // Runs before anything is built, so that the steps below can rely on the prices and quantities
  // checked there.
  assertFigures(intent)
  // The retail price follows the sale price unless it is said: 99 alone gives 99 for both, and
  // with neither the retail price is null.
  const { salePrice, archiveRetailPrice = salePrice ?? null, catalogCostPrice = null } = intent
  const { openingStock = 0, matrixOpeningStocks = [], matrixQuantities = [] } = intent
  // The name is used only when the code is missing altogether; an empty code counts as given.
  const productCode = (intent.productCode ?? intent.productName ?? '').trim()
  const isSplit = hasExplicitSpokenProductMatrixAxis(matrixQuantities)
  // The cells are resolved even when the intent asks for a single line, because their sum may
  // still be needed as its quantity.
  const wanted = isSplit ? resolveWantedCells(intent, profile) : undefined
  const skuState = wanted && intent.specMode !== 'single' ? saleMatrixOf(wanted) : undefined
  // Stock per colour and size has no place on a single line. Failing here keeps it from being
  // dropped without a word.
  if (!skuState && matrixOpeningStocks.length > 0) throw new Error('opening_stock_requires_matrix')
  const uniform = { cost: catalogCostPrice, archiveRetail: archiveRetailPrice }
  const grid = skuState && productPricingOf(skuState, openingStock, uniform)
  // With a grid the sum of the cells wins over a quantity that was said. Otherwise the order is
  // the quantity said, the sum of the resolved cells, and at last the count of the bare entries.
  const quantity = skuState
    ? calculateSkuStateQuantity(skuState)
    : (intent.quantity ?? sumPrefillSkuEntryQuantities(wanted ?? countEntries(matrixQuantities)))
  // The opening stock is kept in one place only: in the cells when there is a grid, else in
  // singleOpeningQuantity. The retail price also counts as edited when it was merely taken over
  // from the sale price.
  const catalogDraft = {
    spuCostPrice: catalogCostPrice,
    spuRetailPrice: archiveRetailPrice,
    retailManuallyEdited: archiveRetailPrice !== null,
    singleOpeningQuantity: grid ? 0 : openingStock,
    pricing: grid ? withNamedStocks(grid, matrixOpeningStocks, profile) : null,
    pricingStash: null,
  }
  const params: SalesProductDraftAddParams = {
    productBusinessId,
    productCode,
    quantity,
    quantityDenomination: 'screen',
    salePrice,
    initialSpecMode: skuState ? 'multi' : 'single',
    skuState,
    salesNewProductDraft: { productBusinessId, productCode, catalogDraft },
    specEditStash: skuState && { singleQuantity: quantity },
    isExpanded: skuState !== undefined,
  }
  // Plans come last because they work on the finished draft and may replace the prices set above.
  const { pricingPlan = [] } = intent
  return pricingPlan.length > 0 ? applyPlans(params, pricingPlan, profile, markup) : params
}

/**
 * Missing figures pass. Prices are checked before quantities, and those before the opening stock,
 * so an intent with several bad figures fails with the code of the first group.
 */
function assertFigures(intent: SalesProductIntent): void {
  const { salePrice, archiveRetailPrice, catalogCostPrice, matrixQuantities = [] } = intent
  const prices = [
    salePrice,
    archiveRetailPrice,
    catalogCostPrice,
    ...matrixQuantities.flatMap((cell) => [cell.salePrice, cell.archiveRetailPrice]),
  ]
  if (!prices.every((price) => price === undefined || isWritableUnitPrice(price))) {
    throw new Error('invalid_price')
  }
  const quantities = [intent.quantity, ...matrixQuantities.map((cell) => cell.quantity)]
  if (!quantities.every(isCountOrMissing)) throw new Error('invalid_quantity')
  if (!isCountOrMissing(intent.openingStock)) throw new Error('invalid_opening_stock')
}

function isCountOrMissing(quantity: number | undefined): boolean {
  return quantity === undefined || isValidSpecQuantity(quantity)
}

/** Entries that name neither colour nor size; one piece where nothing was said at all. */
function countEntries(entries: NonNullable<SalesProductIntent['matrixQuantities']>) {
  // An entry without a quantity counts as one piece: 4 and a missing one make 5.
  return entries.length === 0
    ? [{ quantity: 1 }]
    : entries.map(({ quantity = 1 }) => ({ quantity }))
}

function resolveWantedCells(
  { matrixQuantities = [], salePrice, archiveRetailPrice }: SalesProductIntent,
  profile: SpecProfile,
): readonly PrefillMatrixCell[] {
  // The product doesn't exist yet, so the plan starts from an empty catalogue and has no colours
  // or sizes to match against.
  const plan = planSpokenProductMatrixAddition({
    catalog: { axis1: [], axis2: [] },
    entries: matrixQuantities.map((cell) => ({
      axis1Value: cell.axis1Value,
      axis2Value: cell.axis2Value,
      quantity: cell.quantity,
      unitPrice: cell.salePrice,
      archiveUnitPrice: cell.archiveRetailPrice,
    })),
    profile,
    allowStructureOnly: true,
    defaultUnitPrice: salePrice,
    defaultArchiveUnitPrice: archiveRetailPrice,
  })
  // A rejected plan passes on its own code; any other outcome that can't be applied is reported as
  // ambiguous.
  if (plan.kind === 'reject') throw new Error(plan.code)
  if (plan.kind !== 'apply') throw new Error('ambiguous_spec')
  // A cell without a retail price takes its sale price. productPricingOf later compares this
  // figure with the price of the whole product.
  return plan.cells.map(({ axis1, axis2, quantity, unitPrice, archiveUnitPrice }) =>
    buildPrefillMatrixCell(axis1.name, axis2.name, quantity, unitPrice, {
      archiveRetailPrice: archiveUnitPrice ?? unitPrice,
    }),
  )
}

function saleMatrixOf(cells: readonly PrefillMatrixCell[]): MatrixSkuState {
  const matrix = mergePrefillMatrixSkuStates(cells)
  // Turns an empty result into an error, so that the caller may take a returned matrix for
  // granted.
  if (!matrix) throw new Error('ambiguous_spec')
  return matrix
}

/** A retail price said of one colour is its own: later changes of the product's price leave it alone. */
function productPricingOf(
  sold: MatrixSkuState,
  openingStock: number,
  uniform: UniformPrices,
): MatrixPricingState {
  // With a product price of 99, a cell at 129 is marked as having its own price; a cell at 99 or
  // without a price is not.
  const ownPrices = allCells(sold).filter(
    ({ archiveRetailPrice }) =>
      archiveRetailPrice !== undefined && archiveRetailPrice !== uniform.archiveRetail,
  )
  const overrides = Object.fromEntries(
    ownPrices.map(({ key }) => [key, { archiveRetail: true as const }]),
  )
  // The grid of the product is a separate copy with the opening stock as quantity, so the
  // quantities sold stay on the sale matrix alone.
  return createMatrixPricingState(productGridOf(sold, openingStock), uniform, overrides)
}

function withNamedStocks(
  pricing: MatrixPricingState,
  stocks: NonNullable<SalesProductIntent['matrixOpeningStocks']>,
  profile: SpecProfile,
): MatrixPricingState {
  if (stocks.length === 0) return pricing
  const { catalog, allocations } = pricing.matrix
  // Planned against the catalogue of the grid itself, so that names find the ids already in use
  // there.
  const plan = planSpokenProductMatrixAddition({
    catalog: { axis1: catalog.colors, axis2: catalog.sizes },
    entries: stocks,
    profile,
    allowStructureOnly: false,
  })
  const cells = plan.kind === 'apply' ? plan.cells : []
  // A stock for a colour or size the grid doesn't have, or for a pair without a cell, gives no
  // entry. The list is then shorter than the plan.
  const named = cells.flatMap(({ axis1, axis2, quantity }) => {
    if (axis1.kind !== 'existing' || axis2.kind !== 'existing') return []
    const cell = allocations[buildSkuAllocationKey(axis1.id, axis2.id)]
    return cell ? [[cell.key, { ...cell, quantity }] as const] : []
  })
  // All or nothing: a single stock that finds no cell fails the whole intent, even if the others
  // did.
  if (plan.kind !== 'apply' || named.length < cells.length) {
    throw new Error('opening_stock_cell_unresolved')
  }
  // The named quantity replaces the general one, as in 5 becoming 8, and cells that aren't named
  // keep theirs. The state passed in is left unchanged.
  const stocked = { ...allocations, ...Object.fromEntries(named) }
  return { ...pricing, matrix: { ...pricing.matrix, allocations: stocked } }
}

/** The plans are made for lines: the draft becomes one for as long as they take. */
function applyPlans(
  params: SalesProductDraftAddParams,
  plans: ProductLinePricingPlan,
  profile: SpecProfile,
  markup: MarkupSetting,
): SalesProductDraftAddParams {
  const { productBusinessId, productCode, quantity, salePrice, skuState } = params
  // Lives only inside this function; the id of the product serves as its id.
  const line: CartItem = {
    id: productBusinessId,
    scene: 'sales',
    productBusinessId,
    productCode,
    isNewProductDraft: true,
    specMode: params.initialSpecMode,
    quantity,
    skuState: skuState ?? createSingleSkuState(),
    linePricing: buildCartLinePricingLayers({ entered: salePrice }),
    salesNewProductDraft: params.salesNewProductDraft,
  }
  // The outcome is used only for success or failure. The new prices are read back from line, so
  // the plans have to work on this very object and not on a copy.
  const result = applyProductLinePricingPlan(line, plans, profile, markup)
  if (!result.ok) throw new Error(result.error)
  // Only the cells, the sale price and the draft are taken back; quantity and mode stay as they
  // were before the plans.
  return {
    ...params,
    skuState: isMatrixSkuState(line.skuState) ? line.skuState : undefined,
    salePrice: line.linePricing?.entered,
    salesNewProductDraft: line.salesNewProductDraft ?? params.salesNewProductDraft,
  }
}

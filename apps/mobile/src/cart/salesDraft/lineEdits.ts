/** Edits of a line that sells a new product: its retail price and the price of the sale move together. */

import {
  allCells,
  applyCellPrice,
  changeCell,
  finalizeMatrixSkuState,
  isMatrixSkuState,
  mapCells,
  overwriteUniformField,
  resolveCellRetail,
  type SkuAllocation,
  setCatalogUnitPrice,
  setEnteredUnitPrice,
} from '@corvane/shared/catalog'
import { isWritableUnitPrice, type StoredPrice } from '@corvane/shared/money'
import { ValidationError } from '@corvane/shared/records'
import { buildCartLineImageDisplayPatch } from '../images'
import type { CartItem } from '../line'
import { correctLine, findPackCorrection } from '../packCorrection'
import { recalcCartLinePricing } from '../pricing/cells'
import { ensureCartLinePricing } from '../pricing/layers'
import { readDealSpecState, validateCartItemSpecState } from '../spec/dealState'
import { resolveSalesDraftDealState } from './dealSpec'
import type { SalesDraftHandoff } from './editor'
import { normalizeSalesProductCatalogDraft, projectSalesDraftOpeningQuantity } from './normalise'
import type { SalesProductCatalogDraft } from './record'

/**
 * Both may be given: the uniform price is written first and the cells then override it. A uniform
 * price of 50 with one cell at 60 leaves that cell at 60 and the others at 50.
 */
export interface SalesDraftRetailEdits {
  /** For the whole line. */
  readonly uniform?: StoredPrice
  readonly byAllocationKey?: Readonly<Record<string, number | null>> | undefined
}

/** For a private copy of the line. A price that can't be written leaves it as it was. */
export function applySalesDraftRetailEdits(
  line: CartItem,
  { uniform, byAllocationKey = {} }: SalesDraftRetailEdits,
): void {
  const draft = line.salesNewProductDraft
  // Null entries name no price to write and are dropped; a price of 0 stays.
  const cells = Object.entries(byAllocationKey).flatMap(([key, price]) =>
    price === null ? [] : [{ key, price }],
  )
  // Tested against null and undefined rather than for truth, because 0 is a price too.
  const isUniform = uniform !== undefined && uniform !== null
  if (!draft || (!isUniform && cells.length === 0)) return
  // All prices and then all keys are checked before the first write, since priceLine and priceCell
  // change the line directly and nothing here could undo a half-finished edit.
  const prices = [...cells.map(({ price }) => price), ...(isUniform ? [uniform] : [])]
  if (!prices.every(isWritableUnitPrice)) {
    throw new ValidationError('新品售价必须是大于等于 0 的有效数字')
  }
  let catalogDraft = normalizeSalesProductCatalogDraft(line)
  if (!cells.every(({ key }) => hasCell(line, catalogDraft, key))) {
    throw new ValidationError('改价规格已变化，请重新编辑')
  }
  // Each step writes to the line and returns a new catalogue draft, which the next step must build
  // on. The uniform price has to come first, as it overwrites the cells.
  if (isUniform) catalogDraft = priceLine(line, catalogDraft, uniform)
  for (const { key, price } of cells) catalogDraft = priceCell(line, catalogDraft, key, price)
  // From now on the line costs what its cells cost.
  if (cells.length > 0) line.linePricing = setEnteredUnitPrice(line.linePricing, null)
  // The draft is replaced, not written into, so another line that shares the old object keeps its
  // prices.
  line.salesNewProductDraft = { ...draft, catalogDraft }
}

/** Somebody has said what the product sells at, and not by the price of this sale: that one may be a discount. */
export function isRetailStated(line: CartItem): boolean {
  const draft = normalizeSalesProductCatalogDraft(line)
  const { retailManuallyEdited, spuRetailPrice, pricing } = draft
  // A missing price is not a statement, whatever the flag says.
  if (!retailManuallyEdited || spuRetailPrice === null) return false
  const cells = allCells(line.skuState)
  // A line without cells is judged by its one price: with a retail price of 50, an entered 45
  // means that retail was stated separately, while an entered 50 doesn't. The check for no cells
  // is needed because `every` is true for an empty list.
  if (!pricing || cells.length === 0) return line.linePricing?.entered !== spuRetailPrice
  // One cell whose entered price differs from its retail price is enough, and so is a cell without
  // an entered price. The test for undefined keeps two missing prices from passing as equal.
  return !cells.every(({ colorId, sizeId, entered }) => {
    return entered !== undefined && entered === resolveCellRetail(pricing, colorId, sizeId)
  })
}

/** The line shows what its draft says; nothing comes back when the two contradict each other. */
export function finalizeSalesDraftEdit(line: CartItem): CartItem | undefined {
  // Writes into the line it is given and returns that same object. The changes remain even when
  // the result is undefined, so callers have to pass a copy.
  const draft = line.salesNewProductDraft
  if (!draft) return undefined
  const { spuRetailPrice, pricing } = normalizeSalesProductCatalogDraft(line)
  // The image fields are cleared ahead of the patch, so that one the patch leaves out ends up
  // empty instead of keeping the former picture.
  Object.assign(line, {
    imageMediaRef: undefined,
    imageUrl: undefined,
    ...buildCartLineImageDisplayPatch(draft.images ?? []),
    retailPrice: spuRetailPrice,
    inventory: projectSalesDraftOpeningQuantity(draft, line.specMode),
    isPackPrice: draft.isPackPrice ?? false,
    packRatio: draft.packRatio ?? null,
    packUnitName: draft.packUnitName ?? null,
    isExpanded: line.specMode === 'multi',
  } satisfies Partial<CartItem>)
  recalcCartLinePricing(line)
  // Read after the recalculation, so that the stock is added to the state which that call has left
  // on the line.
  const { skuState } = line
  if (pricing && isMatrixSkuState(skuState)) {
    // Sold cells and product cells share their keys. A sold cell that the product grid doesn't
    // have gets a stock of 0.
    line.skuState = mapCells(skuState, (cell, key) => ({
      ...cell,
      inventory: pricing.matrix.allocations[key]?.quantity ?? 0,
    }))
  }
  // Checked last, when prices, packs and stock are all in place.
  return validateCartItemSpecState(line).ok ? line : undefined
}

/** The line as the product editor has left it; nothing when it can't take that. */
export function buildSalesDraftHandoffCandidate(
  opened: CartItem | undefined,
  handoff: SalesDraftHandoff,
): CartItem | undefined {
  const { productBusinessId, productCode, specMode, editedMatrix, retailPriceEdits } = handoff
  // The line may be gone or may sell another product by now; the handoff must not be written onto
  // it.
  if (!opened?.salesNewProductDraft || opened.productBusinessId !== productBusinessId) {
    return undefined
  }
  const { packRatio } = handoff.salesNewProductDraft
  // The pack correction comes before the deal state is read, so the sold quantities below are
  // taken from the corrected line.
  const line = correctLine(opened, findPackCorrection(opened, packRatio))
  try {
    const previousDealState = readDealSpecState(line)
    const deal = resolveSalesDraftDealState({ previousDealState, specMode, editedMatrix })
    // A new object, because the two calls below write into their argument. The handed-over draft
    // must already be in it: the price edits look up their keys in both the new `skuState` and the
    // new product grid.
    const candidate: CartItem = {
      ...line,
      ...deal,
      productCode,
      skuState: finalizeMatrixSkuState(deal.skuState),
      salesNewProductDraft: handoff.salesNewProductDraft,
    }
    applySalesDraftRetailEdits(candidate, {
      uniform: specMode === 'single' ? retailPriceEdits.single : undefined,
      byAllocationKey: retailPriceEdits.byAllocationKey,
    })
    return finalizeSalesDraftEdit(candidate)
  } catch (error) {
    // A refused price or a cell that has vanished means that the line can't take the edit. Any
    // other error is passed on.
    if (error instanceof ValidationError) return undefined
    throw error
  }
}

function hasCell(
  { skuState }: CartItem,
  { pricing }: SalesProductCatalogDraft,
  key: string,
): boolean {
  // The key must exist on both sides, as a price is written to the sold cell and to the product's
  // cell; with one missing, the two would part.
  const isSold = allCells(skuState).some((cell) => cell.key === key)
  return isSold && pricing?.matrix.allocations[key] !== undefined
}

function priceLine(
  line: CartItem,
  draft: SalesProductCatalogDraft,
  price: number,
): SalesProductCatalogDraft {
  const { skuState } = line
  // Catalogue price and entered price are set to the same amount, so no discount is left between
  // them.
  line.linePricing = setEnteredUnitPrice(
    setCatalogUnitPrice(ensureCartLinePricing(line), price),
    price,
  )
  if (isMatrixSkuState(skuState)) {
    line.skuState = mapCells(skuState, (cell) => writeCellRetail(cell, price))
  }
  line.retailPrice = price
  // The live grid, if there is one, takes the price too; the stashed grid keeps its old prices.
  return {
    ...draft,
    spuRetailPrice: price,
    retailManuallyEdited: true,
    pricing: draft.pricing && overwriteUniformField(draft.pricing, 'archiveRetail', price),
  }
}

function priceCell(
  line: CartItem,
  draft: SalesProductCatalogDraft,
  key: string,
  price: number,
): SalesProductCatalogDraft {
  const { pricing } = draft
  const cell = pricing?.matrix.allocations[key]
  // The caller has checked the key already; without a product cell neither side is changed.
  if (!cell) return draft
  if (line.skuState) {
    line.skuState = changeCell(line.skuState, key, (sold) => writeCellRetail(sold, price))
  }
  const { colorId, sizeId } = cell
  // The line finds its cell by key, the product grid by colour and size. The product's uniform
  // retail price and its manual flag stay as they are.
  return { ...draft, pricing: applyCellPrice(pricing, colorId, sizeId, 'archiveRetail', price) }
}

/**
 * All three prices get the same amount, so an earlier discount on this cell ends here.
 */
function writeCellRetail(cell: SkuAllocation, price: number): SkuAllocation {
  return { ...cell, entered: price, catalog: price, archiveRetailPrice: price }
}

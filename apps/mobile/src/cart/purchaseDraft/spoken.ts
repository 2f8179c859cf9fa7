/** Makes a purchase line of a new product that was spoken of, and adds to one that is being bought already. */

import type { AddProductParams, NormalizedMatrixEntry } from '@corvane/shared/ai'
import {
  allCells,
  cleanAttributeName,
  findMatrixAllocationByNames,
  generateId,
  isSkipSkuAttributeName,
  readPackDisplayRatio,
  resolveCellCost,
  type SkuAllocation,
  type SkuCatalogColor,
  type SpecAxisValue,
  toBaseQty,
  toPiecePrice,
} from '@corvane/shared/catalog'
import type { SpecProfile } from '@corvane/shared/recognition'
import type { PurchasePricingSettings } from '@corvane/shared/records'
import type { CartItem } from '../line'
import { resolveIncomingCartPackFields } from '../packs'
import { applyProductLinePricingPlan } from '../pricing/plans'
import { applyPurchaseDraftToCartItem, purchaseDraftFromCartItem } from './cartLine'
import {
  createEmptyPurchaseProductDraft,
  draftUniformPrices,
  type PurchaseProductDraft,
} from './draft'
import { type PurchaseDraftAddParams, purchaseDraftToAddCartParams } from './handoff'
import { type PurchaseDraftAction, purchaseProductDraftReducer } from './reducer'
import { withSuggestedRetail } from './suggestedRetail'

/** The cells that were named, with the records of their colours and sizes. */
export interface SpokenCells {
  readonly colors: readonly SkuCatalogColor[]
  readonly sizes: readonly SpecAxisValue[]
  readonly entries: readonly NormalizedMatrixEntry[]
}

export interface SpokenPurchase {
  readonly goods: AddProductParams
  /** Missing for goods of which no colour or size was named. */
  readonly cells: SpokenCells | undefined
  readonly pricingConfig: PurchasePricingSettings
  readonly profile: SpecProfile
}

/** Fails with a code, which the caller turns into an answer. */
export function buildPurchaseNewProductDraftAddParams(
  productCode: string,
  supplierId: string,
  spoken: SpokenPurchase,
): PurchaseDraftAddParams {
  const productBusinessId = generateId()
  const empty = createEmptyPurchaseProductDraft({ productBusinessId, productCode, supplierId })
  const priced = priceStyle(empty, spoken)
  const { goods, cells } = spoken
  const draft = cells
    ? fillCells(priced, placeUnsaid(priced, cells), spoken)
    : reduce(priced, { type: 'SET_LINE_QUANTITY', quantity: countPieces(goods) ?? 1 })
  return purchaseDraftToAddCartParams(applyPricingPlan(draft, spoken))
}

/** A new line; the one that is given stays as it is. Fails with a code, too. */
export function addSpokenToPurchaseDraftLine(line: CartItem, spoken: SpokenPurchase): CartItem {
  const draft = inSpokenUnit(purchaseDraftFromCartItem(line), spoken.goods.unit)
  const added = applyPricingPlan(addToDraft(draft, spoken), spoken)
  const { isPackPrice, packRatio } = line
  const candidate = { ...line }
  applyPurchaseDraftToCartItem(candidate, {
    ...added,
    isPackPrice: isPackPrice === true,
    packRatio: packRatio ?? null,
  })
  return candidate
}

function addToDraft(draft: PurchaseProductDraft, spoken: SpokenPurchase): PurchaseProductDraft {
  const { goods, cells } = spoken
  if (cells) {
    // Pieces that were counted without a colour would be gone.
    if (draft.specMode === 'single' && draft.lineQuantity > 0) throw new Error('matrix_required')
    return fillCells(draft, withOwnPrices(draft, placeUnsaid(draft, cells), goods), spoken)
  }
  const isPriced = goods.costPrice !== undefined || goods.retailPrice !== undefined
  const pieces = inPieces(countPieces(goods) ?? (isPriced ? 0 : 1), draft)
  const priced = priceStyle(draft, spoken)
  if (pieces === 0) return priced
  if (draft.specMode === 'single') {
    return reduce(priced, { type: 'SET_LINE_QUANTITY', quantity: draft.lineQuantity + pieces })
  }
  const [cell, another] = draft.pricing ? allCells(draft.pricing.matrix) : []
  if (!cell || another) throw new Error('needs_spec_selection')
  const { colorId, sizeId } = cell
  const quantity = cell.quantity + pieces
  return reduce(priced, { type: 'SET_ALLOCATION_QTY', colorId, sizeId, quantity })
}

/** "M码两件" of goods in one colour is of that colour; of several, somebody has to say which. */
function placeUnsaid(
  { pricing }: PurchaseProductDraft,
  { colors, sizes, entries }: SpokenCells,
): SpokenCells {
  const { catalog } = pricing?.matrix ?? {}
  const colorOf = valueFinder([...(catalog?.colors ?? []), ...colors])
  const sizeOf = valueFinder([...(catalog?.sizes ?? []), ...sizes])
  const placed = entries.map((entry) => ({
    ...entry,
    colorName: colorOf(entry.colorName),
    sizeName: sizeOf(entry.sizeName),
  }))
  return {
    entries: placed,
    colors: colors.filter(({ name }) => placed.some((entry) => isSame(entry.colorName, name))),
    sizes: sizes.filter(({ name }) => placed.some((entry) => isSame(entry.sizeName, name))),
  }
}

function valueFinder(values: readonly SkuCatalogColor[]): (said: string) => string {
  const names = values.map(({ name }) => name).filter((name) => !isSkipSkuAttributeName(name))
  const [only, another] = new Set(names)
  return (said) => {
    if (!isSkipSkuAttributeName(said) || !only) return said
    if (another) throw new Error('needs_spec_selection')
    return only
  }
}

/** What was said of some colours isn't the price of the others; a price that they have already is no news. */
function withOwnPrices(
  draft: PurchaseProductDraft,
  { entries, ...values }: SpokenCells,
  { costPrice, retailPrice }: AddProductParams,
): SpokenCells {
  const ratio = readPackDisplayRatio(draft)
  const isKnownCost = (entry: NormalizedMatrixEntry) => {
    const cell = findCell(draft, entry)
    const own = cell && draft.pricing && resolveCellCost(draft.pricing, cell.colorId, cell.sizeId)
    const cost = own ?? draftUniformPrices(draft).cost
    return costPrice !== undefined && cost === toPiecePrice(costPrice, ratio)
  }
  return {
    ...values,
    entries: entries.map((entry) => ({
      ...(costPrice !== undefined && !isKnownCost(entry) && { costPrice }),
      ...(retailPrice !== undefined && { retailPrice }),
      ...entry,
    })),
  }
}

function priceStyle(
  draft: PurchaseProductDraft,
  { goods: { costPrice, retailPrice }, pricingConfig }: SpokenPurchase,
): PurchaseProductDraft {
  let priced = draft
  if (costPrice !== undefined) {
    const ratio = readPackDisplayRatio(draft)
    const cost = { type: 'SET_SPU_COST', value: toPiecePrice(costPrice, ratio) } as const
    priced = reduce(
      priced,
      retailPrice === undefined ? withSuggestedRetail(cost, pricingConfig, ratio) : cost,
    )
  }
  if (retailPrice === undefined) return priced
  const value = toPiecePrice(retailPrice, readPackDisplayRatio(draft))
  return reduce(priced, { type: 'SET_SPU_RETAIL', value, source: 'user' })
}

function fillCells(
  draft: PurchaseProductDraft,
  { colors, sizes, entries }: SpokenCells,
  { pricingConfig }: SpokenPurchase,
): PurchaseProductDraft {
  const structured = reduce(
    draft,
    { type: 'SET_SPEC_MODE', specMode: 'multi' },
    ...colors.map((color) => ({ type: 'ADD_COLOR', color }) as const),
    ...sizes.map((size) => ({ type: 'ADD_SIZE', size }) as const),
  )
  return entries.reduce((filled, entry) => {
    const found = findCell(filled, entry)
    // Goods that were said must not vanish.
    if (!found) throw new Error('cell_not_found')
    const { colorId, sizeId } = found
    const cell = { colorId, sizeId }
    const quantity = found.quantity + inPieces(entry.quantity, draft)
    return reduce(
      filled,
      { type: 'SET_ALLOCATION_QTY', ...cell, quantity },
      ...priceCell(cell, entry, readPackDisplayRatio(draft), pricingConfig),
    )
  }, structured)
}

function priceCell(
  cell: { readonly colorId: string; readonly sizeId: string },
  { costPrice, retailPrice }: NormalizedMatrixEntry,
  ratio: number | undefined,
  pricingConfig: PurchasePricingSettings,
): readonly PurchaseDraftAction[] {
  const price = { type: 'SET_ALLOCATION_PRICE', ...cell } as const
  const actions: PurchaseDraftAction[] = []
  if (costPrice !== undefined) {
    const cost = { ...price, field: 'costPrice', value: toPiecePrice(costPrice, ratio) } as const
    actions.push(retailPrice === undefined ? withSuggestedRetail(cost, pricingConfig, ratio) : cost)
  }
  if (retailPrice !== undefined) {
    const value = toPiecePrice(retailPrice, ratio)
    actions.push({ ...price, field: 'archiveRetailPrice', value })
  }
  return actions
}

/** The plans are made for lines: the draft becomes one for as long as they take. */
function applyPricingPlan(
  draft: PurchaseProductDraft,
  { goods: { pricingPlan = [] }, profile, pricingConfig }: SpokenPurchase,
): PurchaseProductDraft {
  if (pricingPlan.length === 0) return draft
  const { productBusinessId, productCode, specMode, supplierId } = draft
  const line: CartItem = {
    id: productBusinessId,
    scene: 'purchase',
    productBusinessId,
    productCode,
    specMode,
    quantity: 0,
    supplierId,
    isNewProductDraft: true,
  }
  applyPurchaseDraftToCartItem(line, draft)
  const result = applyProductLinePricingPlan(line, pricingPlan, profile, pricingConfig)
  if (!result.ok) throw new Error(result.error)
  return { ...purchaseDraftFromCartItem(line), cartItemId: draft.cartItemId }
}

/** Undefined when nobody said how many. */
function countPieces({ quantity, matrixQuantities }: AddProductParams): number | undefined {
  return (
    quantity ?? matrixQuantities?.reduce((total, { quantity: counted = 1 }) => total + counted, 0)
  )
}

function inSpokenUnit(
  draft: PurchaseProductDraft,
  spokenUnit: string | undefined,
): PurchaseProductDraft {
  const { isPackPrice } = resolveIncomingCartPackFields({
    catalog: draft,
    requestedIsPackPrice: draft.isPackPrice,
    spokenUnit,
  })
  return { ...draft, isPackPrice: isPackPrice === true }
}

function inPieces(quantity: number, draft: PurchaseProductDraft): number {
  return toBaseQty(quantity, readPackDisplayRatio(draft))
}

function findCell(
  { pricing }: PurchaseProductDraft,
  { colorName, sizeName }: NormalizedMatrixEntry,
): SkuAllocation | undefined {
  return pricing ? findMatrixAllocationByNames(pricing.matrix, colorName, sizeName) : undefined
}

function isSame(name: string, other: string): boolean {
  return cleanAttributeName(name) === cleanAttributeName(other)
}

function reduce(
  draft: PurchaseProductDraft,
  ...actions: readonly PurchaseDraftAction[]
): PurchaseProductDraft {
  return actions.reduce(purchaseProductDraftReducer, draft)
}

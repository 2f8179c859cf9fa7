/** Entries in the run log on every step of a purchase draft, so that a lost price can be traced. */

import {
  allCells,
  buildSkuAllocationKey,
  type CartLinePricingPatch,
  type CellPriceOverrides,
  resolveActivePrice,
  resolveCellCost,
  resolveCellRetail,
  type SkuAllocation,
  type SkuState,
  type SpecMode,
} from '@corvane/shared/catalog'
import { centsToYuan, toCents } from '@corvane/shared/money'
import { createLogger } from '../../log/logger'
import type { CartItem } from '../line'
import { getCartLineUnitPrice } from '../pricing/amounts'
import { type DraftProductMeta, draftUniformPrices, type PurchaseProductDraft } from './draft'

/**
 * The label that starts each entry, as in `[CART_READ]`. Handoff stages are composed from
 * `HandoffStep`, so a new step there is accepted here without another entry.
 */
export type PurchaseDraftStage =
  | 'CART_SEED'
  | 'CART_READ'
  | 'CART_PROJECT'
  | 'CART_COMMIT'
  | 'PRICE_ROW_COST'
  | 'PRICE_ROW_RETAIL'
  | 'PRICE_CELL_COST'
  | 'PRICE_CELL_RETAIL'
  /** One price for all cells, typed on the head of the line. */
  | 'PRICE_STAMP_UNIFORM'
  | 'FORM_PROJECTION'
  | 'APPLY_SUBMIT'
  | 'ARCHIVE_CREATE_INPUTS'
  | 'SESSION_INIT'
  | 'OPEN_EDIT'
  | `HANDOFF_${HandoffStep}`

type HandoffStep =
  | 'BUILD'
  | 'PUSH'
  | 'COMMIT'
  | 'FROM_CART'
  | 'TO_PARAMS'
  | 'CONSUME_ADD'
  | 'CONSUME_UPDATE'
  | 'CONSUME_SKIP'

/**
 * Takes both a whole line and a patch for one. `linePricing` is retyped because a patch may hold
 * nulls that mean "remove this price", which the line's own type is not used for.
 */
type LinePatch = Omit<Partial<CartItem>, 'linePricing'> & {
  readonly linePricing?: CartLinePricingPatch | undefined
}

/** What the purchase cart and the product form hand each other. */
interface HandoffToLog extends DraftProductMeta {
  readonly productBusinessId: string
  readonly cartItemId?: string | undefined
  readonly productCode: string
  readonly specMode: SpecMode
  readonly skuState?: SkuState | undefined
  readonly supplierId?: string | null | undefined
}

const log = createLogger('PurchaseDraftFlow')

/**
 * The limits keep entries short on lines with many cells. They cut only the samples;
 * `allocationCount` still gives the full number.
 */
const MOST_SAMPLES = 12
const MOST_DEBUG_SAMPLES = 24
const MOST_LINE_SAMPLES = 4
const LONGEST_TEXT = 40

export function logPurchaseDraftStage(
  stage: PurchaseDraftStage,
  message: string,
  data: Readonly<Record<string, unknown>>,
): void {
  log.info(`[${stage}] ${message}`, data)
}

export function logPurchaseDraftDiff(
  stage: PurchaseDraftStage,
  message: string,
  before: PurchaseProductDraft,
  after: PurchaseProductDraft,
): void {
  // Compares the prices in effect, not the raw fields. A draft that goes from a style cost of 20
  // to cells with a uniform cost of 20 is not reported as changed.
  const pricesBefore = draftUniformPrices(before)
  const pricesAfter = draftUniformPrices(after)
  logPurchaseDraftStage(stage, `${message} — draft changed`, {
    before: snapshotPurchaseDraft(before),
    after: snapshotPurchaseDraft(after),
    uniformCostChanged: pricesBefore.cost !== pricesAfter.cost,
    uniformArchiveRetailChanged: pricesBefore.archiveRetail !== pricesAfter.archiveRetail,
    overrideKeysBefore: Object.keys(summarizeOverrides(before)),
    overrideKeysAfter: Object.keys(summarizeOverrides(after)),
    metaBarcodeChanged: before.meta.barcode !== after.meta.barcode,
    metaDescriptionChanged: before.meta.description !== after.meta.description,
  })
}

/**
 * Shows the style's prices beside the uniform ones of the cells, because the two are stored
 * separately and a difference between them tells where a price was lost. The uniform ones are
 * undefined without `pricing`.
 */
export function snapshotPurchaseDraft(draft: PurchaseProductDraft) {
  const { meta, pricing } = draft
  const overrides = summarizeOverrides(draft)
  return {
    productBusinessId: draft.productBusinessId,
    productCode: draft.productCode,
    cartItemId: draft.cartItemId,
    specMode: draft.specMode,
    spuCostPrice: draft.spuCostPrice,
    spuRetailPrice: draft.spuRetailPrice,
    uniformCost: pricing?.uniform.cost,
    uniformArchiveRetail: pricing?.uniform.archiveRetail,
    overrideKeys: Object.keys(overrides),
    overrides,
    allocationCount: allCells(pricing?.matrix).length,
    allocationSamples: summarizeAllocationSamples(draft),
    hasPricingStash: Boolean(draft.pricingStash),
    meta: { ...summarizeMeta(meta), imageCount: meta.images?.length ?? 0 },
    isExpanded: draft.isExpanded,
    supplierId: draft.supplierId,
    lineQuantity: draft.lineQuantity,
  }
}

/** Also tells the different prices that the cells come to. */
export function snapshotDraftPriceDebug(draft: PurchaseProductDraft) {
  // Works on at most 24 cells, which is why the shape is called a guess: a differing price in a
  // later cell is not seen. `overrideKeys` in the same entry covers them all.
  const cells = summarizeAllocationSamples(draft, MOST_DEBUG_SAMPLES)
  const uniqueCosts = distinctPrices(cells.map((cell) => cell.effectiveCost))
  const uniqueRetails = distinctPrices(cells.map((cell) => cell.effectiveRetail))
  const isMixed = uniqueCosts.length > 1 || uniqueRetails.length > 1
  const priceShapeGuess = isMixed ? 'mixed' : 'uniform'
  return { ...snapshotPurchaseDraft(draft), cells, uniqueCosts, uniqueRetails, priceShapeGuess }
}

/**
 * The unit price is the one that the cart calculates with, while the samples show what the cells
 * hold themselves. The id is passed on because the stored draft carries none.
 */
export function snapshotCartItem(line: CartItem) {
  const { id, productBusinessId, productCode, specMode, quantity, isExpanded } = line
  return {
    cartItemId: id,
    productBusinessId,
    productCode,
    specMode,
    unitPrice: getCartLineUnitPrice(line),
    quantity,
    isExpanded,
    ...summarizeLineDraft(line, id),
    sparseAllocationSamples: sampleCells(line.skuState).map((cell) => ({
      ...ownPrices(cell),
      qty: cell.quantity,
    })),
  }
}

/**
 * Logs `linePricing` as it stands, so a patch that clears prices (nulls) can be told from one that
 * leaves them alone (undefined).
 */
export function snapshotCartPatch(patch: LinePatch) {
  const { productCode, specMode, linePricing, isExpanded, skuState } = patch
  return {
    productCode,
    specMode,
    linePricing,
    isExpanded,
    ...summarizeLineDraft(patch),
    sparseAllocationSamples: sampleCells(skuState).map(ownPrices),
  }
}

export function snapshotAddCartParams(
  params: LinePatch & { readonly initialSpecMode: SpecMode; readonly quantity: number },
) {
  const { productBusinessId, productCode, initialSpecMode, unitPrice, quantity, isExpanded } =
    params
  return {
    productBusinessId,
    productCode,
    initialSpecMode,
    unitPrice,
    quantity,
    isExpanded,
    ...summarizeLineDraft(params),
  }
}

/**
 * The handoff holds barcode, description and images at its top level, so it is itself passed as
 * the meta. Only the number of images is logged.
 */
export function snapshotHandoff(handoff: HandoffToLog) {
  const { productBusinessId, cartItemId, productCode, specMode, skuState, supplierId } = handoff
  return {
    productBusinessId,
    cartItemId,
    productCode,
    specMode,
    allocationCount: allCells(skuState).length,
    meta: { ...summarizeMeta(handoff), imageCount: handoff.images?.length ?? 0 },
    supplierId,
  }
}

/** The cell as it is called in the entries. */
export function logAllocationKey(_context: string, colorId: string, sizeId: string): string {
  // Colour 红 and size M give '红__M', the same form of key that marks overrides and cells.
  return buildSkuAllocationKey(colorId, sizeId)
}

function summarizeAllocationSamples(
  { pricing }: PurchaseProductDraft,
  limit: number = MOST_SAMPLES,
) {
  // Own and effective prices stand side by side in a sample: an effective cost with `overrideCost`
  // false comes from the style.
  if (!pricing) return []
  return sampleCells(pricing.matrix, limit).map((cell) => ({
    ...ownPrices(cell),
    colorName: cell.colorName,
    sizeName: cell.sizeName,
    effectiveCost: resolveCellCost(pricing, cell.colorId, cell.sizeId),
    effectiveRetail: resolveCellRetail(pricing, cell.colorId, cell.sizeId),
    qty: cell.quantity,
    overrideCost: pricing.overrides[cell.key]?.cost === true,
    overrideRetail: pricing.overrides[cell.key]?.archiveRetail === true,
  }))
}

function summarizeOverrides({ pricing }: PurchaseProductDraft): CellPriceOverrides {
  // An entry may remain with both flags off. Such a cell follows the style, so it is dropped and
  // does not appear among the override keys.
  const overrides = Object.entries(pricing?.overrides ?? {})
  return Object.fromEntries(
    overrides.filter(([, { cost, archiveRetail }]) => cost || archiveRetail),
  )
}

/**
 * The `cartItemId` argument replaces whatever the draft says, even when it is undefined, as it is
 * for patches and cart parameters.
 */
function summarizeLineDraft(line: LinePatch, cartItemId?: string) {
  const { draftProductMeta: meta, purchaseNewProductDraft: draft } = line
  return {
    draftProductMeta: meta && summarizeMeta(meta),
    hasBlob: Boolean(draft),
    blobSummary: draft && snapshotPurchaseDraft({ ...draft, cartItemId }),
  }
}

function summarizeMeta({ barcode, description, categoryId }: DraftProductMeta) {
  return { barcode: truncate(barcode), description: truncate(description), categoryId }
}

function sampleCells(skuState: SkuState | undefined, limit: number = MOST_LINE_SAMPLES) {
  return allCells(skuState).slice(0, limit)
}

function ownPrices(cell: SkuAllocation) {
  // Turns null into undefined, so a cell without a price looks the same in every sample.
  const unitPrice = resolveActivePrice(cell) ?? undefined
  return { key: cell.key, unitPrice, retailPrice: cell.archiveRetailPrice }
}

/**
 * Unknown prices are left out, so cells without a cost do not make a draft look mixed. The rest
 * are compared after conversion to cents, where tiny floating-point differences should not count
 * as another price.
 */
function distinctPrices(prices: readonly (number | undefined)[]): number[] {
  const known = prices.filter((price) => price !== undefined)
  return [...new Set(known.map((price) => centsToYuan(toCents(price))))]
}

/**
 * Trims before measuring, so surrounding blanks don't use up the limit. 50 characters come out as
 * the first 40 and an ellipsis, 41 in all.
 */
function truncate(text: string | undefined): string | undefined {
  if (!text) return undefined
  const trimmed = text.trim()
  return trimmed.length > LONGEST_TEXT ? `${trimmed.slice(0, LONGEST_TEXT)}…` : trimmed
}

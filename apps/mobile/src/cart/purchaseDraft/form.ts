/** A purchase draft as the product form shows it, and the draft that the form's values make. */

import {
  allCells,
  buildSkuAllocationKey,
  isMatrixSkuState,
  type MatrixPricingState,
  mapCells,
  type SpecMode,
} from '@corvane/shared/catalog'
import type { MediaReference } from '@corvane/shared/records'
import { draftUniformPrices, type PurchaseProductDraft, wholePieces } from './draft'
import { logPurchaseDraftDiff, logPurchaseDraftStage, snapshotPurchaseDraft } from './flowLog'
import { formSkusToCartSkuState } from './formSkus'
import { type FormSkuItem, formSkusToMatrixPricing } from './matrixPricing'
import { purchaseProductDraftReducer } from './reducer'

/**
 * Both prices are null when the style has no single price to show. On the way back, the cost and
 * retail go to the reducer for a single product, while for colours and sizes they serve as the
 * style's prices that cells are compared with.
 */
export interface PurchaseDraftFormValues {
  readonly code: string
  readonly costPrice: number | null
  readonly retailPrice: number | null
  readonly categoryId?: string | undefined
  readonly barcode?: string | undefined
  readonly description?: string | undefined
}

export interface PurchaseDraftFormProjection {
  readonly formValues: PurchaseDraftFormValues
  readonly specMode: SpecMode
  readonly packHydration: Pick<PurchaseProductDraft, 'isPackPrice' | 'packUnitName' | 'packRatio'>
  /** Pieces of a product without colours and sizes. */
  readonly singleQty: number
  /**
   * Falls back to the stashed pricing when the draft has no current one, so the form can still be
   * given colours and sizes that the draft has put aside.
   */
  readonly pricing: MatrixPricingState | null
  readonly images: readonly MediaReference[]
  readonly retailManuallyEdited: boolean
}

export interface PurchaseDraftFormSubmit {
  readonly values: PurchaseDraftFormValues
  /** The colours and sizes, each with its pieces as `inventory`. */
  readonly skus: readonly FormSkuItem[]
  /** What is left out stays as the draft has it. */
  readonly images?: readonly MediaReference[] | undefined
  readonly specMode?: SpecMode | undefined
  readonly pack?: PackFields | undefined
  /**
   * Read for a single product only; with colours and sizes the pieces come from the rows. Zero is
   * a quantity like any other, and only undefined leaves the draft's.
   */
  readonly lineQuantity?: number | undefined
  /** The form's own prices by colour and size, where it keeps them; those of the rows otherwise. */
  readonly pricing?: MatrixPricingState | undefined
  /** A form that doesn't show quantities leaves them to the draft. */
  readonly quantitySource?: 'form' | 'draft' | undefined
}

type PackFields = Pick<
  PurchaseProductDraft,
  'isPackPrice' | 'packRatio' | 'packUnitName' | 'productIsPackPrice'
>

export function projectPurchaseDraftToForm(
  draft: PurchaseProductDraft,
): PurchaseDraftFormProjection {
  const { isPackPrice, packUnitName, packRatio, pricing, pricingStash, meta } = draft
  const formValues = purchaseDraftToFormValues(draft)
  // Turns NaN or a missing quantity into 0 and lifts negative ones to 0, so the form starts from a
  // count it can show: -3 gives 0, 5 stays 5.
  const singleQty = Math.max(0, draft.lineQuantity || 0)
  logPurchaseDraftStage('FORM_PROJECTION', 'draft → form projection', {
    draft: snapshotPurchaseDraft(draft),
    formValues,
    singleQty,
  })
  return {
    formValues,
    specMode: draft.specMode,
    packHydration: { isPackPrice, packUnitName, packRatio },
    singleQty,
    pricing: pricing ?? pricingStash,
    images: meta.images ?? [],
    retailManuallyEdited: draft.retailManuallyEdited,
  }
}

export function purchaseDraftToFormValues(draft: PurchaseProductDraft): PurchaseDraftFormValues {
  const { cost, archiveRetail } = draftUniformPrices(draft)
  const { categoryId, barcode, description } = draft.meta
  return {
    code: draft.productCode,
    costPrice: cost,
    retailPrice: archiveRetail,
    categoryId,
    barcode,
    description,
  }
}

export function applyFormSubmitToDraft(
  draft: PurchaseProductDraft,
  submit: PurchaseDraftFormSubmit,
): PurchaseProductDraft {
  // The mode is settled first, because the switched draft and not the submit decides which pricing
  // branch runs. The cells' branch also gets the draft from before the switch, since quantities to
  // retain are looked up there.
  const described = describe(draft, submit)
  const isSingle = described.specMode === 'single'
  const submitted = isSingle ? priceSingle(described, submit) : priceCells(described, draft, submit)
  const message = isSingle ? 'single-spec form submit' : 'multi-spec form submit'
  logPurchaseDraftDiff('APPLY_SUBMIT', message, draft, submitted)
  return submitted
}

function describe(
  draft: PurchaseProductDraft,
  { values, images, specMode = draft.specMode, pack }: PurchaseDraftFormSubmit,
): PurchaseProductDraft {
  const { code: productCode, barcode, description, categoryId } = values
  // Images are spread in only when given, so a submit without them keeps the draft's. Barcode,
  // description and category are written even when undefined, which is how an emptied field clears
  // the stored value.
  const meta = { barcode, description, categoryId, ...(images && { images }) }
  // The mode goes through the reducer instead of being set as a field, so whatever belongs to a
  // switch happens with it. The pack fields and the code are spread over the result afterwards and
  // therefore win.
  const switched = purchaseProductDraftReducer(draft, { type: 'SET_SPEC_MODE', specMode })
  return { ...switched, ...pack, productCode, meta: { ...draft.meta, ...meta } }
}

function priceSingle(
  draft: PurchaseProductDraft,
  { values, lineQuantity, quantitySource = 'form' }: PurchaseDraftFormSubmit,
): PurchaseProductDraft {
  // Cost and retail are two actions in a row, the second working on the result of the first, so
  // the retail price of the form is applied last.
  const costed = purchaseProductDraftReducer(draft, {
    type: 'SET_SPU_COST',
    value: values.costPrice,
  })
  const priced = purchaseProductDraftReducer(costed, {
    type: 'SET_SPU_RETAIL',
    value: values.retailPrice,
    source: 'sync',
  })
  // With 'draft' as the source, a quantity that is passed along is ignored.
  return quantitySource === 'form' && lineQuantity !== undefined
    ? { ...priced, lineQuantity: wholePieces(lineQuantity) }
    : priced
}

function priceCells(
  draft: PurchaseProductDraft,
  before: PurchaseProductDraft,
  { values, skus, pricing, quantitySource = 'form' }: PurchaseDraftFormSubmit,
): PurchaseProductDraft {
  // Quantities are put into the rows before the matrix is built from them, so both ways of pricing
  // below see the same pieces.
  const rows = quantitySource === 'draft' ? retainDraftSkuQuantities(skus, before) : skus
  const matrix = formSkusToCartSkuState(rows, 'multi')
  // Narrows the union to a matrix, which the calls below need; the draft comes back with its mode
  // and details changed but its prices untouched.
  if (!isMatrixSkuState(matrix)) return draft
  const { costPrice, retailPrice } = values
  // Where the form keeps its own pricing, its prices and overrides stand and only the pieces come
  // from the rows. Otherwise the rows give both, and a price that differs from the style's becomes
  // the cell's own.
  return purchaseProductDraftReducer(draft, {
    type: 'HYDRATE_PRICING',
    pricing: pricing
      ? { ...pricing, matrix: withQuantitiesOf(pricing.matrix, matrix) }
      : formSkusToMatrixPricing(rows, matrix, { costPrice, retailPrice }),
  })
}

/** Colours and sizes that the form has added start without pieces. */
function retainDraftSkuQuantities(
  rows: readonly FormSkuItem[],
  { pricing, pricingStash }: PurchaseProductDraft,
): readonly FormSkuItem[] {
  // The draft before the switch may hold its cells in the stash, for instance while it is a single
  // product, so both places are tried before every row falls to 0.
  const cells = (pricing ?? pricingStash)?.matrix.allocations ?? {}
  return rows.map((row) => {
    const key = buildSkuAllocationKey(row.colorId ?? '', row.sizeId ?? '')
    return { ...row, inventory: cells[key]?.quantity ?? 0 }
  })
}

function withQuantitiesOf(
  priced: MatrixPricingState['matrix'],
  counted: MatrixPricingState['matrix'],
): MatrixPricingState['matrix'] {
  // The priced cells decide which cells exist. If they are S and M while the count has only S with
  // 2 pieces, S gets 2 and M gets 0; a cell known only to the count adds nothing.
  const quantities = new Map(allCells(counted).map(({ key, quantity }) => [key, quantity]))
  return mapCells(priced, (cell, key) => ({ ...cell, quantity: quantities.get(key) ?? 0 }))
}

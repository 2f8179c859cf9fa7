/** What keeps the draft of a new product from being bought, and what the product will sell at. */

import {
  type MatrixPricingSkuRow,
  matrixPricingToSkuRows,
  specAxisNeedOneOfEachMessage,
} from '@corvane/shared/catalog'
import { isWritableUnitPrice, type StoredPrice } from '@corvane/shared/money'
import {
  DEFAULT_SPEC_AXIS_LABELS,
  type SpecAxisLabels,
  ValidationError,
} from '@corvane/shared/records'
import type { CartItem } from '../line'
import { type PurchaseDraftSource, readPurchaseDraftSource } from './cartLine'
import type { PurchaseProductDraft } from './draft'

export type PurchaseDraftInspection =
  | { readonly ok: true; readonly maxRetailPrice: number }
  | Extract<PurchaseDraftSource, { readonly ok: false }>
  | {
      readonly ok: false
      readonly code: 'matrix_missing' | 'matrix_empty' | 'retail_required'
      readonly message: string
    }

const RETAIL_REQUIRED = { ok: false, code: 'retail_required', message: '请输入有效零售价' } as const

export function inspectPurchaseDraftSubmission(line: CartItem): PurchaseDraftInspection {
  const source = readPurchaseDraftSource(line)
  return source.ok ? inspectDraftRetail(source.draft) : source
}

/** The highest retail price of the line; fails where the line can't be submitted. */
export function resolveDraftProductRetailPrice(line: CartItem): number {
  return maxRetailOf(inspectPurchaseDraftSubmission(line))
}

export function resolveDraftMaxRetailPrice(draft: PurchaseProductDraft): number {
  return maxRetailOf(inspectDraftRetail(draft))
}

/** Of the colour and size with exactly these names. */
export function resolveDraftArchiveCellRetailPrice(
  line: CartItem,
  colorName: string,
  sizeName: string,
): number {
  const source = readPurchaseDraftSource(line)
  if (!source.ok) throw new Error(source.message)
  const { draft } = source
  if (draft.specMode === 'single') return maxRetailOf(inspectDraftRetail(draft))
  const rows = draftToFormSkus(draft)
  if (rows.length === 0) return maxRetailOf(inspectDraftRetail(draft))
  const row = rows.find((sku) => sku.colorName === colorName && sku.sizeName === sizeName)
  if (row) return maxRetailOf(inspectPrices([row.retailPrice]))
  const cell = `${colorName}/${sizeName}`
  throw new Error(`resolveDraftArchiveCellRetailPrice: missing cell ${cell}`)
}

/** Null when the retail prices are in order, else what the user has to do. */
export function validatePurchaseProductDraft(
  draft: PurchaseProductDraft,
  labels: SpecAxisLabels = DEFAULT_SPEC_AXIS_LABELS,
): string | null {
  const inspection = inspectDraftRetail(draft)
  if (inspection.ok) return null
  if (inspection.code !== 'retail_required') return specAxisNeedOneOfEachMessage(labels)
  return draft.specMode === 'single' ? inspection.message : '请为规格设置售价'
}

/** The colours and sizes of a draft as the product form lists them. */
export function draftToFormSkus({
  pricing,
  productCode,
}: PurchaseProductDraft): readonly MatrixPricingSkuRow[] {
  return pricing ? matrixPricingToSkuRows(pricing, productCode) : []
}

function inspectDraftRetail(draft: PurchaseProductDraft): PurchaseDraftInspection {
  if (draft.specMode === 'single') return inspectPrices([draft.spuRetailPrice])
  if (!draft.pricing) {
    return { ok: false, code: 'matrix_missing', message: 'multi draft missing pricing blob' }
  }
  const rows = draftToFormSkus(draft)
  if (rows.length === 0) {
    return { ok: false, code: 'matrix_empty', message: 'multi draft has no SKU rows' }
  }
  return inspectPrices(rows.map(({ retailPrice }) => retailPrice))
}

function maxRetailOf(inspection: PurchaseDraftInspection): number {
  if (!inspection.ok) throw new ValidationError(inspection.message)
  return inspection.maxRetailPrice
}

/** A price that is missing is created as 0. */
function inspectPrices(stored: readonly StoredPrice[]): PurchaseDraftInspection {
  const prices = stored.map((price) => price ?? 0)
  if (!prices.every(isWritableUnitPrice)) return RETAIL_REQUIRED
  return { ok: true, maxRetailPrice: Math.max(...prices) }
}

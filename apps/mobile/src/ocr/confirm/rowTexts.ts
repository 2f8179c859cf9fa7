/** What the screen says of a slip's row, and of what became of the slip. */

import { displayUnitPrice } from '@corvane/shared/catalog'
import { formatCurrencyCompact, safeAdd, toCents } from '@corvane/shared/money'
import {
  applyPurchaseOcrDisplayCodeToFields,
  extractItemNoTokens,
  extractProductChineseName,
  formatIdentifierCodeForDisplay,
  getPurchaseOcrProposedDisplayCode,
  hasInvalidOcrQuantity,
  resolveOcrRowDisplayAmount,
  type SlipField,
} from '@corvane/shared/recognition'
import { buildQuickAddIdentifierFields } from '../../cart/purchaseDraft/cartLine'
import { type OcrMatchedProduct, readSlipPackRatio } from './matching'
import type { OcrConfirmRow } from './session'

export const OCR_POST_CART_SKU_ALLOCATION_HINT =
  '该商品为多规格，识别数量仅供参考且不会自动填入购物车，加入列表后请在商品上分配色码数量（入车后为 0）。'

/** What the row is bound to, or may be. */
export function bindPreviewProduct({
  selection,
  suggestion,
}: Pick<OcrConfirmRow, 'selection' | 'suggestion'>): OcrMatchedProduct | undefined {
  if (selection.type === 'existing') return selection.selectedProduct
  return selection.type === 'pending' ? suggestion?.matchedProduct : undefined
}

/** The slip names no colours for goods that have some: the user shares the pieces out in the cart. */
export function needsPostCartSkuAllocation(row: OcrConfirmRow): boolean {
  const isMulti = bindPreviewProduct(row)?.specMode === 'multi'
  return isMulti && row.skuBreakdown.length === 0 && !hasInvalidOcrQuantity(row)
}

/** What the product cost last, for what the slip counts: a piece or a pack. */
export function resolveOcrReferenceScreenPrice(row: OcrConfirmRow): number | undefined {
  const product = bindPreviewProduct(row)
  return product?.comparisonPrice === undefined
    ? undefined
    : displayUnitPrice(product.comparisonPrice, readSlipPackRatio(row, product))
}

export function hasPriceDiff({ unitPrice }: OcrConfirmRow, reference: number | undefined): boolean {
  if (reference === undefined) return false
  return unitPrice === undefined || toCents(unitPrice) !== toCents(reference)
}

/** The number alone where the product's whole code stands beside it. */
export function getCollapsedOcrLeftStyleLabel(row: OcrConfirmRow): string {
  const code = getPurchaseOcrProposedDisplayCode(row)
  const label = bindPreviewProduct(row) ? labelOf(code) : formatIdentifierCodeForDisplay(code)
  return label || '—'
}

/** What the slip says of the goods, with their code as the user has typed it: also where none was read. */
export function withTypedCode(
  { editedFields, identifierFields }: OcrConfirmRow,
  code: string,
): readonly SlipField[] {
  const read = editedFields ?? identifierFields
  const fields = read.length > 0 ? read : buildQuickAddIdentifierFields('')
  return applyPurchaseOcrDisplayCodeToFields(code, fields).map(({ name, value }) => ({
    name,
    value: value ?? '',
  }))
}

/** Finds more than the whole code would, of which a part may be misread. */
export function getInitialExistingSearchKeyword(row: OcrConfirmRow): string {
  return labelOf(getPurchaseOcrProposedDisplayCode({ ...row, nameDiscriminator: undefined }))
}

function labelOf(code: string): string {
  const [itemNo] = extractItemNoTokens(code)
  return itemNo || extractProductChineseName(code) || formatIdentifierCodeForDisplay(code)
}

export function formatOcrPrice(price: number | undefined): string {
  return price === undefined ? '¥--' : formatCurrencyCompact(price)
}

/** Of all that is to be bought. */
export function sumUpRows(rows: readonly OcrConfirmRow[]) {
  const wanted = rows.filter(({ selection }) => selection.type !== 'skipped')
  return {
    products: wanted.length,
    // What can't be counted yet counts nothing.
    pieces: wanted.reduce((sum, row) => sum + (hasInvalidOcrQuantity(row) ? 0 : piecesOf(row)), 0),
    amount: safeAdd(...wanted.map(resolveOcrRowDisplayAmount)),
  }
}

function piecesOf(row: OcrConfirmRow): number {
  const product = bindPreviewProduct(row)
  return row.quantity * ((product && readSlipPackRatio(row, product)) ?? 1)
}

export interface OcrConfirmOutcome {
  readonly added: number
  readonly failed: number
  readonly skipped: number
  /** Of those that were added. */
  readonly toAllocate: number
}

export function buildOcrConfirmSuccessMessage({
  added,
  failed,
  skipped,
  toAllocate,
}: OcrConfirmOutcome): string {
  return [
    failed > 0 ? `成功添加 ${added} 个商品，失败 ${failed} 个` : `已添加 ${added} 个商品`,
    ...(skipped > 0 ? [`有 ${skipped} 条未能自动匹配已跳过，可在进货单手动添加`] : []),
    ...(toAllocate > 0
      ? [`有 ${toAllocate} 个多规格商品需在购物车分配色码数量（识别数量不会自动填入）。`]
      : []),
  ].join('\n\n')
}

/** What a cart must pass before it becomes a document, and the prices that its lines go with. */

import { allCells, buildSkuAllocationKey, calculateSkuStateQuantity } from '@corvane/shared/catalog'
import { type PriceKind, readSkuPrice, resolvePriceKindForCartScene } from '@corvane/shared/money'
import { type CartItem, codeLabel } from '../../../cart/line'
import { policyOf } from '../../../cart/policies/policies'
import {
  resolveCartLineDisplayPricing,
  resolveCartLineUnitPrice,
} from '../../../cart/pricing/amounts'
import type { CartScene } from '../../../cart/scenes'
import { resolveCartLineQuantityState } from '../../../cart/spec/quantityState'

export interface ZeroQuantityIssue {
  readonly scene: CartScene
  readonly itemId: string
  readonly productCode: string
  /** As the user counts: from 1. */
  readonly rowNumber: number
}

export type PreparedCart =
  | { readonly ok: true; readonly items: readonly CartItem[] }
  | { readonly ok: false; readonly issues: readonly ZeroQuantityIssue[] }

export interface CartInvariantFailure {
  readonly ok: false
  readonly code: CartFault['code']
  /** For the user. */
  readonly message: string
  readonly itemId: string
  readonly productCode: string
}

export interface CatalogResolutionIssue {
  readonly item: CartItem
  readonly itemId: string
  readonly productCode: string
  readonly issue: string
}

/** Lines without a quantity. In a stocktake 0 is one. Damaged lines are left to `validateCartSubmitInvariants`. */
export function collectZeroQuantityCartIssues(
  items: readonly CartItem[],
  scene: CartScene,
): readonly ZeroQuantityIssue[] {
  if (policyOf(scene).minQuantity === 0) return []
  return items.flatMap(({ id: itemId, productCode, ...line }, index) =>
    isWithoutQuantity({ ...line, scene })
      ? [{ scene, itemId, productCode, rowNumber: index + 1 }]
      : [],
  )
}

/** Each line gets the price of a piece; one without a price keeps none, and is refused when it is written. */
export function prepareCartItemsForSubmit(
  items: readonly CartItem[],
  scene: CartScene,
): PreparedCart {
  const { requiresPricedSubmitLines } = policyOf(scene)
  const issues = collectZeroQuantityCartIssues(items, scene)
  if (issues.length > 0) return { ok: false, issues }
  const lines = items.map((item) => {
    const line = scene === 'purchase' ? resolveCartLineDisplayPricing(item) : item
    return { ...line, unitPrice: resolveCartLineUnitPrice(line) }
  })
  const kind = resolvePriceKindForCartScene(scene)
  return {
    ok: true,
    items: requiresPricedSubmitLines ? coerceUnpricedSubmitCartLines(lines, kind) : lines,
  }
}

/**
 * The first thing that is wrong with a cart as such. A purchase may have several lines of one product, so it
 * asks for each line by itself.
 */
export function validateCartSubmitInvariants(
  items: readonly CartItem[],
): { readonly ok: true } | CartInvariantFailure {
  const seen = new Set<string>()
  for (const line of items) {
    const { id: itemId, productBusinessId, productCode } = line
    const fault: CartFault | undefined = seen.has(productBusinessId)
      ? FAULTS.duplicateProduct
      : findFault(line)
    if (fault) {
      const goods = [productCode, fault.cell].filter(Boolean).join(' ')
      const message = `商品「${goods}」${fault.text}`
      return { ok: false, code: fault.code, message, itemId, productCode }
    }
    // What is sold by its hang tag alone has no product of its own: all such lines name the same one.
    if (!line.customFields?.inventorySale) seen.add(productBusinessId)
  }
  return { ok: true }
}

/** New products on a sale that the catalogue can't take yet. */
export function collectSalesDraftCatalogResolutionIssues(
  items: readonly CartItem[],
): readonly CatalogResolutionIssue[] {
  return items.flatMap((item) => {
    const { id: itemId, productCode, salesNewProductDraft, salesDraftVoiceContext } = item
    const issue = salesDraftVoiceContext?.catalogResolutionIssue?.trim()
    return salesNewProductDraft && issue ? [{ item, itemId, productCode, issue }] : []
  })
}

export function formatSalesDraftCatalogResolutionIssues(
  issues: readonly Pick<CatalogResolutionIssue, 'productCode' | 'issue'>[],
): string {
  return issues.map(({ productCode, issue }) => `• ${codeLabel(productCode)}：${issue}`).join('\n')
}

export function formatSubmissionProductBulletList(
  entries: readonly { readonly productCode: string }[],
): string {
  return entries
    .map(({ productCode }) => (productCode ? `• [${productCode}]` : '• 未知商品'))
    .join('\n')
}

interface CartFault {
  readonly code:
    | 'duplicate_product'
    | 'invalid_quantity'
    | 'invalid_quantity_source'
    | 'duplicate_sku'
    | 'invalid_sku_key'
    | 'quantity_mismatch'
  readonly text: string
  /** The colour and size that it is about. */
  readonly cell?: string
}

const FAULTS = {
  duplicateProduct: { code: 'duplicate_product', text: '在列表中出现多次，请合并后再提交' },
  quantity: { code: 'invalid_quantity', text: '数量无效，请修改后再提交' },
  quantitySource: { code: 'invalid_quantity_source', text: '规格状态异常，请移除后重新添加' },
  duplicateSku: { code: 'duplicate_sku', text: '存在重复规格格，请合并后再提交' },
  skuKey: { code: 'invalid_sku_key', text: '规格标识异常，请重新选择规格' },
  cellQuantity: { code: 'invalid_quantity', text: '规格数量无效，请修改后再提交' },
  sum: { code: 'quantity_mismatch', text: '总数量与规格数量不一致，请重新确认' },
} as const satisfies Record<string, CartFault>

function findFault(line: CartItem): CartFault | undefined {
  const { quantity, skuState } = line
  if (!(Number.isFinite(quantity) && quantity >= 0)) return FAULTS.quantity
  const { quantitySource } = resolveCartLineQuantityState(line)
  if (quantitySource === 'invalid') return FAULTS.quantitySource
  if (quantitySource !== 'matrix' || !skuState) return undefined
  const seen = new Set<string>()
  for (const cell of allCells(skuState)) {
    const key = buildSkuAllocationKey(cell.colorId, cell.sizeId)
    if (seen.has(key)) return FAULTS.duplicateSku
    if (cell.key !== key) return FAULTS.skuKey
    if (!Number.isInteger(cell.quantity) || cell.quantity < 0) {
      return { ...FAULTS.cellQuantity, cell: `${cell.colorName} ${cell.sizeName}` }
    }
    seen.add(key)
  }
  return quantity === calculateSkuStateQuantity(skuState) ? undefined : FAULTS.sum
}

function isWithoutQuantity(line: Omit<CartItem, 'id' | 'productCode'>): boolean {
  const { quantitySource } = resolveCartLineQuantityState(line)
  if (quantitySource === 'invalid' || line.quantity !== 0) return false
  const cells = quantitySource === 'matrix' ? allCells(line.skuState) : []
  return cells.every(({ quantity }) => quantity === 0)
}

/** A price that nobody saw must not be 0: the catalogue's, if it has one. */
function coerceUnpricedSubmitCartLines(
  lines: readonly CartItem[],
  kind: PriceKind,
): readonly CartItem[] {
  return lines.map((line) => {
    const catalogPrice = readSkuPrice(line, kind)
    if (line.unitPrice !== undefined || !catalogPrice || catalogPrice < 0) return line
    return { ...line, unitPrice: catalogPrice }
  })
}

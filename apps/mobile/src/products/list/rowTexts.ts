/** What a row of the product list says. */

import {
  formatCountedGlossMultiline,
  formatCountedTextParts,
  type PackFields,
} from '@corvane/shared/catalog'
import { formatSensitiveInventory } from '@corvane/shared/records'

export interface ProductStockSummary {
  readonly totalInventory: number
  readonly totalIn: number
  readonly totalOut: number
}

/** The stock of one product in the shop of the user. */
export type ProductListInventoryRow =
  | { readonly kind: 'pending' | 'missing' }
  | { readonly kind: 'ready'; readonly summary: ProductStockSummary }

export interface StockFigure {
  readonly label: '进' | '出' | '存'
  readonly text: string
  /** What the figure means, for its colour. */
  readonly tone: 'received' | 'issued' | 'stock' | 'short'
}

export interface StockFigureRights {
  readonly canViewPurchaseData: boolean
  readonly canViewSensitiveInventory: boolean
}

/**
 * The stock comes last whether one figure is returned or three. Without the purchase right the
 * other two are left out; with it, but without the inventory right, they go through the same
 * masking as the stock.
 */
export function describeStock(
  row: ProductListInventoryRow,
  { canViewPurchaseData, canViewSensitiveInventory: canView }: StockFigureRights,
): readonly StockFigure[] {
  // Pending and missing rows both end up without a summary and show a dash.
  const summary = row.kind === 'ready' ? row.summary : undefined
  const textOf = (value: number | undefined) =>
    formatInventoryStatValue(row.kind === 'pending', summary, value, canView)
  // Zero counts as short too. The right is part of the test because the colour would otherwise
  // give away what the masked text hides: -2 without it keeps the tone `stock`.
  const isShort = summary !== undefined && canView && summary.totalInventory <= 0
  const stock: StockFigure = {
    label: '存',
    text: textOf(summary?.totalInventory),
    tone: isShort ? 'short' : 'stock',
  }
  if (!canViewPurchaseData) return [stock]
  return [
    { label: '进', text: textOf(summary?.totalIn), tone: 'received' },
    { label: '出', text: textOf(summary?.totalOut), tone: 'issued' },
    stock,
  ]
}

export function formatInventoryStatValue(
  isPending: boolean,
  summary: ProductStockSummary | undefined,
  value: number | undefined,
  canView: boolean,
): string {
  // The dash goes before the masking, so a figure that isn't there yet looks the same to
  // everybody.
  if (isPending || !summary) return '-'
  return formatSensitiveInventory(value ?? 0, canView)
}

/** The stock told in packs, on two lines where some pieces are left over. */
export function describeStockInPacks(
  row: ProductListInventoryRow,
  pack: PackFields | undefined,
  canView: boolean,
): string | undefined {
  // A number of packs would tell the stock as well as the number itself, so without the right
  // there is no text at all.
  if (row.kind !== 'ready' || !canView) return undefined
  // For 14 pieces and a packRatio of 6 the text has 2 packs on one line and 2 pieces on the next.
  const { gloss } = formatCountedTextParts(row.summary.totalInventory, pack)
  return gloss && formatCountedGlossMultiline(gloss)
}

export function formatProductSpecLabel(
  specMode: 'single' | 'multi',
  skuCount: number | undefined,
): string {
  if (specMode === 'single') return '单规格'
  // A count of zero is treated like an unknown one, so the label never reads 0 规格.
  return skuCount !== undefined && skuCount > 0 ? `${skuCount} 规格` : '多规格'
}

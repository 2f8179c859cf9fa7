/** Tells before a new product is saved which of its colours and sizes have no cost yet. */

import { formatVisibleSkuSpecText } from '@corvane/shared/catalog'
import { isExplicitFiniteUnitPrice } from '@corvane/shared/money'
import type { FormSkuItem } from './matrixPricing'

export interface UnpricedSku {
  readonly colorName: string
  readonly sizeName: string
}

/**
 * Whether a cost counts as given is decided by `isExplicitFiniteUnitPrice`, not by truthiness.
 * Missing names become empty strings, and the order of the rows is kept.
 */
export function listUnpricedCostSkuRows(rows: readonly FormSkuItem[]): UnpricedSku[] {
  return rows
    .filter(({ costPrice }) => !isExplicitFiniteUnitPrice(costPrice))
    .map(({ colorName, sizeName }) => ({ colorName: colorName ?? '', sizeName: sizeName ?? '' }))
}

export function buildUnpricedCostCellReminder(rows: readonly FormSkuItem[]): {
  readonly hasIssues: boolean
  readonly message: string
} {
  const unpriced = listUnpricedCostSkuRows(rows)
  if (unpriced.length === 0) return { hasIssues: false, message: '' }
  // A row whose colour and size both have nothing to show would have no name, so it is listed as
  // 默认规格. Each name gets a line of its own.
  const names = unpriced.map(
    (sku) => formatVisibleSkuSpecText(sku, { fallbackWhenAllSkip: false }) ?? '默认规格',
  )
  const list = names.map((name) => `• ${name}`).join('\n')
  return { hasIssues: true, message: `以下规格未填写进价，将按 ¥0 保存：\n\n${list}` }
}

/** What is in the cart from which the selection was opened, product by product, and how it differs from then. */

import type { CartItem } from '../../cart/line'

export interface ProductSelectionItem {
  readonly product: { readonly productBusinessId: string; readonly productCode: string }
  /** The product's first line, on which the controls of its row work. */
  readonly line: CartItem
  /** In cart order. Purchases may have several: each hang tag that was scanned, say. */
  readonly lines: readonly CartItem[]
  /** In pieces, of all its lines. */
  readonly quantity: number
}

/** By product, in the order in which they stand in the cart. */
export type SelectionMap = ReadonlyMap<string, ProductSelectionItem>

const LISTED_IN_WARNING = 5

export function buildSelectionMap(lines: readonly CartItem[]): SelectionMap {
  const selections = new Map<string, ProductSelectionItem>()
  for (const line of lines) {
    const { productBusinessId, productCode, quantity } = line
    const known = selections.get(productBusinessId)
    selections.set(productBusinessId, {
      product: known?.product ?? { productBusinessId, productCode },
      line: known?.line ?? line,
      lines: [...(known?.lines ?? []), line],
      quantity: (known?.quantity ?? 0) + quantity,
    })
  }
  return selections
}

export function snapshotProductBusinessIds(lines: readonly CartItem[]): ReadonlySet<string> {
  return new Set(lines.map(({ productBusinessId }) => productBusinessId).filter(Boolean))
}

/** Goods and their quantities count; prices are not chosen here. */
export function hasCartDraftChanges(
  entry: readonly CartItem[],
  current: readonly CartItem[],
): boolean {
  const before = new Map(entry.map((line) => [line.id, line]))
  return (
    entry.length !== current.length ||
    current.some((line) => {
      const known = before.get(line.id)
      return known !== line && (!known || signatureOf(known) !== signatureOf(line))
    })
  )
}

function signatureOf({ quantity, skuState }: CartItem): string {
  return JSON.stringify([quantity, skuState ?? null])
}

export function buildExitDiscardMessage(
  selections: readonly ProductSelectionItem[],
  entryProductIds: ReadonlySet<string>,
): string {
  const added = selections.filter(({ product }) => !entryProductIds.has(product.productBusinessId))
  if (added.length === 0) return '现在退出，本次修改不会保存。'
  const codes = added.slice(0, LISTED_IN_WARNING).map(({ product }) => product.productCode)
  const list = codes.map((code) => `• ${code || '无款号'}`)
  if (added.length > LISTED_IN_WARNING) list.push(`• 等 ${added.length} 款`)
  return `现在退出，下面这些商品不会加入列表：\n\n${list.join('\n')}`
}

import { safeAdd } from '../../money/cents'

interface GoodsLine {
  readonly skuBusinessId?: string | null | undefined
  readonly quantity: number
}

/** The pieces of each SKU of a sale that can still come back; below 0 where more came than was sold. */
export function countLeftOfSale(
  sold: readonly GoodsLine[],
  returned: readonly GoodsLine[],
): ReadonlyMap<string, number> {
  const left = new Map<string, number>()
  const add = (sku: GoodsLine['skuBusinessId'], pieces: number) => {
    if (sku) left.set(sku, safeAdd(left.get(sku) ?? 0, pieces))
  }
  for (const { skuBusinessId, quantity } of sold) add(skuBusinessId, quantity)
  for (const { skuBusinessId, quantity } of returned) add(skuBusinessId, -quantity)
  return left
}

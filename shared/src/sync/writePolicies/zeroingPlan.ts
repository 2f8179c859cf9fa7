/** The lines that take a deleted product's stock to 0, shop by shop. */

export interface ZeroingBalance {
  readonly shopId: string
  readonly skuBusinessId: string
  readonly productBusinessId: string
  /** In single pieces. */
  readonly quantity: number
}

export interface ZeroingLine {
  readonly skuBusinessId: string
  readonly productBusinessId: string
  /**
   * The stock before the zeroing, with its sign; the difference to actualQuantity is what the
   * check takes away or adds.
   */
  readonly bookQuantity: number
  readonly actualQuantity: 0
}

export interface ShopZeroingPlan {
  readonly shopId: string
  readonly lines: readonly ZeroingLine[]
}

export function planDeleteInducedInventoryZeroing(
  balances: readonly ZeroingBalance[],
): readonly ShopZeroingPlan[] {
  const shops = new Map<string, Map<string, ZeroingLine>>()
  for (const { shopId, skuBusinessId, productBusinessId, quantity } of balances) {
    // Stock of 0 needs no line, but negative stock does: -2 is brought up to 0.
    if (!shopId || !skuBusinessId || !Number.isFinite(quantity) || quantity === 0) continue
    const lines = shops.get(shopId) ?? new Map<string, ZeroingLine>()
    // One line for each SKU in a shop: a later balance of the same SKU replaces the earlier one.
    lines.set(skuBusinessId, {
      skuBusinessId,
      productBusinessId,
      bookQuantity: quantity,
      actualQuantity: 0,
    })
    shops.set(shopId, lines)
  }
  // Shop ids are keys of the map and never equal, so the comparison needs no case for that.
  return [...shops]
    .map(([shopId, lines]) => ({ shopId, lines: [...lines.values()] }))
    .sort((a, b) => (a.shopId < b.shopId ? -1 : 1))
}

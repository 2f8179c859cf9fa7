/** Cart lines keep the stock of the moment at which they were made: this shows them with that of now. */

import { buildVisibleSkuBreakdown, isMatrixSkuState, mapCells } from '@corvane/shared/catalog'
import { safeAdd } from '@corvane/shared/money'
import { formatInventoryShortageMessage, groupBy } from '@corvane/shared/records'
import { describeSku } from '../describeSku'
import { type CartItem, ensureCartSkuState } from '../line'
import { findSkuOfCell } from '../pricing/skuLookup'

/** What the shop has of one product now. */
export interface CartItemInventorySource {
  readonly skus: readonly {
    readonly businessId: string
    readonly colorId: string | null
    readonly sizeId: string | null
  }[]
  /** Pieces by SKU business id. */
  readonly inventoryMap: ReadonlyMap<string, number>
}

export const EMPTY_CART_ITEM_INVENTORY_SOURCE: CartItemInventorySource = {
  skus: [],
  inventoryMap: new Map(),
}

export function projectCartItemInventory(
  line: CartItem,
  source: CartItemInventorySource,
): CartItem {
  const skuState = ensureCartSkuState(line)
  return {
    ...line,
    inventory: source.skus.length === 0 ? (line.inventory ?? 0) : stockOfLine(line, source),
    skuState: isMatrixSkuState(skuState)
      ? mapCells(skuState, (cell) => ({
          ...cell,
          inventory: resolveSizeInventory({ ...cell, source, fallbackInventory: cell.inventory }),
        }))
      : skuState,
  }
}

/** Goods without colours come out of one SKU, whatever lies on those that they had colours for. */
function stockOfLine(
  { specMode, skuBusinessId = '' }: CartItem,
  { inventoryMap }: CartItemInventorySource,
): number {
  const own = specMode === 'single' ? inventoryMap.get(skuBusinessId) : undefined
  return own ?? [...inventoryMap.values()].reduce((sum, pieces) => sum + pieces, 0)
}

/** Of one cell. A colour and size that the product doesn't have yet keeps its figure. */
export function resolveSizeInventory({
  source: { skus, inventoryMap },
  colorId,
  sizeId,
  fallbackInventory,
}: {
  readonly source: CartItemInventorySource
  readonly colorId: string
  readonly sizeId: string
  readonly fallbackInventory: number
}): number {
  const sku = findSkuOfCell(skus, { colorId, sizeId })
  return sku ? (inventoryMap.get(sku.businessId) ?? 0) : fallbackInventory
}

/** Goods without colours have a line for each price, which all come out of one stock. */
export function joinLinesOfOneStock(lines: readonly CartItem[]): readonly CartItem[] {
  const goods = groupBy(lines, ({ specMode, productBusinessId, skuBusinessId, id }) =>
    specMode === 'single' ? `${productBusinessId}/${skuBusinessId}` : id,
  )
  return [...goods.values()].map((same) => ({
    ...same[0],
    quantity: safeAdd(...same.map(({ quantity }) => quantity)),
  }))
}

/** One text for each line or cell that wants more than there is. */
export function collectCartItemInventoryShortages(
  line: CartItem,
  {
    includeInventoryQuantity = true,
  }: { readonly includeInventoryQuantity?: boolean | undefined } = {},
): readonly string[] {
  return findShortages(line).map(
    ({ name, inventory }) =>
      `${name} ${formatInventoryShortageMessage(inventory, includeInventoryQuantity)}`,
  )
}

export interface Shortage {
  /** K1 [蓝 M] */
  readonly name: string
  readonly inventory: number
}

export function findShortages(line: CartItem): readonly Shortage[] {
  const { productCode, specMode } = line
  const shortageOf = (name: string, quantity: number, inventory = 0) =>
    quantity > 0 && quantity > inventory ? [{ name, inventory }] : []
  const breakdown = buildVisibleSkuBreakdown(ensureCartSkuState(line))
  // The colours that a line gives goods without any have no stock of their own.
  if (breakdown.length === 0 || specMode === 'single') {
    return shortageOf(productCode, line.quantity, line.inventory)
  }
  return breakdown.flatMap(({ colorName, sizes }) =>
    sizes.flatMap(({ sizeName, quantity, inventory }) =>
      shortageOf(describeSku({ productCode, colorName, sizeName }), quantity, inventory),
    ),
  )
}

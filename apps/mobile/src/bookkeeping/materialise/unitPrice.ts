/** What a piece costs on the document. A price of 0 is a price. */

import {
  buildMatrixAllocationPriceContextFromSkus,
  createSingleSkuState,
  isMatrixSkuState,
  resolveLineUnitPrice,
  resolveMaterializedUnitPriceForEntry,
} from '@corvane/shared/catalog'
import {
  firstPriced,
  isPriced,
  type PriceKind,
  resolvePriceKindForCartScene,
  type UnitPrice,
  unitPriceFrom,
  unitPriceOrZeroForWrite,
} from '@corvane/shared/money'
import { ValidationError } from '@corvane/shared/records'
import type { CartItem } from '../../cart/line'
import { tryPolicyOf } from '../../cart/policies/policies'
import type { CartScene } from '../../cart/scenes'
import { createLogger } from '../../log/logger'
import { DEFAULT_COLOR, DEFAULT_SIZE } from '../lineSnapshots'

const log = createLogger('SkuMaterializer')

export function resolveMaterializationPriceKind(scene: CartScene): PriceKind {
  return resolvePriceKindForCartScene(scene)
}

/** Of one colour and size: its cell's price, else the line's. */
export function resolveMaterializedLineUnitPrice(
  { skuState = createSingleSkuState(), skus, unitPrice }: CartItem,
  colorName: string,
  sizeName: string,
  scene: CartScene,
): UnitPrice {
  const kind = resolveMaterializationPriceKind(scene)
  // The scene's kind of price decides which price of the SKUs the cells are given, so the same
  // line can come out differently when sold and when bought.
  const allocationPriceContext = buildMatrixAllocationPriceContextFromSkus({ skuState, skus, kind })
  const cell = { skuState, colorName, sizeName, allocationPriceContext }
  return firstPriced(resolveMaterializedUnitPriceForEntry(cell), unitPriceFrom(unitPrice))
}

/** Of a line that stands for one SKU as a whole. */
export function resolveCartItemSubmitUnitPrice(
  line: CartItem,
  scene: CartScene,
  colorName = DEFAULT_COLOR,
  sizeName = DEFAULT_SIZE,
): UnitPrice {
  // The order turns round here: with a matrix the cell goes before the line's price, without one
  // the line's own price goes first and resolveLineUnitPrice only fills in.
  return isMatrixSkuState(line.skuState)
    ? resolveMaterializedLineUnitPrice(line, colorName, sizeName, scene)
    : firstPriced(unitPriceFrom(line.unitPrice), resolveLineUnitPrice(line))
}

export function sceneRequiresPricedSubmitLines(scene: CartScene): boolean {
  // A scene without a policy, or whose policy leaves this open, needs prices: leniency has to be
  // stated.
  return tryPolicyOf(scene)?.requiresPricedSubmitLines ?? true
}

/**
 * The last step before a price is written: it gives a plain number or throws.
 */
export function requirePricedMaterializedUnitPrice(
  { id: itemId, productCode }: CartItem,
  price: UnitPrice,
  colorName: string,
  sizeName: string,
  scene: CartScene,
): number {
  // Scenes that don't need prices let an unpriced line through, and it is written as 0.
  if (isPriced(price) || !sceneRequiresPricedSubmitLines(scene)) {
    return unitPriceOrZeroForWrite(price)
  }
  const line = { itemId, productCode, colorName, sizeName, scene }
  // Logged before the throw because the message for the user has neither the item's id nor the
  // scene.
  log.error('Materialized line missing unit price', line)
  throw new ValidationError(
    `「${productCode || '未命名商品'} ${colorName}/${sizeName}」：请填写单价`,
  )
}

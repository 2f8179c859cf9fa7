/** What stands in a line into which nobody types. */

import { formatScreenQty } from '@corvane/shared/catalog'
import {
  resolveCartDisplayRatio,
  resolveCartPackContext,
  resolveCartScreenQuantity,
} from '../../packs'
import { getCartLineUnitPrice } from '../../pricing/amounts'
import type { ProductItem } from './LineProvider'
import {
  resolveProductContentDisplayUnitPrice,
  resolveProductContentPricingDisplay,
} from './pricingDisplay'

export type PricedItem = Pick<
  ProductItem,
  'data' | 'config' | 'scene' | 'displayCartPricing' | 'pricingViewModel'
>

export function toPricedLine({
  data,
  config,
  scene,
  displayCartPricing,
  pricingViewModel: { archiveTopPriceLabel },
}: PricedItem) {
  // The order of the spreads decides: `displayCartPricing` comes after `data` and the computed
  // `unitPrice`, so its fields win where names meet. The named fields below it can't be replaced
  // by either.
  return {
    ...data,
    unitPrice: getCartLineUnitPrice(data),
    ...displayCartPricing,
    catalogSkus: data.skus,
    priceVisibilityScene: scene,
    enablePriceEdit: config.enablePriceEdit,
    archiveTopPriceLabel,
  }
}

/**
 * Resolves the starting price and the shown quantity as an editor would, then asks for the display
 * with both draft flags off.
 */
export function readRestingLine(item: PricedItem, canViewSensitivePrice: boolean) {
  const { data } = item
  const line = toPricedLine(item)
  const displayRatio = resolveCartDisplayRatio(data)
  const price = resolveProductContentDisplayUnitPrice({ ...line, displayRatio })
  const quantity = resolveCartScreenQuantity(data.quantity, resolveCartPackContext(data))
  const quantityText = formatScreenQty(quantity)
  // With the flags off the amount comes from `data.quantity`, in pieces, and `minQuantity` plays
  // no part. `localPrice` still matters: it is the text shown when the line's pricing offers none.
  const pricing = resolveProductContentPricingDisplay({
    ...line,
    minQuantity: 0,
    isExpanded: false,
    canViewSensitivePrice,
    showRetailPrice: false,
    localPrice: price === undefined ? '' : String(price),
    localQty: quantityText,
    effectiveUnitPrice: price,
    effectiveQuantity: data.quantity,
    usePriceDraftDisplay: false,
    useQtyDraftDisplay: false,
  })
  return { quantity, quantityText, pricing }
}

import type { PartnerQuoteLookup } from '@corvane/shared/catalog'
import { resolveCartLineUnitPrice } from '../pricing/amounts'
import type { CartScene } from '../scenes'
import { getCartSceneItems } from '../ui/stores/cartStore'
import { quotedStyleOf } from './quotes'

/**
 * Who brings back goods and takes another colour or size buys nothing new: it costs what was paid for those. Sizes that
 * the shop prices apart keep their own prices.
 */
export function readExchangePrices(scene: CartScene): PartnerQuoteLookup {
  const returned = scene === 'salesExchangeOut' ? getCartSceneItems('salesExchangeReturn') : []
  const prices = returned
    .filter(({ quantity, skus = [], retailPrice }) => {
      const sizePrices = new Set(skus.map((sku) => sku.retailPrice ?? retailPrice))
      return quantity > 0 && sizePrices.size <= 1
    })
    .map((line) => [quotedStyleOf(line), resolveCartLineUnitPrice(line) ?? null] as const)
    // A worn piece has a line of its own, at less.
    .sort(([, one], [, other]) => Number(one) - Number(other))
  return { bySku: {}, byProduct: Object.fromEntries(prices) }
}

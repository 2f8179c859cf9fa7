/** The price layers of a whole line, as payloads bring them and users type them. */

import {
  applyCartLinePricingPatch,
  type CartLinePricing,
  createEmptyCartLinePricing,
  setEnteredUnitPrice,
  setHistoryUnitPrice,
} from '@corvane/shared/catalog'
import { isWritableUnitPrice, type StoredPrice } from '@corvane/shared/money'
import type { CartItem } from '../line'

type LayerCandidates = { readonly [layer in keyof CartLinePricing]?: StoredPrice }

interface IncomingPrices {
  readonly linePricing?: LayerCandidates | null | undefined
  readonly unitPrice?: StoredPrice
  readonly retailPrice?: StoredPrice
  readonly spokenUnitPrice?: StoredPrice
}

export function ensureCartLinePricing(line: Pick<CartItem, 'linePricing'>): CartLinePricing {
  line.linePricing ??= createEmptyCartLinePricing()
  return line.linePricing
}

/** Only prices that a document can store become layers. */
export function buildCartLinePricingLayers(candidates: LayerCandidates): CartLinePricing {
  return applyCartLinePricingPatch(undefined, candidates)
}

export function mergeCartLinePricingLayers(
  existing: CartLinePricing | undefined,
  incoming: LayerCandidates,
): CartLinePricing {
  return { ...existing, ...buildCartLinePricingLayers(incoming) }
}

export function applyCustomerHistoryToLinePricing(
  pricing: CartLinePricing,
  price: StoredPrice,
): CartLinePricing {
  return setHistoryUnitPrice(pricing, isWritableUnitPrice(price) ? price : undefined)
}

/** Null takes the typed price away. */
export function applyEnteredPriceToCartLine(
  line: Pick<CartItem, 'linePricing'>,
  price: StoredPrice,
): void {
  line.linePricing = setEnteredUnitPrice(ensureCartLinePricing(line), price)
}

/** The first price that is there decides, even when it can't be stored. */
export function resolveIncomingCartLinePricing(
  { linePricing, unitPrice, retailPrice, spokenUnitPrice }: IncomingPrices,
  { fallbackCatalog }: { readonly fallbackCatalog?: StoredPrice } = {},
): CartLinePricing {
  if (!linePricing) {
    return buildCartLinePricingLayers({
      catalog: unitPrice ?? retailPrice ?? fallbackCatalog,
      entered: spokenUnitPrice ?? unitPrice,
    })
  }
  const { entered } = linePricing
  return buildCartLinePricingLayers({
    ...linePricing,
    entered: isWritableUnitPrice(entered) ? entered : spokenUnitPrice,
  })
}

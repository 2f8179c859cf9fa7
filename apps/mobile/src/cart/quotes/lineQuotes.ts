/** The last prices of the partner on a single line. */

import { filledCells, type PartnerQuoteLookup } from '@corvane/shared/catalog'
import { resolvePriceKindForCartScene } from '@corvane/shared/money'
import { ownValue } from '@corvane/shared/sync'
import type { ShopOfTenant } from '../../queries/stock/productBalances'
import { mobileContainer } from '../../services/container'
import { type CartItem, ensureCartSkuState, isPurchaseNewProductDraft } from '../line'
import {
  applyPartnerQuotePatchToCartItem,
  resolvePartnerQuotePatchForCartItem,
} from '../pricing/partnerQuotes'
import { buildSkuBusinessIdByAllocationKeyWithFallback } from '../pricing/skuLookup'
import type { CartScene } from '../scenes'
import { getCartSceneItems, useCartStore } from '../ui/stores/cartStore'
import { keepAgreedTotal } from '../ui/stores/cartTotal'
import { loadPartnerQuotes } from './loadQuotes'
import {
  buildPartnerQuoteQuery,
  cartItemQuoteLine,
  isNamedByTag,
  NO_QUOTES,
  quotedStyleOf,
  resolvePartnerQuotePolicy,
} from './quotes'

export type CartLineQuoteResolution =
  /** There are none to have. */
  | { readonly status: 'none' }
  /** The partner isn't chosen yet, or the prices couldn't be read. */
  | { readonly status: 'pending' }
  | { readonly status: 'ready'; readonly lookup: PartnerQuoteLookup }

interface CartOfPartner extends ShopOfTenant {
  readonly scene: CartScene
  /** Undefined while the partner is undecided; null when there is none. */
  readonly partnerId: string | null | undefined
}

/** For amounts that are said with the partner's name: they are of these prices, and can't wait for the screen. */
export async function quoteCart(cart: CartOfPartner): Promise<void> {
  if (!resolvePartnerQuotePolicy(cart.scene)) return
  const resolution = await loadQuotes(cart, linesToQuote(cart.scene))
  if (resolution.status !== 'pending') quoteLines(cart.scene, resolution)
}

export function loadCartLinePartnerQuotes({
  item,
  ...cart
}: CartOfPartner & { readonly item: CartItem }): Promise<CartLineQuoteResolution> {
  return loadQuotes(cart, [item])
}

async function loadQuotes(
  { scene, partnerId, ...shop }: CartOfPartner,
  items: readonly CartItem[],
): Promise<CartLineQuoteResolution> {
  if (!resolvePartnerQuotePolicy(scene)) return { status: 'none' }
  if (partnerId === undefined) return { status: 'pending' }
  const lines = items.map(cartItemQuoteLine)
  const query = buildPartnerQuoteQuery(scene, { ...shop, partnerId }, lines)
  if (!query) return { status: 'none' }
  try {
    const { resolve } = mobileContainer
    const sources = {
      database: resolve('DATABASE'),
      repository: resolve('PARTNER_QUOTE_REPOSITORY'),
    }
    const { history } = await loadPartnerQuotes(sources, query, lines)
    return { status: 'ready', lookup: history }
  } catch {
    return { status: 'pending' }
  }
}

/** In one change of the cart. What was typed stays: it goes before any last price. */
export function quoteLines(scene: CartScene, resolution: CartLineQuoteResolution): void {
  const lines = getCartSceneItems(scene)
  const quoted = lines.map((line) => {
    if (isPurchaseNewProductDraft(line)) return line
    const changed = { ...line }
    applyCartLineQuoteResolution(changed, resolution)
    return changed
  })
  useCartStore.getState().takeLines(scene, quoted)
  keepAgreedTotal(scene, lines)
}

/** New products have no last price. */
export function linesToQuote(scene: CartScene): readonly CartItem[] {
  return getCartSceneItems(scene).filter((line) => !isPurchaseNewProductDraft(line))
}

/** Changes the line that it is given. Without prices to have, those of an earlier partner go. */
export function applyCartLineQuoteResolution(
  line: CartItem,
  resolution: CartLineQuoteResolution,
): void {
  const { bySku, byProduct } = resolution.status === 'ready' ? resolution.lookup : NO_QUOTES
  const patch = resolvePartnerQuotePatchForCartItem({
    skuState: ensureCartSkuState(line),
    linePricing: line.linePricing,
    skus: line.skus,
    defaultSkuBusinessId: line.skuBusinessId,
    defaultRetailPrice: line.retailPrice,
    skuLatestQuotedPriceByBusinessId: isNamedByTag(line) ? NO_QUOTES.bySku : bySku,
    productLatestQuotedPrice: byProduct.get(quotedStyleOf(line)),
    priceKind: resolvePriceKindForCartScene(line.scene),
    comesBack: line.scene === 'salesExchangeReturn',
    exchanged: listExchanged(line),
  })
  if (patch) applyPartnerQuotePatchToCartItem(line, patch)
}

/** Whoever exchanges M for L owes nothing, whatever is given for a worn piece: the history is what was paid. */
function listExchanged(line: CartItem) {
  if (line.scene !== 'salesExchangeOut' && !line.isOfSale) return []
  const returned = getCartSceneItems('salesExchangeReturn')
  return returned.flatMap((back) => {
    if (quotedStyleOf(back) !== quotedStyleOf(line)) return []
    const { skuBusinessId, skuState, skus = [], linePricing } = back
    const idByKey = buildSkuBusinessIdByAllocationKeyWithFallback(ensureCartSkuState(back), skus)
    const cells = filledCells(skuState).map(({ key, history }) => {
      return { skuBusinessId: ownValue(idByKey, key), pricePaid: history }
    })
    return [{ skuBusinessId, pricePaid: linePricing?.history }, ...cells]
  })
}

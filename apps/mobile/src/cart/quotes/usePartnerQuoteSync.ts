/** Keeps the last prices of the chosen partner on the lines of a cart. */

import { allCells } from '@corvane/shared/catalog'
import { useEffect, useMemo, useRef } from 'react'
import { defer, map, of } from 'rxjs'
import { useShallow } from 'zustand/react/shallow'
import { useDatabase } from '../../database/DatabaseProvider'
import { useObservable } from '../../queries/useObservable'
import { mobileContainer } from '../../services/container'
import { useSessionShop } from '../../services/session/useSessionShop'
import { toCartSceneItems } from '../carts'
import { type CartItem, ensureCartSkuState } from '../line'
import type { CartScene } from '../scenes'
import { useCartStore } from '../ui/stores/cartStore'
import { type CartLineQuoteResolution, linesToQuote, quoteLines } from './lineQuotes'
import { loadPartnerQuotes } from './loadQuotes'
import {
  buildPartnerQuoteQuery,
  cartItemQuoteLine,
  collectTradedProductIds,
  resolvePartnerQuotePolicy,
} from './quotes'

interface PartnerOfCart {
  readonly scene: CartScene
  /** Undefined while the partner is undecided; null or empty when there is none. */
  readonly partnerId: string | null | undefined
}

interface QuotesOfPartner {
  readonly partnerId: string | null
  readonly resolution: CartLineQuoteResolution
  readonly tradedProductIds: ReadonlySet<string>
}

const NOBODY: QuotesOfPartner = {
  partnerId: null,
  resolution: { status: 'none' },
  tradedProductIds: new Set(),
}

export function usePartnerQuoteSync({ scene, partnerId }: PartnerOfCart) {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  const partner = partnerId || null
  const shapes = useCartStore(
    useShallow(({ carts }) => toCartSceneItems(carts[scene]).map(shapeOf)),
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: the lines ask for other prices when their shapes change
  const lines = useMemo(() => linesToQuote(scene).map(cartItemQuoteLine), [scene, shapes])
  const query = useMemo(
    () => buildPartnerQuoteQuery(scene, { tenantId, shopId, partnerId: partner }, lines),
    [scene, tenantId, shopId, partner, lines],
  )
  // The same goods in another order, or in other quantities, are not asked for again.
  const queryKey = useMemo(() => JSON.stringify(query), [query])
  const { value, loading, error } = useObservable<QuotesOfPartner>(
    () => {
      if (!query || lines.length === 0) return of({ ...NOBODY, partnerId: partner })
      const repository = mobileContainer.resolve('PARTNER_QUOTE_REPOSITORY')
      return defer(() => loadPartnerQuotes({ database, repository }, query, lines)).pipe(
        map(({ deals, history }) => ({
          partnerId: partner,
          resolution: { status: 'ready', lookup: history },
          tradedProductIds: collectTradedProductIds(deals),
        })),
      )
    },
    [database, partner, queryKey],
    NOBODY,
  )

  // What comes back sets the prices of what goes out for it.
  const returned = useCartStore(
    ({ carts }) => scene === 'salesExchangeOut' && carts.salesExchangeReturn,
  )
  const isReady = !loading && !error
  const quotedFor = useRef<string | null>(undefined)
  // Who is chosen may only be on the way back, with the cart.
  const isRestoring = useCartStore((store) => store.isRestoring)
  const isUndecided = partnerId === undefined || isRestoring || !resolvePartnerQuotePolicy(scene)
  // biome-ignore lint/correctness/useExhaustiveDependencies: lines of another shape take other prices, and so do those for which others come back
  useEffect(() => {
    if (isUndecided) return
    // Nobody is to pay what was agreed with somebody else, not even while the own prices are read.
    const isOfOther = quotedFor.current !== undefined && quotedFor.current !== partner
    // What is parked comes back into an empty cart, and with his prices.
    quotedFor.current = lines.length > 0 ? partner : undefined
    if (isReady) quoteLines(scene, value.resolution)
    else if (isOfOther) quoteLines(scene, NOBODY.resolution)
  }, [scene, partner, isUndecided, isReady, value, shapes, returned])

  const isKnown = !isUndecided && value.partnerId === partner
  return { tradedProductIds: isKnown ? value.tradedProductIds : NOBODY.tradedProductIds }
}

const shapes = new WeakMap<CartItem, string>()

/** Changes when the line may take other prices: not with its quantities, and not with what is typed. */
function shapeOf(line: CartItem): string {
  const known = shapes.get(line)
  if (known !== undefined) return known
  const cells = allCells(ensureCartSkuState(line)).map(({ key }) => key)
  const shape = JSON.stringify([line.id, cartItemQuoteLine(line), cells.sort()])
  shapes.set(line, shape)
  return shape
}

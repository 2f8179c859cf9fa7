/*
 * Runs the partner's last prices through both steps: resolving a patch from the quotes, then
 * applying it to the line. The matrix cases read the `history` layer of the cells afterwards, the
 * others only the patch.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import { cellsOf, lineOf, skusOf } from '../testLines'
import {
  applyPartnerQuotePatchToCartItem,
  resolvePartnerQuotePatchForCartItem,
} from './partnerQuotes'

describe('the last prices of a partner', () => {
  const A = '黑/M'
  const B = '黑/L'
  // Retail prices of 99 and 99 make one price, so the product's 85 beats the 80 of one size. With
  // 99 and 109 the sizes stand apart: the 81 is ignored and only the quoted cell gets a price.
  it.each([
    ['one price for all', 'retail', 99, { [A]: 80, [B]: 85 }, 85, { [A]: 85, [B]: 85 }],
    ['the first one known', 'retail', 99, { [B]: 70 }, null, { [A]: 70, [B]: 70 }],
    ['each its own cost', 'cost', 99, { [A]: 80, [B]: 85 }, 85, { [A]: 80, [B]: 85 }],
    ['the rest none', 'retail', 109, { [A]: 80 }, 81, { [A]: 80 }],
    ['none', 'retail', 99, {}, null, {}],
  ] as const)('%s', (_rule, priceKind, retailOfB, quotes, ofProduct, history) => {
    const line = lineOf({
      skuState: matrixOf({ [A]: { history: 50 }, [B]: 1 }),
      skus: skusOf({ [A]: { retailPrice: 99 }, [B]: { retailPrice: retailOfB } }),
      linePricing: { entered: 90, history: 50 },
    })
    const request = {
      ...line,
      skuState: line.skuState ?? matrixOf({}),
      priceKind,
      skuLatestQuotedPriceByBusinessId: new Map(Object.entries(quotes)),
      productLatestQuotedPrice: ofProduct,
    }
    const patch = resolvePartnerQuotePatchForCartItem(request)
    if (!patch) throw new Error('nothing to patch')
    applyPartnerQuotePatchToCartItem(line, patch)
    expect(cellsOf(line.skuState, 'history')).toEqual(history)
    expect(line.linePricing).toEqual({ entered: 90 })
    // Resolving the result again must find nothing to do. The emptied `linePricing` matters: the
    // null in the patch is not undefined and would count as a price still to be removed.
    expect(
      resolvePartnerQuotePatchForCartItem({ ...request, ...patch, linePricing: {} }),
    ).toBeNull()
  })

  // A quote that is gone removes the old price with null; an equal one needs no patch.
  it.each([
    [60, undefined, { history: null }],
    [60, 60, undefined],
    [60, 65, { history: 65 }],
    [undefined, undefined, undefined],
  ])('on a line without colours: %s, then %s', (history, quote, linePricing) => {
    const patch = resolvePartnerQuotePatchForCartItem({
      skuState: { mode: 'single' },
      linePricing: { history },
      defaultSkuBusinessId: 'sku',
      skuLatestQuotedPriceByBusinessId: new Map([['sku', quote ?? null]]),
    })
    expect(patch?.linePricing).toEqual(linePricing)
  })

  it('leave alone what was edited or removed meanwhile', () => {
    const line = lineOf({ skuState: matrixOf({ [A]: { entered: 75, quantity: 3 } }) })
    // The patch still knows a size that the line has lost, and applying it must not bring that
    // back.
    const skuState = matrixOf({ [A]: { history: 80 }, [B]: { history: 80 } })
    applyPartnerQuotePatchToCartItem(line, { skuState })
    expect(line.skuState).toEqual(matrixOf({ [A]: { entered: 75, quantity: 3, history: 80 } }))
  })
})

/*
 * Checks that a price typed on a cart line or in its cells goes out per piece, or is refused with
 * nothing written. Both setters are the same recording function, so `written` holds the arguments
 * of their calls in order, and an empty list proves that a case wrote nothing through them. The
 * shared fixtures are a line in packs of 12 and a shirt whose two cells cost differently. The last
 * test builds a line in the real store instead, because a new product's draft takes the prices and
 * the setters stay idle.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { beforeEach, describe, expect, it, test } from 'vitest'
import type { CartItem } from '../../line'
import { createEmptyPurchaseProductDraft } from '../../purchaseDraft/draft'
import { purchaseDraftToAddCartParams } from '../../purchaseDraft/handoff'
import { lineOf } from '../../testLines'
import { cartActionsOf } from '../stores/cartActions'
import { useCartStore } from '../stores/cartStore'
import { connectCarts } from '../stores/connectCarts'
import {
  commitAllocationArchiveRetailWrite,
  commitAllocationDealWrite,
  commitLineCostWrite,
  commitMatrixAllocationCostPricesBulk,
  commitMatrixAllocationCostWrite,
  mapCommitCostWriteToSetValue,
} from './priceCommits'

let written: unknown[]
beforeEach(() => {
  written = []
})
/**
 * Looks up `written` at the time of the call, so it fills the fresh list that each test gets.
 */
const write = (...args: readonly unknown[]) => void written.push(args)
const setters = { setLineDealPrice: write, setAllocationPrices: write }

const box = { isPackPrice: true, packRatio: 12 }
/**
 * The cells differ on purpose: 10 is already the price of the first cell and of the shirt line,
 * but not of the second.
 */
const skuState = matrixOf({
  '红/S': { entered: 10, quantity: 1 },
  '红/M': { entered: 12, quantity: 1 },
})
/**
 * Keys come from the built matrix, so no test spells them out. The last test can use `S` on
 * another line because it adds the same colour and size.
 */
const [S = '', M = ''] = Object.keys(skuState.allocations)
const shirt = lineOf({ specMode: 'multi', skuState, linePricing: { entered: 10 } })

describe('a cost for the whole line', () => {
  // The last column is the one call expected at the setter, or undefined for none. A pack price of
  // 120 at 12 a pack arrives as 10.
  test.each<[string, CartItem | undefined, number | null, object, unknown]>([
    ['per pack', lineOf(box), 120, { ok: true, changed: true }, ['line', 10]],
    ['no line', undefined, 1, { ok: false, reason: 'missing_item' }, undefined],
    ['nothing typed', lineOf(), null, { ok: true, changed: false }, undefined],
    [
      'the price it has',
      lineOf({ linePricing: { entered: 8 } }),
      8,
      { ok: true, changed: false },
      undefined,
    ],
    ['a price that only some cells have', shirt, 10, { ok: true, changed: true }, ['line', 10]],
  ])('%s', (_name, item, price, result, call) => {
    expect(commitLineCostWrite({ item, price, ...setters })).toEqual(result)
    expect(written).toEqual(call ? [call] : [])
  })
})

test.each([Number.NaN, Number.POSITIVE_INFINITY, -1, 1e11])('%s is no price', (price) => {
  const cells = { item: shirt, allocationKeys: [S], price, ...setters }
  // The second call has no line and still answers `invalid_price`, since that function checks the
  // shared price before it looks for the line.
  const results = [
    commitLineCostWrite({ item: shirt, price, ...setters }),
    commitMatrixAllocationCostWrite({ ...cells, item: undefined }),
    commitAllocationDealWrite(cells),
    commitAllocationArchiveRetailWrite(cells),
  ]
  expect(results).toMatchObject([
    { reason: 'invalid_price' },
    { reason: 'invalid_price' },
    { error: 'invalid_value' },
    { error: 'invalid_value' },
  ])
  expect(written).toEqual([])
})

describe('prices of cells', () => {
  it('at cost are written together, where they differ', () => {
    const commit = (pricesByAllocationKey: Record<string, number | null>, item = shirt) =>
      commitMatrixAllocationCostPricesBulk({ item, pricesByAllocationKey, ...setters })
    // One unknown key refuses the whole map, although the other cell could have been priced.
    expect(commit({ [S]: 5, gone: 5 })).toEqual({ ok: false, reason: 'missing_item' })
    expect(commit({ [S]: null })).toEqual({ ok: true, changed: false })
    expect(commit({ [S]: 10, [M]: 12 })).toEqual({ ok: true, changed: false })
    const refusal = commit({ [S]: 5 }, lineOf())
    expect(mapCommitCostWriteToSetValue(refusal)).toEqual({ ok: false, error: 'matrix_required' })
    expect(written).toEqual([])
    // The first cell already costs 10, so only the second, going from 12 to 10, is in the call.
    expect(commit({ [S]: 10, [M]: 10 })).toEqual({ ok: true, changed: true })
    const prices = { field: 'entered', pricesByAllocationKey: { [M]: 10 } }
    expect(written).toEqual([['line', { ...prices, pendingFocusColorId: '红' }]])
  })

  it('of a sale are written as typed, to cells that are still there', () => {
    const deal = (allocationKeys: readonly string[], price: number | null) =>
      commitAllocationDealWrite({ item: { ...shirt, ...box }, allocationKeys, price, ...setters })
    // An empty list of cells is refused just like a cell that is gone.
    expect([deal([], 1), deal(['gone'], 1)]).toMatchObject([
      { error: 'stale_price_target' },
      { error: 'stale_price_target' },
    ])
    expect([deal([S], null), written]).toEqual([undefined, []])
    // 120 a pack is 10 a piece. The first cell has that price already and is written all the same:
    // unlike the cost write, this one doesn't compare.
    deal([S, M], 120)
    expect(written).toMatchObject([['line', { pricesByAllocationKey: { [S]: 10, [M]: 10 } }]])
  })
})

it('prices the cells of a new product through its draft', () => {
  connectCarts()
  const draft = createEmptyPurchaseProductDraft({ productBusinessId: 'new', productCode: 'N1' })
  const store = useCartStore.getState()
  const { itemId } = cartActionsOf('purchase').addNewProductDraftToCart(
    purchaseDraftToAddCartParams({ ...draft, spuCostPrice: 8 }),
  )
  store.setItemSpecMode('purchase', itemId, 'multi')
  store.addColorToItem('purchase', itemId, { id: '红', name: '红' })
  store.addSizeToItem('purchase', itemId, { id: 'S', name: 'S', sortOrder: 0 })
  // Reads the store anew on each call, so the second commit and the checks see the line as the
  // commit before left it.
  const line = () => useCartStore.getState().carts.purchase.byId[itemId]
  const cells = { allocationKeys: [S], ...setters }
  expect(commitMatrixAllocationCostWrite({ ...cells, item: line(), price: 20 })).toMatchObject({
    changed: true,
  })
  commitAllocationArchiveRetailWrite({ ...cells, item: line(), price: 50 })
  const { pricing } = line()?.purchaseNewProductDraft ?? {}
  expect(pricing?.matrix.allocations[S]).toMatchObject({ archiveRetailPrice: 50 })
  expect(line()).toMatchObject({ pendingFocusColorId: '红' })
  // Both prices went into the draft, so neither setter was called.
  expect(written).toEqual([])
})

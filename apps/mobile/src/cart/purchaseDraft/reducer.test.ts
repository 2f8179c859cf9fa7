/*
 * Replays lists of actions through the reducer and compares what the draft then holds. Most cases
 * start from one of two shared records, a new single-spec draft or a grid of two colours and one
 * size, and read the cells back as cost and retail pairs keyed by colour and size name. Refusals
 * are checked by identity, because callers take the very same record to mean that nothing changed.
 */
import { matrixOf, quantitiesOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import { createEmptyPurchaseProductDraft, type PurchaseProductDraft } from './draft'
import { matrixPricingToFormSkus } from './matrixPricing'
import { type PurchaseDraftAction, purchaseProductDraftReducer } from './reducer'
import { applyColorTotalDeltaToDraft } from './specEdits'

const EMPTY = createEmptyPurchaseProductDraft({ productBusinessId: 'new' })
/**
 * Folds the actions from left to right, so each one sees the draft that the one before it left.
 */
const run = (draft: PurchaseProductDraft, ...actions: readonly PurchaseDraftAction[]) =>
  actions.reduce(purchaseProductDraftReducer, draft)

/**
 * Id and name are the same text, so a test can address a cell by the names under which `pricesOf`
 * lists it.
 */
const color = (name: string) => ({ type: 'ADD_COLOR', color: { id: name, name } }) as const
const size = (name: string) => ({ type: 'ADD_SIZE', size: { id: name, name } }) as const
const MULTI = { type: 'SET_SPEC_MODE', specMode: 'multi' } as const
const SINGLE = { type: 'SET_SPEC_MODE', specMode: 'single' } as const
/**
 * MULTI has to come first, as a single draft refuses colours and sizes. The result has two cells,
 * 红/M and 蓝/M.
 */
const GRID = run(EMPTY, MULTI, color('红'), color('蓝'), size('M'))

/**
 * Goes through the form rows, so it also covers how uniform prices and a cell's own prices come
 * together. It throws on a draft in single mode, whose `pricing` is null, instead of comparing an
 * empty list.
 */
const pricesOf = (draft: PurchaseProductDraft) => {
  if (!draft.pricing) throw new Error('the draft has no cells')
  const rows = matrixPricingToFormSkus(draft.pricing, 'K1')
  return Object.fromEntries(
    rows.map((row) => [`${row.colorName}/${row.sizeName}`, [row.costPrice, row.retailPrice]]),
  )
}
/**
 * A cost typed by the user, as `source` is left out. Only cells of size M can be reached with it.
 */
const costOf = (colorId: string, value: number, suggestedRetailPrice?: number) =>
  ({
    type: 'SET_ALLOCATION_PRICE',
    field: 'costPrice',
    colorId,
    sizeId: 'M',
    value,
    suggestedRetailPrice,
  }) as const

describe('without colours and sizes', () => {
  // The first SINGLE stashes nothing, since the grid has no colour or size. The second MULTI
  // therefore builds its prices from the 40 typed in between, and the last SINGLE finds that cost
  // still on the style.
  it('a look at them forgets no price that was typed since the last one', () => {
    const cost = { type: 'UNIFY_DEAL_COST', value: 40 } as const
    const { spuCostPrice } = run(EMPTY, MULTI, SINGLE, cost, MULTI, SINGLE)
    expect(spuCostPrice).toBe(40)
  })

  // In the second row the cost of 12 first brings a retail price of 25; the cost of 0 then takes
  // it away, although no suggestion came with it.
  it.each([
    ['a cost suggests the retail price', [{ value: 12, suggestedRetailPrice: 25 }], 25],
    ['a gift has none', [{ value: 12, suggestedRetailPrice: 25 }, { value: 0 }], null],
  ])('%s', (_rule, costs, retail) => {
    const actions = costs.map((cost) => ({ type: 'SET_SPU_COST', ...cost }) as const)
    expect(run(EMPTY, ...actions).spuRetailPrice).toBe(retail)
  })

  it('a retail price that was typed stays', () => {
    const typed = run(EMPTY, { type: 'SET_SPU_RETAIL', value: 30 })
    const suggestion = { value: 12, suggestedRetailPrice: 25 }
    expect(run(typed, { type: 'SET_SPU_COST', ...suggestion }).spuRetailPrice).toBe(30)
    // A sync may write null, which is refused from a user. The flag stays set, so later costs
    // still bring no suggestion to this single draft.
    const cleared = run(typed, { type: 'SET_SPU_RETAIL', value: null, source: 'sync' })
    expect(cleared).toMatchObject({ spuRetailPrice: null, retailManuallyEdited: true })
  })
})

describe('with colours and sizes', () => {
  // The first cost gives both cells 39, which makes 39 the retail price of the style. The later 79
  // belongs to 红/M alone, so 红/L and 绿/M are created at 20 and 39.
  it('a retail price suggested for the cost of one cell survives new sizes and colours', () => {
    const styled = run(GRID, { type: 'SET_SPU_COST', value: 20, suggestedRetailPrice: 39 })
    const grown = run(styled, costOf('红', 40, 79), size('L'), color('绿'))
    expect(pricesOf(grown)).toMatchObject({ '红/M': [40, 79], '红/L': [20, 39], '绿/M': [20, 39] })
  })

  it('a cost for the line spares cells with their own, one for all does not', () => {
    const own = run(GRID, { type: 'SET_SPU_COST', value: 50 }, costOf('红', 80))
    expect(pricesOf(own)).toEqual({ '红/M': [80, null], '蓝/M': [50, null] })
    // 红 typed its own 80, so the new line cost of 55 reaches only 蓝.
    const raised = run(own, { type: 'SET_SPU_COST', value: 55 })
    expect(pricesOf(raised)).toEqual({ '红/M': [80, null], '蓝/M': [55, null] })
    const levelled = run(own, { type: 'UNIFY_DEAL_COST', value: 55 })
    expect(pricesOf(levelled)).toEqual({ '红/M': [55, null], '蓝/M': [55, null] })
    expect(levelled).toMatchObject({ spuCostPrice: 55, pricing: { overrides: {} } })
  })

  it('a colour added after the price costs what the others cost', () => {
    const priced = run(GRID, { type: 'UNIFY_DEAL_COST', value: 50, suggestedRetailPrice: 75 })
    expect(pricesOf(run(priced, color('白')))).toEqual({
      '红/M': [50, 75],
      '蓝/M': [50, 75],
      '白/M': [50, 75],
    })
    // The 75 was suggested and not typed, so the next suggestion of 60 may replace it.
    const cheaper = { type: 'UNIFY_DEAL_COST', value: 40, suggestedRetailPrice: 60 } as const
    expect(pricesOf(run(priced, cheaper, color('白')))['红/M']).toEqual([40, 60])
  })

  it('a retail price set on a cell survives new costs', () => {
    // The same action aimed at the other field: 99 becomes the retail price of 红/M.
    const retail = { ...costOf('红', 99), field: 'archiveRetailPrice' } as const
    const draft = run(GRID, retail, costOf('红', 50, 75), costOf('蓝', 50, 75))
    expect(pricesOf(draft)).toEqual({ '红/M': [50, 99], '蓝/M': [50, 75] })
    // A cost of 0 clears the suggested 75 of 蓝, but not the typed 99 of 红.
    const free = run(draft, { type: 'UNIFY_DEAL_COST', value: 0 })
    expect(pricesOf(free)).toEqual({ '红/M': [0, 99], '蓝/M': [0, null] })
  })

  it('both modes keep what they held', () => {
    // 2.7 pieces are cut to 2, not rounded to 3.
    const counted = {
      type: 'SET_ALLOCATION_QTY',
      colorId: '红',
      sizeId: 'M',
      quantity: 2.7,
    } as const
    const draft = run(GRID, counted, costOf('红', 80), SINGLE, {
      type: 'SET_LINE_QUANTITY',
      quantity: 7,
    })
    expect(draft).toMatchObject({ specMode: 'single', lineQuantity: 7, pricing: null })
    // The cells come back from the stash with their 2 pieces and the cost of 80, while the 7 of
    // the single line waits beside them.
    const back = run(draft, MULTI)
    expect(back).toMatchObject({ lineQuantity: 7, pricingStash: null, isExpanded: true })
    expect(back.pricing && quantitiesOf(back.pricing.matrix)).toEqual({ '红/M': 2, '蓝/M': 0 })
    expect(pricesOf(back)['红/M']).toEqual([80, null])
    expect(run(back, SINGLE).lineQuantity).toBe(7)
  })

  it('the total of a colour moves all its sizes', () => {
    // The delta counts for each size: 2 gives M and L two pieces each, four for the colour.
    const two = applyColorTotalDeltaToDraft(run(GRID, size('L')), '红', 2)
    expect(two.pricing && quantitiesOf(two.pricing.matrix)).toEqual({
      '红/M': 2,
      '红/L': 2,
      '蓝/M': 0,
      '蓝/L': 0,
    })
    // The cells of 红 are at 0 already, so there is nothing to take away.
    expect(applyColorTotalDeltaToDraft(GRID, '红', -1)).toBe(GRID)
  })
})

it('a refused edit gives back the same record', () => {
  const locked = {
    ...GRID,
    pricing: GRID.pricing && {
      ...GRID.pricing,
      matrix: matrixOf({ '红/M': 1, '蓝/M': 1 }, { lockedColorIds: ['红'] }),
    },
  }
  // Among the reasons are a mode that is already set, a price that is null or too large, a colour
  // in single mode, a line quantity in multi mode, an unknown colour, a name that is taken once
  // trimmed, and a locked colour.
  const refused: readonly (readonly [PurchaseProductDraft, PurchaseDraftAction])[] = [
    [EMPTY, SINGLE],
    [EMPTY, { type: 'SET_SPU_COST', value: null }],
    [EMPTY, { type: 'SET_SPU_COST', value: 100_000_000_000 }],
    [EMPTY, { type: 'SET_SPU_RETAIL', value: null }],
    [EMPTY, color('红')],
    [{ ...EMPTY, specMode: 'multi' }, SINGLE],
    [GRID, color('红')],
    [GRID, { type: 'SET_LINE_QUANTITY', quantity: 2 }],
    [GRID, { type: 'SET_ALLOCATION_QTY', colorId: '白', sizeId: 'M', quantity: 1 }],
    [GRID, { type: 'RENAME_COLOR', colorId: '红', name: ' 蓝 ' }],
    [locked, { type: 'RENAME_COLOR', colorId: '红', name: '大红' }],
    [locked, { type: 'DELETE_COLOR', colorId: '红' }],
  ]
  for (const [draft, action] of refused) expect(run(draft, action)).toBe(draft)
  // The lock on 红 does not hold back 蓝, and the renamed colour keeps its place in the order.
  const renamed = run(locked, { type: 'RENAME_COLOR', colorId: '蓝', name: '天蓝' })
  expect(Object.keys(pricesOf(renamed))).toEqual(['红/M', '天蓝/M'])
})

it('a price set on a colour stays with it when that gets another name', () => {
  const rename = { type: 'RENAME_COLOR', colorId: '蓝', name: '天蓝' } as const
  // The 12 is a price of the cell's own, so the line cost of 9 must still pass it by after the
  // rename.
  const draft = run(GRID, size('L'), costOf('蓝', 12), rename, { type: 'SET_SPU_COST', value: 9 })
  expect(pricesOf(draft)).toMatchObject({ '红/M': [9, null], '天蓝/M': [12, null] })
})

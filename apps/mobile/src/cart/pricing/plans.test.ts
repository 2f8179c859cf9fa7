/*
 * Applies whole pricing plans to lines and checks either the price that results or the error that
 * comes back. The first group covers deal prices, on the line and in its cells; the second covers
 * new products, whose cost and retail price live in a draft. A plan changes the line it is given,
 * so the assertions read that line afterwards and later steps build on earlier ones.
 */
import type { ProductLinePricingPlan } from '@corvane/shared/ai'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import type { CartItem } from '../line'
import { toCartDisplayFields } from '../purchaseDraft/display'
import { seedPurchaseNewProductDraftFromCartItem } from '../purchaseDraft/seed'
import { applyAddColor } from '../spec/matrixEdits'
import { cellsOf, lineOf } from '../testLines'
import { calculateSceneCartLineAmount } from './amounts'
import { applyProductLinePricingPlan, type PricingPlanOptions } from './plans'

/**
 * Half of the cost on top, with no tail digit: 40 becomes 60, and 45 gives 67.5, which ends as 68.
 */
const MARKUP = { markupRatePercent: 50, tailDigit: null }

const apply = (line: CartItem, plans: ProductLinePricingPlan, options?: PricingPlanOptions) =>
  applyProductLinePricingPlan(line, plans, 'apparel', MARKUP, options)

const all = (
  role: ProductLinePricingPlan[number]['role'],
  kind: 'set' | 'delta' | 'percent',
  value: number,
) => ({ scope: 'all', role, price: { kind, value } }) as const
/**
 * Carries no value, because the figure follows from the cost and `MARKUP`.
 */
const markup = { scope: 'all', role: 'archiveRetail', price: { kind: 'markup' } } as const

describe('the deal price of a line', () => {
  const layers = { history: 50, catalog: 60 }
  // A number as the outcome is the entered price per piece after success; a string is the error.
  // The change of 5 starts at the last deal of 50 and not at the catalogue's 60, which gives 55. A
  // pack price of 120 with 12 in a pack is stored as 10. Of two plans, the second starts from the
  // result of the first: 100 less 10 percent is 90.
  it.each<[string, Partial<CartItem>, ProductLinePricingPlan, PricingPlanOptions, number | string]>(
    [
      ['is set', {}, [all('saleDeal', 'set', 90)], { dealBasePending: true }, 90],
      ['starts at the last deal', { linePricing: layers }, [all('saleDeal', 'delta', 5)], {}, 55],
      [
        'goes on from the plan before',
        {},
        [all('saleDeal', 'set', 100), all('saleDeal', 'percent', -10)],
        {},
        90,
      ],
      [
        'waits for the last deal',
        { linePricing: layers },
        [all('saleDeal', 'percent', -10)],
        { dealBasePending: true },
        'price_base_pending',
      ],
      ['needs a start', {}, [all('saleDeal', 'delta', 5)], {}, 'price_base_missing'],
      [
        'is never negative',
        { linePricing: layers },
        [all('saleDeal', 'delta', -200)],
        {},
        'price_below_zero',
      ],
      [
        'is said per pack',
        { isPackPrice: true, packRatio: 12 },
        [all('saleDeal', 'set', 120)],
        {},
        10,
      ],
      [
        'or per piece',
        { isPackPrice: true, packRatio: 12 },
        [{ ...all('saleDeal', 'set', 120), unit: 'piece' }],
        {},
        120,
      ],
      [
        'has no packs without a ratio',
        {},
        [{ ...all('saleDeal', 'set', 120), unit: 'pack' }],
        {},
        'pack_ratio_missing',
      ],
      [
        'does not exist in a transfer',
        { scene: 'inventoryTransfer' },
        [all('saleDeal', 'set', 9)],
        {},
        'price_role_unavailable:saleDeal',
      ],
      [
        'is no archive price',
        {},
        [all('archiveRetail', 'set', 9)],
        {},
        'price_role_unavailable:archiveRetail',
      ],
      ['is no markup', {}, [{ ...markup, role: 'saleDeal' }], {}, 'markup_requires_retail'],
      [
        'has cells only with colours',
        {},
        [{ scope: 'cells', role: 'saleDeal', cells: [{ axis1Value: '黑', value: 9 }] }],
        {},
        'price_cell_requires_matrix',
      ],
    ],
  )('%s', (_rule, fields, plans, options, outcome) => {
    const line = lineOf(fields)
    const result = apply(line, plans, options)
    expect(result.ok ? line.linePricing?.entered : result.error).toBe(outcome)
  })

  it('goes to the cells that are named, or to all and to those that are added later', () => {
    const line = lineOf({ specMode: 'multi', skuState: matrixOf({ '黑/M': 1, '白/M': 1 }) })
    // The size is said as M码 and the colour below as 白色, though the cells are called M and 白: the
    // names need not match to the letter.
    const priceOf = (axis1Value: string): ProductLinePricingPlan => [
      { scope: 'cells', role: 'saleDeal', cells: [{ axis1Value, axis2Value: 'M码', value: 9 }] },
    ]
    expect(apply(line, priceOf('白色'))).toEqual({ ok: true })
    expect(cellsOf(line.skuState, 'entered')).toEqual({ '白/M': 9 })
    // The colour that was priced is also the one to be focused.
    expect(line.pendingFocusColorId).toBe('白')
    expect(apply(line, priceOf('绿'))).toEqual({ ok: false, error: 'price_cell_unresolved' })
    expect(apply(line, [all('saleDeal', 'set', 60)])).toEqual({ ok: true })
    // Added after the plan ran, yet it has to come out at 60 like the others, which shows that a
    // price for all outlives the cells it was set on.
    applyAddColor(line, { id: '绿', name: '绿' })
    expect(cellsOf(line.skuState, 'entered')).toEqual({ '黑/M': 60, '白/M': 60, '绿/M': 60 })
  })
})

describe('a new product', () => {
  // Neither cost nor retail price is known, so a markup has nothing to start from until a plan
  // brings a cost.
  const catalogDraft = {
    spuCostPrice: null,
    spuRetailPrice: null,
    retailManuallyEdited: false,
    singleOpeningQuantity: 0,
    pricing: null,
    pricingStash: null,
  }

  it('is sold with a retail price that follows from the cost set beside it', () => {
    const draft = { productBusinessId: 'new', productCode: 'K1', catalogDraft }
    const line = lineOf({ isNewProductDraft: true, salesNewProductDraft: draft })
    // The markup stands first but needs the cost of 40 that follows it, so the order in the list
    // must not decide: 40 and half of it make 60.
    expect(apply(line, [markup, all('catalogCost', 'set', 40)])).toEqual({ ok: true })
    expect(line.salesNewProductDraft?.catalogDraft).toMatchObject({
      spuCostPrice: 40,
      spuRetailPrice: 60,
      retailManuallyEdited: true,
    })
    expect([line.retailPrice, calculateSceneCartLineAmount(line)]).toEqual([60, 60])
    // Reuses `draft` as it was at the start, which works only because the first run replaced the
    // draft on the line and left this object alone.
    expect(apply(lineOf({ ...line, salesNewProductDraft: draft }), [markup])).toEqual({
      ok: false,
      error: 'markup_cost_missing',
    })
  })

  // The last two columns are the expected cost and retail price. When only a cost of 45 is set,
  // the retail price follows by markup to 68. When a retail price is said, that one counts: 80
  // less 10 percent is 72, whatever the cost of 30 would give.
  it.each<[string, ProductLinePricingPlan, number, number]>([
    ['with the shop’s markup on its cost', [all('purchaseCost', 'set', 45)], 45, 68],
    ['and sells at what was said', [all('purchaseCost', 'set', 35), markup], 35, 53],
    [
      'or at a change of that',
      [
        all('purchaseCost', 'set', 30),
        all('archiveRetail', 'set', 80),
        all('archiveRetail', 'percent', -10),
      ],
      30,
      72,
    ],
  ])('is bought %s, also in a colour that is added later', (_, plans, cost, retail) => {
    const line = lineOf({
      scene: 'purchase',
      specMode: 'multi',
      isNewProductDraft: true,
      linePricing: { entered: 30 },
      skuState: matrixOf({ '黑/M': 1 }),
    })
    // Seeding reads the line, so its entered price and cells have to be in place before.
    line.purchaseNewProductDraft = seedPurchaseNewProductDraftFromCartItem(line, MARKUP)
    expect(apply(line, plans)).toEqual({ ok: true })
    applyAddColor(line, { id: '蓝', name: '蓝' })
    // The prices of a new product in a purchase are written to its draft, so they are read through
    // the display fields and not from the line's own cells.
    const shown = toCartDisplayFields(line)
    expect(cellsOf(shown?.skuState, 'entered')).toEqual({ '黑/M': cost, '蓝/M': cost })
    expect(cellsOf(shown?.skuState, 'archiveRetailPrice')).toEqual({
      '黑/M': retail,
      '蓝/M': retail,
    })
  })
})

/*
 * Checks how a purchase turns its lines into retail prices, from the target of each line to the
 * SKUs that have to be updated. `planOf` makes the plan for a single product, and the first group
 * of tests looks at its mode and price, at the updates listed from it and at whether anything is
 * left to apply. The tests after it start from a cart instead: what a line says of its cells, and
 * where the user may edit the price. All work on plain values, without a database.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import { createEmptyPurchaseProductDraft } from '../../cart/purchaseDraft/draft'
import {
  resolvePurchaseAllocationRetailTarget,
  resolvePurchaseCartRetailDisplay,
  resolvePurchaseRetailScope,
} from '../../cart/purchaseDraft/retailIntent'
import { lineOf } from '../../cart/testLines'
import {
  buildPurchaseRetailWritebackPlansFromLines,
  listPurchaseRetailSkuUpdates,
  purchaseRetailWritebackPlanNeedsApply,
  stampPurchaseWritebackLineRetailTargets,
  uniqueProductBusinessIdsFromCart,
} from './retailWriteback'

/**
 * With this setting a cost of 40 gives 58, the figure expected wherever no price was set by hand.
 */
const MARKUP = { markupRatePercent: 50, tailDigit: 8 }

/** Lines of one product, by SKU: what was set by hand, else what the cost of 40 makes. */
function planOf(
  targets: readonly (readonly [sku: string, target?: number])[],
  { retail, shape = 'uniform' }: { retail?: number; shape?: 'uniform' | 'mixed' } = {},
) {
  // An entry without a second element leaves `targetRetailPrice` undefined, which sends the line
  // to the markup.
  const lines = targets.map(([skuBusinessId, targetRetailPrice]) => ({
    productBusinessId: 'shirt',
    skuBusinessId,
    targetRetailPrice,
    unitPrice: 40,
  }))
  // Without `retail` the product counts as unpriced; the result is undefined if no plan was made.
  return buildPurchaseRetailWritebackPlansFromLines(
    lines,
    MARKUP,
    new Map([['shirt', retail]]),
    new Map([['shirt', shape]]),
  ).get('shirt')
}

describe('a purchase gives a retail price', () => {
  // Each row has a title, the targets by SKU, what the catalogue holds, and the mode and product
  // price expected. The two rows around 59.99 mark the border: 59.994 and 59.996 round to
  // different cents, 59.991 and 59.994 to the same.
  it.each([
    ['to all SKUs alike', [['red'], ['blue']], {}, 'uniform_cascade', 58],
    [
      'of two lines the dearer',
      [
        ['red', 50],
        ['red', 60],
      ],
      {},
      'uniform_cascade',
      60,
    ],
    [
      'to each its own',
      [
        ['red', 59.994],
        ['blue', 59.996],
      ],
      {},
      'per_sku',
      59.996,
    ],
    [
      'one for differences below a cent',
      [
        ['red', 59.991],
        ['blue', 59.994],
      ],
      {},
      'uniform_cascade',
      59.994,
    ],
    [
      'to each where the catalogue has several',
      [['red'], ['blue']],
      { shape: 'mixed' },
      'per_sku',
      58,
    ],
  ] as const)('%s', (_, targets, catalogue, mode, spuTarget) => {
    expect(planOf(targets, catalogue)).toMatchObject({ mode, spuTarget })
  })

  it('only to products without one', () => {
    // 0 is a price that the shop has, so the purchase must not replace it.
    expect(planOf([['red']], { retail: 0 })).toBeUndefined()
  })

  it('to the SKUs that have another', () => {
    const skus = [
      { businessId: 'red', retailPrice: 60 },
      { businessId: 'blue', retailPrice: null },
    ]
    // Only red was bought, yet blue gets 60 too, as a cascade reaches every SKU it is handed.
    const cascade = planOf([['red', 60]])
    const own = planOf([
      ['red', 60],
      ['blue', 70],
    ])
    // Narrows both plans for the type checker, and fails with a clear message if one wasn't made.
    if (!cascade || !own) throw new Error('both products lack a price')
    const updated = (plan: typeof own) =>
      listPurchaseRetailSkuUpdates(plan, skus).map(({ sku, retailPrice }) => [
        sku.businessId,
        retailPrice,
      ])
    expect([updated(cascade), updated(own)]).toEqual([[['blue', 60]], [['blue', 70]]])

    const done = [
      { businessId: 'red', retailPrice: 60 },
      { businessId: 'blue', retailPrice: 70 },
    ]
    expect(purchaseRetailWritebackPlanNeedsApply(own, 70, done)).toBe(false)
    // Without red among the known SKUs its target has nowhere to go, so the plan counts as
    // unapplied. A cascade asks only about the SKUs it is given, as the next check shows.
    expect(purchaseRetailWritebackPlanNeedsApply(own, 70, done.slice(1))).toBe(true)
    expect(purchaseRetailWritebackPlanNeedsApply(cascade, 60, done.slice(0, 1))).toBe(false)
    // The SKU is right already, but a product without a price is enough to need the plan.
    expect(purchaseRetailWritebackPlanNeedsApply(cascade, null, done.slice(0, 1))).toBe(true)
  })
})

it('a line says the retail price of its cells, and 0 where it says none', () => {
  const skuState = matrixOf({
    '红/M': { archiveRetailPrice: 88, entered: 40 },
    '蓝/M': { entered: 40 },
  })
  const cart = [lineOf({ id: 'a', scene: 'purchase', specMode: 'multi', skuState })]
  // The lines have the cart line's id but another product id, so the match must come from the id.
  const lines = ['红', '蓝'].map((colorName) => ({
    id: 'a',
    productBusinessId: 'product',
    colorName,
    sizeName: 'M',
  }))
  const stamped = stampPurchaseWritebackLineRetailTargets(cart, lines)
  expect(stamped.map((line) => line.targetRetailPrice)).toEqual([88, 0])
  // The same two cells with the markup applied: blue, which was stamped 0, now gets 58 from its
  // cost of 40.
  const targets = Object.values(skuState.allocations).map((cell) =>
    resolvePurchaseAllocationRetailTarget(cell, {}, MARKUP),
  )
  expect(targets).toEqual([88, 58])
  expect(uniqueProductBusinessIdsFromCart([...cart, ...cart])).toEqual(['product'])
})

it('the retail price is edited of new products only, and by cell where cells differ', () => {
  expect(resolvePurchaseCartRetailDisplay(lineOf())).toEqual({ showRetailEditor: false })
  const draft = createEmptyPurchaseProductDraft({ productBusinessId: 'new', spuRetailPrice: 9 })
  const line = lineOf({ isNewProductDraft: true, purchaseNewProductDraft: draft })
  expect(resolvePurchaseCartRetailDisplay(line)).toMatchObject({ retailIntent: { value: 9 } })
  const cells = { '红/M': { quantity: 1, entered: 5 }, '蓝/M': { quantity: 1, entered: 6 } }
  const scopeOf = (specMode: 'single' | 'multi') =>
    resolvePurchaseRetailScope({ specMode, skuState: matrixOf(cells) })
  // The same cells, entered at 5 and 6, are priced by cell only if the product is split into SKUs.
  expect([scopeOf('single'), scopeOf('multi')]).toEqual(['row', 'perAllocation'])
})

/*
 * Checks the planning of changes to a list without a store: lines and a change go in, and a plan
 * or an error comes out. The helpers build changes that aim at all lines, and `outcome` shortens a
 * plan to pairs of line id and new value, or to the bare error. That lets one table hold successes
 * and refusals side by side.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { expect, it } from 'vitest'
import type { CartItem } from '../../cart/line'
import { lineOf } from '../../cart/testLines'
import { prepareScopedCartChanges, type ScopedCartChange } from './scopedChanges'

const ALL = { scope: 'all' } as const

/**
 * The id is also the product code, so a line is recognised by the same letter in a plan and in a
 * message.
 */
const returned = (id: string, fields: Partial<CartItem> = {}) =>
  lineOf({ id, productCode: id, scene: 'purchaseReturn', ...fields })

const priced = (id: string, entered: number) => returned(id, { linePricing: { entered } })

const price = (operation: 'delta' | 'set', value: number): ScopedCartChange => ({
  kind: 'price',
  params: { collectionRef: 'purchaseReturn', target: ALL, operation, value },
})

const quantity = (kind: 'set_all' | 'set_single', value: number): ScopedCartChange => ({
  kind: 'quantity',
  params: {
    collectionRef: 'purchaseReturn',
    target: ALL,
    quantityPlan: { kind, quantity: value },
  },
})

const restore: ScopedCartChange = {
  kind: 'restoreBook',
  params: { collectionRef: 'inventoryCheck', target: ALL },
}

/** What each line becomes, by one of its fields. */
function outcome(lines: readonly CartItem[], change: ScopedCartChange) {
  // A removed line keeps its null, as `candidate &&` stops there. For a change of price the second
  // value is the price entered, otherwise the quantity.
  const result = prepareScopedCartChanges(lines, change)
  return result.ok
    ? result.plan.map(({ itemId, candidate }) => [
        itemId,
        candidate &&
          (change.kind === 'price' ? candidate.linePricing?.entered : candidate.quantity),
      ])
    : result.error
}

it('changes the prices that there are, and names the goods without one', () => {
  const lines = [priced('a', 10), returned('b'), priced('c', 20)]
  const change = prepareScopedCartChanges(lines, price('delta', 5))
  // A delta has nothing to start from on b, so b is named as skipped and is missing from the plan:
  // 10 and 20 become 15 and 25.
  expect(change).toMatchObject({ ok: true, skipped: ['b'] })
  expect(outcome(lines, price('delta', 5))).toEqual([
    ['a', 15],
    ['c', 25],
  ])
  // Setting a price needs no earlier one, so b is in the plan too.
  expect(outcome(lines, price('set', 9))).toHaveLength(3)
  // The plan holds new candidates; the lines passed in keep their price of 10.
  expect(lines[0]?.linePricing).toEqual({ entered: 10 })
})

/**
 * One piece each in two colours, so a single quantity doesn't say which of them is meant.
 */
const split = returned('m', { specMode: 'multi', skuState: matrixOf({ '红/M': 1, '黑/M': 1 }) })

// The refusals show that a plan is all or nothing. With a plain line and a split one, a single
// quantity fails for both, and a book quantity of -1 in the second row also stops the first, whose
// 4 would be fine. The message counts rows from 1. Naming the same line twice is refused as well,
// not merged into one removal.
it.each<[string, readonly CartItem[], ScopedCartChange, unknown]>([
  ['counts anew', [returned('a')], quantity('set_all', 5), [['a', 5]]],
  [
    'asks of which colour',
    [returned('a'), split],
    quantity('set_single', 5),
    'needs_spec_selection',
  ],
  ['removes', [returned('a'), returned('b')], { kind: 'remove', lineRefs: ['b'] }, [['b', null]]],
  [
    'knows no line twice',
    [returned('a')],
    { kind: 'remove', lineRefs: ['a', 'a'] },
    'stale_lineRef',
  ],
  ['clears nothing twice', [], { kind: 'clear' }, 'empty_collection'],
  [
    'brings the book back',
    [lineOf({ scene: 'inventoryCheck', quantity: 9, bookQuantitySnapshot: 4 })],
    restore,
    [['line', 4]],
  ],
  [
    'restores nothing when one figure is wrong',
    [
      lineOf({ scene: 'inventoryCheck', bookQuantitySnapshot: 4 }),
      lineOf({ id: 'b', scene: 'inventoryCheck', bookQuantitySnapshot: -1 }),
    ],
    restore,
    'invalid_book_quantity:K1（第2行）',
  ],
])('%s', (_case, lines, change, expected) => {
  expect(outcome(lines, change)).toEqual(expected)
})

/*
 * Follows two stored drafts of one new product through the merge: as bare lines, as part of a
 * carts record read from storage, and on to the opening stock that is built from the merged line.
 * The two drafts at the top of the block serve both merge tests, while the refused merges make
 * lines of their own. The last test stands apart and covers the quantity shown for a parked order.
 */
import { describe, expect, it } from 'vitest'
import { buildSalesDraftOpeningStockInputs } from '../../bookkeeping/product/salesDraftCreation'
import { createEmptyCartsRecord, toCartSceneItems } from '../carts'
import { cellsOf, lineOf } from '../testLines'
import { resolveDraftDisplayQuantity } from './parkedOrder'
import { reconcilePersistedSalesDraftCartItems, reconcilePersistedSalesDraftCarts } from './restore'
import { salesDraftLine } from './testDrafts'

const ISSUE = '同款新品草稿无法安全合并，请确认规格后再结账'
const issuesOf = (lines: ReturnType<typeof reconcilePersistedSalesDraftCartItems>) =>
  lines.map((line) => line.salesDraftVoiceContext?.catalogResolutionIssue)

describe('two drafts of one product', () => {
  const first = salesDraftLine({
    id: 'first',
    sold: { '红/M': { quantity: 2, entered: 100 } },
    stock: { '红/M': 5, '蓝/XL': 4 },
  })
  // The code is k1 here and K1, the default, in the first draft: the two meet because codes are
  // compared in their canonical form.
  const second = salesDraftLine({
    id: 'second',
    productCode: 'k1',
    sold: { '红/M': { quantity: 1, entered: 120 }, '红/L': 3 },
    stock: { '红/M': 2 },
  })

  it('come back as one line, with the stock of colours that are not sold', () => {
    const other = lineOf({ id: 'other' })
    const [merged, ...rest] = reconcilePersistedSalesDraftCartItems([first, other, second])
    expect(rest).toEqual([other])
    // Quantity 6 is 2 + 1 of 红/M and 3 of 红/L; inventory 11 is 5 + 2 of 红/M and 4 of 蓝/XL.
    expect(merged).toMatchObject({ id: 'first', quantity: 6, inventory: 11 })
    if (!merged) return
    expect(cellsOf(merged.skuState, 'quantity')).toMatchObject({ '红/M': 3, '红/L': 3, '蓝/XL': 0 })
    // The first draft said 100 for this cell; the later draft's 120 counts.
    expect(cellsOf(merged.skuState, 'entered')).toEqual({ '红/M': 120 })
    // The price of a size that had none of its own.
    expect(cellsOf(merged.skuState, 'catalog')).toMatchObject({ '红/L': 99 })
    const stock = buildSalesDraftOpeningStockInputs(merged)
    // 红 has 5 + 2 = 7, all of it in M, as no stock was given for L.
    expect(stock.map(({ colorName, initialQty }) => [colorName, initialQty])).toEqual([
      ['红', 7],
      ['蓝', 4],
    ])
  })

  it.each([
    ['of which one has no colours', salesDraftLine({ id: 'second' })],
    ['of which nothing is sold', salesDraftLine({ id: 'second', sold: { '红/M': 0 } })],
  ])('%s stay and ask the user', (_, other) => {
    const unsold = salesDraftLine({ id: 'first', sold: { '红/M': 0 } })
    const mine = { ...unsold, salesDraftVoiceContext: { catalogResolutionIssue: 'mine' } }
    // A line that already has an issue keeps its own text; the standard one goes to the line
    // without.
    expect(issuesOf(reconcilePersistedSalesDraftCartItems([mine, other]))).toEqual(['mine', ISSUE])
  })

  it('are put together in the cart that is read from storage', () => {
    const empty = createEmptyCartsRecord()
    // The id "gone" has no line in byId and must not disturb the merge of the two around it.
    const sales = { ids: ['first', 'gone', 'second'], byId: { first, second } }
    const restored = reconcilePersistedSalesDraftCarts({ ...empty, sales })
    expect(toCartSceneItems(restored.sales).map(({ id }) => id)).toEqual(['first'])
    expect(restored.purchase).toBe(empty.purchase)
    expect(reconcilePersistedSalesDraftCarts(undefined)).toBeUndefined()
  })
})

it('a parked order shows packs where its lines do', () => {
  const lines = [
    lineOf({ quantity: 24, isPackPrice: true, packRatio: 12 }),
    lineOf({ quantity: 3 }),
  ]
  // 24 pieces at 12 to the pack show as 2, and the 3 loose pieces bring that to 5. A display
  // quantity given with the order goes before this sum.
  expect(resolveDraftDisplayQuantity({}, lines)).toBe(5)
  expect(resolveDraftDisplayQuantity({ displayQuantity: 12 }, lines)).toBe(12)
})

/*
 * Exercises the cart store through its public actions, together with the draft actions, the
 * purchase draft reducer and the repair of ids after a sync. Most cases open lines in a scene, run
 * an action and read the line back. Some compare records by identity, because screens rely on
 * unchanged lines keeping theirs. The store is one for the whole module, and only its carts are
 * emptied between cases.
 */
import { allCells } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { beforeEach, describe, expect, it, test } from 'vitest'
import { announceMergedRow } from '../../../services/sync/intents/repair/mergedRows'
import { rewireCartBusinessIds } from '../../../services/sync/products/openCarts'
import { createEmptyCartsRecord } from '../../carts'
import type { CartItem } from '../../line'
import { calculateSceneCartLineAmount } from '../../pricing/amounts'
import { commitPurchaseDraftReducerOnCart } from '../../purchaseDraft/cartCommits'
import { createEmptyPurchaseProductDraft } from '../../purchaseDraft/draft'
import { purchaseDraftToAddCartParams } from '../../purchaseDraft/handoff'
import { salesDraftLine } from '../../salesDraft/testDrafts'
import type { CartScene } from '../../scenes'
import { cellsOf, lineOf } from '../../testLines'
import { cartActionsOf } from './cartActions'
import { getCartSceneItems, useCartStore } from './cartStore'
import { noteAgreedTotal, readDiscount } from './cartTotal'
import { connectCarts } from './connectCarts'

/**
 * Good for calling actions, which stay the same functions. Its `carts` are those of this moment,
 * so state has to be read through `getState()`.
 */
const store = useCartStore.getState()
connectCarts()
// The state is merged: forms and counters live on from one case to the next.
beforeEach(() => useCartStore.setState({ carts: createEmptyCartsRecord() }))

/**
 * The ids are the positions '0', '1' and so on, unless a case gives its own.
 */
function open(scene: CartScene, ...lines: readonly Partial<CartItem>[]): void {
  store.replaceSceneItems(
    scene,
    lines.map((fields, index) => lineOf({ id: `${index}`, scene, ...fields })),
  )
}

/**
 * Fails the case by name when the line is missing, so callers needn't check for undefined.
 */
function lineAt(scene: CartScene, id = '0'): CartItem {
  return useCartStore.getState().carts[scene].byId[id] ?? expect.fail(`no line ${id}`)
}

const shirt = (cells: Parameters<typeof matrixOf>[0], fields: Partial<CartItem> = {}) => ({
  specMode: 'multi' as const,
  skuState: matrixOf(cells),
  ...fields,
})

it('gives only what has changed a new record', () => {
  open('sales', {}, {}, {})
  open('purchase', {})
  const before = useCartStore.getState().carts
  store.setCartQuantity('sales', '1', 5)
  const after = useCartStore.getState().carts
  expect(after.sales.byId['1']).toMatchObject({ quantity: 5 })
  expect(after.purchase).toBe(before.purchase)
  // The order hasn't changed, so even the list of ids is the same record.
  expect(after.sales.ids).toBe(before.sales.ids)
  expect(after.sales.byId['0']).toBe(before.sales.byId['0'])

  // Three changes without effect: the same quantity, a line that doesn't exist, and the lines as
  // they already are. None may produce a new `carts` record.
  store.setCartQuantity('sales', '1', 5)
  store.setCartQuantity('sales', 'gone', 5)
  store.replaceSceneItems('sales', getCartSceneItems('sales'))
  expect(useCartStore.getState().carts).toBe(after)
  store.removeItem('sales', '1')
  expect(getCartSceneItems('sales').map(({ id }) => id)).toEqual(['0', '2'])
})

it('commits several lines together, or none when one of them has changed or gone', () => {
  open('sales', {}, {})
  const expected = lineAt('sales')
  const candidate = { ...expected, quantity: 9 }
  const commit = { scene: 'sales', itemId: '0', expected, candidate } as const
  const removal = { scene: 'sales', itemId: '1', candidate: null } as const
  // The first commit alone would succeed; the missing second line has to hold it back.
  expect(store.commitLines([commit, { ...removal, itemId: 'gone' }])).toBe(false)
  expect(lineAt('sales')).toBe(expected)
  expect(store.commitLines([commit, removal])).toBe(true)
  expect(getCartSceneItems('sales')).toEqual([candidate])
  // `expected` still describes the line before it got quantity 9, so the same commit no longer
  // fits.
  expect(store.commitLines([commit])).toBe(false)
})

describe('the cells of a line', () => {
  test.each([
    [2.6, 3],
    [-4, 0],
  ])('hold whole pieces: %s is %s', (typed, pieces) => {
    // The only cell, so the quantity of the line equals that of the cell.
    open('sales', shirt({ '红/S': 1 }))
    store.updateSkuQuantity('sales', '0', '红', 'S', typed)
    expect(lineAt('sales')).toMatchObject({ quantity: pieces })
  })

  it('change by colour, also those that are still to come', () => {
    open('sales', shirt({ '红/S': 0, '红/M': 2, '蓝/S': 5 }))
    // The step applies to each cell of the colour, not to their sum: 红/M goes from 2 to 1, and 红/S
    // stays at 0 instead of going below.
    store.updateColorTotal('sales', '0', '红', -1)
    expect(cellsOf(lineAt('sales').skuState, 'quantity')).toMatchObject({ '红/S': 0, '红/M': 1 })
    store.addColorToItem('sales', '0', { id: '绿', name: '绿' })
    // The new colour has a cell for both sizes, so one step adds two pieces.
    store.updateColorTotal('sales', '0', '绿', 1)
    expect(cellsOf(lineAt('sales').skuState, 'quantity')).toMatchObject({ '绿/S': 1, '绿/M': 1 })
    // 1 red, 5 blue and 2 green pieces. Adding the colour has also asked for the focus to go to
    // it.
    expect(lineAt('sales')).toMatchObject({ quantity: 1 + 5 + 2, pendingFocusColorId: '绿' })
  })

  it('take the price of the line and lose it again', () => {
    open('sales', shirt({ '红/S': 1, '红/M': 2 }, { retailPrice: 99 }))
    store.setLineDealPrice('sales', '0', 11)
    // Three pieces at 11; the retail price of 99 plays no part once a price was entered.
    expect(calculateSceneCartLineAmount(lineAt('sales'))).toBe(33)
    // The key of a cell follows from its colour and size, so a matrix built only for this purpose
    // gives the key that the line uses.
    const keys = Object.keys(matrixOf({ '红/M': 0 }).allocations)
    const pricesByAllocationKey = Object.fromEntries(keys.map((key) => [key, 8]))
    const prices = { pricesByAllocationKey, pendingFocusColorId: '红' }
    store.setAllocationPrices('sales', '0', { field: 'entered', ...prices })
    store.setAllocationPrices('sales', '0', { field: 'archiveRetailPrice', ...prices })
    const { skuState, pendingFocusColorId } = lineAt('sales')
    // Only the named cell takes the 8; 红/S keeps the 11 that came from the line.
    expect(cellsOf(skuState, 'entered')).toEqual({ '红/S': 11, '红/M': 8 })
    expect(cellsOf(skuState, 'archiveRetailPrice')).toEqual({ '红/M': 8 })
    expect(pendingFocusColorId).toBe('红')
    // Null clears the price on the line and in every cell, also the 8 that was typed for a single
    // one.
    store.setLineDealPrice('sales', '0', null)
    expect(cellsOf(lineAt('sales').skuState, 'entered')).toEqual({})
    expect(lineAt('sales').linePricing?.entered).toBeUndefined()
  })
})

describe('a product that the catalogue lacks', () => {
  it('is bought with the quantity and the prices that were typed, in any order', () => {
    const draft = {
      ...createEmptyPurchaseProductDraft({ productBusinessId: 'new', productCode: 'N1' }),
      spuCostPrice: 8,
    }
    const { addNewProductDraftToCart } = cartActionsOf('purchase')
    const { success, itemId, index } = addNewProductDraftToCart(purchaseDraftToAddCartParams(draft))
    expect([success, index]).toEqual([true, 0])
    store.setCartQuantity('purchase', itemId, 30)
    // On a purchase line the deal price is the cost price: it replaces the 8 of the draft.
    store.setLineDealPrice('purchase', itemId, 12)
    commitPurchaseDraftReducerOnCart(itemId, { type: 'SET_SPU_RETAIL', value: 25 })
    const line = lineAt('purchase', itemId)
    expect(line).toMatchObject({ quantity: 30, productCode: 'N1', isNewProductDraft: true })
    expect(line.purchaseNewProductDraft).toMatchObject({ spuCostPrice: 12, spuRetailPrice: 25 })
    // 30 pieces at the cost of 12; the retail price of 25 isn't counted.
    expect(calculateSceneCartLineAmount(line)).toBe(360)
    store.setItemSpecMode('purchase', itemId, 'multi')
    store.addColorToItem('purchase', itemId, { id: '红', name: '红' })
    store.addSizeToItem('purchase', itemId, { id: 'S', name: 'S', sortOrder: 0 })
    // The cell exists only since colour and size were both added. It was never priced itself, yet
    // its 4 pieces cost 12 each, which makes 48.
    store.updateSkuQuantity('purchase', itemId, '红', 'S', 4)
    expect(calculateSceneCartLineAmount(lineAt('purchase', itemId))).toBe(48)
  })

  it('is sold by the pack as it was said, and edited until its line has gone', () => {
    const productBusinessId = 'new'
    const box = { isPackPrice: true, packRatio: 6, packUnitName: '盒' }
    const draft = { productBusinessId, productCode: 'N1', ...box }
    const { itemId } = cartActionsOf('sales').addSalesProductDraftToCart({
      ...draft,
      quantity: 2,
      quantityDenomination: 'screen',
      salePrice: 60,
      initialSpecMode: 'single',
      salesNewProductDraft: draft,
    })
    // Two boxes of 6 are 12 pieces, and 60 a box is 10 a piece.
    expect(lineAt('sales', itemId)).toMatchObject({ quantity: 12, linePricing: { entered: 10 } })
    const handoff = {
      ...draft,
      cartItemId: itemId,
      productCode: 'N2',
      specMode: 'multi',
      editedMatrix: matrixOf({ '红/S': 5 }),
      retailPriceEdits: {},
      salesNewProductDraft: { ...draft, productCode: 'N2' },
    } as const
    const { applySalesProductDraftHandoff } = cartActionsOf('sales')
    expect(applySalesProductDraftHandoff(handoff)).toBe(true)
    expect(lineAt('sales', itemId)).toMatchObject({ productCode: 'N2', specMode: 'multi' })
    store.setItemSpecMode('sales', itemId, 'single')
    // Back in single mode the line has its 12 pieces again, not the 5 of the matrix.
    expect(lineAt('sales', itemId)).toMatchObject({ specMode: 'single', quantity: 12 })
    store.clearScene('sales')
    // The handoff is unchanged, but its line went with the cart and isn't created anew.
    expect(applySalesProductDraftHandoff(handoff)).toBe(false)
  })

  it('sells at its new retail price in the cell where that was typed', () => {
    store.replaceSceneItems('sales', [salesDraftLine({ sold: { '红/S': 1, '红/M': 1 } })])
    // The first cell is 红/S, as the expectations below show.
    const [cell] = allCells(lineAt('sales', 'line').skuState)
    const prices = { field: 'entered', pendingFocusColorId: '红' } as const
    const price = (key = '') =>
      store.setAllocationPrices('sales', 'line', {
        ...prices,
        pricesByAllocationKey: { [key]: 70 },
      })
    price(cell?.key)
    const { skuState } = lineAt('sales', 'line')
    expect(cellsOf(skuState, 'entered')).toMatchObject({ '红/S': 70 })
    // On a line with a new product, the price typed for selling becomes the retail price of that
    // cell as well.
    expect(cellsOf(skuState, 'archiveRetailPrice')).toMatchObject({ '红/S': 70 })
    price('a cell that has gone')
    // A key that no cell has changes nothing, so even the record of the cells is the same.
    expect(lineAt('sales', 'line').skuState).toBe(skuState)
  })
})

it('follows products and suppliers that turn out to be there already', () => {
  open('purchase', { supplierId: 'li' }, { productBusinessId: 'other' })
  store.setForm('purchase', { discount: 5 })
  noteAgreedTotal('purchase')
  const others = lineAt('purchase', '1')
  // Only the first line holds 'product'; the second was opened with another id and must keep its
  // record.
  rewireCartBusinessIds({ products: new Map([['product', 'twin']]), skus: new Map() })
  announceMergedRow({ table: 'suppliers', localId: 'li', serverId: 'old li' })
  expect(lineAt('purchase')).toMatchObject({ productBusinessId: 'twin', supplierId: 'old li' })
  expect(lineAt('purchase', '1')).toBe(others)
  // What was agreed is still for all of them.
  expect(readDiscount('purchase')).toBe(5)
})

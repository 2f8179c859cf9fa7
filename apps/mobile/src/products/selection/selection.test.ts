/*
 * Runs the cart selection against the cart store and a test catalogue, then checks the functions
 * that turn cart lines into selections, totals, an exit message and ordered rows. The cart tests
 * share one store and one database instance, so the entry lines are put back before each of them.
 * The later tests work on plain lines and rows and need neither.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it, test } from 'vitest'
import { lineOf } from '../../cart/testLines'
import { getCartSceneItems, useCartStore } from '../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../database/instance'
import { openTestCatalogue } from '../../queries/products/testCatalogue'
import { createCartSelection } from './cartSelection'
import { buildExitDiscardMessage, buildSelectionMap, hasCartDraftChanges } from './items'
import { mergePinnedSelectionProducts } from './pinnedRows'
import { summarizeSelections } from './summary'

describe('picking goods into a cart', async () => {
  const catalogue = await openTestCatalogue()
  // Socks are sold by the pack: 30 pieces at 12 to a pack come to 2.5 packs, and the steps below
  // count in packs.
  const entry = [
    lineOf({ id: 'a', productBusinessId: 'a', quantity: 2 }),
    lineOf({
      id: 'socks',
      productBusinessId: 'socks',
      quantity: 30,
      isPackPrice: true,
      packRatio: 12,
    }),
    lineOf({ id: 'c', productBusinessId: 'c' }),
  ]
  const quantities = () =>
    getCartSceneItems('sales').map((line) => `${line.productBusinessId} ${line.quantity}`)

  beforeAll(() => setDatabaseInstance(catalogue))
  afterAll(() => setDatabaseInstance(undefined))
  beforeEach(() => {
    const store = useCartStore.getState()
    store.leaveShop()
    store.setShopContext('s', 'a')
    store.replaceSceneItems('sales', entry)
  })

  it('steps by what is shown, and takes out what falls below one', async () => {
    const { increment, decrement, setQuantity } = createCartSelection('sales', {})
    await increment('socks')
    // One step is one pack, so 30 + 12 = 42 pieces; a quantity of 2 then means 2 × 12 = 24.
    expect(quantities()).toContain('socks 42')
    await setQuantity('socks', 2)
    expect(quantities()).toContain('socks 24')
    // Taken as it is, 2.5 packs would be 30 pieces, and a step down would leave 18. The 12
    // expected next shows that the cart stood at 24 before that step.
    await setQuantity('socks', 2.5)
    decrement('socks')
    expect(quantities()).toContain('socks 12')
    decrement('socks')
    expect(quantities()).toEqual(['a 2', 'c 1'])
  })

  it('counts quick taps on a product that is still being read', async () => {
    const { increment } = createCartSelection('sales', {})
    // No call waits for the one before it, so the taps overlap. They must add up on one new line
    // at the end of the cart.
    await Promise.all([increment('scarf'), increment('scarf'), increment('scarf')])
    expect(quantities()).toEqual(['a 2', 'socks 30', 'c 1', 'scarf 3'])
  })

  it('leaves the cart as it was when it is given up, goods on their way included', async () => {
    const { setForm } = useCartStore.getState()
    setForm('sales', { discount: 20 })
    const before = getCartSceneItems('sales')
    const selection = createCartSelection('sales', {})
    // The form changes only after the selection was created, so rollback has to bring back the
    // discount of 20 as well as the lines.
    setForm('sales', undefined)
    selection.removeProduct('a')
    const late = selection.increment('scarf')
    const later = selection.increment('scarf')
    expect(selection.hasChanges()).toBe(true)
    await selection.rollback()
    // Both additions are still under way when rollback is called; waiting for them here lets a
    // late one show up in the comparison.
    await Promise.all([late, later])
    expect(getCartSceneItems('sales')).toEqual(before)
    expect(useCartStore.getState().forms.sales).toEqual({ discount: 20 })
    expect(selection.hasChanges()).toBe(false)
  })
})

test('a product on two lines is one, and costs what both cost', () => {
  const lines = [
    lineOf({ id: '1', scene: 'purchase', quantity: 3, linePricing: { entered: 10 } }),
    lineOf({ id: '2', scene: 'purchase', quantity: 4, linePricing: { entered: 12 } }),
  ]
  // Both lines fall under one key: 3 + 4 = 7 pieces, and 3 × 10 + 4 × 12 = 78.
  const selections = buildSelectionMap(lines)
  expect(selections.get('product')).toMatchObject({ quantity: 7, line: lines[0], lines })
  expect(summarizeSelections(selections.values(), 'purchase')).toMatchObject({
    totalAmount: 78,
    totalQuantity: 7,
  })
  expect(summarizeSelections(selections.values(), 'inventoryCheck')).toMatchObject({
    totalAmount: 0,
    totalQuantity: 1,
  })
})

test('another price is no change of the selection, another quantity is', () => {
  const line = lineOf()
  expect(hasCartDraftChanges([line], [{ ...line, unitPrice: 5 }])).toBe(false)
  expect(hasCartDraftChanges([line], [{ ...line, quantity: 5 }])).toBe(true)
  expect(hasCartDraftChanges([line], [{ ...line, id: 'other' }])).toBe(true)
})

test('who goes back reads which goods are given up', () => {
  const codes = ['', 'K2', 'K3', 'K4', 'K5', 'K6', 'K7']
  const lines = codes.map((productCode, index) =>
    lineOf({ id: productCode, productBusinessId: String(index), productCode }),
  )
  // Five products are named, and the last bullet gives the count of all seven, not of the two left
  // out.
  const selections = [...buildSelectionMap(lines).values()]
  expect(buildExitDiscardMessage(selections, new Set())).toBe(
    '现在退出，下面这些商品不会加入列表：\n\n• 无款号\n• K2\n• K3\n• K4\n• K5\n• 等 7 款',
  )
  const known = new Set(codes.map((_, index) => String(index)))
  expect(buildExitDiscardMessage(selections, known)).toBe('现在退出，本次修改不会保存。')
})

describe('what is selected', () => {
  const rowsOf = (...codes: readonly string[]) =>
    codes.map((code) => ({ productBusinessId: code, productCode: code }))
  const listed = rowsOf('K1', 'T2', 'K3')
  // A selected product that is already listed isn't repeated. While searching, only selected
  // products that match are pinned, so A9 is missing for " k ", unless it is the forced one, which
  // comes first whatever the query. The query is trimmed and its case ignored.
  it.each([
    { selected: ['K1'], query: 'k3', forced: undefined, shown: 'K1 T2 K3' },
    { selected: ['A9', 'K9'], query: '', forced: 'K9', shown: 'K9 A9 K1 T2 K3' },
    { selected: ['A9', 'K9'], query: ' k ', forced: undefined, shown: 'K9 K1 K3 T2' },
    { selected: ['A9', 'K9'], query: 'k', forced: 'A9', shown: 'A9 K9 K1 K3 T2' },
  ])('stays above the list: $selected while "$query" is searched', ({ shown, ...given }) => {
    const rows = mergePinnedSelectionProducts(
      listed,
      rowsOf(...given.selected),
      given.query,
      given.forced,
    )
    expect(rows.map(({ productCode }) => productCode).join(' ')).toBe(shown)
  })
})

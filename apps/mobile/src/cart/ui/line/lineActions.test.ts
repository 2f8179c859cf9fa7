/*
 * Runs the actions of a line against the cart store and reads the outcome back from there.
 * actionsOn puts a single line into a scene and builds the actions on a getLine that looks into
 * the store at each call. The tests of agreed totals set a discount, note it as agreed, and then
 * read it again after the lines or prices have changed. The store outlives a single test, so those
 * that read it lay down their own lines first.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import type { CartItem } from '../../line'
import type { CartScene } from '../../scenes'
import { cellsOf, lineOf } from '../../testLines'
import { useCartStore } from '../stores/cartStore'
import { noteAgreedTotal, readDiscount } from '../stores/cartTotal'
import { createLineActions } from './lineActions'

const onDeleteAttribute = vi.fn()
beforeEach(() => onDeleteAttribute.mockClear())

const lineIn = (scene: CartScene) =>
  useCartStore.getState().carts[scene].byId.line ?? expect.fail('the line has gone')

function actionsOn(scene: CartScene, fields: Partial<CartItem> = {}) {
  const store = useCartStore.getState()
  store.replaceSceneItems(scene, [lineOf({ scene, ...fields })])
  const getLine = () => lineIn(scene)
  return createLineActions({
    scene,
    itemId: 'line',
    getLine,
    defaultExpanded: false,
    onDeleteAttribute,
  })
}

const box = { isPackPrice: true, packRatio: 12 }
const shirt = {
  specMode: 'multi',
  skuState: matrixOf({ '红/S': 2, '红/M': 1 }),
  quantity: 3,
} as const

describe('the stepper', () => {
  // Each row holds the scene, the fields of the line, the steps and the quantity expected. One
  // pack less than 12 would be 0, so the line stays at 12; a count of stock may reach 0 but not go
  // below. The shirt keeps its 3 because its cells, not the stepper, make up the total.
  test.each<[CartScene, Partial<CartItem>, number, number]>([
    ['sales', { ...box, quantity: 12 }, -1, 12],
    ['sales', { ...box, quantity: 12 }, 1, 24],
    ['sales', { ...box, packRatio: 1, quantity: 12 }, 1, 13],
    ['sales', { quantity: 1 }, -1, 1],
    ['inventoryCheck', { quantity: 1 }, -1, 0],
    ['inventoryCheck', { quantity: 0 }, -1, 0],
    ['sales', shirt, 1, 3],
  ])('%s, %o: %s gives %s', (scene, fields, steps, quantity) => {
    actionsOn(scene, fields).updateQuantity(steps)
    expect(lineIn(scene).quantity).toBe(quantity)
  })

  it('counts every tap, also before the line is drawn again', () => {
    // Both taps use the same set of actions. A quantity remembered when they were built would give
    // 2 here and not 3.
    const { updateQuantity, setQuantity } = actionsOn('sales')
    updateQuantity(1)
    updateQuantity(1)
    expect(lineIn('sales').quantity).toBe(3)
    setQuantity(0)
    expect(lineIn('sales').quantity).toBe(1)
  })
})

it('takes prices as they are shown', () => {
  const { updatePrice } = actionsOn('sales', { ...box, linePricing: { catalog: 5 } })
  // 120 for a pack of 12 is kept as 10 a piece. The -1 is refused and leaves that 10, and null
  // then removes the typed price but not the catalog's.
  updatePrice(120)
  updatePrice(-1)
  expect(lineIn('sales').linePricing).toEqual({ catalog: 5, entered: 10 })
  updatePrice(null)
  expect(lineIn('sales').linePricing).toEqual({ catalog: 5 })
})

it('prices cells, and counts them by the pack from the heading of a colour', () => {
  const { updateSkuUnitPrice, updateColorTotal, toggleExpand } = actionsOn('sales', {
    ...shirt,
    ...box,
  })
  // The first key belongs to 红/S, which is why the price of 10 shows up on that cell alone.
  const [key = ''] = Object.keys(shirt.skuState.allocations)
  updateSkuUnitPrice([key], 120)
  // One step on the heading adds a pack of 12 to each size of the colour: 2 becomes 14 and 1
  // becomes 13.
  updateColorTotal('红', 1)
  toggleExpand()
  const { skuState, isExpanded, pendingFocusColorId } = lineIn('sales')
  expect(cellsOf(skuState, 'entered')).toEqual({ '红/S': 10 })
  expect(cellsOf(skuState, 'quantity')).toEqual({ '红/S': 14, '红/M': 13 })
  expect([isExpanded, pendingFocusColorId]).toEqual([true, '红'])
})

it('what was agreed for a coat and two socks is for them, and not for fewer or for others', () => {
  const { replaceSceneItems, setForm } = useCartStore.getState()
  const lines = ['coat', 'socks', 'hat'].map((id) =>
    lineOf({ id, productBusinessId: id, quantity: 2 }),
  )
  replaceSceneItems('sales', lines.slice(0, 2))
  setForm('sales', { discount: 29 })
  // The total is noted while the cart holds only the coat and the socks, two of each; the hat
  // joins afterwards and is no part of the agreement.
  noteAgreedTotal('sales')
  replaceSceneItems('sales', lines)
  const actionsOf = (itemId: string) =>
    createLineActions({
      scene: 'sales',
      itemId,
      // The fallback keeps getLine answering after a line has been deleted from the cart.
      getLine: () => useCartStore.getState().carts.sales.byId[itemId] ?? lineOf(),
      defaultExpanded: false,
    })
  const { updateQuantity, handleDelete } = actionsOf('socks')
  // Socks go to 3 and the hat to 1, and the 29 stands. Socks at 1 are fewer than agreed, so it
  // drops to 0, and deleting the hat doesn't help. Back at 2 the 29 returns. Once the socks are
  // deleted it is gone, even when all the lines are put back.
  const steps = [
    () => updateQuantity(1),
    () => actionsOf('hat').updateQuantity(-1),
    () => updateQuantity(-2),
    () => actionsOf('hat').handleDelete(),
    () => updateQuantity(1),
    handleDelete,
    () => replaceSceneItems('sales', lines),
  ]
  const offAfter = steps.map((step) => {
    step()
    return readDiscount('sales')
  })
  expect(offAfter).toEqual([29, 29, 0, 0, 29, 0, 0])
})

it('a price that is typed for the only goods takes the place of what was agreed for them', () => {
  const { setForm, takeLines } = useCartStore.getState()
  const { updatePrice } = actionsOn('sales', { quantity: 3 })
  const hat = lineOf({ id: 'hat', productBusinessId: 'hat' })
  const offWith = (...others: readonly CartItem[]) => {
    takeLines('sales', [lineIn('sales'), ...others])
    setForm('sales', { discount: 57 })
    noteAgreedTotal('sales')
    updatePrice(100)
    return readDiscount('sales')
  }
  // Beside a hat the line isn't the only one, so the typed price leaves the 57; alone in the cart,
  // the same price clears it.
  expect([offWith(hat), offWith()]).toEqual([57, 0])
})

it('tells of a deleted colour, also where there is no cart', () => {
  const getLine = () => lineOf()
  // Without a scene and an id the quantity step does nothing, yet the deletion of the colour must
  // still be reported.
  const target = { scene: undefined, itemId: undefined, getLine, defaultExpanded: false }
  const { deleteColor, updateQuantity } = createLineActions({ ...target, onDeleteAttribute })
  updateQuantity(1)
  deleteColor('红')
  expect(onDeleteAttribute).toHaveBeenCalledWith('color', '红')
})

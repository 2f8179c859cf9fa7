/*
 * Checks how a product enters a cart, on plain lines in memory and without a database. Each case
 * hands lines and a payload to add, which supplies empty tenant attributes and the sales scene
 * unless told otherwise, and then looks at the returned lines and outcome. The cases fall into
 * three groups: the product is refused, joins a line that is there, or starts a new one. Several
 * compare lines by identity, since a line that is not concerned must come back as the same object.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import type { CartItem } from '../line'
import type { CartScene } from '../scenes'
import { cellsOf, lineOf, skusOf } from '../testLines'
import { addExistingProductToItems } from './addProduct'
import type { CartAddPayload } from './payload'

const NONE = { globalColors: [], globalSizes: [] }
/**
 * The business id has to be the one that lineOf gives a line by default; otherwise these payloads
 * would find no line to join.
 */
const SINGLE = { productBusinessId: 'product', productCode: 'K1', specMode: 'single' } as const
const MULTI = { ...SINGLE, specMode: 'multi' } as const
const RED_M = { colorName: '红', sizeName: 'M' }
const LINE = lineOf({ quantity: 3 })
const COUNTED = lineOf({ specMode: 'multi', skuState: matrixOf({ '红/M': 2 }), quantity: 2 })

/**
 * The hint's type is read off the tested function, where it is the fifth parameter, so it follows
 * a change there.
 */
const add = (
  lines: readonly CartItem[],
  payload: CartAddPayload,
  hint?: Parameters<typeof addExistingProductToItems>[4],
  scene: CartScene = 'sales',
) => addExistingProductToItems(lines, scene, payload, NONE, hint)

/**
 * The total is passed beside the cells and not summed from them. The policy 'optional' is what
 * addPlannedCells asks for before a product without colours and sizes may take cells.
 */
const plan = (cells: Parameters<typeof matrixOf>[0], totalQuantity: number) => ({
  quantityMode: 'increment' as const,
  totalQuantity,
  skuState: matrixOf(cells, { policy: 'optional' }),
  explicitPriceKeys: [],
})

describe('a refused product leaves the cart as it was', () => {
  // Each row holds a name, the payload, the lines before and, where it matters, the scene; a row
  // without one runs as a sale. The refusals come from different stages: a target that has gone
  // ends in the first, while 1.5 pieces get as far as addExplicitQuantity, which takes whole
  // numbers only.
  it.each<[string, CartAddPayload, CartItem[], CartScene?]>([
    ['without a code', { ...SINGLE, productCode: '' }, [LINE]],
    ['for a line that has gone', { ...SINGLE, targetItemId: 'gone' }, [LINE]],
    ['for a line that contradicts itself', MULTI, [lineOf({ specMode: 'multi' })]],
    ['in parts', { ...SINGLE, quantityMode: 'increment', quantity: 1.5 }, [LINE]],
    [
      'as a placeholder for pieces',
      { ...SINGLE, quantityMode: 'placeholder', quantity: 1 },
      [LINE],
    ],
    [
      'that has two lines',
      { ...SINGLE, quantityMode: 'increment', quantity: 1 },
      [LINE, lineOf({ id: 'b' })],
    ],
    [
      'with cells that the scene does not count',
      { ...SINGLE, plannedMatrix: plan({ '红/M': 1 }, 1) },
      [LINE],
      'purchaseReturn',
    ],
    ['with no cell to count', { ...MULTI, plannedMatrix: plan({ '红/M': 0 }, 0) }, []],
    [
      'whose cells nobody could tell, without colours',
      { ...SINGLE, unresolvedMatrixFallback: true, quantity: 0 },
      [],
    ],
    [
      'counted where nothing is counted',
      { ...SINGLE, initialQuantityPlan: { kind: 'set_single', quantity: 2 } },
      [],
    ],
  ])('%s', (_case, payload, lines, scene) => {
    const { items, result } = add(lines, payload, undefined, scene)
    expect(result).toEqual({
      outcome: 'rejected',
      success: false,
      itemId: '',
      merged: false,
      index: -1,
    })
    // Identity, not equality: a line that was copied on the way to the refusal fails here, even
    // with the same content.
    expect(items.every((line, index) => line === lines[index])).toBe(true)
  })
})

describe('a product joins its line', () => {
  // The number is the quantity afterwards, counted from the 3 of LINE: 3 + 2 = 5, 3 + 1 = 4 when
  // the payload names none, and 3 + 0 = 3 for a price only.
  it.each<[string, CartAddPayload, number]>([
    ['by the pieces that come', { ...SINGLE, quantity: 2 }, 5],
    ['by one without any', SINGLE, 4],
    ['by exactly what was said', { ...SINGLE, quantityMode: 'increment', quantity: 2 }, 5],
    [
      'for a price only',
      { ...SINGLE, quantityMode: 'placeholder', quantity: 0, spokenUnitPrice: 9 },
      3,
    ],
  ])('%s', (_how, payload, quantity) => {
    // The foreign line stands first, so the product must be found at 1 and not simply at the
    // start. It must also stay the same object, although withLine passes all lines through
    // normalizeCartItemQuantity.
    const other = lineOf({ id: 'other', productBusinessId: 'other', skuState: { mode: 'single' } })
    const { items, result } = add([other, LINE], payload)
    expect(result).toMatchObject({ outcome: 'added', merged: true, index: 1 })
    expect([items[1]?.quantity, items[1]?.linePricing?.entered]).toEqual([
      quantity,
      payload.spokenUnitPrice,
    ])
    expect(items[0]).toBe(other)
  })

  it('opens it when nobody could tell the cells', () => {
    // The quantity must be 0 here, as openForUnresolvedCells refuses any other.
    const payload = { ...MULTI, unresolvedMatrixFallback: true, quantity: 0 }
    const { items } = add([COUNTED], payload)
    expect(items).toMatchObject([{ quantity: 2, isExpanded: true }])
  })

  it('only where the scene merges', () => {
    // The hint names a colour and a size, so openCountedLine lets the add pass and the scene
    // decides: a purchase gets a second line, the other two keep one.
    const lineCounts = (['sales', 'purchase', 'inventoryCheck'] as const).map(
      (scene) => add([{ ...COUNTED, scene }], MULTI, RED_M, scene).items.length,
    )
    expect(lineCounts).toEqual([1, 2, 1])
  })

  it('at another price only when its cells tell it apart', () => {
    // The line was entered at 12 and the product comes at 10. Unsplit goods have no cell to hold
    // the second price, so they take a line of their own; 红/M joins the line.
    const unsplit = { colorName: '不分色', sizeName: '不分码' }
    const dearer = { ...SINGLE, unitPrice: 10, linePricing: { entered: 10 } }
    const line = lineOf({ linePricing: { entered: 12 } })
    expect(add([line], dearer, unsplit).items).toHaveLength(2)
    expect(add([line], dearer, RED_M).items).toHaveLength(1)
  })

  it('by size alone when it comes in one colour, without losing a price', () => {
    // The hint leaves the colour empty, and 黑 is the only one, so the 2 pieces go to 黑/L. The
    // payload's matrix has no history, yet the 70 in both cells must survive the merge.
    const cells = { '黑/M': { quantity: 1, history: 70 }, '黑/L': { history: 70 } }
    const line = lineOf({ specMode: 'multi', skuState: matrixOf(cells), quantity: 1 })
    const payload = { ...MULTI, skuState: matrixOf({ '黑/M': 0, '黑/L': 0 }), quantity: 2 }
    const [merged] = add([line], payload, { colorName: '', sizeName: 'L' }).items
    expect(cellsOf(merged?.skuState, 'quantity')).toEqual({ '黑/M': 1, '黑/L': 2 })
    expect(cellsOf(merged?.skuState, 'history')).toEqual({ '黑/M': 70, '黑/L': 70 })
  })
})

describe('a product starts a line', () => {
  it('with a temporary SKU until it has one', () => {
    const [line] = add([], SINGLE).items
    expect(line).toMatchObject({ quantity: 1, source: 'search', scene: 'sales' })
    expect(line?.skuBusinessId).toMatch(/^temp_[a-z\d]{10}$/)
  })

  it('with the spoken names that it has, and no others', () => {
    // No SKU is 红/M, yet both names occur among the SKUs, and that is enough for the 2 pieces to
    // be counted. XL occurs nowhere, so the second line starts at 0 and keeps only the focus on 红.
    const skus = skusOf({ '红/S': {}, '蓝/M': {} })
    const skuState = matrixOf({ '红/S': 0, '红/M': 0, '蓝/S': 0, '蓝/M': 0 })
    const spoken = { ...MULTI, hintMatchPolicy: 'spoken', skus, skuState, quantity: 2 }
    const [heard] = add([], spoken, { colorName: '红色', sizeName: 'm码' }).items
    expect(heard).toMatchObject({ quantity: 2, pendingFocusColorId: '红' })
    const [half] = add([], spoken, { colorName: '红色', sizeName: 'XL' }).items
    expect(half).toMatchObject({ quantity: 0, pendingFocusColorId: '红' })
  })

  it('with a draft when it is new, at the shop’s markup', () => {
    // A new product in a purchase without the shop's pricing throws and is not returned as a
    // refusal.
    const fields = { ...SINGLE, isNewProductDraft: true, linePricing: { entered: 40 } }
    expect(() => add([], fields, undefined, 'purchase')).toThrow(
      'purchasePricingConfig is required',
    )
    // A markup of 50 percent on a cost of 40 gives the retail price 60.
    const purchasePricingConfig = { markupRatePercent: 50, tailDigit: null }
    const [line] = add([], { ...fields, purchasePricingConfig }, undefined, 'purchase').items
    expect(line?.purchaseNewProductDraft).toMatchObject({ spuCostPrice: 40, spuRetailPrice: 60 })
  })
})

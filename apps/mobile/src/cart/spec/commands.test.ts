/*
 * Checks that spec commands and planned cells change a cart line in place, or refuse and leave it
 * equal to a freshly built one. The cases read the line itself after a call, since the answer
 * alone doesn't show the quantities, the stash, the focus and the product draft that must move
 * together. Stored goods come first, then a new product, whose draft has to follow the line.
 */
import { createMatrixSkuState } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import type { PlannedMatrixCommand } from '../adding/payload'
import type { CartItem } from '../line'
import { cellsOf, lineOf } from '../testLines'
import { applyProductLineSpecCommandToCartItem, type ProductLineSpecCommand } from './commands'
import { resolveDealSpecAxisValueNames, validateCartItemSpecState } from './dealState'
import { applyProductLineMatrixAdditionToCartItem } from './plannedMatrix'

/**
 * It names no target mode. For stored goods the gate adds "multi" itself, while a new product
 * without colours must ask for that mode and is refused otherwise.
 */
const addRed: ProductLineSpecCommand = {
  axisChanges: [{ op: 'add', axis: 'axis1', value: { id: '红', name: '红' } }],
}
const MULTI = {
  specMode: 'multi',
  skuState: matrixOf({ '黑/M': 2, '黑/L': 1 }),
  quantity: 3,
} as const

describe('a spec command', () => {
  // The catalogue's spec mode stays "single" though a matrix now counts the pieces. The 5 pieces
  // move to the stash, because nobody has said which colour they have, and the quantity becomes
  // that of the empty cells, 0.
  it('sets the single quantity of goods aside while their colours are counted', () => {
    const line = lineOf({ quantity: 5 })
    expect(applyProductLineSpecCommandToCartItem(line, addRed).ok).toBe(true)
    expect(line).toMatchObject({
      specMode: 'single',
      quantity: 0,
      specEditStash: { singleQuantity: 5 },
      customFields: { skuQuantityModeLocked: true },
      pendingFocusColorId: '红',
      isExpanded: true,
    })
    // Just a colour was added, so the size is filled in with 不分码 to make a cell.
    expect(cellsOf(line.skuState, 'quantity')).toEqual({ '红/不分码': 0 })
    const back = { quantityPlan: { kind: 'set_single', quantity: 7 } } as const
    applyProductLineSpecCommandToCartItem(line, back)
    expect(line).toMatchObject({
      quantity: 7,
      skuState: { mode: 'single' },
      customFields: undefined,
    })
    // The colour's name is still found after the line went back to a single quantity. An id that
    // isn't known is left out of the answer.
    expect(resolveDealSpecAxisValueNames(line, { axis1Id: '红', axis2Id: 'gone' })).toEqual({
      axis1Value: '红',
    })
  })

  it('opens the colour whose cells it names', () => {
    const line = lineOf(MULTI)
    const cells = [{ axis1Value: '黑', axis2Value: 'M', quantity: 4 }]
    const command = { ...addRed, quantityPlan: { kind: 'replace_cells', cells } } as const
    expect(applyProductLineSpecCommandToCartItem(line, command)).toMatchObject({
      allocatedQuantity: 4,
    })
    // Replacing sets the cells that aren't named to 0: 黑/M goes from 2 to 4 and 黑/L from 1 to 0.
    // The new colour is crossed with both sizes.
    expect(cellsOf(line.skuState, 'quantity')).toEqual({
      '黑/M': 4,
      '黑/L': 0,
      '红/M': 0,
      '红/L': 0,
    })
    // The added 红 is focused first, then the colour of the first named cell takes its place.
    expect(line.pendingFocusColorId).toBe('黑')
  })

  // Each text joins the code and the detail of the error. "undefined" means that there is no
  // detail, which tells a line that is already as wanted from one that can't be changed. The last
  // line has no matrix despite its mode, and that contradiction is found before the command is
  // looked at.
  it.each<[Partial<CartItem>, ProductLineSpecCommand, string]>([
    [{ scene: 'purchase' }, addRed, 'matrix_required single_spec_refinement_disabled'],
    [{}, { targetMode: 'multi' }, 'matrix_required existing_single_product_mode_locked'],
    [MULTI, { targetMode: 'single' }, 'single_required existing_multi_product_mode_locked'],
    [{ isNewProductDraft: true }, addRed, 'matrix_required targetMode_multi_required'],
    [MULTI, { targetMode: 'multi' }, 'no_effect undefined'],
    [{ specMode: 'multi' }, addRed, 'no_effect invalid_cart_line_state:multi_without_matrix'],
  ])('refuses %o, %o', (fields, command, error) => {
    const line = lineOf(fields)
    const result = applyProductLineSpecCommandToCartItem(line, command)
    expect(!result.ok && `${result.error.code} ${result.error.detail}`).toBe(error)
    expect(line).toEqual(lineOf(fields))
  })
})

describe('picked cells', () => {
  const plan = (skuState: PlannedMatrixCommand['skuState'], totalQuantity: number) => ({
    quantityMode: 'increment' as const,
    totalQuantity,
    skuState,
    explicitPriceKeys: [],
  })

  // 黑/M becomes 3 + 2 = 5 and keeps its price of 10, as the plan's 12 isn't listed among the
  // explicit keys. 白/M is listed and brings its 8. The line's quantity grows from 3 to 6.
  it('are added to those of the line, whose prices stay unless the plan sets them', () => {
    const cells = { '黑/M': { quantity: 3, entered: 10 }, '黑/L': 0 }
    const line = lineOf({ specMode: 'multi', skuState: matrixOf(cells), quantity: 3 })
    const picked = matrixOf({
      '黑/M': { quantity: 2, entered: 12 },
      '白/M': { quantity: 1, entered: 8 },
    })
    const command = { ...plan(picked, 3), explicitPriceKeys: ['白__M'] }
    expect(applyProductLineMatrixAdditionToCartItem(line, command)).toBe(true)
    expect(cellsOf(line.skuState, 'quantity')).toEqual({
      '黑/M': 5,
      '黑/L': 0,
      '白/M': 1,
      '白/L': 0,
    })
    expect(cellsOf(line.skuState, 'entered')).toEqual({ '黑/M': 10, '白/M': 8 })
    expect([line.quantity, line.pendingFocusColorId]).toEqual([6, '黑'])
  })

  // The line knows the size as "old", the plan by another id. They are matched as one size, so the
  // 2 pieces land in the existing cell instead of a second one.
  it('find "not split" under whatever id the line has it', () => {
    const catalog = { sizes: [{ id: 'old', name: '不分码', sortOrder: 0 }] }
    const colors = [{ id: '黑', name: '黑' }]
    const skuState = createMatrixSkuState({ policy: 'required', catalog: { ...catalog, colors } })
    const line = lineOf({ specMode: 'multi', skuState, quantity: 0 })
    const picked = plan(matrixOf({ '黑/不分码': 2 }), 2)
    expect(applyProductLineMatrixAdditionToCartItem(line, picked)).toBe(true)
    expect(cellsOf(line.skuState, 'quantity')).toEqual({ '黑/不分码': 2 })
  })

  // Each plan breaks one rule: a total of 3 for 2 pieces, no cells, a cell whose colour its own
  // catalogue lacks, or an explicit key for a cell without a price.
  it.each([
    ['another total', plan(matrixOf({ '黑/M': 2 }), 3)],
    ['no cell', plan(matrixOf({}), 0)],
    ['a colour outside their catalogue', plan(matrixOf({ '黑/M': 2 }, { colors: [] }), 2)],
    ['a price they lack', { ...plan(matrixOf({ '黑/M': 2 }), 2), explicitPriceKeys: ['黑__M'] }],
  ])('are refused with %s', (_fault, command) => {
    const line = lineOf(MULTI)
    expect(applyProductLineMatrixAdditionToCartItem(line, command)).toBe(false)
    expect(line).toEqual(lineOf(MULTI))
  })
})

// The sold quantity of 2 and the opening stock of 6 are separate numbers. Splitting the product by
// colour starts both at 0, and the switch back has to restore each.
it('a new product follows what is sold of it, with an opening stock of its own', () => {
  const catalogDraft = {
    spuCostPrice: 40,
    spuRetailPrice: 99,
    retailManuallyEdited: false,
    singleOpeningQuantity: 6,
    pricing: null,
    pricingStash: null,
  }
  const salesNewProductDraft = { productBusinessId: 'product', productCode: 'K1', catalogDraft }
  const line = lineOf({ isNewProductDraft: true, salesNewProductDraft, quantity: 2 })
  applyProductLineSpecCommandToCartItem(line, { ...addRed, targetMode: 'multi' })
  const { pricing } = line.salesNewProductDraft?.catalogDraft ?? {}
  expect(cellsOf(pricing?.matrix, 'quantity')).toEqual({ '红/不分码': 0 })
  expect([line.specMode, line.inventory, pricing?.uniform.archiveRetail]).toEqual(['multi', 0, 99])
  // The line's only cell counts 0 pieces, and with `requireSettled` that isn't accepted as
  // finished.
  expect(validateCartItemSpecState(line, { requireSettled: true })).toMatchObject({
    code: 'matrix_required',
  })
  applyProductLineSpecCommandToCartItem(line, { targetMode: 'single' })
  expect(line).toMatchObject({ specMode: 'single', quantity: 2, inventory: 6 })
  // The draft inside the line still says K1, so a line with the code K2 contradicts it.
  expect(validateCartItemSpecState({ ...line, productCode: 'K2' })).toMatchObject({
    code: 'draft_cart_mismatch',
  })
})

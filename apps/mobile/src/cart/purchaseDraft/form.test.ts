/*
 * Follows a purchase draft through its handoffs: to the product form and back, into the parameters
 * for the cart, and into the log. Two fixtures run through the tests, a product without colours
 * and the same product with two colours and two sizes. Results are mostly compared as cost, retail
 * price and pieces per cell, so that a price or quantity lost on the way shows at once. The last
 * test covers the switch between pieces and packs, which must leave the prices per piece alone.
 */
import { isMatrixSkuState, type MatrixPricingSkuRow } from '@corvane/shared/catalog'
import { matrixOf, quantitiesOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import { lineOf, skusOf } from '../testLines'
import { applyPurchaseDraftToCartItem, purchaseDraftFromCartItem } from './cartLine'
import { createEmptyPurchaseProductDraft, type PurchaseProductDraft } from './draft'
import { logAllocationKey, snapshotAddCartParams, snapshotHandoff } from './flowLog'
import { applyFormSubmitToDraft, projectPurchaseDraftToForm } from './form'
import { cartSkuStateToFormSkus, formSkusToCartSkuState } from './formSkus'
import {
  purchaseDraftFromHandoffData,
  purchaseDraftToAddCartParams,
  purchaseDraftToHandoffData,
} from './handoff'
import { formSkusToMatrixPricing, matrixPricingToFormSkus } from './matrixPricing'
import { applyPurchaseDraftPackViewUnitSwitch, setPurchaseDraftPackDisplay } from './packView'

const images = [{ assetId: 'a', originalKey: 'a' }]
const SINGLE: PurchaseProductDraft = {
  ...createEmptyPurchaseProductDraft({ productBusinessId: 'new', productCode: 'K1' }),
  spuCostPrice: 20,
  lineQuantity: 3,
  supplierId: 'supplier',
  meta: { barcode: '69', images },
}
/**
 * Equal to the prices of 红/M, so only 蓝/L with its cost of 40 departs from the style.
 */
const PRICES = { costPrice: 30, retailPrice: 60 }
/**
 * Two rows for a grid of two colours and two sizes: 红/L and 蓝/M are absent on purpose and get
 * filled in.
 */
const rows = skusOf({
  '红/M': { costPrice: 30, retailPrice: 60, inventory: 2 },
  '蓝/L': { costPrice: 40, retailPrice: 60, inventory: 5 },
})
/**
 * Keeps the `lineQuantity` of 3 from the single product, although its cells add up to 7. The form
 * test further down expects that 3 as `singleQty`.
 */
const MULTI: PurchaseProductDraft = {
  ...SINGLE,
  specMode: 'multi',
  pricing: formSkusToMatrixPricing(rows, matrixOf({ '红/M': 0, '蓝/L': 0 }), PRICES),
}

/**
 * Reduces each cell to cost, retail price and pieces, leaving out ids and codes that have no
 * bearing on the comparison. A draft without pricing gives an empty object.
 */
const cellsOf = ({ pricing }: PurchaseProductDraft): Record<string, unknown> =>
  Object.fromEntries(
    (pricing ? matrixPricingToFormSkus(pricing, '') : []).map((sku: MatrixPricingSkuRow) => [
      `${sku.colorName}/${sku.sizeName}`,
      [sku.costPrice, sku.retailPrice, sku.inventory],
    ]),
  )

describe('a draft on its way', () => {
  it('comes back as it went, with what the handoff says itself', () => {
    for (const draft of [SINGLE, MULTI]) {
      const handoff = purchaseDraftToHandoffData({ ...draft, cartItemId: 'line' })
      expect(purchaseDraftFromHandoffData(handoff)).toEqual({ ...draft, cartItemId: 'line' })
      // Null for the supplier and undefined for the barcode mean that the handoff says nothing, so
      // the draft's values stay. An empty image list does say something and removes the images.
      const changed = { ...handoff, supplierId: null, barcode: undefined, images: [] }
      expect(purchaseDraftFromHandoffData(changed)).toMatchObject({
        supplierId: 'supplier',
        meta: { barcode: '69', images: [] },
      })
    }
    // The other handoff fields are not enough to rebuild a draft, so one without it has to fail
    // instead of giving a partial product.
    const { purchaseNewProductDraft: _lost, ...empty } = purchaseDraftToHandoffData(SINGLE)
    expect(() => purchaseDraftFromHandoffData(empty)).toThrow('missing purchaseNewProductDraft')
  })

  it('tells the cart one price only where there is one', () => {
    expect(purchaseDraftToAddCartParams(SINGLE)).toMatchObject({
      quantity: 3,
      unitPrice: 20,
      linePricing: { entered: 20 },
      identifierFields: [{ name: '款号', value: 'K1' }],
    })
    // The costs are 30 and 40, so neither a unit price nor a line price is passed on; the quantity
    // is that of the cells, 2 + 5 = 7.
    const mixed = purchaseDraftToAddCartParams(MULTI)
    expect([mixed.quantity, mixed.unitPrice, mixed.linePricing]).toEqual([7, undefined, undefined])
  })

  it('is logged in short', () => {
    // The count is 4, not 2, because the grid is completed to two colours by two sizes. The text
    // of 50 characters is cut to 40 plus the ellipsis.
    const handoff = purchaseDraftToHandoffData({
      ...MULTI,
      meta: { images, description: '厚'.repeat(50) },
    })
    expect(snapshotHandoff(handoff)).toMatchObject({
      allocationCount: 4,
      meta: { imageCount: 1, description: `${'厚'.repeat(40)}…` },
    })
    const params = snapshotAddCartParams(purchaseDraftToAddCartParams(MULTI))
    expect(params).toMatchObject({ initialSpecMode: 'multi', hasBlob: true })
    expect(logAllocationKey('form', '红', 'M')).toBe('红__M')
  })
})

describe('the product form', () => {
  // Names a description but no barcode, which lets the tests see that a submitted form clears what
  // it leaves empty.
  const values = { code: 'K2', costPrice: 12, retailPrice: null, description: '薄' }

  it('shows the draft and gives it back unchanged', () => {
    const { formValues, pricing, images: shown, singleQty } = projectPurchaseDraftToForm(MULTI)
    expect([formValues.costPrice, formValues.retailPrice, singleQty]).toEqual([30, 60, 3])
    const skus = pricing ? matrixPricingToFormSkus(pricing, 'K1') : []
    // No `lineQuantity` or `specMode` is given, so the draft's mode has to carry over for the
    // cells to come back equal.
    const back = applyFormSubmitToDraft(MULTI, { values: formValues, skus, images: shown })
    expect(cellsOf(back)).toEqual(cellsOf(MULTI))
    expect(back.meta).toEqual(MULTI.meta)
  })

  it('replaces what it shows of a product without colours', () => {
    // 4.8 pieces are floored to 4 and the barcode is emptied. The images stay, because this submit
    // doesn't mention any, unlike an empty list.
    const submitted = applyFormSubmitToDraft(SINGLE, { values, skus: [], lineQuantity: 4.8 })
    expect(submitted).toMatchObject({
      productCode: 'K2',
      spuCostPrice: 12,
      spuRetailPrice: null,
      retailManuallyEdited: false,
      lineQuantity: 4,
      meta: { barcode: undefined, description: '薄', images },
    })
    // With 'draft' as the source of the quantity, the 9 is passed over and the draft keeps its 3.
    const kept = { values, skus: [], lineQuantity: 9, quantitySource: 'draft' } as const
    expect(applyFormSubmitToDraft(SINGLE, kept).lineQuantity).toBe(3)
  })

  it('splits a product by colours, and completes them', () => {
    // The combinations that no row names, 红/L and 蓝/M, take the style's 30 and 60 with 0 pieces;
    // 蓝/L keeps its own 40.
    const submit = { values: { ...values, ...PRICES }, skus: rows, specMode: 'multi' } as const
    expect(cellsOf(applyFormSubmitToDraft(SINGLE, submit))).toEqual({
      '红/M': [30, 60, 2],
      '红/L': [30, 60, 0],
      '蓝/M': [30, 60, 0],
      '蓝/L': [40, 60, 5],
    })
  })

  it('can leave the pieces to the draft, and bring prices of its own', () => {
    const skus = skusOf({ '红/M': { inventory: 9 }, '黑/M': { inventory: 9 } })
    // 红/M stays at the draft's 2 despite the 9 in the row. 黑/M is unknown to the draft and starts
    // at 0, and the blue cells go because no row has them.
    const kept = applyFormSubmitToDraft(MULTI, { values, skus, quantitySource: 'draft' })
    expect(kept.pricing && quantitiesOf(kept.pricing.matrix)).toEqual({ '红/M': 2, '黑/M': 0 })
    const { pricing } = MULTI
    if (!pricing) throw new Error('the draft has cells')
    // The pricing passed in wins over the form's cost of 12, so the cells keep 30 and 40. Pieces
    // still come from the rows: 9 for 红/M, and 0 for 蓝/L, which has no row.
    expect(cellsOf(applyFormSubmitToDraft(MULTI, { values, skus, pricing }))).toMatchObject({
      '红/M': [30, 60, 9],
      '蓝/L': [40, 60, 0],
    })
  })

  it('reads colours and sizes of a line as rows, and rows as cells', () => {
    // A null retail price on a cell is a statement of its own and stays null; a cell that says
    // nothing takes the 9 and 20 given. 均色 and 均码 are left out of the codes, and an empty product
    // code becomes TEMP.
    const state = matrixOf({ '均色/M': { entered: 5, archiveRetailPrice: null }, '红/均码': 2 })
    const shown = cartSkuStateToFormSkus(state, '', 9, 20)
    expect(shown.map((row) => [row.sku, row.costPrice, row.retailPrice])).toEqual([
      ['TEMP__M', 5, null],
      ['TEMP__红', 9, 20],
    ])
    // A colour without a size is crossed with the sizes that the other rows bring, here M and L.
    const colorOnly = { colorId: '绿', colorName: '绿' }
    // A counted quantity replaces that of the row, 7 for 2 in 红/M, while 蓝/L, which was not
    // counted, keeps its 5.
    const counted = [{ colorId: '红', sizeId: 'M', quantity: 7 }]
    const back = formSkusToCartSkuState([...rows, colorOnly], 'multi', counted)
    expect(isMatrixSkuState(back) && quantitiesOf(back)).toEqual({
      '红/M': 7,
      '红/L': 0,
      '蓝/M': 0,
      '蓝/L': 5,
      '绿/M': 0,
      '绿/L': 0,
    })
    expect(formSkusToCartSkuState(rows, 'single')).toEqual({ mode: 'single' })
  })
})

it('shows packs only of goods that have one', () => {
  const packed = { ...SINGLE, packRatio: 6 }
  const shown = setPurchaseDraftPackDisplay(packed, true)
  expect(shown).toMatchObject({ isPackPrice: true, productIsPackPrice: true, spuCostPrice: 20 })
  // Asking for the view that is already on, or for packs without a ratio, has to return the same
  // object, so callers can tell by identity that nothing changed.
  expect(setPurchaseDraftPackDisplay(shown, true)).toBe(shown)
  expect(setPurchaseDraftPackDisplay(SINGLE, true)).toBe(SINGLE)
  const line = lineOf({ scene: 'purchase', isNewProductDraft: true })
  applyPurchaseDraftToCartItem(line, packed)
  applyPurchaseDraftPackViewUnitSwitch(line, true)
  // Both flags agree after reading, since `purchaseDraftFromCartItem` takes them from the line's
  // `isPackPrice`.
  expect([line.isPackPrice, purchaseDraftFromCartItem(line).productIsPackPrice]).toEqual([
    true,
    true,
  ])
})

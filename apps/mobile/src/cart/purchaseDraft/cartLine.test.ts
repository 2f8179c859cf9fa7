/*
 * Checks the round trip between a purchase draft and its cart line, and the seeding of a new draft
 * from a line. Each test builds a line with `lineOf`, writes a draft onto it and compares what the
 * line holds itself with what it shows. Cells are keyed colour/size, as in '红/M', so prices and
 * pieces can be followed cell by cell. The commit test also needs a registered cart, which is
 * module state and is taken away again after each test.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { afterEach, describe, expect, it } from 'vitest'
import type { CartItem } from '../line'
import { calculateSceneCartLineAmount } from '../pricing/amounts'
import { cellsOf, lineOf, skusOf } from '../testLines'
import {
  applyPurchaseDraftToCartItem,
  commitPurchaseDraftToCart,
  purchaseDraftFromCartItem,
  readPurchaseDraftSource,
} from './cartLine'
import { registerPurchaseDraftCart } from './cartPort'
import { resolveDraftForceSessionMixed, toCartDisplayFields } from './display'
import { createEmptyPurchaseProductDraft, type PurchaseProductDraft } from './draft'
import { formSkusToMatrixPricing } from './matrixPricing'
import { seedPurchaseNewProductDraftFromCartItem } from './seed'

/**
 * Both odd values are there to be converted on the way to the line: 'A__B' fills two identifier
 * fields, and 3.7 pieces are floored to 3.
 */
const SINGLE = {
  ...createEmptyPurchaseProductDraft({ productBusinessId: 'new', productCode: 'A__B' }),
  spuCostPrice: 12,
  lineQuantity: 3.7,
}

/** 红 costs what the style costs, 蓝 what is given. */
function multiDraft(costOfBlue: number): PurchaseProductDraft {
  const rows = skusOf({
    '红/M': { costPrice: 30, inventory: 2 },
    '蓝/M': { costPrice: costOfBlue, inventory: 5 },
  })
  // The zeros only set up the two cells. The pieces come from the inventory of the rows, 2 + 5,
  // hence the quantity of 7 further down.
  const matrix = matrixOf({ '红/M': 0, '蓝/M': 0 })
  const pricing = formSkusToMatrixPricing(rows, matrix, { costPrice: 30, retailPrice: null })
  return { ...SINGLE, specMode: 'multi', pricing }
}

/**
 * The given fields are on the line before the draft is written, so a test can see which of them
 * the draft replaces and which it leaves.
 */
function draftLine(draft: PurchaseProductDraft, fields: Partial<CartItem> = {}): CartItem {
  const line = lineOf({ scene: 'purchase', isNewProductDraft: true, ...fields })
  applyPurchaseDraftToCartItem(line, draft)
  return line
}

// Without this a cart registered by one test would still be there for the next one.
afterEach(() => registerPurchaseDraftCart(undefined))

describe('a draft on its line', () => {
  it('without colours gives it pieces, code and price', () => {
    const fields = [{ name: '款号' }, { name: '名称' }]
    const line = draftLine(SINGLE, { identifierFields: fields, customFields: { displaySku: 'x' } })
    expect(line).toMatchObject({ quantity: 3, linePricing: { entered: 12 }, isExpanded: false })
    expect(line.identifierFields?.map(({ value }) => value)).toEqual(['A', 'B'])
    expect([line.customFields, line.draftProductMeta]).toEqual([undefined, undefined])

    // The second write goes to the same line: a null cost has to remove the 12 entered before, and
    // an empty code has to empty both fields.
    applyPurchaseDraftToCartItem(line, { ...SINGLE, spuCostPrice: null, productCode: '' })
    expect(line.linePricing).toEqual({})
    expect(line.identifierFields?.map(({ value }) => value)).toEqual(['', ''])
  })

  it('leaves the prices of the style to the style', () => {
    // 蓝 costs the same 30 as the style, so neither cell keeps a price and the line carries it: (2
    // + 5) × 30 = 210.
    const uniform = draftLine(multiDraft(30))
    expect(cellsOf(uniform.skuState, 'entered')).toEqual({})
    expect(uniform.linePricing).toEqual({ entered: 30 })
    const shown = toCartDisplayFields(uniform)
    expect(cellsOf(shown?.skuState, 'entered')).toEqual({ '红/M': 30, '蓝/M': 30 })
    expect(calculateSceneCartLineAmount(uniform)).toBe(210)
  })

  it('leaves the price of the line alone when its cells cost differently', () => {
    // With 蓝 at 40 there is no single price to write. The 9 stays on the line but has no part in
    // the amount: 2 × 30 + 5 × 40 = 260.
    const mixed = draftLine(multiDraft(40), { linePricing: { entered: 9 } })
    expect(mixed.linePricing).toEqual({ entered: 9 })
    expect(cellsOf(mixed.skuState, 'entered')).toEqual({ '蓝/M': 40 })
    expect(resolveDraftForceSessionMixed(mixed)).toBe(true)
    expect([mixed.quantity, calculateSceneCartLineAmount(mixed)]).toEqual([7, 260])
  })

  it('is read back with the pack view and the supplier of the line', () => {
    // The stored draft has no pack ratio and shows pieces; the values set here on the line win
    // over it, and 'mine' wins over the supplier passed in.
    const line = { ...draftLine(SINGLE), isPackPrice: true, packRatio: 6, supplierId: 'mine' }
    expect(purchaseDraftFromCartItem(line, 'other')).toMatchObject({
      cartItemId: 'line',
      productIsPackPrice: true,
      packRatio: 6,
      supplierId: 'mine',
    })
    expect(readPurchaseDraftSource(lineOf())).toMatchObject({ code: 'not_draft' })
    const empty = lineOf({ isNewProductDraft: true })
    expect(() => purchaseDraftFromCartItem(empty)).toThrow('missing purchaseNewProductDraft blob')
  })

  it('goes into the cart only while its line is there', () => {
    const lines = new Map([['line', draftLine(SINGLE)]])
    registerPurchaseDraftCart({
      getPurchaseItem: (id) => lines.get(id),
      commitPurchaseItem: (id, line) => lines.set(id, line),
      patchPurchaseItem: () => {},
    })
    // Only 'line' is in the map. The commit to 'gone' returns before it reaches
    // `commitPurchaseItem`, otherwise the map would end up with a second entry.
    commitPurchaseDraftToCart('line', { ...SINGLE, productCode: 'K2' })
    commitPurchaseDraftToCart('gone', SINGLE)
    expect([...lines.values()].map((line) => line.productCode)).toEqual(['K2'])
  })
})

describe('a draft made of a line', () => {
  const markup = { markupRatePercent: 50, tailDigit: null, configured: true }
  const seed = (fields: Partial<CartItem>, config = {}) =>
    seedPurchaseNewProductDraftFromCartItem(lineOf({ scene: 'purchase', ...fields }), {
      ...markup,
      ...config,
    })

  it.each([
    [undefined, {}, null],
    [0, {}, null],
    [40, {}, 60],
    [40, { tailDigit: 8 }, 58],
    [40, { tailDigit: 9 }, 59],
    [40, { configured: false }, 60],
  ])('cost %s with %o sells at %s', (entered, config, retail) => {
    // 40 with 50 percent on top is 60, which a tail digit of 8 or 9 turns into 58 or 59. A cost
    // that is missing or 0 suggests no retail price.
    expect(seed({ linePricing: { entered } }, config).spuRetailPrice).toBe(retail)
  })

  it('takes the markup on the pack where packs are shown', () => {
    const pack = { packRatio: 12, linePricing: { entered: 2.5 } }
    // Per pack: 12 × 2.5 × 1.5 = 45, moved to 48 by the tail digit, is 4 a piece. Per piece, 3.75
    // goes to 8 directly.
    expect(seed({ ...pack, isPackPrice: true }, { tailDigit: 8 }).spuRetailPrice).toBe(4)
    expect(seed(pack, { tailDigit: 8 }).spuRetailPrice).toBe(8)
  })

  it('keeps the prices of its cells', () => {
    const cells = {
      '红/M': { quantity: 1, entered: 10 },
      '蓝/M': { quantity: 1, entered: 20, archiveRetailPrice: 99 },
    }
    const draft = seed({ specMode: 'multi', quantity: 2, skuState: matrixOf(cells) })
    // The style gets the mean cost of the cells, 15, and its markup of 22.5 is expected as 23. 红
    // gets 10 × 1.5 = 15 as its own retail price, while 蓝 keeps its 99.
    expect(draft).toMatchObject({ spuCostPrice: 15, spuRetailPrice: 23, isExpanded: true })
    const shown = toCartDisplayFields(draftLine(draft))
    expect(cellsOf(shown?.skuState, 'entered')).toEqual({ '红/M': 10, '蓝/M': 20 })
    expect(cellsOf(shown?.skuState, 'archiveRetailPrice')).toEqual({ '红/M': 15, '蓝/M': 99 })
    expect(seed({ specMode: 'multi' }).pricing?.matrix.allocations).toEqual({})
  })
})

/*
 * Checks how prices get into the cells of a line and which ones must stay as they are. Catalogue
 * prices are recalculated from the SKUs and the product, a newly added colour may inherit an
 * entered price, and a spoken price lands only on the cells it can mean. The functions for a line
 * change it in place, so the tests read the same line again afterwards, while the one for spoken
 * prices returns a new state to read.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import type { CartItem } from '../line'
import { cellsOf, lineOf, skusOf } from '../testLines'
import {
  applySearchCatalogPricesToSkuState,
  captureMatrixAllocationKeys,
  finalizeCartItemMatrix,
  recalcCartLinePricing,
} from './cells'

describe('catalogue prices', () => {
  // The SKU's price comes before the product's. SKUs without a price, on a product that has none
  // either, clear the old 70, whereas a line with no SKUs, or a new product's draft, keeps it.
  it.each<[string, Partial<CartItem>, CartItem['linePricing']]>([
    ['the SKU', { skus: skusOf({ a: { retailPrice: 90 } }), retailPrice: 80 }, { catalog: 90 }],
    ['the product', { skus: skusOf({ a: { costPrice: 9 } }), retailPrice: 80 }, { catalog: 80 }],
    ['nobody', { skus: skusOf({ a: {} }) }, {}],
    ['the catalogue, which has no SKU', {}, { catalog: 70 }],
    [
      'the draft of a new product',
      { skus: skusOf({ a: { costPrice: 9 } }), scene: 'purchase', isNewProductDraft: true },
      { catalog: 70 },
    ],
  ])('of a line without colours come from %s', (_source, fields, pricing) => {
    // The old catalogue price of 70 shows whether a case replaces, clears or keeps it.
    const line = lineOf({ linePricing: { catalog: 70 }, ...fields })
    recalcCartLinePricing(line)
    expect(line.linePricing).toEqual(pricing)
  })

  it('fill the cells of a purchase, and the retail prices that it will write', () => {
    const line = lineOf({
      scene: 'purchase',
      specMode: 'multi',
      skuState: matrixOf({ '黑/M': 1, '黑/L': 0, '白/M': 0 }),
      skus: skusOf({
        '黑/M': { costPrice: 35, retailPrice: 99 },
        '黑/L': { costPrice: 35 },
      }),
      retailPrice: 79,
    })
    recalcCartLinePricing(line)
    // No SKU exists for the white cells; they take 35, the cost that both known SKUs share.
    expect(cellsOf(line.skuState, 'catalog')).toEqual({
      '黑/M': 35,
      '黑/L': 35,
      '白/M': 35,
      '白/L': 35,
    })
    // 黑/L is absent because its SKU has no retail price, and the product's 79 does not stand in
    // for it. The white cells, which have no SKU at all, do get 79.
    expect(cellsOf(line.skuState, 'archiveRetailPrice')).toEqual({
      '黑/M': 99,
      '白/M': 79,
      '白/L': 79,
    })
  })

  it('find the SKU of a colour that was deleted and made again', () => {
    // The outdated colour id rules out a match by id, so the SKU has to be found by name.
    const skus = skusOf({ '红/L': { retailPrice: 59 } }).map((sku) => ({ ...sku, colorId: 'old' }))
    const line = lineOf({ skuState: matrixOf({ '红色/L': 1, '红色/l': 1 }), skus, retailPrice: 49 })
    recalcCartLinePricing(line)
    // 红色 matches 红, but the size l does not match L, so that cell falls back to the product's 49.
    expect(cellsOf(line.skuState, 'catalog')).toEqual({ '红色/L': 59, '红色/l': 49 })
  })
})

describe('a new colour', () => {
  // A single entered price of 60 carries over, but 60 beside 70 gives no one price to take. An
  // unpriced cell also blocks it, unless the line is single, where the line's own 60 is used.
  it.each([
    ['takes the one price of the line', { '黑/M': { entered: 60 } }, 'multi', 60],
    [
      'has the catalogue price beside two',
      { '黑/M': { entered: 60 }, '黑/L': { entered: 70 } },
      'multi',
      undefined,
    ],
    ['of unpriced cells too', { '黑/M': 1 }, 'multi', undefined],
    ['takes the price of goods without colours in their catalogue', { '黑/M': 1 }, 'single', 60],
  ] as const)('%s', (_rule, cells, specMode, price) => {
    const line = lineOf({ specMode, skuState: matrixOf(cells), linePricing: { entered: 60 } })
    // Has to be captured before the cells are replaced, since a cell counts as new only when its
    // key is missing here.
    const previousAllocationKeys = captureMatrixAllocationKeys(line)
    line.skuState = matrixOf({ ...cells, '白/M': 0 })
    finalizeCartItemMatrix(line, { previousAllocationKeys })
    expect(cellsOf(line.skuState, 'entered')['白/M']).toBe(price)
    const seeded = line.skuState
    // With the keys captured again no cell is new, so a second run must leave the state unchanged.
    finalizeCartItemMatrix(line, { previousAllocationKeys: captureMatrixAllocationKeys(line) })
    expect(line.skuState).toEqual(seeded)
  })
})

describe('a price that was said', () => {
  const uniform = {
    '黑/M': { retailPrice: 99 },
    '黑/L': { retailPrice: 99 },
    '白/M': { retailPrice: 99 },
  }
  const mixed = { ...uniform, '白/M': { retailPrice: 109 } }
  // Says a price of 80 over the same three cells each time. 白/M already has 77 entered, which no
  // case may overwrite.
  const said = (skus: Parameters<typeof skusOf>[0], colorName?: string, sizeName?: string) =>
    cellsOf(
      applySearchCatalogPricesToSkuState({
        skuState: matrixOf({ '黑/M': 0, '黑/L': 0, '白/M': { entered: 77 } }),
        skus: skusOf(skus),
        kind: 'retail',
        explicitUnitPrice: 80,
        explicitColorName: colorName,
        explicitSizeName: sizeName,
      }),
      'entered',
    )

  // Without a colour or size, 80 fills the open cells only if the SKUs share one price; 99 beside
  // 109 leaves them empty. A colour alone means its first size, and an unknown colour changes
  // nothing.
  it.each([
    ['nothing', uniform, undefined, undefined, { '黑/M': 80, '黑/L': 80, '白/M': 77 }],
    ['nothing, of goods priced apart', mixed, undefined, undefined, { '白/M': 77 }],
    ['one cell', mixed, '黑', 'L', { '黑/L': 80, '白/M': 77 }],
    ['a colour, whose first size it is', mixed, '黑色', undefined, { '黑/M': 80, '白/M': 77 }],
    ['a colour that it lacks', mixed, '绿', undefined, { '白/M': 77 }],
  ] as const)('of %s', (_of, skus, color, size, entered) => {
    expect(said(skus, color, size)).toEqual(entered)
  })
})

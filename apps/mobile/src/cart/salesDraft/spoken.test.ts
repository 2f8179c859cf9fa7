/*
 * Covers the way from spoken words to a sales line from both ends. One block feeds an intent to
 * the builder and looks at the quantity, the sale prices and the product's own grid, as well as
 * the codes it fails with. The other block feeds loose rows to the step that gathers them by
 * product into such intents, and checks what is merged, remembered or left out.
 */
import { matrixPricingToSkuRows } from '@corvane/shared/catalog'
import { describe, expect, it } from 'vitest'
import { cellsOf } from '../testLines'
import { coalescePendingSalesHandoffItems } from './pendingProducts'
import { buildSalesProductDraftAddParams, type SalesProductIntent } from './spoken'

const RED_M = { axis1Value: '红色', axis2Value: 'M' }
const RED_L = { axis1Value: '红色', axis2Value: 'L' }
const CELLS = [
  { ...RED_M, quantity: 2 },
  { ...RED_L, quantity: 3 },
]

/** Colour and size, opening stock, cost and retail price. */
function productOf(intent: SalesProductIntent) {
  // A product without a grid gives an empty list here, not an error.
  const { pricing } =
    buildSalesProductDraftAddParams(intent).salesNewProductDraft.catalogDraft ?? {}
  const rows = pricing ? matrixPricingToSkuRows(pricing, '') : []
  return rows.map(({ sizeName, inventory, costPrice, retailPrice }) => [
    sizeName,
    inventory,
    costPrice,
    retailPrice,
  ])
}

describe('a new product that is spoken of', () => {
  it('is sold at what will be its retail price, unless another is said', () => {
    // The name stands in for the missing code, without its blanks, and one piece is assumed
    // because no quantity was given.
    const params = buildSalesProductDraftAddParams({ productName: ' 连衣裙 ', salePrice: 99 })
    expect(params).toMatchObject({ productCode: '连衣裙', quantity: 1, initialSpecMode: 'single' })
    expect(params.salesNewProductDraft.catalogDraft).toMatchObject({ spuRetailPrice: 99 })
    const both = { productCode: 'K1', salePrice: 99, archiveRetailPrice: 129 }
    const { salePrice, salesNewProductDraft } = buildSalesProductDraftAddParams(both)
    // Once both prices are said, they part: 99 goes to the sale and 129 to the product.
    expect([salePrice, salesNewProductDraft.catalogDraft?.spuRetailPrice]).toEqual([99, 129])
  })

  it('has the colours and sizes that were named, with their stock', () => {
    const params = buildSalesProductDraftAddParams({ productCode: 'K1', matrixQuantities: CELLS })
    // 2 + 3 pieces make 5, and the stash holds the same total.
    expect(params).toMatchObject({ quantity: 5, specEditStash: { singleQuantity: 5 } })
    const intent = { productCode: 'K1', matrixQuantities: CELLS, openingStock: 5, salePrice: 99 }
    // The general stock of 5 goes to each cell; the 8 named for L replaces it there and is not
    // added to it.
    const named = { ...intent, matrixOpeningStocks: [{ ...RED_L, quantity: 8 }] }
    expect(productOf(named)).toEqual([
      ['M', 5, null, 99],
      ['L', 8, null, 99],
    ])
  })

  it('without a colour or size counts its rows', () => {
    // The entry without a quantity counts as one piece, so 4 + 1 = 5. Although multi is asked for,
    // the line stays single, since no colour or size is named.
    const matrixQuantities = [{ quantity: 4 }, {}]
    const params = buildSalesProductDraftAddParams({ specMode: 'multi', matrixQuantities })
    expect(params).toMatchObject({ quantity: 5, initialSpecMode: 'single' })
  })

  it('takes planned prices to the sale, the cost and the archive', () => {
    const pricingPlan = [
      { role: 'catalogCost', scope: 'all', price: { kind: 'set', value: 40 } },
      { role: 'archiveRetail', scope: 'all', price: { kind: 'markup' } },
      {
        role: 'saleDeal',
        scope: 'cells',
        cells: [{ ...RED_L, price: { kind: 'set', value: 55 } }],
      },
    ] as const satisfies SalesProductIntent['pricingPlan']
    const intent = { productCode: 'K1', matrixQuantities: CELLS, pricingPlan: [...pricingPlan] }
    // No markup is passed, so the default one turns the cost of 40 into a retail price of 60. The
    // stock is 0 because none was said.
    expect(productOf(intent)).toEqual([
      ['M', 0, 40, 60],
      ['L', 0, 40, 60],
    ])
    const { skuState } = buildSalesProductDraftAddParams(intent)
    // Only the cell named in the plan gets a sale price. That price leaves the retail price of L
    // above at 60.
    expect(cellsOf(skuState, 'entered')).toEqual({ '红色/L': 55 })
  })

  // The first three fail on the figures alone. The fourth has no grid to put its stock into, and
  // the last names a colour that is not among those sold.
  it.each<[SalesProductIntent, string]>([
    [{ salePrice: -1 }, 'invalid_price'],
    [{ quantity: 1.5 }, 'invalid_quantity'],
    [{ openingStock: -1 }, 'invalid_opening_stock'],
    [{ matrixOpeningStocks: [{ ...RED_M, quantity: 1 }] }, 'opening_stock_requires_matrix'],
    [
      { matrixQuantities: CELLS, matrixOpeningStocks: [{ axis1Value: '蓝', quantity: 1 }] },
      'opening_stock_cell_unresolved',
    ],
  ])('%o is refused', (intent, code) => {
    // The code is spread in first, so a case could bring its own.
    expect(() => buildSalesProductDraftAddParams({ productCode: 'K1', ...intent })).toThrow(code)
  })
})

describe('rows of one new product', () => {
  const row = (fields: object) => ({ pendingProductCode: 'k1', ...fields })

  // The bare row stands before the one with L, yet its single piece goes there: 3 + 1 = 4. What
  // counts is the last mention in the whole list, not the last one before the row.
  it('become one wish, a bare quantity with the colour and size mentioned last', () => {
    const { items } = coalescePendingSalesHandoffItems([
      row({ quantity: 2, colorName: '红', sizeName: 'M' }),
      row({}),
      row({
        pendingProductCode: 'K1 ',
        quantity: 3,
        colorName: '红',
        sizeName: 'L',
        unitPrice: 80,
      }),
    ])
    // k1 and "K1 " come together under K1, and the source indexes also name the row that had no
    // colour or size.
    expect(items).toMatchObject([
      {
        canonicalProductCode: 'K1',
        sourceIndexes: [0, 1, 2],
        intent: {
          salePrice: 80,
          matrixQuantities: [
            { axis2Value: 'M', quantity: 2 },
            { axis2Value: 'L', quantity: 4, salePrice: 80 },
          ],
        },
      },
    ])
  })

  it('remember what was mentioned before', () => {
    // The memory is looked up by the canonical code, so K1 also serves rows that say k1.
    const before = { K1: { axis1Value: '蓝', axis2Value: 'S' } }
    const remembered = coalescePendingSalesHandoffItems([row({})], {
      lastMentionedSkuByProductCode: before,
    })
    expect(remembered.items[0]?.intent.matrixQuantities).toEqual([{ ...before.K1, quantity: 1 }])
    const { items } = coalescePendingSalesHandoffItems([row({})])
    // With nothing mentioned before, the row stays a plain quantity and gets no grid.
    expect(items[0]?.intent).toEqual({ productCode: 'K1', quantity: 1 })
  })

  it('that say too little are left out, with the reason', () => {
    const { items, skipped } = coalescePendingSalesHandoffItems([
      row({ colorName: '红' }),
      row({ quantity: 0 }),
      row({ unitPrice: -1 }),
      row({ pendingProductCode: ' ' }),
    ])
    // The reasons come in the order of the rows, and no item is made of any of them.
    expect([items.length, ...skipped.map(({ reason }) => reason)]).toEqual([
      0,
      'incomplete_specification',
      'invalid_quantity',
      'invalid_unit_price',
      'missing_product_code',
    ])
  })
})

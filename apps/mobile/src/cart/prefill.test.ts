/*
 * Checks how rows of an older document become cart items: which price survives, how written
 * figures are read, and which incomplete rows are skipped or refused.
 */
import { expect, it } from 'vitest'
import { buildPrefillItems, isAiPrefillItem, projectDocumentDetailForCopy } from './prefill'

const ROW = { productBusinessId: 'p', productCode: 'K1', skuBusinessId: 's', quantity: 2 }

// Each case adds its fields to ROW and names the piece price and layers expected. The gift's 0 is
// a real price and stays as entered; only a missing price leaves both undefined.
it.each([
  ['a price of another layer', { linePricing: { history: 12.5 } }, 12.5, { entered: 12.5 }],
  ['its own layers', { linePricing: { entered: 9, catalog: 12 } }, 9, { entered: 9, catalog: 12 }],
  ['a gift', { unitPrice: 0 }, 0, { entered: 0 }],
  ['no price', {}, undefined, undefined],
])('a copied row keeps %s', (_price, fields, unitPrice, linePricing) => {
  const [item] = buildPrefillItems([{ ...ROW, ...fields }])
  expect(item).toMatchObject({ quantity: 2 })
  expect([item?.unitPrice, item?.linePricing]).toEqual([unitPrice, linePricing])
})

it('reads quantities and packs however they are written', () => {
  const packs = { is_pack_price: true, pack_ratio: 6, pack_unit_name: '盒' }
  const [none, text] = buildPrefillItems([
    { ...ROW, quantity: 0 },
    { ...ROW, quantity: '3', ...packs },
  ])
  expect(none).toMatchObject({ quantity: 1 })
  expect(text).toMatchObject({ quantity: 3, isPackPrice: true, packRatio: 6, packUnitName: '盒' })
  // Unlike the cart items above, a copy keeps a missing quantity at 0 rather than 1. The blank
  // pack name is dropped.
  expect(projectDocumentDetailForCopy({ id: 7, packUnitName: ' ' })).toEqual({
    id: 7,
    productBusinessId: '',
    quantity: 0,
    unitPrice: 0,
  })
})

it('copies a document whole or not at all', () => {
  // The second row names no product, so it is filtered out without an error.
  const rows = [ROW, { quantity: 1 }]
  const items = buildPrefillItems(rows)
  expect(items.map(isAiPrefillItem)).toEqual([false])
  expect(isAiPrefillItem({ productBusinessId: 'p', colorName: '红' })).toBe(true)
  expect(() => buildPrefillItems([...rows, { ...ROW, skuBusinessId: null }])).toThrow(
    '原单明细缺少完整商品快照',
  )
})

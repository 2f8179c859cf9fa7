/*
 * Pins the exact wording of packed quantities and prices, so a changed bracket, slash or unit name
 * fails here. Most cases set a quantity that fills whole packs beside one that leaves a rest,
 * since that border decides whether packs are told at all. The last block feeds labels in the
 * builders' format to the parser, which ties the two sides together.
 */
import { describe, expect, it } from 'vitest'
import {
  formatCountedText,
  formatCountedTextParts,
  formatFormPriceColumnLabel,
  formatFormQuantityColumnLabel,
  formatPrintQuantityColumn,
  formatPrintUnitPriceColumn,
  formatReadPriceText,
  formatScreenQty,
  parseFormViewUnitColumnLabel,
  resolveDetailBillingDisplay,
} from './packTexts'

describe('pack texts', () => {
  // The rows for 13.1 and 11.999999999999998 guard the rounding: 13.1 % 6 is not exactly 1.1 in
  // floating point, and the other would floor to 1 pack if it were not first rounded to 12.
  it.each([
    [13, { packRatio: 6, packUnitName: '箱' }, '(=2箱+1个)'],
    [12, { packRatio: 6 }, '(=2盒)'],
    [5, { packRatio: 6 }, undefined],
    [-13, { packRatio: 6 }, '(=2盒+1个)'],
    [13.5, { packRatio: 6 }, '(=2盒+1.5个)'],
    [13.1, { packRatio: 6 }, '(=2盒+1.1个)'],
    [11.999999999999998, { packRatio: 6 }, '(=2盒)'],
    [13, { packRatio: 1 }, undefined],
  ])('%d pieces in packs of %j', (quantity, pack, gloss) => {
    expect(formatCountedTextParts(quantity, pack).gloss).toBe(gloss)
  })

  it('show a quantity with its packs, and a price by the pack it is for', () => {
    expect(formatCountedText(13, { packRatio: 6 })).toBe('13 (=2盒+1个)')
    expect(formatCountedText(13)).toBe('13')
    // The blank unit name must fall back to 盒. A ratio of 1 makes no pack, so the piece price
    // stays and the suffix goes.
    const pack = { isPackPrice: true, packRatio: 6, packUnitName: ' ' }
    expect(formatReadPriceText(5, pack)).toBe('¥30/盒')
    expect(formatReadPriceText(5, { ...pack, packRatio: 1 })).toBe('¥5')
  })

  it('round quantities to four decimals', () => {
    expect([1.25, 1 / 3, 2.00005, Number.NaN].map(formatScreenQty)).toEqual([
      '1.25',
      '0.3333',
      '2',
      '0',
    ])
  })

  it('prints packs only where the pieces fill them', () => {
    const pack = { isPackPrice: true, ratio: 6, packUnitName: '箱' }
    expect(formatPrintQuantityColumn({ ...pack, baseQty: 12 })).toBe('2/箱')
    expect(formatPrintQuantityColumn({ ...pack, baseQty: 12, showUnit: false })).toBe('2')
    expect(formatPrintQuantityColumn({ ...pack, baseQty: 13 })).toBe('13')
    expect(formatPrintUnitPriceColumn({ ...pack, piecePrice: 5 })).toBe('30/箱')
    expect(formatPrintUnitPriceColumn({ ...pack, piecePrice: 5, baseQty: 12 })).toBe('30/箱')
    expect(formatPrintUnitPriceColumn({ ...pack, piecePrice: 5, baseQty: 13 })).toBe('5')
  })

  it('bills a line in the unit it is priced in', () => {
    const line = { quantity: 12, unitPrice: 5, amount: 60, packRatio: 6, packUnitName: '箱' }
    const lineText = (isPackPrice: boolean, quantity: number) =>
      resolveDetailBillingDisplay({ ...line, quantity, isPackPrice }).lineText
    // The amount is fixed at 60 for each call, so "13 × ¥5 = ¥60" shows that it is passed through
    // and not worked out again.
    expect(lineText(true, 12)).toBe('2 箱 × ¥30 = ¥60')
    expect(lineText(true, 13)).toBe('13 × ¥5 = ¥60')
    expect(lineText(false, 12)).toBe('12 × ¥5 = ¥60')
  })

  it('reads back the column labels it writes', () => {
    expect(formatFormPriceColumnLabel('单价', ' 箱 ')).toBe('单价（/箱）')
    expect(formatFormQuantityColumnLabel('数量', '箱')).toBe('数量（箱）')
    expect(formatFormPriceColumnLabel('单价', ' ')).toBe('单价')
    for (const [label, baseLabel, unitPart] of [
      ['单价（/箱）', '单价', '/箱'],
      ['数量（箱）', '数量', '箱'],
      ['金额', '金额', undefined],
    ] as const) {
      expect(parseFormViewUnitColumnLabel(label)).toEqual({ baseLabel, unitPart })
    }
  })
})

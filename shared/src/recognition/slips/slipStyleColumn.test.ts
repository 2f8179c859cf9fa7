/*
 * Checks how a slip without a named style column gets one: from the place of its headers, from a
 * goods column, or from a lone column of names. The cases also fix which functions change their
 * input and which hand back the same object.
 */
import { describe, expect, it } from 'vitest'
import {
  applyPurchaseOcrDeepseekSoleNameAsStyleFallback,
  applyPurchaseOcrStyleHeaderFallbacks,
  inferPurchaseOcrStyleColumnFromHeaders,
  resolvePurchaseOcrTableHeaderWithStyleInference,
} from './slipStyleColumn'

/**
 * The place in the argument list becomes the column index.
 */
const cells = (...texts: string[]) => texts.map((text, columnIndex) => ({ columnIndex, text }))

describe('a slip without a column of style numbers', () => {
  it.each([
    [['序', '条码', '名称', '数量'], '条码'],
    [['序号', '名称', '型号'], undefined],
    [['序'], undefined],
    [['条码'], '条码'],
    [['型号', '货号'], undefined],
    [[], undefined],
  ])('takes it from %j: %s', (headers, style) => {
    // The cells are passed in reverse to show that `columnIndex` decides which comes first, not
    // the order of the array.
    expect(inferPurchaseOcrStyleColumnFromHeaders(cells(...headers).reverse())?.text).toBe(style)
  })

  it('prefers the goods column to an unnamed one', () => {
    const headers = ['条码', '数量', '商品']
    expect(applyPurchaseOcrStyleHeaderFallbacks(headers, cells(...headers))).toEqual([
      { columnIndex: 2, original: '商品', corrected: '款号' },
    ])
    // The array passed in has itself been changed, so the second call finds 款号 and corrects
    // nothing.
    expect(headers).toEqual(['条码', '数量', '款号'])
    expect(applyPurchaseOcrStyleHeaderFallbacks(headers, cells(...headers))).toEqual([])
  })

  it('uses the inferred column only for a header that means nothing else', () => {
    expect(resolvePurchaseOcrTableHeaderWithStyleInference('条码', 1, 1)).toBe('款号')
    expect(resolvePurchaseOcrTableHeaderWithStyleInference('数量', 1, 1)).toBe('数量')
    // Without an inferred column, an unknown header stays unresolved.
    expect(resolvePurchaseOcrTableHeaderWithStyleInference('条码', null, 1)).toBeNull()
  })

  it('lets a lone column of names identify the goods', () => {
    const table = {
      rows: 2,
      cells: [
        { startRow: 0, startCol: 0, text: '品名' },
        { startRow: 0, startCol: 1, text: '数量' },
        { startRow: 1, startCol: 0, text: '连衣裙' },
      ],
    }
    const rename = (styleColumn: string | null, nameColumns: string[]) =>
      applyPurchaseOcrDeepseekSoleNameAsStyleFallback(table, { styleColumn, nameColumns })
    // Only the header cell is renamed; the goods below it keep their text.
    expect(rename(null, ['品名']).cells.map(({ text }) => text)).toEqual(['款号', '数量', '连衣裙'])
    // `toBe` asks for the very same table, not an equal copy, when there is nothing to rename.
    expect(rename('数量', ['品名'])).toBe(table)
    expect(rename(null, ['品名', '数量'])).toBe(table)
  })
})

/*
 * Checks the labels, price comparison, totals and closing message that the confirmation screen
 * shows. Rows come from a written table through the real parser and startOcrConfirm, so they have
 * the shape that the screen gets. A product is put straight into the selection, without the
 * catalogue or the reducer.
 */
import {
  buildPendingOcrRows,
  getPurchaseOcrProposedDisplayCode,
  parsePurchaseOcrTable,
} from '@corvane/shared/recognition'
import { tableOf } from '@corvane/shared/recognition/testTable'
import { expect, it, test } from 'vitest'
import type { OcrMatchedProduct } from './matching'
import {
  buildOcrConfirmSuccessMessage,
  getCollapsedOcrLeftStyleLabel,
  hasPriceDiff,
  needsPostCartSkuAllocation,
  resolveOcrReferenceScreenPrice,
  sumUpRows,
  withTypedCode,
} from './rowTexts'
import { type OcrConfirmRow, startOcrConfirm } from './session'

/**
 * The price is for a piece and the slip counts boxes of 12, so a box compares at 10 × 12 = 120.
 */
const gloves: OcrMatchedProduct = {
  productBusinessId: 'gloves',
  productCode: 'B13__手套',
  specMode: 'multi',
  comparisonPrice: 10,
  readPack: { isPackPrice: true, packRatio: 12, packUnitName: '盒' },
}

function rowOf(line: string, product?: OcrMatchedProduct): OcrConfirmRow {
  const slip = parsePurchaseOcrTable(tableOf('款号|数量|单价', line))
  const [row] = startOcrConfirm(buildPendingOcrRows(slip, () => line))
  if (!row) throw new Error('No row')
  return product ? { ...row, selection: { type: 'existing', selectedProduct: product } } : row
}

// Compared in cents, so one cent below 120 is already a difference.
test.each([
  [120, false],
  [119.99, true],
])('a pack at %s beside pieces of 10 differs: %s', (price, differs) => {
  const row = rowOf(`B13|2|${price}`, gloves)
  expect(hasPriceDiff(row, resolveOcrReferenceScreenPrice(row))).toBe(differs)
})

it('names a row by its number once the product stands beside it', () => {
  expect(getCollapsedOcrLeftStyleLabel(rowOf('B13/手套|2|120'))).toBe('B13/手套')
  expect(getCollapsedOcrLeftStyleLabel(rowOf('B13/手套|2|120', gloves))).toBe('B13')
})

it('takes a code for goods whose own was not read', () => {
  const row = rowOf('|2|120')
  const editedFields = withTypedCode(row, 'K100/卫衣')
  expect(getPurchaseOcrProposedDisplayCode({ ...row, editedFields })).toBe('K100__卫衣')
})

// Pieces: 2 boxes × 12 + 3 = 27. Amount: 2 × 120 + 3 × 9.9 = 269.7. T2 has no readable quantity,
// so it counts as a product but adds no pieces and no money. The skipped K9 counts nowhere.
it('adds up what is to be bought, packs in pieces', () => {
  const skipped: OcrConfirmRow = { ...rowOf('K9|5|10'), selection: { type: 'skipped' } }
  const rows = [rowOf('B13|2|120', gloves), rowOf('T1|3|9.9'), rowOf('T2|?|5'), skipped]
  expect(sumUpRows(rows)).toEqual({ products: 3, pieces: 27, amount: 269.7 })
  expect(rows.map((row) => needsPostCartSkuAllocation(row))).toEqual([true, false, false, false])
})

test.each([
  [{ added: 3, failed: 0, skipped: 0, toAllocate: 0 }, '已添加 3 个商品'],
  [
    { added: 3, failed: 1, skipped: 2, toAllocate: 1 },
    '成功添加 3 个商品，失败 1 个\n\n有 2 条未能自动匹配已跳过，可在进货单手动添加\n\n有 1 个多规格商品需在购物车分配色码数量（识别数量不会自动填入）。',
  ],
])('%j reads as it should', (outcome, message) => {
  expect(buildOcrConfirmSuccessMessage(outcome)).toBe(message)
})

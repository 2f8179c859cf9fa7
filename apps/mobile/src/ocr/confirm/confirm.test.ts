/*
 * Follows a row from the text of a table to the verdict on it, without a screen or a database.
 * Text is parsed into a row, the row is matched against candidates made by hand, and the answer
 * goes through the reducer as an action, just like what the user does. Every row made here has the
 * id 'row', which is why the actions can name it in advance. Later tests start from the same row
 * and the same first match, so the reducer must not change what it is given.
 */
import type { PackFields } from '@corvane/shared/catalog'
import { buildPendingOcrRows, parsePurchaseOcrTable } from '@corvane/shared/recognition'
import { tableOf } from '@corvane/shared/recognition/testTable'
import { describe, expect, it, test } from 'vitest'
import type { SearchProduct } from '../../queries/products/searchProduct'
import { type OcrCandidate, type OcrMatch, selectBestOcrCandidate } from './matching'
import { sumUpRows } from './rowTexts'
import {
  getUnreadQuantityMessage,
  type OcrConfirmAction,
  type OcrConfirmRow,
  ocrConfirmReducer,
  resolveOcrRowCategory,
  startOcrConfirm,
} from './session'

const PIECES = { isPackPrice: false, packRatio: null, packUnitName: null }
/**
 * A box of 12 whose price is for the box, against goods priced by the piece above.
 */
const BOXES = { isPackPrice: true, packRatio: 12, packUnitName: '盒' }

/**
 * The code serves as id too, so two products are told apart by their code. There are no colours,
 * sizes or stock.
 */
function productOf(
  productCode: string,
  costPrice: number | null,
  readPack: PackFields = PIECES,
): SearchProduct {
  return {
    id: productCode,
    productBusinessId: productCode,
    productCode,
    status: 'active',
    categoryId: null,
    categoryName: '',
    skuCount: 1,
    retailPrice: null,
    costPrice,
    inventory: 0,
    isUniformProduct: true,
    specMode: 'single',
    createdAt: 0,
    productColors: [],
    productSizes: [],
    readPack,
    skus: [],
  }
}

const rowOf = (code: string, quantity: string, price: string) =>
  readRow('款号|数量|单价', `${code}|${quantity}|${price}`)

/**
 * The first line is the header, the others are rows of the table. Lines with the same code end up
 * in one row.
 */
function readRow(...lines: readonly string[]): OcrConfirmRow {
  const table = tableOf(...lines)
  const [row] = startOcrConfirm(buildPendingOcrRows(parsePurchaseOcrTable(table), () => 'row'))
  // Fails loudly here, so that a table that gave no row isn't mistaken for a wrong verdict later.
  if (!row) throw new Error('No row')
  return row
}

/**
 * No last deals are given, so the row's price is held against the cost price of the candidate.
 */
const match = (row: OcrConfirmRow, ...candidates: readonly OcrCandidate[]): OcrMatch =>
  selectBestOcrCandidate({ code: row.productCode, row, candidates, supplierId: '', lastDeals: {} })

// Same code and price is a match. A missing name or a price of 58 against 55 asks the user. K1001
// is another product, unless it is marked as a reading of K100 with a lost digit. K100 and k100
// both fit, so neither is chosen.
test.each<[string, string, OcrCandidate[], object]>([
  ['K100__卫衣', '58', [productOf('K100__卫衣', 58)], { resolution: 'matched' }],
  ['K100', '58', [productOf('K100__卫衣', 58)], { resolution: 'attention', reason: 'name_diff' }],
  ['K100', '58', [productOf('K100', 55)], { resolution: 'attention', reason: 'price_diff' }],
  ['K100', '58', [productOf('K1001', 58)], { resolution: 'new_product' }],
  [
    'K100',
    '58',
    [{ ...productOf('K1001', 58), readAs: 'K1001' }],
    { resolution: 'attention', reason: 'lost_digit' },
  ],
  ['K100', '58', [], { resolution: 'new_product' }],
  [
    'K100',
    '58',
    [productOf('K100', 58), productOf('k100', 58)],
    { resolution: 'attention', reason: 'hnp_match_not_unique' },
  ],
])('%s at %s is %j', (code, price, candidates, expected) => {
  expect(match(rowOf(code, '2', price), ...candidates)).toMatchObject(expected)
})

describe('a row of a slip', () => {
  // Runs the actions in order on a list of one row and returns that row as it is afterwards.
  const change = (row: OcrConfirmRow, ...actions: readonly OcrConfirmAction[]) => {
    const [changed] = actions.reduce(ocrConfirmReducer, [row])
    if (!changed) throw new Error('The row has gone')
    return changed
  }
  // The version tells which state of the code was asked about: 0 for a row as it was read, 1 after
  // one correction.
  const answer = (found: OcrMatch, version: number): OcrConfirmAction => ({
    type: 'REMATCH_RESOLVED',
    rowId: 'row',
    version,
    match: found,
  })
  // Stands for the user accepting the product that was proposed, which needs a match that has one.
  const confirmed = ({ matchedProduct: product }: OcrMatch): OcrConfirmAction => {
    if (!product) throw new Error('Nothing to confirm')
    return { type: 'MATCH_CONFIRMED', rowId: 'row', product }
  }
  const row = rowOf('K100', '2', '58')
  const first = match(row, productOf('K100', 58))

  it('never keeps the product of a code that was misread', () => {
    const fields = [{ name: '款号', value: 'K108' }]
    const correct = { type: 'IDENTIFIER_FIELDS_REPLACED', rowId: 'row', fields } as const
    const corrected = change(row, answer(first, 0), correct)
    // The correction drops the product found for K100, and the row waits for a new answer.
    expect(resolveOcrRowCategory(corrected)).toBe('loading')
    // What was asked before the correction comes too late.
    expect(change(corrected, answer({ resolution: 'new_product' }, 0))).toBe(corrected)
    // 58 against 50 is a doubtful price, so the row gets a proposal but no selection.
    const doubtful = match(rowOf('K108', '2', '58'), productOf('K108', 50))
    const judged = change(corrected, answer(doubtful, 1))
    expect(judged.selection).toEqual({ type: 'pending' })
    expect(resolveOcrRowCategory(judged)).toBe('attention')

    // A choice that the user confirmed goes as well once the code is corrected, and the answer for
    // K108 takes its place.
    const chosen = change(row, answer(first, 0), confirmed(first), correct)
    expect(resolveOcrRowCategory(chosen)).toBe('loading')
    const found = match(rowOf('K108', '2', '58'), productOf('K108', 58))
    expect(change(chosen, answer(found, 1)).selection).toMatchObject({
      selectedProduct: { productCode: 'K108' },
    })
  })

  it.each([
    [120, 24],
    [10, 2],
  ])(
    'counts packs or pieces by its price as it is now: at %s it has %s pieces',
    (unitPrice, pieces) => {
      // Two of something at 100, for a product at 10 a piece in boxes of 12. Corrected to 120, a
      // twelfth is exactly 10, so they are boxes: 2 × 12 = 24. Corrected to 10, the price is that
      // of a piece and 2 stays 2. The price changes after the binding, so the ratio can't be fixed
      // at that moment.
      const misread = rowOf('B1', '2', '100')
      const boxes = match(misread, productOf('B1', 10, BOXES))
      const price = { type: 'UNIT_PRICE_CHANGED', rowId: 'row', unitPrice } as const
      expect(sumUpRows([change(misread, confirmed(boxes), price)]).pieces).toBe(pieces)
    },
  )

  it('stays what the user has said', () => {
    const chosen = change(row, { type: 'MARKED_AS_NEW', rowId: 'row', discriminator: undefined })
    // The answer would have matched, but it comes after the user has called the product new.
    expect(change(chosen, answer(first, 0)).selection).toEqual({ type: 'new' })
  })

  it('takes a price for the colours that have none, and a quantity where none could be read', () => {
    const header = '款号|颜色|数量|单价'
    const pricesOf = ({ skuBreakdown }: OcrConfirmRow) =>
      skuBreakdown.map(({ unitPrice }) => unitPrice)
    const price = { type: 'UNIT_PRICE_CHANGED', rowId: 'row', unitPrice: 30 } as const
    const half = readRow(header, 'K1|红|2|?', 'K1|蓝|3|40')
    // Only red lacks a price and takes the 30; blue keeps 40. The row shows the mean: (2 × 30 + 3
    // × 40) / 5 = 36.
    expect(change(half, price)).toMatchObject({ unitPrice: 36 })
    expect(pricesOf(change(half, price))).toEqual([30, 40])
    // Where the colours share one price, the new one replaces it for both.
    expect(pricesOf(change(readRow(header, 'K1|红|2|35', 'K1|蓝|3|35'), price))).toEqual([30, 30])

    const count = { type: 'QUANTITY_CHANGED', rowId: 'row', quantity: 6 } as const
    const uncounted = readRow(header, 'K1|红||30', 'K1|蓝||40')
    expect(change(uncounted, count).quantity).toBe(6)
    const partly = readRow(header, 'K1|红|?|30', 'K1|蓝|3|30')
    expect(getUnreadQuantityMessage(partly)).toBe('第2行: 数量无效或为0')
    expect(getUnreadQuantityMessage(change(partly, count))).toBeUndefined()
  })

  it('waits for the user while its quantity or price is unknown, or it may be a return', () => {
    // Both rows get the same certain match, and still wait: one has no readable quantity, the
    // other has 退 before its code.
    const categories = [rowOf('K100', '?', '58'), rowOf('退K100', '2', '58')].map((doubtful) =>
      resolveOcrRowCategory(change(doubtful, answer(first, 0))),
    )
    expect(categories).toEqual(['attention', 'attention'])
    // The same answer settles an ordinary row, so it was the doubt that held the others back.
    // Without an answer a row is still loading.
    expect(resolveOcrRowCategory(change(row, answer(first, 0)))).toBe('matched')
    expect(resolveOcrRowCategory(row)).toBe('loading')
  })
})

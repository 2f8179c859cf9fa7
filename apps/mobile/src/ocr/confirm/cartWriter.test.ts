/*
 * Confirms rows against a test catalogue and the cart store, then reads the purchase back to see
 * what came of them. A row is built from cells by the same recognition functions that the app
 * uses, starts as a new product, and may then be bound to one of the catalogue. The tests share
 * one catalogue and one store, so the shop is left and entered again before each of them.
 */
import { buildPendingOcrRows, type PurchaseOcrParsedLine } from '@corvane/shared/recognition'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { getCartLineUnitPrice } from '../../cart/pricing/amounts'
import { cellsOf } from '../../cart/testLines'
import { cartActionsOf } from '../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../database/instance'
import { openTestCatalogue } from '../../queries/products/testCatalogue'
import { executePurchaseOcrConfirmation } from './cartWriter'
import type { OcrMatchedProduct } from './matching'
import { type OcrConfirmRow, startOcrConfirm } from './session'

/**
 * Opened once while the module loads, before any hook or test runs.
 */
const catalogue = await openTestCatalogue()
beforeAll(() => setDatabaseInstance(catalogue))
afterAll(() => setDatabaseInstance(undefined))
// Leaving comes first, so that the shop is entered anew and no test counts the lines of the one
// before.
beforeEach(() => {
  useCartStore.getState().leaveShop()
  useCartStore.getState().setShopContext('s', 'a')
})

type Cells = readonly (readonly [color: string, size: string, quantity: number, price: number])[]

/**
 * Makes one parsed line for each cell, all under the same code, which is also the id of the row.
 * That is why the results below are lists of codes.
 */
function rowOf(code: string, cells: Cells): OcrConfirmRow {
  const items = cells.map(
    ([colorName, sizeName, quantity, unitPrice], sourceRowIndex): PurchaseOcrParsedLine => ({
      sourceRowIndex,
      quantityMissing: false,
      productIdentifier: code,
      productFields: [{ name: '款号', value: code }],
      quantity,
      unitPrice,
      amount: quantity * unitPrice,
      issues: [],
      colorName,
      sizeName,
    }),
  )
  // Cells of one code are grouped into one row, and that first row is the one returned: 2 and 1
  // pieces of K1 give a row of 3.
  const [row] = startOcrConfirm(buildPendingOcrRows({ items }, () => code))
  if (!row) throw new Error('No row')
  return { ...row, selection: { type: 'new' } }
}

/**
 * Replaces the selection that rowOf has set. Unless a test says otherwise, the product has no
 * colours, no pack price and no earlier price to compare with.
 */
function boundTo(
  row: OcrConfirmRow,
  productBusinessId: string,
  product: Partial<OcrMatchedProduct> = {},
): OcrConfirmRow {
  const selectedProduct: OcrMatchedProduct = {
    productBusinessId,
    productCode: row.productCode,
    specMode: 'single',
    comparisonPrice: undefined,
    readPack: { isPackPrice: false },
    ...product,
  }
  return { ...row, selection: { type: 'existing', selectedProduct } }
}

/**
 * Red is the one colour that the business knows here, and it knows no sizes; other names have to
 * be made up on the way.
 */
const write = (...rows: readonly OcrConfirmRow[]) =>
  executePurchaseOcrConfirmation(rows, {
    cartActions: cartActionsOf('purchase'),
    supplier: { id: 'wang', name: '王记' },
    attributes: { globalColors: [{ id: 'red', name: '红' }], globalSizes: [] },
    markup: { markupRatePercent: 100, tailDigit: null },
  })

it('gives each row its line, and tells which are in the cart when one fails', async () => {
  // The row that fails goes first: were the loop to stop there, the scarf would be missing.
  const gone = boundTo(rowOf('X1', [['不分色', '不分码', 1, 9]]), 'deleted')
  const scarf = boundTo(rowOf('K2', [['不分色', '不分码', 3, 12]]), 'scarf')
  expect(await write(gone, scarf)).toEqual(['K2'])
  expect(getCartSceneItems('purchase')).toMatchObject([
    { productBusinessId: 'scarf', quantity: 3, supplierId: 'wang', linePricing: { entered: 12 } },
  ])
})

it('puts colours and sizes where the product has them, at their own prices', async () => {
  const cells: Cells = [
    ['红', 'S', 2, 50],
    ['红', 'M', 1, 55],
  ]
  await write(boundTo(rowOf('K1', cells), 'coat', { specMode: 'multi' }))
  const [coat] = getCartSceneItems('purchase')
  // 2 of S and 1 of M make 3.
  expect(coat?.quantity).toBe(3)
  expect(cellsOf(coat?.skuState, 'quantity')).toMatchObject({ '红/S': 2, '红/M': 1 })
  expect(cellsOf(coat?.skuState, 'entered')).toMatchObject({ '红/S': 50, '红/M': 55 })
  // Each keeps its price in sight, also once the user has made them the same.
  expect(coat?.customFields).toEqual({ ocrSessionStickyMixed: true })
})

it('leaves the quantity open when the slip names no colours', async () => {
  const row = rowOf('K1', [['不分色', '不分码', 6, 50]])
  // The row counts as added although its 6 pieces are not on the line yet; sharing them out is
  // left to the user.
  expect(await write(boundTo(row, 'coat', { specMode: 'multi' }))).toEqual(['K1'])
  expect(getCartSceneItems('purchase')).toMatchObject([
    { productBusinessId: 'coat', quantity: 0, linePricing: { entered: 50 } },
  ])
  // Whichever is chosen costs what the slip says, not what the catalogue knows of it.
  const [coat] = getCartSceneItems('purchase')
  // A set of one value shows that no cell kept a price from the catalogue.
  expect(new Set(Object.values(cellsOf(coat?.skuState, 'entered')))).toEqual(new Set([50]))
})

it('gives goods without colours a line for each price, whatever the purchase has of them', async () => {
  // The first row brings a colour and a size, the other two bring neither. They must not melt into
  // the first line, or their prices 45 and 40 would be lost.
  const rows = [
    rowOf('K1', [['红', 'S', 5, 50]]),
    rowOf('K1', [['不分色', '不分码', 2, 45]]),
    rowOf('K1', [['不分色', '不分码', 1, 40]]),
  ].map((row) => boundTo(row, 'coat', { specMode: 'multi' }))
  await write(...rows)
  const prices = getCartSceneItems('purchase').map(({ linePricing }) => linePricing?.entered)
  expect(prices).toEqual([50, 45, 40])
})

it('loses neither colours nor pieces of goods in one size', async () => {
  const cells: Cells = [['红', '均码', 5, 50]]
  // The same cells go once to a known product and once to a new one, since the two take different
  // ways into the cart.
  await write(boundTo(rowOf('K1', cells), 'coat', { specMode: 'multi' }), rowOf('T9', cells))
  const lines = getCartSceneItems('purchase')
  expect(lines.map(({ quantity }) => quantity)).toEqual([5, 5])
  for (const { skuState } of lines) {
    // The size the slip calls 均码 is found under 不分码.
    expect(cellsOf(skuState, 'quantity')).toMatchObject({ '红/不分码': 5 })
  }
})

it('starts a new product with its colours, those that are known under their own id', async () => {
  const cells: Cells = [
    ['红', 'S', 2, 30],
    ['紫', 'S', 4, 30],
  ]
  expect(await write(rowOf('T8806', cells))).toEqual(['T8806'])
  const [line] = getCartSceneItems('purchase')
  expect(line).toMatchObject({ productCode: 'T8806', isNewProductDraft: true, quantity: 6 })
  expect(cellsOf(line?.skuState, 'quantity')).toEqual({ '红/S': 2, '紫/S': 4 })
  // Red is recognised by the id it has in the business; 紫 is unknown there, so its name is checked
  // instead.
  const colors = [{ id: 'red' }, { name: '紫' }]
  expect(line?.skuState).toMatchObject({ catalog: { colors } })
})

it('keeps the amount of a product that the slip lists at two prices', async () => {
  const rows = [
    rowOf('K2', [['不分色', '不分码', 5, 30]]),
    rowOf('K2', [['不分色', '不分码', 2, 28]]),
  ].map((row) => boundTo(row, 'scarf'))
  await write(...rows)
  const lines = getCartSceneItems('purchase')
  // 5 × 30 + 2 × 28 = 206. Summed over whatever lines there are, so the check holds whether the
  // two rows share a line or not; it allows for the rounding of a mean price.
  const amount = lines.reduce((sum, line) => sum + getCartLineUnitPrice(line) * line.quantity, 0)
  expect(amount).toBeCloseTo(206, 5)
})

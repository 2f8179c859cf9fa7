import { expect, test } from 'vitest'
import type { KeyValueStore } from '../../platform/keyValue'
import { describeDocumentCard } from './cardContent'
import { toDocumentCardData } from './cardData'
import { type DocumentType, permittedDocumentCategories } from './categories'
import { createDocumentListPrefsStore } from './listPrefs'
import { documentDetailTarget, isDocumentCenterRowSelected } from './selection'
import { responsiveDocumentStatsRows } from './statsRows'

/**
 * getShopName gives back the id, so a transfer's title shows the shop ids themselves.
 */
const OWNER = { canViewPurchasePrices: true, canViewStock: true, getShopName: (id: string) => id }

/**
 * Joins the title and the figures into one string, so that order, labels and values are compared
 * at once. Notes, colours and the partner aren't part of it.
 */
function describe(documentType: DocumentType, record: object, context = OWNER) {
  const data = toDocumentCardData(documentType, record)
  const { title, placeholder, stats } = describeDocumentCard(documentType, data, context)
  return [title || placeholder, ...stats.map(({ label, value }) => `${label} ${value}`)].join(', ')
}

// Records hold just the fields that matter, and the rest comes from the defaults: the sale has no
// customer name and so reads 散客. The two yen signs differ on purpose in the expected text, as
// order amounts and money amounts come from different formatters.
test.each([
  [
    'sales',
    { finalAmount: 580.5, paidAmount: 500, totalQuantity: 12 },
    '散客, 应收 ¥580.5, 已收 ¥500, 数量 12',
  ],
  ['receipt', { customerName: '王姐', amount: -50 }, '王姐, 退款金额 ￥50'],
  ['payment', { amount: 50 }, '供应商, 付款金额 ￥50'],
  ['expense', { expenseType: '', amount: -30 }, '其他, 费用冲回 ￥30'],
  ['inventoryCheck', { totalQuantity: 8, diffQuantity: 5 }, '库存盘点, 实际 8, 净差异 +5'],
  ['inventoryTransfer', { sourceShopId: 'a', totalQuantity: -6 }, 'a -> -, 数量 6'],
] as const)('the card of a %s says what it is about', (documentType, record, card) => {
  expect(describe(documentType, record)).toBe(card)
})

test('who may not know what goods cost, or how many there are, reads it on no card', () => {
  const clerk = { ...OWNER, canViewPurchasePrices: false, canViewStock: false }
  // The amounts differ from one another, so a failing card shows which of them got through.
  const bought = { finalAmount: 99, paidAmount: 98, totalAmount: 97, totalQuantity: 12 }
  expect(describe('purchase', bought, clerk)).toBe('供应商, 应付 ¥**, 已付 ¥**, 数量 12')
  expect(describe('purchaseReturn', bought, clerk)).toBe('供应商, 数量 12, 退货额 ¥**')
  // The count of 12 must be masked, and so must the difference, which is missing here and would
  // otherwise read as a 0.
  expect(describe('inventoryCheck', bought, clerk)).not.toMatch(/\d/)
})

test('a document that is voided in either way reads as voided', () => {
  // Either the status says so, or cancelledAt is set while the status still reads completed.
  const cancelled = [{ status: 'cancelled' }, { status: 'completed', cancelledAt: 1 }]
  for (const record of cancelled) {
    expect(toDocumentCardData('sales', record)).toMatchObject({
      status: 'cancelled',
      isVoided: true,
    })
  }
})

test('a badge says how far a document is settled, also where its account has done so', () => {
  const half = { finalAmount: 100, paidAmount: 50, status: 'partial' }
  // A credit has a netAmount and no finalAmount, and counts as settled though nothing was paid.
  const credit = { netAmount: -30, paidAmount: 0, status: 'confirmed' }
  // The map says that nothing is open for S1. Only a record with that number is touched by it,
  // which is why the same half-paid sale is partial without a number and completed with it.
  const badgeOf = (documentType: DocumentType, record: object) =>
    toDocumentCardData(documentType, record, new Map([['S1', 0]])).status
  expect(badgeOf('sales', half)).toBe('partial')
  expect(badgeOf('sales', { ...half, billNo: 'S1' })).toBe('completed')
  expect(badgeOf('salesReturn', credit)).toBe('completed')
  // With neither finalAmount nor netAmount there is nothing to settle, so the status is passed on
  // unchanged.
  expect(badgeOf('purchaseReturn', { status: 'confirmed' })).toBe('confirmed')
})

test('figures move into two rows where they would not fit side by side', () => {
  const items = ['¥1234567.89', '¥1234567.89', '1200'].map((value) => ({ label: '应收', value }))
  const metrics = { primarySize: 11, secondarySize: 10, labelSize: 11, fontScale: 1 }
  const rowsAt = (width: number) => responsiveDocumentStatsRows(items, width, metrics)
  // The inner numbers are positions in items. At widths 0 and 300 all three share a row; at 180
  // the third moves to a second one.
  expect([rowsAt(0), rowsAt(300), rowsAt(180)]).toEqual([[[0, 1, 2]], [[0, 1, 2]], [[0, 1], [2]]])
})

test('a receipt and a sale with one number are two documents', () => {
  const selection = { documentType: 'sales', id: '1', billNo: 'A1' } as const
  const isSelected = (documentType?: DocumentType) =>
    isDocumentCenterRowSelected(selection, { billNo: 'A1', documentType })
  // A row that doesn't name its kind is matched by number alone; one that does must agree in kind
  // too.
  expect([isSelected(), isSelected('sales'), isSelected('receipt')]).toEqual([true, true, false])
  // A sale is opened by its id, so the number alone gives no target.
  expect(documentDetailTarget('sales', { id: '', billNo: 'A1' })).toBeUndefined()
})

test('everybody finds the documents that their role may see', () => {
  const idsOf = (...keys: readonly string[]) =>
    permittedDocumentCategories(keys).map(({ id }) => id)
  expect(idsOf('*')).toHaveLength(9)
  // A single permission can open just one kind, here receipts without sales.
  expect(idsOf('sales.final_payment')).toEqual(['receipt'])
  expect(idsOf('goods.purchase.view')).toEqual(['purchase', 'purchaseReturn', 'payment'])
  // A key that is only the beginning of a permission grants nothing.
  expect(idsOf('goods.purchase')).toEqual([])
})

test('whether voided documents are hidden is remembered, and known before any list is read', async () => {
  // Outlives the stores made below, so that a second start reads what the first one wrote.
  const texts = new Map<string, string>()
  const storage: KeyValueStore = {
    get: async (key) => texts.get(key) ?? null,
    set: async (key, text) => void texts.set(key, text),
    remove: async (key) => void texts.delete(key),
    removeMany: async () => {},
  }
  // Makes a new store on the same texts, as a restart would. Reading is asynchronous, so
  // hasHydrated is false right after creation and has to be polled.
  const start = async () => {
    const { getState } = createDocumentListPrefsStore(storage)
    expect(getState().hasHydrated).toBe(false)
    await expect.poll(() => getState().hasHydrated).toBe(true)
    return getState()
  }
  const first = await start()
  expect(first.hideVoidedDocs).toBe(true)
  first.setHideVoidedDocs(false)
  expect((await start()).hideVoidedDocs).toBe(false)
  // Version 0 isn't the store's version, so the saved false goes through migrate and is replaced
  // by true.
  texts.set('document-list-prefs', '{"state":{"hideVoidedDocs":false},"version":0}')
  expect((await start()).hideVoidedDocs).toBe(true)
})

/*
 * Checks what a partner's pages get from the documents and the catalogue. The first test stores
 * purchases and sales that differ in date, shop, supplier or cancellation, and reads them back as
 * active documents and as numbers of cancelled ones. The second passes rows with old names through
 * the catalogue and looks at which of them change.
 */
import { expect, test } from 'vitest'
import { storeRows } from '../../database/testDatabase'
import { openTestCatalogue } from '../products/testCatalogue'
import {
  enrichPartnerProducts,
  fetchCancelledCustomerLinkedBillNos,
  fetchCancelledSupplierLinkedBillNos,
  fetchSupplierPurchaseOrders,
  fetchSupplierPurchaseReturns,
} from './partnerDocuments'

const live = { tenant_id: 'a', shop_id: 's', is_latest: true }

test('voided documents are left out of a partner, and known by their numbers', async () => {
  const database = await openTestCatalogue()
  const purchases = { ...live, supplier_id: 'mill' }
  const sales = { ...live, customer_id: 'li', status: 'cancelled' }
  await storeRows(database, {
    purchase_orders: [
      { ...purchases, bill_no: 'PO-1', bill_date: 10 },
      { ...purchases, bill_no: 'PO-2', bill_date: 20, cancelled_at: 5 },
      { ...purchases, bill_no: 'PO-3', bill_date: 21 },
      { ...purchases, bill_no: 'PO-4', bill_date: 15, supplier_id: 'other' },
    ],
    purchase_returns: [{ ...purchases, bill_no: 'PR-1', bill_date: 12, shop_id: 't' }],
    sales_orders: [{ ...sales, bill_no: 'SO-1' }],
    sales_exchanges: [
      { ...sales, bill_no: 'EX-1' },
      { ...sales, bill_no: 'EX-2', status: 'completed' },
    ],
  })
  const mill = { tenantId: 'a', shopId: 's', supplierId: 'mill' }
  // The bounds may be a Date or an ISO text.
  const period = { ...mill, startDate: new Date(10), endDate: new Date(20).toISOString() }
  const billNos = (rows: readonly { readonly billNo: string }[]) => rows.map((row) => row.billNo)
  // PO-1 lies right on the start and counts. PO-2 is cancelled, PO-3 comes 1 ms after the end, and
  // PO-4 is another supplier's.
  expect(billNos(await fetchSupplierPurchaseOrders(database, period))).toEqual(['PO-1'])
  expect(await fetchSupplierPurchaseReturns(database, period)).toEqual([])
  const everywhere = { ...period, shopId: undefined }
  // PR-1 belongs to shop t, so it shows up only when no shop is named.
  expect(billNos(await fetchSupplierPurchaseReturns(database, everywhere))).toEqual(['PR-1'])
  // PO-2 has no cancelled status here; its `cancelled_at` is enough.
  expect(await fetchCancelledSupplierLinkedBillNos(database, mill)).toEqual(new Set(['PO-2']))
  const li = { tenantId: 'a', customerId: 'li' }
  expect(await fetchCancelledCustomerLinkedBillNos(database, li)).toEqual(new Set(['SO-1', 'EX-1']))
})

test('goods go by their code of today, and by their old one when they are gone', async () => {
  const database = await openTestCatalogue()
  const rows = ['coat', 'hat', 'deleted', ''].map((productBusinessId) => ({
    productBusinessId,
    productCode: 'old',
    categoryName: 'old',
  }))
  const enriched = await enrichPartnerProducts(database, 'a', rows)
  // coat gets both of today's names. For hat no category is found, so only its code changes; the
  // deleted product and the row without an id keep both old values.
  expect(enriched.map(({ productCode, categoryName }) => [productCode, categoryName])).toEqual([
    ['K1__大衣', '大衣'],
    ['K3', 'old'],
    ['old', 'old'],
    ['old', 'old'],
  ])
  // Without a single id the rows come back as they were.
  expect(await enrichPartnerProducts(database, 'a', rows.slice(3))).toEqual(rows.slice(3))
})

/*
 * Runs the list hooks in a test screen against a real test database and checks the rows they end
 * up with. A test stores rows, opens a screen on a hook and waits with `until` for the state it
 * expects; some then store more rows or draw again, to see the open list follow. The mocks below
 * supply the database and a fixed user. Each test starts on a fresh database, so none sees the
 * rows of another.
 */
import type { Database } from '@nozbe/watermelondb'
import { createElement } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { openTestScreen } from '../../platform/testScreen'
import { DocumentListBrowseContext } from './browseContext'
import type { DocumentListBrowseEntry } from './pageWindow'
import {
  useExpenses,
  useInventoryChecks,
  useInventoryTransfers,
  usePayments,
  usePurchaseOrders,
  usePurchaseReturns,
  useReceipts,
  useSalesExchanges,
  useSalesOrders,
} from './useDocumentLists'
import { useSalesExchangePieceCountsByBillNo } from './useExchangePieceCounts'

/**
 * `vi.mock` calls are moved above the imports, so what they refer to must be hoisted too. The
 * mocked `useDatabase` reads the property when it is called and thus gets the database that
 * `beforeEach` opened last.
 */
const device = vi.hoisted(() => ({ database: undefined as Database | undefined }))
vi.mock('../../database/DatabaseProvider', () => ({ useDatabase: () => device.database }))
vi.mock('../../services/session/authState', () => ({
  useAuthStore: (read: (state: object) => unknown) => read({ user: { id: 'li', tenantId: 't' } }),
}))

const live = { tenant_id: 't', is_latest: true }
/**
 * `row` is spread last, so a test can replace any default, such as the creator.
 */
const order = (billNo: string, bill_date: number, row: object = {}) => ({
  ...live,
  bill_no: billNo,
  bill_date,
  created_by: 'li',
  ...row,
})

let database: Database
beforeEach(async () => {
  database = await openTestDatabase()
  device.database = database
})

/**
 * Both ends of the date range and the date of the stored rows are this same moment, so a range
 * that left out its ends would find nothing.
 */
const day = new Date(2024, 2, 5, 12)
const common = {
  shopId: 's',
  searchQuery: 'B-1',
  startDate: day,
  endDate: day,
  hideVoided: true,
  productBusinessId: undefined,
}
const at = day.getTime()
const found = { ...live, shop_id: 's', bill_no: 'B-1', bill_date: at, status: 'completed' }
const status = 'completed'

// Each case has a label, the rows to store and the hook to read them with. The one row meets the
// filters given, so a filter that wrongly drops it keeps the list empty and `until` waits in vain.
it.each([
  [
    'purchases',
    { purchase_orders: [{ ...found, supplier_id: 'a' }] },
    () => usePurchaseOrders({ ...common, tenantId: 't', status, supplierId: 'a' }).orders,
  ],
  [
    'returns and exchanges',
    { sales_exchanges: [{ ...found, customer_id: 'a', return_total_amount: 5 }] },
    () =>
      useSalesExchanges({ ...common, status, customerId: 'a', exchangeType: 'return_only' })
        .exchanges,
  ],
  [
    'purchase returns',
    { purchase_returns: [{ ...found, supplier_id: 'a' }] },
    () => usePurchaseReturns({ ...common, status, supplierId: 'a' }).returns,
  ],
  [
    'payments',
    { payments: [{ tenant_id: 't', shop_id: 's', bill_no: 'B-1', payment_date: at }] },
    () => usePayments(common).payments,
  ],
  [
    'expenses',
    {
      expenses: [
        { tenant_id: 't', shop_id: 's', bill_no: 'B-1', expense_date: at, expense_type: '房租' },
      ],
    },
    () => useExpenses({ ...common, expenseType: '房租' }).expenses,
  ],
  [
    'stocktakes',
    { inventory_checks: [{ ...live, shop_id: 's', bill_no: 'B-1', check_date: at, status }] },
    () => useInventoryChecks({ ...common, status }).checks,
  ],
  [
    'transfers',
    { inventory_transfers: [{ ...found, source_shop_id: 'x', target_shop_id: 's' }] },
    () => {
      // The row goes from x to s, yet it must be found with s asked for at both ends: one matching
      // end is enough.
      const route = { fromShopId: 's', toShopId: 's' }
      return useInventoryTransfers({ ...common, ...route, tenantId: 't', status }).transfers
    },
  ],
] as const)('finds %s by all of their filters', async (_, rows, useRows) => {
  await storeRows(database, rows)
  const screen = openTestScreen<readonly { readonly billNo: string | null }[]>(useRows)
  const shown = await screen.until(({ length }) => length > 0)
  expect(billNos(shown)).toBe('B-1')
})

/**
 * Defined below the cases that use it, which works because their bodies run only after the whole
 * module has been evaluated. The numbers are joined by commas in list order, so a comparison
 * checks the order as well.
 */
const billNos = (rows: readonly { readonly billNo: string | null }[]) =>
  rows.map(({ billNo }) => billNo).join()

it('shows only the own sales of a clerk, and a sale that is written meanwhile', async () => {
  await storeRows(database, {
    sales_orders: [order('SO-1', 1), order('SO-2', 2, { created_by: 'wang' })],
  })
  const screen = openTestScreen(() => useSalesOrders({ tenantId: 't' }))
  await screen.until(({ orders }) => billNos(orders) === 'SO-1')
  // Written while the screen is open: the list must take it up by itself, newest first. SO-2 stays
  // out, being the sale of wang while li is signed in.
  await storeRows(database, { sales_orders: [order('SO-3', 3)] })
  const { loading } = await screen.until(({ orders }) => billNos(orders) === 'SO-3,SO-1')
  expect(loading).toBe(false)
})

it('never shows the hits of a word that was cleared', async () => {
  await storeRows(database, {
    sales_orders: [order('SO-1', 1, { remark: '红' }), order('SO-2', 2, { remark: '蓝' })],
  })
  // The hook reads this variable anew at each draw, so changing it and drawing again acts like
  // typing.
  let searchQuery = '红'
  const screen = openTestScreen(() => useSalesOrders({ tenantId: 't', searchQuery }))
  await screen.until(({ orders }) => billNos(orders) === 'SO-1')
  const type = (text: string) => {
    searchQuery = text
    screen.redraw()
  }
  // Only what is drawn from here on is checked; the earlier draws rightly show the hits of the
  // first word.
  const before = screen.drawn.length
  type('')
  await screen.until(({ orders }) => billNos(orders) === 'SO-2,SO-1')
  type('蓝')
  await screen.until(({ orders }) => billNos(orders) === 'SO-2')
  const shown = screen.drawn.slice(before).map(({ orders }) => billNos(orders))
  // Repeats in a row are dropped, as the same rows may be drawn several times. Each change of the
  // keyword in force starts with an empty list. While the second word is still settling the full
  // list stays, and SO-1 alone must not turn up again.
  expect(shown.filter((rows, index) => rows !== shown[index - 1])).toEqual([
    '',
    'SO-2,SO-1',
    '',
    'SO-2',
  ])
})

it('opens a list of the document centre again as deep as it was', async () => {
  await storeRows(database, {
    sales_orders: [1, 2, 3, 4, 5].map((day) => order(`SO-${day}`, day)),
  })
  // Kept outside the screen, so that the entries outlive its closing.
  const entries = new Map<string, DocumentListBrowseEntry>()
  const session = {
    entry: (scope: string, queryKey: string, keyword: string) => {
      const key = [scope, queryKey, keyword].join()
      // The same scope, query and keyword must give back the same object, since what the first
      // list leaves in it is what the second one finds.
      const entry = entries.get(key) ?? { queryKey }
      entries.set(key, entry)
      return entry
    },
  }
  const openList = () =>
    openTestScreen(
      () => useSalesOrders({ tenantId: 't', limit: 2 }),
      (view) => createElement(DocumentListBrowseContext, { value: session }, view),
    )
  const first = openList()
  const { loadMore } = await first.until(({ orders }) => orders.length === 2)
  loadMore()
  await first.until(({ orders }) => orders.length === 4)
  first.close()
  const again = openList()
  const { orders } = await again.until((list) => !list.loading)
  // Two pages of 2 were loaded before closing, so four rows return at once. SO-1, the fifth, stays
  // unloaded: the depth is restored, not the whole table read.
  expect(billNos(orders)).toBe('SO-5,SO-4,SO-3,SO-2')
})

it('marks a receipt as voided though the record that voids it is not in the list', async () => {
  const receipt = (billNo: string, customer_id: string) => ({
    tenant_id: 't',
    bill_no: billNo,
    customer_id,
    receipt_date: 1,
  })
  await storeRows(database, {
    receipts: [receipt('RCT-SO-1', 'wang'), receipt('RCT-SO-2', 'wang')],
  })
  const screen = openTestScreen(() => useReceipts({ customerId: 'wang' }))
  await screen.until(({ receipts }) => receipts.length === 2)
  // It belongs to another customer, so the filter keeps it out of the list and the count stays at
  // 2. Its number alone links it to RCT-SO-1, through the shared source SO-1.
  await storeRows(database, { receipts: [receipt('RCT-CAN-SO-1', 'elsewhere')] })
  const { voidedOriginalBillNos, receipts } = await screen.until(
    (list) => list.voidedOriginalBillNos.size > 0,
  )
  expect([...voidedOriginalBillNos]).toEqual(['SO-1'])
  expect(receipts).toHaveLength(2)
})

it('counts the pieces that an exchange took back and gave out', async () => {
  const line = (quantity: number, row: object = {}) => ({
    ...live,
    bill_no: 'EX-1',
    quantity,
    ...row,
  })
  // The line of 9 is not the latest and must not count, which leaves 2 + 3 = 5 taken back. EX-2
  // has no lines at all and still gets an entry, with zeros.
  await storeRows(database, {
    sales_exchange_return_details: [line(2), line(3), line(9, { is_latest: false })],
    sales_exchange_out_details: [line(1)],
  })
  const screen = openTestScreen(() => useSalesExchangePieceCountsByBillNo(['EX-1', 'EX-2']))
  const { pieceCountsByBillNo } = await screen.until(({ loading }) => !loading)
  expect([...pieceCountsByBillNo]).toEqual([
    ['EX-1', { returnQuantity: 5, outQuantity: 1 }],
    ['EX-2', { returnQuantity: 0, outQuantity: 0 }],
  ])
})

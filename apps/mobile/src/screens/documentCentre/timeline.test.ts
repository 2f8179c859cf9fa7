/*
 * Runs the timeline against a real test database: `read` builds the query for a user, fetches a
 * page and adds the bill numbers, which most checks compare with `ALL`. Each test starts from a
 * newly stored shop, so rows that one test adds do not reach the next. The day headings are tested
 * apart, without a database.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it, test } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { documentAnchor } from '../../queries/documents/anchors'
import { fetchDocumentTimelinePage } from './timelinePage'
import { buildDocumentTimelineQuery, type DocumentTimelineInput } from './timelineQuery'
import { buildDocumentTimelineRows } from './timelineRows'

const HOUR = 3_600_000
/**
 * Noon local time on 5 March 2024. The hours below count from here, so -30 is six in the morning
 * of 4 March.
 */
const day = new Date(2024, 2, 5, 12).getTime()
const row = (bill_no: string, hour: number, fields: object = {}) => ({
  id: bill_no,
  tenant_id: 't',
  shop_id: 's',
  bill_no,
  is_latest: true,
  status: 'confirmed',
  created_by: 'li',
  created_at: day + hour * HOUR,
  ...fields,
})
/**
 * The business date equals the creation time unless `fields` overrides it, as `SO-NEVER` does.
 */
const billed = (bill_no: string, hour: number, fields: object = {}) =>
  row(bill_no, hour, { bill_date: day + hour * HOUR, ...fields })
const received = (bill_no: string, hour: number, fields: object = {}) =>
  row(bill_no, hour, { receipt_date: day + hour * HOUR, reference_type: 'sales', ...fields })

let shop: Database
beforeEach(async () => {
  shop = await openTestDatabase()
  // Some rows are here to stay out of the list: `SO-NEVER` for its impossible date, `TRF-2`
  // because neither of its shops is `s`, and `RCT-SO-1`, `RCT-SO-2` and `PMT-PO-1` because their
  // orders are listed.
  await storeRows(shop, {
    sales_orders: [
      billed('SO-1', 1),
      billed('SO-2', 2, { created_by: 'wang' }),
      billed('SO-NEVER', 1, { bill_date: Number.MAX_SAFE_INTEGER }),
    ],
    purchase_orders: [billed('PO-1', 2)],
    sales_exchanges: [billed('EX-1', 5)],
    sales_exchange_return_details: [{ ...row('EX-1', 5), id: 'line', quantity: 3 }],
    inventory_transfers: [
      billed('TRF-1', 3, { source_shop_id: 'x', target_shop_id: 's' }),
      billed('TRF-2', 3, { source_shop_id: 'x', target_shop_id: 'y' }),
    ],
    receipts: [
      received('RCT-SO-1', 1, { reference_no: 'SO-1', remark: '定金' }),
      received('RCT-SO-2', 2, { reference_no: 'SO-2' }),
      received('RCT-LATE', 4, { reference_type: 'order_payment', reference_no: 'SO-1' }),
      received('RCT-OLD', -30, { reference_no: '' }),
    ],
    payments: [
      row('PMT-PO-1', 2, { payment_date: day, reference_type: 'purchase', reference_no: 'PO-1' }),
    ],
  })
})

/**
 * Newest first. `PO-1` and `SO-2` share date and creation time, so the document type decides:
 * `purchase` sorts before `sales`. `RCT-LATE` stays although it names `SO-1`, as its reference
 * type is not one that hides money, and `RCT-OLD` stays because it names no document.
 */
const ALL = ['EX-1', 'RCT-LATE', 'TRF-1', 'PO-1', 'SO-2', 'SO-1', 'RCT-OLD']

async function read(input: Partial<DocumentTimelineInput> = {}, request = {}) {
  const user = { tenantId: 't', shopId: 's', userId: 'li', permissions: ['*'] }
  const query = buildDocumentTimelineQuery({ ...user, ...input })
  if (!query) throw new Error('Nothing to read')
  const page = await fetchDocumentTimelinePage(shop, query, { offset: 0, limit: 50, ...request })
  return { ...page, billNos: page.rows.map(({ billNo }) => billNo) }
}

describe('the timeline', () => {
  it('shows documents of all kinds, and money only where its document is not listed', async () => {
    const { rows, billNos } = await read()
    expect(billNos).toEqual(ALL)
    expect(rows[0]?.pieceCounts).toEqual({ returnQuantity: 3, outQuantity: 0 })
    // The word is found in the receipt's remark but not in `SO-1`. With the order out of the list,
    // nothing hides its receipt.
    expect((await read({ searchQuery: '定金' })).billNos).toEqual(['RCT-SO-1'])
  })

  // The clerk does not see `SO-2`, which `wang` made, so its receipt comes into view while that of
  // `SO-1` stays hidden. The cashier sees no orders, hence all four receipts.
  it('is made of what the user may see, others’ sales apart', async () => {
    const ofClerk = await read({ permissions: ['sales.view'] })
    expect(ofClerk.billNos).toEqual(['RCT-LATE', 'RCT-SO-2', 'SO-1', 'RCT-OLD'])
    const ofCashier = await read({ permissions: ['sales.final_payment'] })
    expect(ofCashier.billNos).toEqual(['RCT-LATE', 'RCT-SO-2', 'RCT-SO-1', 'RCT-OLD'])
    expect(
      buildDocumentTimelineQuery({ tenantId: 't', userId: 'li', permissions: ['goods'] }),
    ).toBe(undefined)
  })

  it('gives the same documents page by page, and opens as far down as the user was', async () => {
    const pages = []
    // Seven documents in steps of two give the offsets 0, 2, 4 and 6. After the last, 6 + 2 < 7 is
    // false, so `hasMore` must be false.
    for (let offset = 0; offset < ALL.length; offset += 2) {
      const { billNos, hasMore } = await read({}, { offset, limit: 2 })
      expect(hasMore).toBe(offset + 2 < ALL.length)
      pages.push(...billNos)
    }
    expect(pages).toEqual(ALL)
    const { rows } = await read()
    // The first of the last two rows, which is `SO-1`. A page asked for with a limit of 1 must
    // grow until it reaches that row.
    const [last] = rows.slice(-2)
    const anchor = last && documentAnchor(last, 'business_date')
    expect((await read({}, { limit: 1, anchor })).billNos).toEqual(ALL)
  })

  it('marks a receipt that was voided, not the record that voids it', async () => {
    // This record names no other document: its bill number alone ties it to `RCT-LATE`.
    await storeRows(shop, { receipts: [received('RCT-CAN-LATE', 6, { reference_type: 'x' })] })
    const { rows } = await read()
    const marked = rows.filter(({ isVoidedOriginal }) => isVoidedOriginal)
    expect(marked.map(({ billNo }) => billNo)).toEqual(['RCT-LATE'])
  })
})

test('each day has one heading, and the last two have names', () => {
  const at = (date: number, hour: number) => ({ businessDate: new Date(2024, 2, date, hour) })
  // Four rows on three days give seven entries, since each day adds one heading. The second row of
  // 5 March gets none.
  const rows = [at(5, 10), at(5, 9), at(4, 23), at(1, 8)]
  const listed = buildDocumentTimelineRows(rows, new Date(2024, 2, 5, 11))
  expect(listed.map((row) => ('label' in row ? row.label : '-'))).toEqual([
    '今天',
    '-',
    '-',
    '昨天',
    '-',
    '2024-03-01',
    '-',
  ])
})

import { buildDeletedSupplierName, isSyncTable, SYNC_PUSH_DENY_TABLES } from '@corvane/shared/sync'
import { expect, it } from 'vitest'
import { storeBatch } from '../../database/objectLayer/ownBatches'
import { openTestDatabase, storeRows, type TestRows } from '../../database/testDatabase'
import { describeWithdrawal } from './describeWithdrawal'
import { planTakingBack } from './mutations/plan'
import { nameWork } from './notices/workNames'
import { openTestShop, TENANT } from './orders/testOrders'

/** The document, receipt or partner is named with which they were written. */
const WRITTEN_ALONG: ReadonlySet<string> = new Set([
  'purchase_order_details',
  'sales_order_details',
  'purchase_return_details',
  'sales_exchange_return_details',
  'sales_exchange_out_details',
  'inventory_check_details',
  'inventory_transfer_details',
  'settlement_allocations',
  'partner_wallet_flows',
  'operation_logs',
])

/** Rows that say more of themselves than their name or number. */
const ROWS: TestRows = {
  partner_ar_flows: [{ reference_type: 'opening_balance_correction', partner_id: 'wang' }],
  stock_movements: [{ reference_type: 'product_init', reference_no: 'shirt' }],
  product_suppliers: [{ product_business_id: 'shirt' }],
  product_sku_suppliers: [{ product_business_id: 'shirt' }],
  product_unit_conversions: [{ product_business_id: 'shirt' }],
  product_skus: [{ product_business_id: 'shirt', sku: 'A1__衬衫__红' }],
  sales_drafts: [{ summary_json: '{"displayTitle":"散户 · 3款 · ¥120"}' }],
}

it('every unsent row that is given up has a name that its user knows, whatever its table', async () => {
  const database = await openTestShop()
  const sent = { tenant_id: TENANT, _status: 'synced', _changed: '' } as const
  await storeRows(database, {
    customers: [{ ...sent, id: 'wang', name: '王姐' }],
    products: [{ ...sent, id: 'row', business_id: 'shirt', code: 'A1__衬衫', is_latest: true }],
  })
  const pushed = Object.keys(database.schema.tables)
    .filter(isSyncTable)
    .filter((table) => !SYNC_PUSH_DENY_TABLES.has(table))
  const names: Record<string, readonly string[]> = {}
  for (const table of pushed) {
    const [row = { name: 'N', bill_no: 'B1', code: 'C1', event_type: 'created' }] =
      ROWS[table] ?? []
    const record = database.get(table).prepareCreateFromDirtyRaw({ ...row, _status: 'created' })
    await database.write(() => storeBatch(database, [record]))
    const works = await describeWithdrawal(database, planTakingBack([record]))
    names[table] = works.map(nameWork)
  }
  const unnamed = Object.keys(names).filter((table) => names[table]?.length === 0)
  expect(new Set(unnamed)).toEqual(WRITTEN_ALONG)
  expect(names).toMatchObject({
    partner_ar_flows: ['期初余额 王姐 的修改'],
    stock_movements: ['期初库存 A1__衬衫'],
    product_suppliers: ['进货价 A1__衬衫'],
    product_sku_suppliers: ['进货价 A1__衬衫'],
    product_unit_conversions: ['包装换算 A1__衬衫'],
    product_skus: ['商品 A1__衬衫 的修改'],
    sales_drafts: ['挂单 散户 · 3款 · ¥120'],
  })
  expect(Object.values(names).flat().join()).not.toMatch(/资料|undefined/)
})

it('a new product is named once, with its prices, packs and stock, and a removal as such', async () => {
  const database = await openTestShop()
  const ofShirt = { tenant_id: TENANT, product_business_id: 'shirt' }
  await storeRows(database, {
    products: [{ ...ofShirt, business_id: 'shirt', code: 'A1__衬衫' }],
    product_skus: [{ ...ofShirt, business_id: 'red', sku: 'A1__衬衫__红' }],
    product_sku_suppliers: [ofShirt],
    product_unit_conversions: [ofShirt],
    stock_movements: [
      { ...ofShirt, reference_type: 'product_init', reference_no: 'shirt', sku_business_id: 'red' },
    ],
    customers: [
      { id: 'wang', name: '王姐', is_deleted: true, _status: 'updated', _changed: 'is_deleted' },
    ],
    suppliers: [
      {
        ...{ id: 'mill', name: buildDeletedSupplierName('mill'), is_deleted: true },
        ...{ _status: 'updated', _changed: 'name,is_deleted' },
      },
    ],
  })
  const rows = await Promise.all(
    Object.keys(database.schema.tables).map((table) => database.get(table).query().fetch()),
  )
  const works = await describeWithdrawal(database, planTakingBack(rows.flat()))
  expect(works.map(nameWork).sort()).toEqual(
    ['商品 A1__衬衫', '客户 王姐 的删除', '供应商 的删除'].sort(),
  )
})

it('a document tells what went over the counter with it, and which goods of an exchange came back and left', async () => {
  const database = await openTestDatabase()
  const ofExchange = { bill_no: 'EX1', event_type: 'created', sku_business_id: 'red', quantity: 1 }
  await storeRows(database, {
    sales_exchanges: [{ ...ofExchange, paid_amount: -88 }],
    sales_exchange_return_details: [ofExchange],
    sales_exchange_out_details: [ofExchange],
    purchase_orders: [{ ...ofExchange, bill_no: 'PO1', paid_amount: 40 }],
    receipts: [{ bill_no: 'REC1', amount: 160 }],
    payments: [{ bill_no: 'PAY1', amount: 30 }],
  })
  const rows = await Promise.all(
    Object.keys(database.schema.tables).map((table) => database.get(table).query().fetch()),
  )
  const works = await describeWithdrawal(database, planTakingBack(rows.flat()))
  expect(works.map(({ name, cash, lines }) => [name, cash, lines?.map(({ way }) => way)])).toEqual([
    ['EX1', -88, ['back', 'out']],
    ['PO1', -40, []],
    ['REC1', 160, undefined],
    ['PAY1', -30, undefined],
  ])
})

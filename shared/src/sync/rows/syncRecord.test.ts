/*
 * Keeps one valid record for each synchronised table and checks the record schema against them.
 * The records are assembled from shared parts (row, version, line, money), so a test breaks one by
 * laying a few changed fields over it. The tests first show that the valid records pass, then that
 * a broken field is reported under its own name, and last that table rules answer with an exact
 * message. Date conversion is a separate function and is tested apart from the schema.
 */
import { describe, expect, it } from 'vitest'
import type { SyncTableName } from '../tables/manifest'
import { getSyncRecordSchema, normalizeDateFields, parseSyncRecord } from './syncRecord'

const ID = '0b9f4f0e-3c55-4f4e-9c1b-2f7a1d1c0a01'
/**
 * A second id, so that the two pictures in the image limit test are different assets.
 */
const OTHER_ID = '0b9f4f0e-3c55-4f4e-9c1b-2f7a1d1c0a02'

const row = { id: ID, tenantId: ID, isDeleted: false, lastModified: 1_760_000_000_000 }
/**
 * Product versions carry no eventId here and still pass: the tests ask for the event chain from
 * documents only.
 */
const product = { ...row, businessId: ID, eventType: 'created', sequence: 1, isLatest: true }
const version = {
  eventId: ID,
  prevEventId: null,
  eventType: 'created',
  sequence: 1,
  isLatest: true,
}
/**
 * Has no businessId on purpose. Documents are keyed by billNo, and a record that also fills the
 * other key is refused.
 */
const header = { ...row, ...version, shopId: ID, billNo: 'SO1', status: 'confirmed' }
/**
 * A line may leave productBusinessId null, but skuBusinessId only in purchase_return_details.
 */
const line = {
  ...row,
  ...version,
  shopId: ID,
  billNo: 'SO1',
  lineBusinessId: ID,
  productCode: 'A100',
  sku: 'A100-红-M',
  colorName: '红',
  sizeName: 'M',
  skuBusinessId: ID,
  productBusinessId: null,
  quantity: 2,
}
const money = { ...row, shopId: ID, billNo: 'RCT-SO1', amount: 99.9, paymentMethod: 'cash' }

/**
 * The tenant record has no tenantId, because it is the tenant itself; the other tables take theirs
 * from row.
 */
const MASTER_DATA = {
  tenants: { id: ID, name: '小店', status: 'active' },
  shops: { ...row, code: 'S1', name: '一店' },
  users: { ...row, username: 'anna', phone: '13800000000' },
  roles: { ...row, code: 'manager', name: '店长' },
  user_shops: { ...row, userId: ID, shopId: ID },
  warehouse_locations: { ...row, name: 'A-1', type: 'shelf' },
  brands: { ...row, name: '自有' },
  product_categories: { ...row, name: '连衣裙' },
  colors: { ...row, name: '红', hexCode: '#FF0000' },
  sizes: { ...row, name: 'M' },
  product_unit_conversions: { ...row, packUnitName: '打', packRatio: 12 },
  member_levels: { ...row, name: '金卡', discount: 0.95, minAmount: 1000 },
  suppliers: { ...row, name: '大厂', phone: '' },
  customers: { ...row, name: '李姐', phone: '13800000000', creditLimit: 5000 },
  customer_tags: { ...row, name: '常客', color: 'red' },
  print_templates: { ...row, name: '小票', paperSize: '58mm' },
  sales_drafts: { ...row, shopId: ID, status: 'parked' },
}
/**
 * The cost price shows that eight decimals are accepted in this field. Images travel as JSON text,
 * so an empty list is '[]' and not an array.
 */
const PRODUCTS = {
  products: { ...product, code: 'A100', specMode: 'multi', costPrice: 33.33333333, images: '[]' },
  product_skus: { ...product, sku: 'A100-红-M', retailPrice: null },
  product_suppliers: { ...product, supplierPrice: 12.5 },
  product_sku_suppliers: { ...product, supplierPrice: 12.5 },
}
/**
 * 0.1 + 0.2 is 0.30000000000000004 in floating point and must still pass as an amount. Net amounts
 * and count differences may be negative.
 */
const HEADERS = {
  purchase_orders: { ...header, finalAmount: 100, totalQuantity: 2 },
  sales_orders: { ...header, finalAmount: 0.1 + 0.2, totalQuantity: 2 },
  purchase_returns: { ...header, totalAmount: 100 },
  sales_exchanges: { ...header, netAmount: -20 },
  inventory_checks: { ...header, diffQuantity: -3 },
  inventory_transfers: { ...header, totalQuantity: 3 },
}
/**
 * An actual quantity of 0 is a valid count: 3 on the books and none found.
 */
const LINES = {
  purchase_order_details: line,
  sales_order_details: { ...line, unitPrice: 49.95, totalCost: 40 },
  purchase_return_details: { ...line, skuBusinessId: null },
  sales_exchange_return_details: line,
  sales_exchange_out_details: line,
  inventory_check_details: { ...line, bookQuantity: 3, actualQuantity: 0 },
  inventory_transfer_details: line,
}
/**
 * Signs matter here: a sale takes stock out, so its quantity is -2. The allocation is consistent
 * in itself (receipt, sales_orders, allocate, 30), which lets a later test upset one part at a
 * time.
 */
const LEDGERS = {
  stock_movements: { ...row, shopId: ID, type: 'sale', quantity: -2 },
  payments: money,
  receipts: money,
  expenses: { ...money, expenseType: 'rent' },
  partner_ar_flows: { ...row, shopId: ID, partnerType: 'customer', amount: -10 },
  settlement_allocations: {
    ...row,
    shopId: ID,
    direction: 'receipt',
    action: 'allocate',
    orderTable: 'sales_orders',
    orderBillNo: 'SO1',
    orderSequence: 2,
    sourceBillNo: 'REC1',
    amount: 30,
    origin: 'client',
  },
  partner_wallet_flows: { ...row, partnerType: 'customer', depositAmount: 100 },
  stock_alerts: { ...row, shopId: ID, alertType: 'low', deficit: 3 },
  operation_logs: { ...row, action: 'create_product' },
}
/**
 * The key type makes the compiler ask for a record of each table in the manifest, so a table added
 * there can't go untested.
 */
const RECORDS: Readonly<Record<SyncTableName, Readonly<Record<string, unknown>>>> = {
  ...MASTER_DATA,
  ...PRODUCTS,
  ...HEADERS,
  ...LINES,
  ...LEDGERS,
}

const documents = [...Object.keys(HEADERS), ...Object.keys(LINES)]
const versioned = [...documents, ...Object.keys(PRODUCTS)]
const allBut = (...left: string[]) => Object.keys(RECORDS).filter((table) => !left.includes(table))

/**
 * Lays the changes over the valid record of the table. A field changed to undefined counts as
 * missing to the schema. The result is empty when the record passes.
 */
function issuesOf(table: string, changes: Readonly<Record<string, unknown>>) {
  const records: Readonly<Record<string, Readonly<Record<string, unknown>>>> = RECORDS
  const record = { ...records[table], ...changes }
  return getSyncRecordSchema(table).safeParse(record).error?.issues ?? []
}

describe('a synchronised record', () => {
  // Comparing the parsed result with the input also proves that fields the schema doesn't know,
  // such as hexCode, aren't stripped.
  it.each(Object.entries(RECORDS))('of %s passes', (table, record) => {
    expect(parseSyncRecord(table, record)).toEqual(record)
  })

  // Each case holds a rule, the tables it applies to, the change that breaks it and the field that
  // must be blamed.
  it.each<[string, string[], Record<string, unknown>, string]>([
    ['has an id', allBut(), { id: undefined }, 'id'],
    ['belongs to a tenant', allBut('tenants'), { tenantId: undefined }, 'tenantId'],
    ['says what kind of version it is', versioned, { eventType: '' }, 'eventType'],
    ['is chained to the version before', documents, { eventId: undefined }, 'eventId'],
    ['has a place in the chain', documents, { sequence: 0 }, 'sequence'],
    ['has a bill number', documents, { billNo: '  ' }, 'billNo'],
    ['of a document has no product key', documents, { businessId: ID }, 'businessId'],
    ['of a product has its key', Object.keys(PRODUCTS), { businessId: undefined }, 'businessId'],
    ['of a product has no bill number', Object.keys(PRODUCTS), { billNo: 'SO1' }, 'billNo'],
    ['of a line keeps the colour', Object.keys(LINES), { colorName: '  ' }, 'colorName'],
    ['of a line has an identity', Object.keys(LINES), { lineBusinessId: ' ' }, 'lineBusinessId'],
    [
      'of a line names its SKU, returns to a supplier apart',
      Object.keys(LINES).filter((table) => table !== 'purchase_return_details'),
      { skuBusinessId: null },
      'skuBusinessId',
    ],
  ])('%s', (_rule, tables, changes, field) => {
    // Collects the tables that did not blame the expected field first, so a failure lists them by
    // name. A table without issues lands here too, as its first path is undefined.
    const passing = tables.filter((table) => issuesOf(table, changes)[0]?.path[0] !== field)
    expect(passing).toEqual([])
  })

  it('reports every fault of a line at once', () => {
    const faults = issuesOf('sales_order_details', {
      lineBusinessId: '',
      sizeName: '',
      quantity: 1.23456,
    })
    // The order counts as well: it is the order in which the schema runs its checks, so moving a
    // check there changes this list.
    expect(faults.map(({ path }) => path[0])).toEqual(['quantity', 'lineBusinessId', 'sizeName'])
  })

  // What isn't changed keeps its valid value, and that is what clashes. Type purchase meets the
  // quantity -2 of the sale, and action cancel meets the positive amount 30.
  it.each<[SyncTableName, Record<string, unknown>, string]>([
    [
      'stock_movements',
      { quantity: 3 },
      'stock_movements signed quantity must be negative for outbound type sale',
    ],
    [
      'stock_movements',
      { type: 'purchase' },
      'stock_movements signed quantity must be positive for inbound type purchase',
    ],
    [
      'stock_movements',
      { quantity: 0 },
      'stock_movements signed quantity must be a non-zero number (type=sale)',
    ],
    ['stock_movements', { type: 'gift' }, 'unsupported stock movement type: gift'],
    ['products', { specMode: undefined }, `specMode 缺失（businessId=${ID}）`],
    [
      'products',
      { specMode: 'matrix' },
      `specMode 必须为 single 或 multi（实际值: "matrix", businessId=${ID}）`,
    ],
    ['products', { images: 'photo.jpg' }, '商品图片数据格式不正确'],
    [
      'products',
      {
        images: JSON.stringify([
          { assetId: ID, originalKey: 'a' },
          { assetId: OTHER_ID, originalKey: 'b' },
        ]),
      },
      '商品最多只能上传1张图片',
    ],
    [
      'settlement_allocations',
      { direction: 'payment' },
      'direction payment does not belong to order table sales_orders',
    ],
    [
      'settlement_allocations',
      { action: 'cancel' },
      'cancel rows must carry a negative finite amount',
    ],
    [
      'settlement_allocations',
      { orderTable: 'purchase_returns' },
      'orderTable must be one of purchase_orders | sales_orders | sales_exchanges',
    ],
    ['settlement_allocations', { orderSequence: '1' }, 'orderSequence must be a positive integer'],
    ['settlement_allocations', { origin: 'backfill' }, "client pushes must set origin = 'client'"],
  ])('of %s with %o is refused', (table, changes, message) => {
    // Compares the whole list, so each change must trip exactly one rule; a second message for the
    // same fault would fail too.
    expect(issuesOf(table, changes).map((issue) => issue.message)).toEqual([message])
  })

  // The sign rule has to read the text as a number: '-3' is negative, as a sale requires.
  it('takes a movement quantity that arrives as text', () => {
    expect(issuesOf('stock_movements', { quantity: '-3' })).toEqual([])
  })

  it('exists for synchronised tables only', () => {
    expect(() => getSyncRecordSchema('drafts')).toThrow('[sync] Unknown manifest table: drafts')
    // Plain objects inherit a property of this name, so a careless lookup would find something.
    // The text is shorter because toThrow accepts a part of the message.
    expect(() => getSyncRecordSchema('constructor')).toThrow('[sync] Unknown manifest table')
  })
})

// The remark looks like a date but isn't a date field, so it stays text. Null stays null instead
// of becoming the start of 1970.
it('dates become times, whatever form they came in; other fields and unreadable dates stay', () => {
  const time = new Date('2026-03-01T08:00:00Z')
  const record = {
    createdAt: time.getTime(),
    billDate: '2026-03-01T08:00:00Z',
    cancelledAt: null,
    receiptDate: '三月一日',
    remark: '2026-03-01',
  }
  expect(normalizeDateFields('sales_orders', record)).toEqual({
    ...record,
    createdAt: time,
    billDate: time,
  })
})

/*
 * Runs real bookkeeping services against a test shop and reads the resulting slips as plain lines
 * of text. Sales go through `slipOf`, which prepares and formats them in one step; the exchange is
 * loaded first and then given to its formatter. Most expectations are about debts, so the amounts
 * of the sales, receipts and cancellations before them have to be added up to understand the
 * figures.
 */
import { DEFAULT_SPEC_AXIS_LABELS, systemPrintSettingsDtoSchema } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it } from 'vitest'
import { createEventStore, type EventStore } from '../../../bookkeeping/eventStore'
import { createReceipt } from '../../../bookkeeping/services/partnerMoney'
import { createSalesExchangeService } from '../../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import { CUSTOMER, openTestShop, SHOP, shirtsOf } from '../../../bookkeeping/testShop'
import { storeRows } from '../../../database/testDatabase'
import type { PrintContext } from '../../../printing/formatters/layout'
import { salesExchangeFormatter } from '../../../printing/formatters/salesExchange'
import type { PrintCommand } from '../../../printing/paper/commands'
import { withPrintRead } from '../../../printing/prepare/printRead'
import { createPricingService } from '../../../queries/partners/repurchase'
import { salesOrderDetailSharePrepare } from './commands'
import { loadSalesExchangePrintPrepareByBillNo } from './exchangeSnapshot'

const context: PrintContext = {
  printerName: '小李',
  printTime: new Date(2026, 0, 5, 9),
  shopName: '总店',
  medium: 'share',
  paperSize: '80mm',
  settings: systemPrintSettingsDtoSchema.parse({}),
}

let database: Database
let store: EventStore
// Each test gets a shop of its own, which is why numbers such as SO-1 can be used again.
beforeEach(async () => {
  database = await openTestShop()
  store = createEventStore(database)
})

/**
 * Three shirts at 50 make 150, of which 20 is paid. The 130 left over is the starting point of
 * many figures below.
 */
const sell = (billNo: string, customerId = CUSTOMER.id) =>
  createSalesOrderService(store).create({
    ...SHOP,
    billNo,
    customerId,
    paidAmount: 20,
    items: [shirtsOf('sales', { '红/M': 2, '蓝/M': 1 }, 50)],
  })

/**
 * A sale that can't be prepared gives an empty slip, so a wrong number shows up as missing lines
 * and not as an exception.
 */
async function slipOf(billNo: string): Promise<readonly string[]> {
  const pricingService = createPricingService(database)
  const sale = { ...SHOP, billNo, pricingService, specAxisLabels: DEFAULT_SPEC_AXIS_LABELS }
  const commands = await withPrintRead(database, (read) =>
    salesOrderDetailSharePrepare(read, sale, context, undefined),
  )
  return readSlip(commands ?? [])
}

/** What stands on the slip, line by line. */
function readSlip(commands: readonly PrintCommand[]): readonly string[] {
  // Cells are joined with `|`, and a double line becomes `=====` to mark where one document ends.
  // Plain lines, feeds and codes are left out.
  return commands.flatMap((command) => {
    if (command.type === 'text') return command.content.trimEnd()
    if (command.type === 'table-row') return command.cells.map(({ text }) => text).join('|')
    return command.type === 'line' && command.char === '=' ? '=====' : []
  })
}

it('shares a sale with the receipts that settled it, oldest first, each with the debt of its day', async () => {
  const { id: orderId } = await sell('SO-1')
  const receive = (billNo: string, amount: number, billDate: Date) => {
    const orders = [{ orderId, billNo: 'SO-1', unpaidAmount: 130 }]
    return createReceipt(store, {
      ...SHOP,
      customerId: CUSTOMER.id,
      billNo,
      amount,
      billDate,
      orders,
    })
  }
  // REC-1 is entered first but dated two days after REC-2. The slip must go by date: the 130 owed
  // falls to 30 with REC-2 and to 0 with REC-1.
  await receive('REC-1', 30, new Date(2099, 4, 3))
  await receive('REC-2', 100, new Date(2099, 4, 1))

  const slip = await slipOf('SO-1')
  expect(slip).toEqual(expect.arrayContaining(['客户：王姐', 'A1|红 M/2, 蓝 M/1|3|50|￥150']))
  // Keeps only numbers, amounts, debts and separators, so that their exact order can be compared.
  const debts = slip.filter((line) => /^(单号|应收|实收|收款金额|累计欠款|=)/.test(line))
  expect(debts).toEqual([
    '单号：SO-1',
    '应收|￥150',
    '实收|￥20',
    '累计欠款|￥130',
    '=====',
    '单号：RCT-REC-2',
    '收款金额|￥100',
    '累计欠款|￥30',
    '=====',
    '单号：RCT-REC-1',
    '收款金额|￥30',
    '累计欠款|￥0',
  ])
})

it('calls no debt on the slip what was paid in advance', async () => {
  const advance = { ...SHOP, customerId: CUSTOMER.id, billNo: 'REC-1', amount: 100 }
  await createReceipt(store, { ...advance, paymentMethod: 'cash' })
  await sell('SO-1')
  // The sale leaves 130 unpaid, and the 100 paid before it is taken off: 30 remain.
  expect(await slipOf('SO-1')).toContain('本单欠款|￥30')
})

it('says what is owed, also after an older sale was written anew for her, and once more', async () => {
  const sales = createSalesOrderService(store)
  const other = '42000000-0000-4000-8000-000000000001'
  await storeRows(database, { customers: [{ id: other, tenant_id: SHOP.tenantId, name: '李姐' }] })
  // `originalOrderId` ties a new sale to the voided one it replaces. Nothing is paid, so the whole
  // price is owed.
  const sellOn = (day: number, price: number, originalOrderId?: string, customerId = CUSTOMER.id) =>
    sales.create({
      ...{ ...SHOP, billNo: `SO-${day}`, billDate: new Date(2026, 0, day), customerId },
      ...{ items: [shirtsOf('sales', { '红/M': 1 }, price)], originalOrderId },
    })
  // SO-1 belongs to the other customer. SO-3 replaces it under the usual customer, and SO-4
  // replaces SO-3, so two links lead from the last sale back to the first.
  const { id: first } = await sellOn(1, 78, undefined, other)
  await sellOn(2, 45)
  await sales.cancel({ ...SHOP, billNo: 'SO-1' })
  const { id: second } = await sellOn(3, 50, first)
  await sales.cancel({ ...SHOP, billNo: 'SO-3' })
  await sellOn(4, 39, second)
  // 45 from SO-2 and 39 from SO-4 make 84; the voided 78 and 50 no longer count. SO-2 shows 84 as
  // well, although SO-4 is dated later, because SO-4 stands in for SO-1, which was older than
  // SO-2.
  for (const billNo of ['SO-2', 'SO-4']) expect(await slipOf(billNo)).toContain('累计欠款|￥84')
})

it('marks what the customer had bought before, and says nothing of debts once a sale is voided', async () => {
  await sell('SO-1')
  await sell('SO-2')
  // Both sales hold the same shirts, so the second one marks them as bought before.
  expect((await slipOf('SO-2')).join()).toContain('[补]A1|')
  await createSalesOrderService(store).cancel({ ...SHOP, billNo: 'SO-2' })
  const voided = (await slipOf('SO-2')).join()
  expect(voided).toContain('【已作废】')
  // The word is part of both the sale's own debt and the running total, so neither may appear.
  expect(voided).not.toContain('欠款')
})

it('knows goods that are sold by their hang tag by what that says', async () => {
  const STOCK = '51000000-0000-4000-8000-000000000001'
  const head = { tenant_id: SHOP.tenantId, sequence: 1, event_type: 'created', is_latest: true }
  const row = { ...head, id: STOCK, event_id: STOCK, business_id: STOCK }
  await storeRows(database, {
    products: [{ ...row, code: '库存', status: 'active', spec_mode: 'single' }],
    product_skus: [{ ...row, product_id: STOCK, product_business_id: STOCK, sku: '库存' }],
  })
  // All tags are sold from the one stock product, so its id can't tell them apart; only the code
  // on the tag differs. The later spreads replace the product, sizes and SKU state that `shirtsOf`
  // fills in.
  const sellTags = (billNo: string, ...codes: readonly string[]) => {
    const items = codes.map((productCode) => ({
      ...shirtsOf('sales', {}, 50),
      ...{ productBusinessId: STOCK, productCode, specMode: 'single' as const, quantity: 1 },
      ...{ skuState: undefined, customFields: { inventorySale: true, displaySku: productCode } },
    }))
    const sale = { ...SHOP, billNo, customerId: CUSTOMER.id, items }
    return createSalesOrderService(store).create(sale)
  }
  await sellTags('SO-1', 'T100')
  await sellTags('SO-2', 'T100', 'T30')
  const slip = (await slipOf('SO-2')).join()
  // T100 was in the first sale and T30 wasn't. Matching by product would mark both.
  expect(slip).toContain('[补]T100|')
  expect(slip).not.toContain('[补]T30|')
})

it('tells nobody what all customers without a name owe together', async () => {
  const walkIn = '42000000-0000-4000-8000-000000000001'
  await storeRows(database, {
    customers: [{ id: walkIn, tenant_id: SHOP.tenantId, name: '散户', phone: '00000000000' }],
  })
  await sell('SO-1', walkIn)
  await sell('SO-2', walkIn)
  const slip = (await slipOf('SO-2')).join()
  // The two sales leave 260 open together, but the slip may show only the 130 of its own sale. The
  // running total, the phone number and the mark for earlier purchases must be absent.
  expect(slip).toContain('本单欠款|￥130')
  expect(slip).not.toMatch(/累计欠款|00000000000|\[补\]/)
})

// Goods for 50 come back, goods for 40 go out and 5 is discounted, so 15 is due to the customer.
// What isn't refunded in money lowers the earlier debt of 130: a refund of 15 leaves 130, one of
// 10 leaves 125, and none leaves 115.
it.each([
  [-15, ['应退差价|￥15', '实退差价|￥15', '累计欠款|￥130']],
  [-10, ['应退差价|￥15', '实退差价|￥10', '已冲减账款|￥5', '累计欠款|￥125']],
  [0, ['已冲减账款|￥15', '累计欠款|￥115']],
])(
  'shares an exchange of which %d was paid with its goods, its sale and its money',
  async (paidAmount, money) => {
    const { id: originalOrderId } = await sell('SO-1')
    await createSalesExchangeService(store).create({
      ...SHOP,
      billNo: 'EX-1',
      customerId: CUSTOMER.id,
      originalOrderId,
      discountAmount: 5,
      paidAmount,
      returnItems: [shirtsOf('salesExchangeReturn', { '红/M': 1 }, 50)],
      exchangeItems: [shirtsOf('salesExchangeOut', { '蓝/M': 1 }, 40)],
    })
    const document = { ...SHOP, billNo: 'EX-1', specAxisLabels: DEFAULT_SPEC_AXIS_LABELS }
    const options = await withPrintRead(database, (read) =>
      loadSalesExchangePrintPrepareByBillNo(read, document),
    )
    if (!options) throw new Error('The exchange was not found')
    const slip = readSlip(salesExchangeFormatter(context, options))
    // The money lines must match exactly and in order, while the goods and the original sale below
    // may stand anywhere on the slip.
    expect(slip.filter((row) => /差价|冲减|累计/.test(row))).toEqual(money)
    expect(slip).toEqual(
      expect.arrayContaining([
        '原销售单|SO-1',
        '退回',
        'A1|红 M|1|50|￥50',
        '换出',
        'A1|蓝 M|1|40|￥40',
        '优惠|￥5',
      ]),
    )
  },
)

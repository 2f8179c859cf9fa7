/*
 * Fills a demo shop in a server database, synchronises one device with it, and compares what the
 * two sides say about three customers. The server's statement, document list, document details and
 * bought goods are held against the phone's own statement, slips and partner goods. A rule that
 * changes on one side alone therefore shows up as a difference. The device has to synchronise
 * before its database is read, as its rows come from there.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  CUSTOMER_DOCUMENT_TYPE_TO_TABLE,
  customerDocumentDetailSchema,
  customerStatementSnapshotSchema,
  DEFAULT_CUSTOMER,
  DEFAULT_SPEC_AXIS_LABELS,
} from '@corvane/shared/records'
import { Q } from '@nozbe/watermelondb'
import { expect, it } from 'vitest'
import { readDocument } from '../../../../../server/src/miniProgram/documentDetail'
import { listDocuments } from '../../../../../server/src/miniProgram/documentList'
import { readBoughtProducts } from '../../../../../server/src/miniProgram/goods'
import { readStatement } from '../../../../../server/src/miniProgram/statement'
import { createDemoShop } from '../../../../../server/src/seeds/demoShop'
import { openTestDatabase } from '../../../../../server/src/sync/testDatabase'
import { recordsOf } from '../../../database/models'
import { readPartnerGoods } from '../../../partners/data/goods'
import { readPartnerStatement } from '../../../partners/data/statement'
import { buildSharedStatement } from '../../../partners/sharing/sharedStatement'
import { withPrintRead } from '../../../printing/prepare/printRead'
import { prepareSalesOrder } from '../../../printing/prepare/salesOrder'
import { createPricingService } from '../../../queries/partners/repurchase'
import { openDevice } from '../../../services/sync/testDevices'
import { loadSalesExchangePrintPrepareByBillNo } from './exchangeSnapshot'
import { receiptDetailPrintPrepare } from './receiptPayload'

it('customers read in the mini-program what the shop has in their statement and on its slips', async () => {
  const server = await openTestDatabase()
  const folder = await mkdtemp(join(tmpdir(), 'corvane-'))
  const { tenantId } = await createDemoShop(server.database, folder, Date.now())
  const shops = await server.database.query<{ readonly id: string; readonly name: string }>(
    'select id, name from shops where tenant_id = $1',
    [tenantId],
  )
  const shopIds = shops.map(({ id }) => id)
  const [shopId = ''] = shopIds
  // The device sits in the first shop but is opened with the ids of all the tenant's shops,
  // because the loop below reads a statement for each of them from this one database.
  const device = await openDevice(server, { tenantId, shopId, userId: '' }, { shopIds })
  await device.sync()
  const { database } = device

  // Types other than exchanges and sales fall through to receipts. A receipt the device lacks
  // gives undefined, which fails the match further down instead of throwing here.
  function readSlip(type: keyof typeof CUSTOMER_DOCUMENT_TYPE_TO_TABLE, billNo: string) {
    const named = { tenantId, billNo, specAxisLabels: DEFAULT_SPEC_AXIS_LABELS }
    return withPrintRead(database, async (read) => {
      if (type === 'sales_exchange') return loadSalesExchangePrintPrepareByBillNo(read, named)
      const pricingService = createPricingService(database)
      if (type === 'sales_order') return prepareSalesOrder(read, { ...named, pricingService })
      const found = await recordsOf(database, 'receipts').query(Q.where('bill_no', billNo)).fetch()
      return found[0] && receiptDetailPrintPrepare(read, found[0])
    })
  }

  // Two who exchanged something, and the one who buys most.
  const regulars = `where tenant_id = $1 and customer_id in (select id from customers where phone <> $2)
    group by customer_id order by count(*) desc, customer_id`
  // The number of documents decides, not their sums, and the id breaks ties, so the same rows give
  // the same customers. `phone <> $2` leaves out the default customer, and in SQL also anyone
  // whose phone is null.
  const buyers = await server.database.query<{ readonly customerId: string }>(
    `(select customer_id as "customerId" from sales_exchanges ${regulars} limit 2)
     union (select customer_id from sales_orders ${regulars} limit 1)`,
    [tenantId, DEFAULT_CUSTOMER.PHONE],
  )
  // `union` drops duplicates: if the biggest buyer were also one of the two who exchanged, two
  // rows would be left and the test would stop here.
  expect(buyers).toHaveLength(3)
  const range = { startDate: new Date(0), endDate: new Date() }
  const addressOf = () => 'http://shop.example/picture'
  for (const { customerId } of buyers) {
    const buyer = { tenantId, customerId, tenantName: '云裳女装', customerName: '王姐' }
    // A single large page stands for the whole list. The lookup by number below relies on no
    // customer having more than 1,000 documents.
    const all = { page: 1, limit: 1_000 }
    const { list } = await listDocuments(server.database, [buyer], all, addressOf)
    const account = { tenantId, partnerType: 'customer', partnerId: customerId, range } as const
    const read = await readStatement(server.database, buyer, { periodStart: '2020-01-01' })
    const own = customerStatementSnapshotSchema.parse(read)
    for (const shop of shops) {
      const statement = await readPartnerStatement(database, { ...account, shopId: shop.id })
      // The server's answer names one shop, so balances and sections are compared for the shop of
      // that name. Events of the other shops are still looked up in the list below.
      if (shop.name === own.meta.shopName) {
        const { balances, sections } = buildSharedStatement(statement, own.meta, new Map())
        expect(own).toMatchObject({ balances, sections })
      }
      for (const { eventType, eventNo, eventDate, accountImpact } of statement.items) {
        // Some events of the account have no document a customer can open, so they are not
        // expected in the list.
        if (!(eventType in CUSTOMER_DOCUMENT_TYPE_TO_TABLE)) continue
        const listed = list.find(({ billNo }) => billNo === eventNo)
        expect(listed).toMatchObject({ documentType: eventType, billDate: eventDate.toISOString() })
        // The list may carry a sign where the account's impact has none: -15 there matches 15
        // here. No amount on one side and no impact on the other both count as 0.
        expect(Math.abs(listed?.amount ?? 0)).toBe(accountImpact?.amount ?? 0)
      }
    }
    for (const { documentType, billNo } of list) {
      const named = { ...buyer, billNo, table: CUSTOMER_DOCUMENT_TYPE_TO_TABLE[documentType] }
      const found = await readDocument(server.database, named, addressOf)
      const document = customerDocumentDetailSchema.parse(found)
      const slip = await readSlip(documentType, billNo)
      // The debt is spread, so each of its figures must stand on the slip under the same name. A
      // document without debt adds nothing, and the number alone is compared.
      expect(slip).toMatchObject({ billNo, ...document.debt })
      if (document.documentType !== 'sales_order') continue
      const { finalAmount: total, paidAmount, debtAmount, changeDue } = document
      expect(slip).toMatchObject({ total, paidAmount, debtAmount, changeDue })
    }
    const goods = await readPartnerGoods(database, { ...account, shopId: '' })
    const wanted = { sort: 'most', limit: 1 } as const
    const bought = await readBoughtProducts(server.database, buyer, wanted, addressOf)
    // The limit of 1 cuts the products handed back, while `total` must still count as many as the
    // phone lists.
    expect(bought).toMatchObject({ summary: goods.summary, total: goods.products.length })
  }
  await server.close()
  await rm(folder, { recursive: true })
})

/** How long a shop's screens wait for their data, beside bare SQL that reads as much. */

import type { Database } from '@nozbe/watermelondb'
import { medianTime, openBigShop } from '../database/bigShop/openBigShop'
import { TENANT_ID } from '../database/bigShop/rowsSql'
import { invalidateProjection } from '../database/projections/engine/invalidate'
import { createProjectionService } from '../database/projections/engine/service'
import { fetchSqlRows, readRowString } from '../database/projections/projectionRows'
import type { OpenSqlite } from '../platform/sqlite/connection'
import { fetchDocumentListPage } from './documents/listPage'
import type { DocumentListQuery, DocumentListTable } from './documents/listQuery'
import { queryPartnerAccountBalances } from './partners/balances'
import { readTradedGoods } from './partners/tradedGoods'
import { createPartnerQuoteRepository } from './partners/tradeFacts'
import { readFinanceOverview } from './reports/finance'
import { readPurchaseReport } from './reports/purchases'
import { readSalesOverview } from './reports/salesOverview'
import { getScopedProductSalesRanking } from './reports/salesRanking'
import { queryInventoryBySkuBusinessIds } from './stock/balances'
import { queryShopTotalStock } from './stock/totalStock'

/** Times in milliseconds. */
export interface ReadSpeed {
  readonly what: string
  /**
   * A goal that is only passed on with the result; nothing here fails when a read takes longer.
   */
  readonly wanted: number
  /** Else a browser may take a few times as long. */
  readonly wantedInBrowser?: number | undefined
  /**
   * This and the bare time are each a median of several rounds, so one slow round does not decide.
   */
  readonly read: number
  readonly bareSql: number
}

/**
 * One thing to measure: the app's own read, and a bare statement over much the same rows to hold
 * it against.
 */
interface Read {
  readonly what: string
  readonly wanted: number
  readonly wantedInBrowser?: number
  readonly read: () => Promise<unknown>
  /** Statement and values. */
  readonly bare: readonly [string, ...(string | number)[]]
}

/**
 * An odd number, so that there is one middle time.
 */
const ROUNDS = 9

/** In the file of a big shop. */
export async function measureReads(
  openSqlite: OpenSqlite,
  name: string,
): Promise<readonly ReadSpeed[]> {
  const { database, connection } = await openBigShop(openSqlite, name)
  const speeds: ReadSpeed[] = []
  // Whatever is neither the read nor its statement, that is the name and the goals, goes into the
  // result unchanged.
  const measure = async ({ read, bare: [sql, ...values], ...goal }: Read) => {
    // Prepared once and outside the timing, so the bare time is that of running the statement
    // alone.
    const statement = await connection.prepare(sql)
    speeds.push({
      ...goal,
      read: await medianTime(ROUNDS, read),
      bareSql: await medianTime(ROUNDS, () => statement.all(values)),
    })
  }
  // The sample ids are looked up here, before any timing; the reads themselves are only functions
  // so far.
  const reads = await readsOf(database)
  // As on a device that has just downloaded the shop.
  await invalidateProjection(database, 'inventory', TENANT_ID)
  // With both projections invalid, debts and stock have to come from the flows and movements.
  await invalidateProjection(database, 'partnerAccount', TENANT_ID)
  for (const read of reads.fromLedgers) await measure(read)
  // The order matters: building the projections before the reads above would spare them the
  // ledgers, and the usual reads below are meant to find both ready.
  await createProjectionService(database, 'inventory').ensureProjectionReadyForTenant(TENANT_ID)
  await createProjectionService(database, 'partnerAccount').ensureProjectionReadyForTenant(
    TENANT_ID,
  )
  // One after another, since reads that run together would slow each other down.
  for (const read of reads.usual) await measure(read)
  await connection.close()
  return speeds
}

export interface ReadGrowth {
  readonly what: string
  readonly megabytes: number
}

/**
 * Megabytes by which the process grows with each read, `measureMemory` telling how many. One read may use what
 * another has given back, so that none takes more than all of them together.
 */
export async function measureReadMemory(
  openSqlite: OpenSqlite,
  name: string,
  measureMemory: (work: () => Promise<unknown>) => Promise<number>,
): Promise<readonly ReadGrowth[]> {
  const { database, connection } = await openBigShop(openSqlite, name)
  const { fromLedgers, usual } = await readsOf(database)
  const growths = []
  // One at a time, because the growth of the process could not be told apart between reads that
  // overlap.
  for (const { what, read } of [...usual, ...fromLedgers]) {
    growths.push({ what, megabytes: await measureMemory(read) })
  }
  await connection.close()
  return growths
}

/**
 * Looks up sample ids in the shop and builds the reads around them. Nothing to be measured runs
 * before a caller calls its `read`, so both measurements share the same list.
 */
async function readsOf(
  database: Database,
): Promise<{ readonly fromLedgers: readonly Read[]; readonly usual: readonly Read[] }> {
  // The statement has to call its column `id`, the name that is read from each row.
  const idsOf = async (sql: string) =>
    (await fetchSqlRows(database, sql, [])).map((row) => readRowString(row, 'id'))
  const [shopId = ''] = await idsOf('select id from shops')
  // Takes rows from further inside the table. The full 200 need a shop of at least 5200 SKUs, and
  // the 50 products below one of at least 950; a smaller shop gives fewer or none.
  const skuIds = await idsOf('select business_id as id from product_skus limit 200 offset 5000')
  const productIds = await idsOf('select business_id as id from products limit 50 offset 900')
  // The best customer is the one with the most orders, not the most money. Sales without a
  // customer are left out, or they could form the largest group.
  const [customerId = ''] = await idsOf(
    `select customer_id as id from sales_orders where customer_id is not null
     group by customer_id order by count(*) desc limit 1`,
  )
  // A fixed year in UTC, so that the same rows are read on whatever day and in whatever time zone
  // this runs.
  const year = {
    startDate: new Date(Date.UTC(2025, 0, 1)),
    endDate: new Date(Date.UTC(2026, 0, 1)),
  }
  // Fills the two placeholders of a date range, start before end; the shop id follows as the third
  // value.
  const times = [year.startDate.getTime(), year.endDate.getTime()]
  const scope = { tenantId: TENANT_ID, shopId, ...year }

  // Pairs a page of one document table with its bare statement. What `part` adds reaches only the
  // app's query: pages of open sales or of one product's sales are still compared with a plain,
  // unfiltered page.
  const list = (
    table: DocumentListTable,
    dateColumn: string,
    part: Partial<DocumentListQuery> = {},
  ): Omit<Read, 'what'> => {
    // Receipts are read without asking for the latest version, and the bare statement then leaves
    // out that condition too.
    const latestOnly = table !== 'receipts'
    // `part` is spread last, so that it can replace any of these defaults.
    const query = {
      table,
      tenantId: TENANT_ID,
      shopId,
      latestOnly,
      dateColumn,
      equals: [],
      orEquals: [],
      comparisons: [],
      dateRange: {},
      excludeVoided: true,
      ...part,
    }
    // A goal of 5 unless the caller sets another after spreading this, as the page of open sales
    // does with 30.
    return {
      wanted: 5,
      read: () => fetchDocumentListPage(database, query, { offset: 0, limit: 50 }),
      bare: [
        `select * from ${table} where tenant_id = ? and ${latestOnly ? 'is_latest = 1 and' : ''}
         is_deleted = 0 and shop_id = ? order by ${dateColumn} desc limit 51`,
        TENANT_ID,
        shopId,
      ],
    }
  }
  const lines = { table: 'sales_order_details', shopScoped: true } as const
  const productBusinessId = productIds[0] ?? ''

  return {
    fromLedgers: [
      {
        what: 'all debts, from their flows',
        wanted: 400,
        // Covers the customers of all shops, since no shop is given.
        read: () =>
          queryPartnerAccountBalances(database, { tenantId: TENANT_ID, partnerType: 'customer' }),
        bare: [
          `select partner_id, sum(amount) from partner_ar_flows
           where partner_type = 'customer' group by partner_id`,
        ],
      },
      {
        what: 'the stock of a shop, from its movements',
        wanted: 1000,
        read: () => queryShopTotalStock(database, TENANT_ID, shopId),
        bare: ['select sum(quantity) from stock_movements where shop_id = ?', shopId],
      },
    ],
    usual: [
      { what: 'a page of sales', ...list('sales_orders', 'bill_date') },
      {
        what: 'a page of open sales',
        ...list('sales_orders', 'bill_date', { settled: 'confirmed' }),
        wanted: 30,
      },
      { what: 'a page of receipts', ...list('receipts', 'receipt_date') },
      {
        what: 'a page of the sales of a product',
        ...list('sales_orders', 'bill_date', {
          productFilter: { productBusinessId, detailTables: [lines] },
        }),
      },
      {
        what: 'the stock of 200 SKUs',
        wanted: 5,
        // The bare statement gets all 200 ids as one JSON value, so it needs a single placeholder.
        // The plus before shop_id keeps SQLite from using an index on that column, so the search
        // goes by SKU.
        read: () => queryInventoryBySkuBusinessIds(database, TENANT_ID, shopId, skuIds),
        bare: [
          `select sku_business_id, quantity from sku_inventory_balances
           where sku_business_id in (select value from json_each(?)) and +shop_id = ?`,
          JSON.stringify(skuIds),
          shopId,
        ],
      },
      {
        what: 'the last prices of 50 products for the best customer',
        wanted: 20,
        // Asks by product, so the list of SKUs stays empty. The bare statement is broader: it
        // reads the price of each sales line of this customer, whatever the product.
        read: () =>
          createPartnerQuoteRepository(database).loadPartnerQuotes({
            tenantId: TENANT_ID,
            shopId,
            scope: 'shop',
            price: 'agreed',
            partnerId: customerId,
            partnerRole: 'customer',
            sources: ['sales_order', 'sales_exchange_out'],
            skuBusinessIds: [],
            productBusinessIds: productIds,
          }),
        bare: [
          `select d.unit_price from sales_orders h cross join sales_order_details d on d.bill_no = h.bill_no
           where h.tenant_id = ? and h.customer_id = ?`,
          TENANT_ID,
          customerId,
        ],
      },
      {
        what: 'the sales overview of a year',
        wanted: 400,
        wantedInBrowser: 500,
        // This read and the next two share one bare statement, so their times can also be held
        // against each other.
        read: () => readSalesOverview(database, scope),
        bare: [SUM_OF_SALES, ...times, shopId],
      },
      {
        what: 'the 50 best sellers of a year',
        wanted: 400,
        wantedInBrowser: 500,
        // The limit of 50 shortens the answer, while the bare statement still returns a row for
        // each SKU sold.
        read: () => getScopedProductSalesRanking(database, scope, 'quantity', 50),
        bare: [SUM_OF_SALES, ...times, shopId],
      },
      {
        // All sales without a name are those of one customer.
        what: 'the goods that a customer bought with all sales of a year',
        wanted: 700,
        wantedInBrowser: 2000,
        read: () => readTradedGoods(database, 'customer', scope),
        bare: [SUM_OF_SALES, ...times, shopId],
      },
      {
        what: 'the purchases of a year',
        wanted: 100,
        wantedInBrowser: 500,
        // Same shape as the sales statement, but summed by supplier, so far fewer rows come back.
        read: () => readPurchaseReport(database, scope),
        bare: [
          `select h.supplier_id, sum(d.quantity) from purchase_orders h
           cross join purchase_order_details d on d.bill_no = h.bill_no
           where h.bill_date between ? and ? and +h.shop_id = ? group by h.supplier_id`,
          ...times,
          shopId,
        ],
      },
      {
        what: 'the money of a year',
        wanted: 100,
        wantedInBrowser: 500,
        // The bare statement sums receipts alone, one part of what a finance overview is made of.
        read: () => readFinanceOverview(database, scope),
        bare: [
          'select sum(amount) from receipts where receipt_date between ? and ? and +shop_id = ?',
          ...times,
          shopId,
        ],
      },
    ],
  }
}

/**
 * Placeholders are start, end and shop, in this order. In SQLite a cross join fixes the order of
 * the loops: orders within the dates first, then the lines of each. The plus keeps an index on
 * shop_id out of it, which leaves the date range to lead. It may stand below its uses, as they run
 * only once the module has loaded.
 */
const SUM_OF_SALES = `
  select d.sku_business_id, sum(d.quantity), sum(d.amount), sum(d.total_cost)
  from sales_orders h cross join sales_order_details d on d.bill_no = h.bill_no
  where h.bill_date between ? and ? and +h.shop_id = ? group by d.sku_business_id`

/** For browser tests: reaches into the running application, whose code knows nothing of it. */

import { keysToSnakePlain } from '@corvane/shared/records'
import type { Page } from '@playwright/test'
import {
  callerOf,
  makeCustomer,
  makeProduct,
  makeSale,
  makeSku,
  type RowsByTable,
} from '../../../../server/src/sync/testRows'
import type { SessionUser } from '../../services/session/credentials'

/** What the module that exports this name exports, once its code is here. */
export function find<Exports extends object>(page: Page, name: keyof Exports & string) {
  return page.waitForFunction(
    // The module of a file holds its address.
    (wanted) =>
      window.modules.find(({ exports }) => typeof exports === 'object' && wanted in exports)
        ?.exports as Exports,
    name,
  )
}

/** With the customer, the goods and everything that selling them writes. */
export function saleOf(
  user: Pick<SessionUser, 'id' | 'tenantId' | 'shopId'>,
  billNo: string,
): RowsByTable {
  const caller = callerOf(user)
  const customer = makeCustomer(caller)
  const product = makeProduct(caller)
  const sku = makeSku(caller, product)
  const skuBusinessId = String(sku.businessId)
  const sale = makeSale(caller, { billNo, customerId: customer.id, skuBusinessId })
  const lines = sale.sales_order_details?.map((line) => ({
    ...line,
    productBusinessId: product.businessId,
  }))
  return {
    ...sale,
    customers: [customer],
    products: [product],
    product_skus: [sku],
    sales_order_details: lines ?? [],
  }
}

export async function readUser(page: Page): Promise<SessionUser> {
  const state = await find<typeof import('../../services/session/authState')>(
    page,
    'getSessionUser',
  )
  const user = await state.evaluate(({ getSessionUser }) => getSessionUser())
  if (!user) throw new Error('Nobody is signed in')
  return user
}

/** As the counter does: the sale is on this device alone until it synchronises. */
export async function sell(page: Page, billNo: string): Promise<void> {
  await storeRows(page, saleOf(await readUser(page), billNo))
}

/** Writes records of the user's own. */
export async function storeRows(page: Page, rowsByTable: RowsByTable): Promise<void> {
  const rows = Object.entries(rowsByTable).flatMap(([table, records]) =>
    records.map((record) => ({ table, row: keysToSnakePlain(record) })),
  )
  const instance = await find<typeof import('../../database/instance')>(page, 'getDatabase')
  const writes = await find<typeof import('../../database/projections/engine/writeContext')>(
    page,
    'writeWithProjections',
  )
  await writes.evaluate(
    ({ writeWithProjections }, { database, written }) =>
      writeWithProjections(database, 'sale', ({ commit }) =>
        commit(written.map(({ table, row }) => database.get(table).prepareCreateFromDirtyRaw(row))),
      ),
    { database: await instance.evaluateHandle(({ getDatabase }) => getDatabase()), written: rows },
  )
}

/** The numbers of the sales that this device has. */
export async function readSales(page: Page): Promise<readonly string[]> {
  const instance = await find<typeof import('../../database/instance')>(page, 'getDatabase')
  return instance.evaluate(async ({ getDatabase }) => {
    const sales = await getDatabase().get('sales_orders').query().fetch()
    return sales.map((sale) => String(sale._getRaw('bill_no'))).sort()
  })
}

/** Its database counts for seconds. Nobody waits for it. */
export async function keepDatabaseBusy(page: Page): Promise<void> {
  const instance = await find<typeof import('../../database/instance')>(page, 'getDatabase')
  await instance.evaluate(({ getDatabase }) => {
    const sqlString =
      'with recursive n(i) as (select 1 union all select i + 1 from n where i < 5e7) select max(i) from n'
    void getDatabase().adapter.unsafeExecute({ sqlString })
  })
}

/** Until it has its name again, whatever reads this table fails. */
export async function renameTable(page: Page, from: string, to: string): Promise<void> {
  const instance = await find<typeof import('../../database/instance')>(page, 'getDatabase')
  await instance.evaluate(
    ({ getDatabase }, sqlString) => getDatabase().adapter.unsafeExecute({ sqlString }),
    `alter table ${from} rename to ${to}`,
  )
}

/** On top of the open ones, whatever it is. */
export async function openScreen(page: Page, name: string, params?: object): Promise<void> {
  const navigation = await find<typeof import('../../ui/navigation/navigationRef')>(
    page,
    'navigationRef',
  )
  await navigation.evaluate(
    ({ navigationRef }, payload) => navigationRef.dispatch({ type: 'PUSH', payload }),
    { name, ...(params && { params }) },
  )
}

export async function openPreview(page: Page, uris: readonly string[]): Promise<void> {
  const store = await find<typeof import('../../services/imagePreview/imagePreviewStore')>(
    page,
    'useImagePreviewStore',
  )
  await store.evaluate(
    ({ useImagePreviewStore }, images) => useImagePreviewStore.getState().openPreview(images, 0),
    uris,
  )
}

export async function readRunLog(page: Page): Promise<string> {
  const log = await find<typeof import('../../log/logCollector')>(page, 'LogCollector')
  return log.evaluate(async ({ LogCollector }) => (await LogCollector.exportAsText()).text)
}

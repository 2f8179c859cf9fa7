/** For tests: a device's reports and the server's assistant reckon apart, and must tell the same of a shop. */

import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { groupBy } from '@corvane/shared/records'
import { booksOf } from '../../../../../server/src/assistant/books'
import { queryBooks } from '../../../../../server/src/assistant/queryBooks'
import type { TestDatabase } from '../../../../../server/src/sync/testDatabase'
import { queryPartnerAccountBalances } from '../../../queries/partners/balances'
import { readFinanceOverview } from '../../../queries/reports/finance'
import { readPurchaseReport } from '../../../queries/reports/purchases'
import { readSalesOverview } from '../../../queries/reports/salesOverview'
import { getProductSalesRanking } from '../../../queries/reports/salesRanking'
import type { TestDevice } from '../testDevices'

/** Yuan and pieces, by what they are. What was sold goes by the product's code. */
type Figures = ReadonlyMap<string, number>

export async function findDifferentFigures(
  server: TestDatabase,
  device: TestDevice,
): Promise<readonly string[]> {
  const [reported, told] = [await readReports(device), await readAnswers(server, device)]
  return [...new Set([...reported.keys(), ...told.keys()])]
    .map((name) => [name, reported.get(name) ?? 0, told.get(name) ?? 0] as const)
    .filter(([, here, there]) => safeSubtract(here, there) !== 0)
    .map(([name, here, there]) => `${name}: reports say ${here}, the assistant ${there}`)
}

async function readReports({ database, caller }: TestDevice): Promise<Figures> {
  const { tenantId, shopId } = caller
  const scope = { tenantId, shopId }
  const owed = async (partnerType: 'customer' | 'supplier') =>
    safeAdd(...(await queryPartnerAccountBalances(database, { ...scope, partnerType })).values())
  const sales = await readSalesOverview(database, scope)
  const money = await readFinanceOverview(database, scope)
  const products = await getProductSalesRanking(database, scope)
  // Two may have had the same code, one after the other.
  const codes = groupBy(products, ({ productCode }) => formatIdentifierCodeForDisplay(productCode))
  return new Map([
    ['sales', sales.salesAmount],
    ['pieces', sales.totalQuantity],
    ['profit', sales.profit],
    ['purchases', (await readPurchaseReport(database, scope)).netAmount],
    ['money', safeSubtract(money.totalIncome, money.totalExpense)],
    ['owed by customers', await owed('customer')],
    ['owed to suppliers', await owed('supplier')],
    ...[...codes].map(
      ([code, own]) => [code, safeAdd(...own.map(({ salesAmount }) => salesAmount))] as const,
    ),
  ])
}

async function readAnswers({ database }: TestDatabase, { caller }: TestDevice): Promise<Figures> {
  const owner = { ...caller, permissions: ['*'] }
  const rows = await queryBooks<{ readonly name: string; readonly figure: number | null }>(
    database,
    booksOf(owner, new Date(0)),
    `select 'sales' as name, sum(amount) as figure from sales
     union all select 'pieces', sum(pieces) from sales
     union all select 'profit', sum(profit) from sales
     union all select 'purchases', sum(amount) from purchases
     union all select 'money', sum(amount) from money
     union all select 'owed by customers', sum(owed) from customer_debts
     union all select 'owed to suppliers', sum(owed) from supplier_debts
     union all select product, sum(amount) from sold_goods group by product`,
  )
  return new Map(rows.map(({ name, figure }) => [name, figure ?? 0]))
}

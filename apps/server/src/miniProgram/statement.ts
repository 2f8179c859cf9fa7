/** What a customer owes the shop where they bought last, and what came of which document: as the shop's statement has it. */

import { DAY_MS, formatBusinessCalendarDay, startOfBusinessDay } from '@corvane/shared/catalog'
import {
  buildCustomerPartnerStatementItems,
  buildCustomerStatementSnapshotFromSummary,
  type CustomerStatementSnapshot,
  calculatePartnerPeriod,
  type LedgerRow,
  projectEffectiveRows,
  REFERENCE_TYPES,
  summarizePartnerStatementItems,
} from '@corvane/shared/ledger'
import { STATEMENT_LIMITS, type wechatMiniStatementQuerySchema } from '@corvane/shared/records'
import type { SyncedTable } from '@corvane/shared/sync'
import type { z } from 'zod'
import { Refusal } from '../accounts/refusal'
import type { Sql } from '../database/database'
import { type Buyer, findShop } from './bindings'
import { readRows } from './rows'

/** Of this month, unless a period is named. */
export async function readStatement(
  sql: Sql,
  buyer: Buyer,
  {
    periodEnd = formatBusinessCalendarDay(new Date()),
    periodStart = `${periodEnd.slice(0, 7)}-01`,
  }: z.infer<typeof wechatMiniStatementQuerySchema>,
): Promise<CustomerStatementSnapshot | Refusal> {
  // The default start follows the end: a period that ends on 2024-05-17 begins on 2024-05-01, also
  // when only the end was named.
  const startDate = startOfBusinessDay(periodStart)
  // The last millisecond of the closing day, so that day counts in full and a period of a single
  // day still has its start before its end.
  const endDate = new Date(startOfBusinessDay(periodEnd).getTime() + DAY_MS - 1)
  // Also of a month that no year has.
  if (!(startDate < endDate)) return new Refusal(400, 'VALIDATION_ERROR')
  const { tenantId, tenantName, customerId, customerName } = buyer
  const { shopId, shopName } = await findShop(sql, buyer)
  // Reads the customer's rows in this shop without regard to the period, which is applied further
  // down. The flow tables name the customer in `partner_id`, hence the second parameter.
  const read = <Table extends SyncedTable>(table: Table, partner = 'customer_id') => {
    const isOwn = `tenant_id = $1 and shop_id = $2 and ${partner} = $3 and not is_deleted`
    return readRows(sql, table, isOwn, [tenantId, shopId, customerId])
  }
  const salesOrders = await read('sales_orders')
  const salesExchanges = await read('sales_exchanges')
  const receipts = await read('receipts')
  // Each projection below is given these three tables whole to judge validity by, so they have to
  // be read before the first call of `inForce`.
  const rowsByTable = { sales_orders: salesOrders, sales_exchanges: salesExchanges, receipts }
  const inForce = <Row extends LedgerRow>(table: string, rows: readonly Row[]) =>
    projectEffectiveRows({ table, rows, validity: { rowsByTable } })
  const arFlows = inForce('partner_ar_flows', await read('partner_ar_flows', 'partner_id'))
  const walletFlows = await read('partner_wallet_flows', 'partner_id')
  // Receipts that refer to a deposit are left out of the items, yet remain in `rowsByTable` for
  // the projections.
  const items = buildCustomerPartnerStatementItems({
    salesOrders,
    salesExchanges,
    receipts: inForce('receipts', receipts).filter(
      ({ referenceType }) => referenceType !== REFERENCE_TYPES.DEPOSIT,
    ),
    arFlows,
    walletFlows: inForce('partner_wallet_flows', walletFlows),
    filters: { startDate, endDate },
  })
  // Later spreads win: where both name a figure, the one from `calculatePartnerPeriod` replaces
  // the one summed from the items. It gets the receivable flows of all times together with the
  // period's bounds.
  const statement = buildCustomerStatementSnapshotFromSummary({
    summary: {
      ...summarizePartnerStatementItems(items),
      ...calculatePartnerPeriod(arFlows, 'customer', { start: startDate, end: endDate }),
      periodItems: items,
    },
    meta: {
      ...{ customerName, shopName, tenantName, periodStart, periodEnd },
      generatedAt: new Date().toISOString(),
    },
  })
  // The list is cut only after the summary was made, so the figures also cover documents beyond
  // the limit.
  return {
    ...statement,
    // Their descriptions tell what is open of each today, and the balance what was owed at the end.
    documents: statement.documents
      .slice(0, STATEMENT_LIMITS.documents)
      .map((document) => ({ ...document, description: '' })),
  }
}

/** What the slip of goods that came back and went out in exchange says. */

import { toDebtSnapshotNumber } from '@corvane/shared/ledger'
import type { SpecAxisLabels } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { recordsOf } from '../../../database/models'
import {
  findLatestHeaderByBillNo,
  findOptionalById,
  listHistoryByBillNo,
  listLatestDetailsByBillNo,
} from '../../../database/queries/versionedRows'
import type { SalesExchangePrintOptions } from '../../../printing/formatters/salesExchange'
import { pickOpeningDetails, pickOpeningHeader } from '../../../printing/prepare/openingVersion'
import {
  businessPrintRead,
  type PrintRead,
  readCustomerFacts,
} from '../../../printing/prepare/printRead'
import { toPrintLine } from '../../../printing/prepare/salesOrder'

/**
 * The number finds the exchange within its tenant; the labels only shape how the lines are
 * written.
 */
export interface ExchangeToPrint {
  readonly tenantId: string
  readonly billNo: string
  readonly specAxisLabels: SpecAxisLabels
}

/** Nothing where this device doesn't have the exchange. */
export async function loadSalesExchangePrintPrepareByBillNo(
  read: PrintRead,
  { tenantId, billNo, specAxisLabels }: ExchangeToPrint,
): Promise<SalesExchangePrintOptions | undefined> {
  const { database } = read
  const bill = { tenantId, billNo }
  // Serves two ends: without a latest version there is no slip, and with one it goes to
  // `pickOpeningHeader` beside the history.
  const current = await findLatestHeaderByBillNo(database, 'sales_exchanges', bill)
  if (!current) return undefined
  // Both sides of the exchange share the tenant and number in `bill` and differ only in their
  // table. History and latest rows are read together because `pickOpeningDetails` chooses between
  // them.
  const readLines = async (
    table: 'sales_exchange_return_details' | 'sales_exchange_out_details',
  ) => {
    const [history, latest] = await Promise.all([
      listHistoryByBillNo(database, table, bill),
      listLatestDetailsByBillNo(database, table, bill),
    ])
    // The mark for goods bought before is set after the spread, so it stays false whatever
    // `toPrintLine` returns.
    return pickOpeningDetails(history, latest).map((line) => ({
      ...toPrintLine(line, specAxisLabels),
      isRepurchase: false,
    }))
  }
  return businessPrintRead(read, { ...bill, table: 'sales_exchanges' }, async () => {
    const history = await listHistoryByBillNo(database, 'sales_exchanges', bill)
    const exchange = pickOpeningHeader(history, current)
    // Has to come before the parallel reads, one of which asks this result for the debt.
    const customer = await readCustomerFacts(read, exchange)
    // Converted once, so that the debt is asked for with the same figures the slip prints.
    const netAmount = toDebtSnapshotNumber(exchange.netAmount)
    const paidAmount = toDebtSnapshotNumber(exchange.paidAmount)
    // None of these reads needs another's result. If one fails, the whole slip fails with it.
    const [returnItems, outItems, originalBillNo, debt] = await Promise.all([
      readLines('sales_exchange_return_details'),
      readLines('sales_exchange_out_details'),
      findOriginalOrderBillNo(database, exchange.originalOrderId),
      customer.readDebt({
        kind: 'sales_exchange',
        billNo,
        netAmount,
        paidAmount,
        fallbackCutoff: exchange.createdAt,
      }),
    ])
    // The sign of the paid amount tells its direction. With -10, `refundAmount` is 10 and
    // `additionalPayment` stays undefined; with 20 it is the other way round, and 0 leaves both
    // out. `debt` is spread last, so its fields would win over others of the same name.
    return {
      billNo,
      billDate: exchange.billDate,
      customerName: exchange.customerName || undefined,
      originalBillNo,
      returnItems,
      outItems,
      returnTotal: toDebtSnapshotNumber(exchange.returnTotalAmount),
      outTotal: toDebtSnapshotNumber(exchange.outTotalAmount),
      discount: toDebtSnapshotNumber(exchange.discountAmount),
      difference: netAmount,
      additionalPayment: paidAmount > 0 ? paidAmount : undefined,
      refundAmount: paidAmount < 0 ? -paidAmount : undefined,
      remark: exchange.remark || undefined,
      partnerDeleted: customer.isDeleted,
      ...debt,
    }
  })
}

/**
 * An exchange without an original sale is answered without a query. A sale that isn't found also
 * gives undefined, so the slip still comes out, just without that number.
 */
async function findOriginalOrderBillNo(
  database: Database,
  orderId: string | null,
): Promise<string | undefined> {
  const order = orderId && (await findOptionalById(recordsOf(database, 'sales_orders'), orderId))
  return order ? order.billNo : undefined
}

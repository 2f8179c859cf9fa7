/** The orders that a receipt or payment was taken with or has settled. */

import {
  normalizePaymentSourceBillNo,
  normalizeReceiptSourceBillNo,
  resolvePaymentLinkedBillNos,
  resolveReceiptLinkedBillNos,
} from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { findLatestHeaderByBillNo } from '../../../database/queries/versionedRows'
import { readLinkedCancelRollbackTargets } from '../../../services/sync/settlement/linkedOrders'
import type { SettledOrderTable } from '../../../services/sync/settlement/settledOrders'
import type { FinancialType } from './financialAmount'
import type { FinancialDocument } from './financialDocument'

export interface SettledDocument {
  readonly table: SettledOrderTable
  readonly id: string
  readonly billNo: string
  /** What the money settles of it; unknown where it was paid with the order, or is voided. */
  readonly amount: number | undefined
}

/**
 * What differs between the two sides: the tables an order may be in, and how numbers are read from
 * the money's own number and its reference.
 */
const SIDES = {
  receipt: {
    tables: ['sales_orders', 'sales_exchanges'],
    sourceOf: normalizeReceiptSourceBillNo,
    linkedTo: resolveReceiptLinkedBillNos,
  },
  payment: {
    tables: ['purchase_orders'],
    sourceOf: normalizePaymentSourceBillNo,
    // Wrapped so that both sides can be called with the same two arguments; the payment resolver
    // has another one between them.
    linkedTo: (billNo: string, referenceNo: string | undefined) =>
      resolvePaymentLinkedBillNos(billNo, undefined, referenceNo),
  },
} as const

/**
 * Joins two sources: the orders which the settlement records name, with amounts, and those which
 * the numbers of the money point to, without. Expenses settle no orders and give an empty list.
 */
export async function readSettledDocuments(
  database: Database,
  tenantId: string,
  type: FinancialType,
  { billNo, referenceNo }: Pick<FinancialDocument, 'billNo' | 'referenceNo'>,
): Promise<readonly SettledDocument[]> {
  if (type === 'expense') return []
  const { tables, sourceOf, linkedTo } = SIDES[type]
  const source = { database, tenantId, direction: type, sourceBillNo: sourceOf(billNo) }
  const settled = (await readLinkedCancelRollbackTargets(source)).map(
    ({ orderTable: table, orderBillNo, head: { id }, netAmount: amount }) => ({
      table,
      id,
      billNo: orderBillNo,
      amount,
    }),
  )
  // Settled orders are left out here, or they would appear twice. If A is settled with 30 and the
  // numbers name A and B, A keeps its 30 and just B is looked up.
  const named = linkedTo(billNo, referenceNo ?? undefined).filter(
    (linked) => !settled.some((order) => order.billNo === linked),
  )
  // A number doesn't tell its table, so each is tried in every table of the side: two numbers of a
  // receipt make four lookups. Those that find no header add nothing.
  const others = await Promise.all(
    named.flatMap((linked) =>
      tables.map(async (table) => {
        const head = await findLatestHeaderByBillNo(database, table, { tenantId, billNo: linked })
        return head ? [{ table, id: head.id, billNo: linked, amount: undefined }] : []
      }),
    ),
  )
  return [...settled, ...others.flat()]
}

/**
 * Two devices without a network may give two documents one number. The one that the server doesn't have
 * gets another, wherever it stands.
 */

import {
  buildPaymentBillNo,
  buildReceiptBillNo,
  replaceBillNoInCommaSeparatedReference,
} from '@corvane/shared/ledger'
import { snakeToCamel } from '@corvane/shared/records'
import type { Database, Model } from '@nozbe/watermelondb'
import { rememberDiscardedWork } from '../discardedWork'
import { applyDbMutationPlan } from '../mutations/commit'
import {
  type Assignments,
  type DbMutationPlan,
  emptyDbMutationPlan,
  type RecordAssignments,
} from '../mutations/plan'
import { runSyncMutationWrite } from '../mutations/writer'
import { collectUnsyncedOrderAggregate, type UnsyncedOrderAggregate } from './aggregate'
import { generateOrderBillNo } from './billNumber'
import { isOrderTable, readColumn } from './keys'
import { fetchUnsyncedRecords } from './unsyncedRows'

export interface RenumberRequest {
  readonly orderTable: string
  readonly oldBillNo: string
  /** When left out, that of the document itself. */
  readonly tenantId?: string | undefined
  /** When left out, a fresh number. */
  readonly newBillNo?: string | undefined
}

export interface RenumberedOrder {
  readonly oldBillNo: string
  readonly newBillNo: string
  readonly tenantId: string
}

/**
 * Reads inside the write: a version saved in the meantime must not keep the old number. The user will hear of the
 * new one, which may not be what stands on the printed receipt.
 */
export function renumberUnsyncedOrderAggregate(
  database: Database,
  request: RenumberRequest,
): Promise<RenumberedOrder> {
  const { orderTable, oldBillNo } = request
  const document = `${orderTable}/${oldBillNo}`
  return runSyncMutationWrite(database, async () => {
    if (!isOrderTable(orderTable)) {
      throw new Error(`[OrderAggregate] ${orderTable} is not an order table`)
    }
    const tenantId =
      request.tenantId?.trim() || (await findTenantId(database, orderTable, oldBillNo))
    if (!tenantId) throw new Error(`[OrderAggregate] tenant_id missing for ${document}`)
    const aggregate = await collectUnsyncedOrderAggregate(database, oldBillNo, orderTable, tenantId)
    if (aggregate.headerRecords.length === 0) {
      throw new Error(`[OrderAggregate] no unsynced header for ${document}`)
    }
    const newBillNo = request.newBillNo?.trim() || generateOrderBillNo(orderTable)
    const change = {
      what: 'number',
      table: orderTable,
      name: oldBillNo,
      newName: newBillNo,
    } as const
    await rememberDiscardedWork(database, [change])
    await applyDbMutationPlan(database, planRenumberOrderAggregate(aggregate, newBillNo))
    return { oldBillNo, newBillNo, tenantId }
  })
}

export function planRenumberOrderAggregate(
  aggregate: UnsyncedOrderAggregate,
  newBillNo: string,
): DbMutationPlan {
  const { billNo: oldBillNo, stockMovements, arFlows, walletFlows } = aggregate
  if (newBillNo === oldBillNo) return emptyDbMutationPlan()
  // What a receipt moved goes by the receipt's own number and keeps it.
  const rename = (records: readonly Model[], column: string): readonly RecordAssignments[] =>
    records
      .filter((record) => readColumn(record, column) === oldBillNo)
      .map((record) => ({ record, assignments: { [snakeToCamel(column)]: newBillNo } }))
  return {
    ...emptyDbMutationPlan(),
    fieldUpdates: [
      ...rename([...aggregate.headerRecords, ...aggregate.detailRecords], 'bill_no'),
      ...rename([...stockMovements, ...arFlows, ...walletFlows], 'reference_no'),
      ...rename(aggregate.settlementAllocations, 'order_bill_no'),
      ...aggregate.financeRecords.map((record) => ({
        record,
        assignments: renameInFinanceRecord(record, oldBillNo, newBillNo),
      })),
    ],
  }
}

/** Money names the document among those that it settles, and in its own number when taken with it. */
function renameInFinanceRecord(record: Model, oldBillNo: string, newBillNo: string): Assignments {
  const renamed = {
    billNo: renameFinanceBillNo(record, oldBillNo, newBillNo),
    referenceNo: replaceBillNoInCommaSeparatedReference(
      readColumn(record, 'reference_no'),
      oldBillNo,
      newBillNo,
    ),
  }
  return Object.fromEntries(Object.entries(renamed).filter(([, text]) => text !== undefined))
}

function renameFinanceBillNo(
  record: Model,
  oldBillNo: string,
  newBillNo: string,
): string | undefined {
  const build = record.table === 'payments' ? buildPaymentBillNo : buildReceiptBillNo
  const billNo = readColumn(record, 'bill_no')
  const action = LEDGER_ACTIONS.find((candidate) => billNo === build(oldBillNo, candidate))
  return action && build(newBillNo, action)
}

const LEDGER_ACTIONS = ['create', 'cancel'] as const

async function findTenantId(
  database: Database,
  orderTable: string,
  billNo: string,
): Promise<string> {
  const [header] = await fetchUnsyncedRecords(database, orderTable, 'bill_no', billNo)
  return header ? readColumn(header, 'tenant_id').trim() : ''
}

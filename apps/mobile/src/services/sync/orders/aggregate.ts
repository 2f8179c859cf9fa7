/** Everything about a document that this device has written and the server doesn't have yet. */

import {
  financeDocumentBillNoAliases,
  referenceNoCommaListContainsBillNo,
} from '@corvane/shared/ledger'
import { getDetailTablesForHeader } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { groupBy } from '../../../database/projections/groupBy'
import { fetchByTenantAndFieldChunks } from '../../../database/queries/chunks'
import type { BillKey } from '../../../database/queries/versionedRows'
import {
  addOrderAggregateKey,
  FINANCE_TABLE_MAP,
  type FinanceTable,
  linkedBillNosFromFinanceRecord,
  type OrderAggregateKey,
  type OrderKeyMap,
  type OrderTable,
  orderTableFromBillNo,
  readColumn,
} from './keys'

/** What a document moved, in rows that are only ever added. */
export interface LedgerEffects {
  readonly stockMovements: readonly Model[]
  readonly arFlows: readonly Model[]
  readonly walletFlows: readonly Model[]
  readonly settlementAllocations: readonly Model[]
}

export interface UnsyncedOrderAggregate extends LedgerEffects {
  readonly orderTable: OrderTable
  readonly billNo: string
  /** Every version, latest or not. */
  readonly headerRecords: readonly Model[]
  readonly detailRecords: readonly Model[]
  /** Receipts or payments taken with the document or settling it, and those that void them. */
  readonly financeRecords: readonly Model[]
  /** Versions in force, as in `UnsyncedVersions`; they are no unsynced work. */
  readonly syncedHeaderHeads: readonly Model[]
  readonly syncedDetailHeads: readonly Model[]
}

/** Where ledger rows hold the bill number of the document behind them. */
const LEDGER_BILL_NO_COLUMNS = {
  stock_movements: 'reference_no',
  partner_ar_flows: 'reference_no',
  partner_wallet_flows: 'reference_no',
  settlement_allocations: 'order_bill_no',
} as const

type LedgerTable = keyof typeof LEDGER_BILL_NO_COLUMNS

/** Rows deleted on this device are invisible to queries and not among them. */
export const IS_UNSYNCED = Q.where('_status', Q.oneOf(['created', 'updated']))

/** None for a table that only the server has. */
export async function fetchUnsyncedRecords(
  database: Database,
  table: string,
  field: string,
  value: string,
  tenantId?: string,
): Promise<readonly Model[]> {
  if (!Object.hasOwn(database.schema.tables, table)) return []
  const ofTenant = tenantId ? [Q.where('tenant_id', tenantId)] : []
  return database
    .get(table)
    .query(Q.where(field, value), ...ofTenant, IS_UNSYNCED)
    .fetch()
}

export interface UnsyncedVersions {
  readonly unsynced: readonly Model[]
  /** The versions in force that the server has: what is taken back must not be revived beside them. */
  readonly syncedHeads: readonly Model[]
}

/** Of a document's header, or of its lines in one table. */
export async function fetchUnsyncedVersions(
  database: Database,
  table: string,
  { tenantId, billNo }: BillKey,
): Promise<UnsyncedVersions> {
  const unsynced = await fetchUnsyncedRecords(database, table, 'bill_no', billNo, tenantId)
  // Only a version that the server has can be revived.
  if (!unsynced.some(({ syncStatus }) => syncStatus === 'updated')) {
    return { unsynced, syncedHeads: [] }
  }
  const ofBill = [Q.where('tenant_id', tenantId), Q.where('bill_no', billNo)]
  const inForce = [Q.where('_status', 'synced'), Q.where('is_latest', true)]
  const syncedHeads = await database
    .get(table)
    .query(...ofBill, ...inForce)
    .fetch()
  return { unsynced, syncedHeads }
}

export async function collectUnsyncedOrderAggregate(
  database: Database,
  billNo: string,
  orderTable: OrderTable,
  tenantId: string,
): Promise<UnsyncedOrderAggregate> {
  const bill = { tenantId, billNo }
  const financeTable = FINANCE_TABLE_MAP[orderTable]
  const [header, details, financeRecords] = await Promise.all([
    fetchUnsyncedVersions(database, orderTable, bill),
    Promise.all(
      getDetailTablesForHeader(orderTable).map(({ detailTable }) =>
        fetchUnsyncedVersions(database, detailTable, bill),
      ),
    ),
    financeTable ? fetchFinanceRecords(database, financeTable, bill) : [],
  ])
  const billNos = [billNo, ...financeRecords.flatMap(financeAliases)]
  return {
    orderTable,
    billNo,
    headerRecords: header.unsynced,
    detailRecords: details.flatMap(({ unsynced }) => unsynced),
    ...(await collectLedgerEffects(database, tenantId, billNos)),
    financeRecords,
    syncedHeaderHeads: header.syncedHeads,
    syncedDetailHeads: details.flatMap(({ syncedHeads }) => syncedHeads),
  }
}

export function unsyncedRecordsOf(aggregate: UnsyncedOrderAggregate): readonly Model[] {
  return [
    ...aggregate.headerRecords,
    ...aggregate.detailRecords,
    ...ledgerRecordsOf(aggregate),
    ...aggregate.financeRecords,
  ]
}

/**
 * Those of the documents that have unsynced work. A receipt that settles several documents ties them together,
 * and each brings its own receipts along.
 */
export async function collectLinkedOrderAggregates(
  database: Database,
  keys: ReadonlyMap<string, OrderAggregateKey>,
): Promise<readonly UnsyncedOrderAggregate[]> {
  const linkedKeys: OrderKeyMap = new Map(keys)
  const aggregates: UnsyncedOrderAggregate[] = []
  // The walk goes on through the keys that it adds.
  for (const { orderTable, billNo, tenantId } of linkedKeys.values()) {
    const aggregate = await collectUnsyncedOrderAggregate(database, billNo, orderTable, tenantId)
    if (unsyncedRecordsOf(aggregate).length > 0) aggregates.push(aggregate)
    for (const record of aggregate.financeRecords) {
      for (const linked of linkedBillNosFromFinanceRecord(record, record.table)) {
        const linkedTable = orderTableFromBillNo(linked) ?? orderTable
        addOrderAggregateKey(linkedKeys, linkedTable, linked, tenantId)
      }
    }
  }
  return aggregates
}

/** What the receipts and payments among the records moved themselves. */
export async function collectFinanceKeyedSideEffectsForRecords(
  database: Database,
  records: readonly Model[],
): Promise<readonly Model[]> {
  const byTenant = groupBy(records, (record) => readColumn(record, 'tenant_id'))
  const effects = await Promise.all(
    [...byTenant].map(([tenantId, ofTenant]) =>
      tenantId === ''
        ? NO_EFFECTS
        : collectLedgerEffects(database, tenantId, ofTenant.flatMap(financeAliases)),
    ),
  )
  return effects.flatMap(ledgerRecordsOf)
}

const NO_EFFECTS: LedgerEffects = {
  stockMovements: [],
  arFlows: [],
  walletFlows: [],
  settlementAllocations: [],
}

async function collectLedgerEffects(
  database: Database,
  tenantId: string,
  billNos: readonly string[],
): Promise<LedgerEffects> {
  const fetchFrom = (table: LedgerTable): Promise<readonly Model[]> => {
    const column = LEDGER_BILL_NO_COLUMNS[table]
    return fetchByTenantAndFieldChunks(database, table, tenantId, column, billNos, [IS_UNSYNCED])
  }
  const [stockMovements, arFlows, walletFlows, settlementAllocations] = await Promise.all([
    fetchFrom('stock_movements'),
    fetchFrom('partner_ar_flows'),
    fetchFrom('partner_wallet_flows'),
    fetchFrom('settlement_allocations'),
  ])
  return { stockMovements, arFlows, walletFlows, settlementAllocations }
}

function ledgerRecordsOf(effects: LedgerEffects): readonly Model[] {
  return [
    ...effects.stockMovements,
    ...effects.arFlows,
    ...effects.walletFlows,
    ...effects.settlementAllocations,
  ]
}

/** Money names all documents that it settles in one field. */
async function fetchFinanceRecords(
  database: Database,
  table: FinanceTable,
  { tenantId, billNo }: BillKey,
): Promise<readonly Model[]> {
  // A week's worth of unsent sales would otherwise be read once for each of them.
  const mayNameBill = Q.where('reference_no', Q.like(`%${Q.sanitizeLikeString(billNo)}%`))
  const records = await database
    .get(table)
    .query(Q.where('tenant_id', tenantId), mayNameBill, IS_UNSYNCED)
    .fetch()
  return records.filter((record) =>
    referenceNoCommaListContainsBillNo(readColumn(record, 'reference_no'), billNo),
  )
}

function financeAliases(record: Model): readonly string[] {
  return financeDocumentBillNoAliases(record.table, readColumn(record, 'bill_no'))
}

/** Reads what this device has written of documents and the server doesn't have yet, of some hundred in one question. */

import { parseCommaSeparatedBillNos } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { uniqueStrings } from '../../../database/projections/unique'
import { fetchByTenantAndFieldChunks } from '../../../database/queries/chunks'
import type { BillKey } from '../../../database/queries/versionedRows'
import { type FinanceTable, readColumn } from './keys'

/** What a document moved, in rows that are only ever added. */
export interface LedgerEffects {
  readonly stockMovements: readonly Model[]
  readonly arFlows: readonly Model[]
  readonly walletFlows: readonly Model[]
  readonly settlementAllocations: readonly Model[]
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
  const versionsOf = await fetchVersionsOfBills(database, table, { tenantId, billNos: [billNo] })
  return versionsOf(billNo)
}

/** Documents of one table and tenant. */
export interface Bills {
  readonly tenantId: string
  readonly billNos: readonly string[]
}

export async function fetchVersionsOfBills(
  database: Database,
  table: string,
  { tenantId, billNos }: Bills,
): Promise<(billNo: string) => UnsyncedVersions> {
  const fetchByBill = async (wanted: readonly string[], ...clauses: readonly Q.Clause[]) => {
    const rows = await fetchByTenantAndFieldChunks(
      database,
      table,
      tenantId,
      'bill_no',
      wanted,
      clauses,
    )
    return groupBy(rows, (row) => readColumn(row, 'bill_no'))
  }
  const unsynced = await fetchByBill(billNos, IS_UNSYNCED)
  // Only a version that the server has can be revived.
  const revivable = [...unsynced].filter(([, rows]) =>
    rows.some(({ syncStatus }) => syncStatus === 'updated'),
  )
  const syncedHeads = await fetchByBill(
    revivable.map(([billNo]) => billNo),
    Q.where('_status', 'synced'),
    Q.where('is_latest', true),
  )
  return (billNo) => ({
    unsynced: unsynced.get(billNo) ?? [],
    syncedHeads: syncedHeads.get(billNo) ?? [],
  })
}

export async function fetchLedgerEffects(
  database: Database,
  { tenantId, billNos: wanted }: Bills,
): Promise<(billNos: readonly string[]) => LedgerEffects> {
  const fetchFrom = async (table: LedgerTable) => {
    const column = LEDGER_BILL_NO_COLUMNS[table]
    const rows = await fetchByTenantAndFieldChunks(database, table, tenantId, column, wanted, [
      IS_UNSYNCED,
    ])
    const byBill = groupBy(rows, (row) => readColumn(row, column))
    return (billNos: readonly string[]) =>
      uniqueStrings(billNos).flatMap((billNo) => byBill.get(billNo) ?? [])
  }
  const [stockMovements, arFlows, walletFlows, settlementAllocations] = await Promise.all([
    fetchFrom('stock_movements'),
    fetchFrom('partner_ar_flows'),
    fetchFrom('partner_wallet_flows'),
    fetchFrom('settlement_allocations'),
  ])
  return (billNos) => ({
    stockMovements: stockMovements(billNos),
    arFlows: arFlows(billNos),
    walletFlows: walletFlows(billNos),
    settlementAllocations: settlementAllocations(billNos),
  })
}

/** Money names all documents that it settles in one field. */
export async function fetchFinanceRecords(
  database: Database,
  table: FinanceTable,
  { tenantId, billNos }: Bills,
): Promise<(billNo: string) => readonly Model[]> {
  const namesSeveral = Q.or(
    Q.where('reference_no', Q.like('%,%')),
    Q.where('reference_no', Q.like('%，%')),
  )
  const [ofOne, ofSeveral] = await Promise.all([
    fetchByTenantAndFieldChunks(database, table, tenantId, 'reference_no', billNos, [IS_UNSYNCED]),
    database.get(table).query(Q.where('tenant_id', tenantId), namesSeveral, IS_UNSYNCED).fetch(),
  ])
  const named = [...ofOne, ...ofSeveral].flatMap((record) =>
    parseCommaSeparatedBillNos(readColumn(record, 'reference_no')).map((billNo) => ({
      billNo,
      record,
    })),
  )
  const byBill = groupBy(named, ({ billNo }) => billNo)
  return (billNo) => (byBill.get(billNo) ?? []).map(({ record }) => record)
}

/** Everything about a document that this device has written and the server doesn't have yet. */

import { financeDocumentBillNoAliases } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import { getDetailTablesForHeader } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import {
  addOrderAggregateKey,
  FINANCE_TABLE_MAP,
  linkedBillNosFromFinanceRecord,
  type OrderAggregateKey,
  type OrderKeyMap,
  type OrderTable,
  orderTableFromBillNo,
  readColumn,
} from './keys'
import {
  type Bills,
  fetchFinanceRecords,
  fetchLedgerEffects,
  fetchVersionsOfBills,
  type LedgerEffects,
} from './unsyncedRows'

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

export async function collectUnsyncedOrderAggregate(
  database: Database,
  billNo: string,
  orderTable: OrderTable,
  tenantId: string,
): Promise<UnsyncedOrderAggregate> {
  const bills = { tenantId, billNos: [billNo] }
  return (await readAggregates(database, orderTable, bills))(billNo)
}

/** All of them are read at once. */
async function readAggregates(
  database: Database,
  orderTable: OrderTable,
  bills: Bills,
): Promise<(billNo: string) => UnsyncedOrderAggregate> {
  const financeTable = FINANCE_TABLE_MAP[orderTable]
  const [headersOf, detailsOf, financeOf] = await Promise.all([
    fetchVersionsOfBills(database, orderTable, bills),
    Promise.all(
      getDetailTablesForHeader(orderTable).map(({ detailTable }) =>
        fetchVersionsOfBills(database, detailTable, bills),
      ),
    ),
    financeTable ? fetchFinanceRecords(database, financeTable, bills) : () => [],
  ])
  const numbersOf = (billNo: string) => [billNo, ...financeOf(billNo).flatMap(financeAliases)]
  const billNos = bills.billNos.flatMap(numbersOf)
  const effectsOf = await fetchLedgerEffects(database, { ...bills, billNos })
  return (billNo) => {
    const header = headersOf(billNo)
    const details = detailsOf.map((versionsOf) => versionsOf(billNo))
    return {
      orderTable,
      billNo,
      headerRecords: header.unsynced,
      detailRecords: details.flatMap(({ unsynced }) => unsynced),
      ...effectsOf(numbersOf(billNo)),
      financeRecords: financeOf(billNo),
      syncedHeaderHeads: header.syncedHeads,
      syncedDetailHeads: details.flatMap(({ syncedHeads }) => syncedHeads),
    }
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
  let added = [...linkedKeys.values()]
  while (added.length > 0) {
    const known = linkedKeys.size
    for (const { aggregate, tenantId } of await collectAggregates(database, added)) {
      if (unsyncedRecordsOf(aggregate).length > 0) aggregates.push(aggregate)
      for (const record of aggregate.financeRecords) {
        for (const linked of linkedBillNosFromFinanceRecord(record, record.table)) {
          const linkedTable = orderTableFromBillNo(linked) ?? aggregate.orderTable
          addOrderAggregateKey(linkedKeys, linkedTable, linked, tenantId)
        }
      }
    }
    added = [...linkedKeys.values()].slice(known)
  }
  return aggregates
}

interface TenantAggregate {
  readonly tenantId: string
  readonly aggregate: UnsyncedOrderAggregate
}

async function collectAggregates(
  database: Database,
  keys: readonly OrderAggregateKey[],
): Promise<readonly TenantAggregate[]> {
  const groups = groupBy(keys, ({ orderTable, tenantId }) => `${orderTable}:${tenantId}`)
  const aggregates = await Promise.all(
    [...groups.values()].map(async (ofGroup) => {
      const [first] = ofGroup
      if (!first) return []
      const { orderTable, tenantId } = first
      const billNos = ofGroup.map(({ billNo }) => billNo)
      const aggregateOf = await readAggregates(database, orderTable, { tenantId, billNos })
      return billNos.map((billNo) => ({ tenantId, aggregate: aggregateOf(billNo) }))
    }),
  )
  return aggregates.flat()
}

/** What the receipts and payments among the records moved themselves. */
export async function collectFinanceKeyedSideEffectsForRecords(
  database: Database,
  records: readonly Model[],
): Promise<readonly Model[]> {
  const byTenant = groupBy(records, (record) => readColumn(record, 'tenant_id'))
  const effects = await Promise.all(
    [...byTenant].map(async ([tenantId, ofTenant]) => {
      const billNos = ofTenant.flatMap(financeAliases)
      return (await fetchLedgerEffects(database, { tenantId, billNos }))(billNos)
    }),
  )
  return effects.flatMap(ledgerRecordsOf)
}

function ledgerRecordsOf(effects: LedgerEffects): readonly Model[] {
  return [
    ...effects.stockMovements,
    ...effects.arFlows,
    ...effects.walletFlows,
    ...effects.settlementAllocations,
  ]
}

function financeAliases(record: Model): readonly string[] {
  return financeDocumentBillNoAliases(record.table, readColumn(record, 'bill_no'))
}

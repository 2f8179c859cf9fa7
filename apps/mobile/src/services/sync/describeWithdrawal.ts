/** What the user would miss when a plan gives up unsent work. Rows written along with a document aren't named. */

import { normalizePaymentSourceBillNo, normalizeReceiptSourceBillNo } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import {
  isDeleteInducedInventoryCheckRemark,
  isLWWTable,
  isTerminalDocumentEventType,
  normalizeDocumentHeaderTable,
} from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { describeOpeningFigures, describeThings } from './describeThings'
import type { DbMutationPlan } from './mutations/plan'
import { isOrderTable, orderTableFromBillNo, readColumn } from './orders/keys'
import type { DiscardedLine, DiscardedWork } from './withdrawal'

export async function describeWithdrawal(
  database: Database,
  { destroyRecords, syncStatusRestores = [] }: DbMutationPlan,
): Promise<readonly DiscardedWork[]> {
  const created = destroyRecords.filter(({ syncStatus }) => syncStatus === 'created')
  const edited = syncStatusRestores
    .map(({ record }) => record)
    .filter(({ syncStatus }) => syncStatus === 'updated')
  const things = [...created, ...edited].filter(({ table }) => isLWWTable(table))
  return [
    ...describeDocuments(created),
    ...created.flatMap(describeMoney),
    ...(await describeThings(database, things)),
    ...(await describeOpeningFigures(database, created)),
  ]
}

function describeDocuments(created: readonly Model[]): readonly DiscardedWork[] {
  const settled = new Set(created.map((row) => readColumn(row, 'order_event_id')).filter(Boolean))
  const rows = created.filter(({ table }) => isOrderTable(normalizeDocumentHeaderTable(table)))
  return [...groupBy(rows, documentKeyOf).values()].flatMap((ofDocument) => {
    // A version that a receipt made goes with the receipt, which is named itself.
    const versions = ofDocument.filter(
      (row) => isOrderTable(row.table) && !settled.has(readColumn(row, 'event_id')),
    )
    const [first] = versions
    // Nobody has counted a deleted product: its removal is named itself.
    if (!first || isDeleteInducedInventoryCheckRemark(readColumn(first, 'remark'))) return []
    const events = versions.map((version) => readColumn(version, 'event_type'))
    const entered = versions[events.indexOf('created')]
    const document = { table: first.table, name: readColumn(first, 'bill_no') }
    if (!entered) {
      const isCancelled = events.some(isTerminalDocumentEventType)
      return { what: isCancelled ? 'cancellation' : 'change', ...document }
    }
    const lines = ofDocument.filter((row) => !isOrderTable(row.table)).map(describeLine)
    const customerId = readColumn(entered, 'customer_id')
    return { what: 'entry', ...document, customerId, cash: cashOf(entered, 'paid_amount'), lines }
  })
}

function documentKeyOf(row: Model): string {
  return `${normalizeDocumentHeaderTable(row.table)}:${readColumn(row, 'bill_no')}`
}

export function describeLine(line: Model): DiscardedLine {
  return {
    productBusinessId: readColumn(line, 'product_business_id'),
    skuBusinessId: readColumn(line, 'sku_business_id'),
    way: WAYS[line.table],
    quantity: Number(line._getRaw('actual_quantity') ?? line._getRaw('quantity')),
    unitPrice: Number(line._getRaw('unit_price')),
  }
}

const WAYS: Readonly<Record<string, DiscardedLine['way']>> = {
  sales_exchange_return_details: 'back',
  sales_exchange_out_details: 'out',
}

const PAID_BY_THE_SHOP: ReadonlySet<string> = new Set(['purchase_orders', 'payments', 'expenses'])

function cashOf(row: Model, column: 'amount' | 'paid_amount'): number {
  const amount = Number(row._getRaw(column) ?? 0)
  return PAID_BY_THE_SHOP.has(row.table) ? 0 - amount : amount
}

const SOURCE_BILL_NOS: Readonly<Record<string, (billNo: string) => string>> = {
  receipts: normalizeReceiptSourceBillNo,
  payments: normalizePaymentSourceBillNo,
  expenses: (billNo) => billNo,
}

function describeMoney(record: Model): readonly DiscardedWork[] {
  const { table } = record
  const name = SOURCE_BILL_NOS[table]?.(readColumn(record, 'bill_no'))
  if (!name || (table !== 'expenses' && orderTableFromBillNo(name))) return []
  if (Number(record._getRaw('amount')) < 0) return [{ what: 'cancellation', table, name }]
  return [{ what: 'entry', table, name, cash: cashOf(record, 'amount') }]
}

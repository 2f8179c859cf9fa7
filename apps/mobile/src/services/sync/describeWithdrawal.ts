/** What the user would miss when a plan gives up unsent work. Rows written along with a document aren't named. */

import { normalizePaymentSourceBillNo, normalizeReceiptSourceBillNo } from '@corvane/shared/ledger'
import {
  isLWWTable,
  isProductAggregateTable,
  isTerminalDocumentEventType,
  normalizeDocumentHeaderTable,
  readProductAggregateBusinessId,
} from '@corvane/shared/sync'
import type { Model } from '@nozbe/watermelondb'
import { groupBy } from '../../database/projections/groupBy'
import type { DbMutationPlan } from './mutations/plan'
import { isOrderTable, orderTableFromBillNo, readColumn } from './orders/keys'

export interface DiscardedWork {
  readonly what: 'entry' | 'change' | 'cancellation' | 'number' | 'merged'
  readonly table: string
  /** A bill number, or what a partner or product is called. */
  readonly name: string
  /** Of a document that lives on under another number. */
  readonly newName?: string | undefined
  readonly customerId?: string | undefined
  readonly lines?: readonly DiscardedLine[] | undefined
  /** Of a thing that two devices have entered, where they differed. */
  readonly replaced?: readonly ReplacedValue[] | undefined
}

export interface ReplacedValue {
  /** A column that is filled in by hand; `opening`: what was there before the first document. */
  readonly field:
    | 'name'
    | 'phone'
    | 'address'
    | 'remark'
    | 'tags'
    | 'category_id'
    | 'brand_id'
    | 'barcode'
    | 'cost_price'
    | 'retail_price'
    | 'images'
    | 'description'
    | 'supplier_price'
    | 'supplier_product_code'
    | 'pack_ratio'
    | 'pack_unit_name'
    | 'opening'
  readonly own: string | number
  /** Missing when the other device had left it empty. */
  readonly kept?: string | number | undefined
}

export interface DiscardedLine {
  readonly productBusinessId: string
  readonly skuBusinessId: string
  /** For a stocktake what was counted. */
  readonly quantity: number
  readonly unitPrice: number
}

export function describeWithdrawal({
  destroyRecords,
  syncStatusRestores = [],
}: DbMutationPlan): readonly DiscardedWork[] {
  const created = destroyRecords.filter(({ syncStatus }) => syncStatus === 'created')
  const edited = syncStatusRestores
    .map(({ record }) => record)
    .filter(({ syncStatus }) => syncStatus === 'updated')
  return [
    ...describeDocuments(created),
    ...created.flatMap(describeMoney),
    ...describeMasterData([...created, ...edited].filter(({ table }) => isLWWTable(table))),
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
    if (!first) return []
    const events = versions.map((version) => readColumn(version, 'event_type'))
    const document = { table: first.table, name: readColumn(first, 'bill_no') }
    if (!events.includes('created')) {
      const isCancelled = events.some(isTerminalDocumentEventType)
      return { what: isCancelled ? 'cancellation' : 'change', ...document }
    }
    const lines = ofDocument.filter((row) => !isOrderTable(row.table)).map(describeLine)
    return { what: 'entry', ...document, customerId: readColumn(first, 'customer_id'), lines }
  })
}

function documentKeyOf(row: Model): string {
  return `${normalizeDocumentHeaderTable(row.table)}:${readColumn(row, 'bill_no')}`
}

function describeLine(line: Model): DiscardedLine {
  return {
    productBusinessId: readColumn(line, 'product_business_id'),
    skuBusinessId: readColumn(line, 'sku_business_id'),
    quantity: Number(line._getRaw('actual_quantity') ?? line._getRaw('quantity')),
    unitPrice: Number(line._getRaw('unit_price')),
  }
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
  return [{ what: Number(record._getRaw('amount')) < 0 ? 'cancellation' : 'entry', table, name }]
}

/** A product is named once, whichever of its SKUs and prices are concerned. */
function describeMasterData(rows: readonly Model[]): readonly DiscardedWork[] {
  const things = groupBy(rows, (row) =>
    isProductAggregateTable(row.table)
      ? readProductAggregateBusinessId(row.table, { ...row._raw })
      : `${row.table}:${row.id}`,
  )
  return [...things.values()].flatMap((ofThing) => {
    const name = ofThing.map(nameOf).find(Boolean)
    const [row] = ofThing
    if (!name || !row) return []
    const table = isProductAggregateTable(row.table) ? 'products' : row.table
    const isNew = ofThing.some((one) => one.table === table && one.syncStatus === 'created')
    return { what: isNew ? 'entry' : 'change', table, name }
  })
}

/** The code of a SKU begins with that of its product. */
function nameOf(row: Model): string {
  const [productCode = ''] = readColumn(row, 'sku').split('__')
  return readColumn(row, 'name') || readColumn(row, 'code') || productCode
}

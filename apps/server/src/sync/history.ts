/** What the server holds of the documents, money and balances that a push continues. */

import { FINANCIAL_REVERSE_HEADER_TABLES, isOpeningBalanceSource } from '@corvane/shared/ledger'
import {
  isCrossShopTransferStockMovement,
  isDocumentEventSourcedHeaderTable,
  isSyncTable,
  type SyncRecord,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Sql } from '../database/database'
import { isCancelled } from './documentChain'
import type { PushedRow } from './pushedRows'
import { replayKeyOf } from './replayKeys'
import { findRows, type Write } from './rows'

export interface History {
  /** Every version of a document that is stored. */
  versionsOf(table: string, billNo: string): readonly SyncRecord[]
  /** A stored row that says the same once and for all. */
  findSame(table: string, row: SyncRecord): SyncRecord | undefined
  /** What a partner owed, or a shop had of a SKU, before the first document. */
  openingsOf(partnerOrSkuId: string): readonly SyncRecord[]
  /** Every version of the sale that one of its versions stands for. */
  saleOf(versionId: string): readonly SyncRecord[]
  /** Every version of the exchanges that name this version of a sale. */
  exchangesOf(saleVersionId: string): readonly SyncRecord[]
  /** The goods that a transfer has moved, in both shops. */
  transferredBy(billNo: string): readonly SyncRecord[]
  /** What one part of a push has written is history to the next. */
  add(writes: readonly Write[]): void
}

export async function loadHistory(
  sql: Sql,
  tenantId: string,
  pushed: readonly PushedRow[],
): Promise<History> {
  const history = createHistory()
  const load = async (lookups: readonly Lookup[]) => {
    for (const group of groupLookups(lookups)) {
      const [{ table, column }] = group
      const values = group.map(({ value }) => String(value))
      const rows = await findRows(sql, table, tenantId, column, values)
      history.add(rows.map((row) => ({ table, row })))
    }
  }
  await load(pushed.flatMap(lookupsOf))
  await load(pushed.flatMap((row) => lookupsOfReturns(row, history)))
  return history
}

function createHistory(): History {
  const rowsByKey = new Map<string, Map<string, SyncRecord>>()
  const find = (key: string) => [...(rowsByKey.get(key)?.values() ?? [])]
  return {
    versionsOf: (table, billNo) => find(versionKey(table, billNo)),
    findSame: (table, row) => find(sameKey(table, row) ?? '')[0],
    saleOf: (versionId) =>
      find(saleKey(versionId)).flatMap(({ billNo }) =>
        find(versionKey('sales_orders', String(billNo))),
      ),
    exchangesOf: (saleVersionId) => find(exchangeKey(saleVersionId)),
    openingsOf: (partnerOrSkuId) => find(openingKey(partnerOrSkuId)),
    transferredBy: (billNo) => find(transferKey(billNo)),
    add: (writes) => {
      for (const { table, row } of writes) {
        for (const key of keysOf(table, row)) {
          const rows = rowsByKey.get(key) ?? new Map<string, SyncRecord>()
          rowsByKey.set(key, rows.set(row.id, row))
        }
      }
    },
  }
}

function keysOf(table: SyncTableName, row: SyncRecord): readonly string[] {
  if (isDocumentEventSourcedHeaderTable(table)) {
    const version = versionKey(table, String(row.billNo))
    if (table === 'sales_orders') return [version, saleKey(row.id)]
    if (table === 'sales_exchanges') return [version, exchangeKey(String(row.originalOrderId))]
    return [version]
  }
  if (row.isDeleted === true) return []
  const openingOf = openingOwnerOf(table, row)
  const keys = [
    sameKey(table, row),
    openingOf && openingKey(openingOf),
    isCrossShopTransferStockMovement(table, row) && transferKey(String(row.referenceNo)),
  ]
  return keys.filter((key) => typeof key === 'string')
}

/** The partner or SKU, when the row belongs to an opening balance or is opening stock. */
function openingOwnerOf(table: string, row: SyncRecord): string | undefined {
  const referenceType = String(row.referenceType)
  if (table === 'stock_movements') {
    return referenceType === 'product_init' ? String(row.skuBusinessId) : undefined
  }
  const isOpening =
    table === 'partner_ar_flows' &&
    isOpeningBalanceSource({ referenceType, referenceNo: String(row.referenceNo) })
  return isOpening ? String(row.partnerId) : undefined
}

const versionKey = (table: string, billNo: string) => `version/${table}/${billNo}`
const saleKey = (versionId: string) => `sale/${versionId}`
const exchangeKey = (saleId: string) => `exchange/${saleId}`
const transferKey = (billNo: string) => `transfer/${billNo}`
const openingKey = (ownerId: string) => `opening/${ownerId}`

function sameKey(table: string, row: SyncRecord): string | undefined {
  const key = replayKeyOf(table, row)
  return key && `same/${table}/${key.entityKey.value}`
}

interface Lookup {
  readonly table: SyncTableName
  readonly column: string
  readonly value: unknown
}

function lookupsOf({ table, next }: PushedRow): readonly Lookup[] {
  if (isDocumentEventSourcedHeaderTable(table)) {
    const { originalOrderId: value } = next
    const isOfSale = table === 'sales_exchanges' && value
    const sale: readonly Lookup[] = isOfSale ? [{ table: 'sales_orders', column: 'id', value }] : []
    return [{ table, column: 'bill_no', value: next.billNo }, ...sale]
  }
  if (table === 'settlement_allocations') {
    const orderTable = String(next.orderTable)
    const value = next.orderBillNo
    const isOrder = isDocumentEventSourcedHeaderTable(orderTable) && isSyncTable(orderTable)
    return [
      { table, column: 'order_bill_no', value },
      ...(isOrder ? [{ table: orderTable, column: 'bill_no', value }] : []),
    ]
  }
  if (openingOwnerOf(table, next)) {
    return table === 'stock_movements'
      ? // Opening stock names the product that it came with.
        [{ table, column: 'reference_no', value: next.referenceNo }]
      : [{ table, column: 'partner_id', value: next.partnerId }]
  }
  if (isCrossShopTransferStockMovement(table, next)) {
    return [{ table, column: 'reference_no', value: next.referenceNo }]
  }
  if (!replayKeyOf(table, next)) return []
  return FINANCIAL_REVERSE_HEADER_TABLES.has(table)
    ? [{ table, column: 'bill_no', value: next.billNo }]
    : [{ table, column: 'reference_no', value: next.referenceNo }]
}

/** Each exchange names one version of its sale, and the others tell what has become of both. */
function lookupsOfReturns({ table, next }: PushedRow, history: History): readonly Lookup[] {
  if (table === 'sales_exchanges') {
    const [sale] = history.saleOf(String(next.originalOrderId))
    return sale ? [{ table: 'sales_orders', column: 'bill_no', value: sale.billNo }] : []
  }
  if (table !== 'sales_orders' || !isCancelled(next)) return []
  return history
    .versionsOf(table, String(next.billNo))
    .map(({ id }) => ({ table: 'sales_exchanges', column: 'original_order_id', value: id }))
}

function groupLookups(lookups: readonly Lookup[]): readonly (readonly [Lookup, ...Lookup[]])[] {
  const groups = new Map<string, [Lookup, ...Lookup[]]>()
  for (const lookup of lookups) {
    const key = `${lookup.table}.${lookup.column}`
    const group = groups.get(key)
    if (group) group.push(lookup)
    else groups.set(key, [lookup])
  }
  return [...groups.values()]
}

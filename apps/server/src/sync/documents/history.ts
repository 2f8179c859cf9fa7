/** What the server holds of the documents, money and balances that a push continues. */

import { isNumberedMoney, isNumberOf, MONEY_NUMBERS, numbersOfMoney } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import {
  getDetailTablesForHeader,
  isDocumentEventSourcedDetailTable,
  isDocumentEventSourcedHeaderTable,
  isOpeningFigure,
  isSyncTable,
  isTerminalRow,
  type SyncRecord,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Sql } from '../../database/database'
import type { PushedRow } from '../rows/pushedRows'
import { findRows, type Write } from '../rows/storedRows'
import { anchorOf, replayKeyOf } from './replayKeys'

export interface History {
  /** Every version of a document that is stored, and of its lines or the money of that number if they are needed. */
  versionsOf(table: string, billNo: string): readonly SyncRecord[]
  /** Whether the version of an order is stored. */
  hasAnchor(anchor: string): boolean
  /** A stored row that says the same once and for all. */
  findSame(table: string, row: SyncRecord): SyncRecord | undefined
  /** What a partner owed, or a shop had of a SKU, before the first document: rows of that table. */
  openingsOf(table: OpeningTable, partnerOrSkuId: string): readonly SyncRecord[]
  /** Every version of the order that a document names as its original. */
  originalOf(table: string, document: SyncRecord): readonly SyncRecord[]
  /**
   * Of the documents in the table that name one of these versions as their original, those in force. What took the
   * place of an order has done so for good, though it may have been voided or written anew itself.
   */
  followersOf(table: string, versions: readonly SyncRecord[]): readonly SyncRecord[]
  /** What a sale has sold, or an exchange taken back. */
  linesOf(table: SyncTableName, billNo: string): readonly SyncRecord[]
  /** What a receipt or payment has settled of orders. */
  sharesOf(direction: unknown, sourceBillNo: unknown): readonly SyncRecord[]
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
    const groups = groupBy(lookups, ({ table, column }) => `${table}.${column}`)
    for (const group of groups.values()) {
      const [{ table, column }] = group
      const values = group.map(({ value }) => String(value))
      const rows = await findRows(sql, table, tenantId, column, values)
      history.add(rows.map((row) => ({ table, row })))
    }
  }
  await load(pushed.flatMap(lookupsOf))
  // Each document names one version of its original, and the others tell what has become of both.
  await load(pushed.flatMap((row) => lookupsOfOriginal(row, history)))
  await load(pushed.flatMap((row) => lookupsOfFollowers(row, history)))
  await load(pushed.flatMap((row) => lookupsOfReturned(row, history)))
  return history
}

/** In which table the original of a document is. */
const ORIGINAL_TABLES: Readonly<Record<string, 'sales_orders' | 'purchase_orders'>> = {
  sales_orders: 'sales_orders',
  sales_exchanges: 'sales_orders',
  purchase_orders: 'purchase_orders',
}

type OpeningTable = 'partner_ar_flows' | 'stock_movements'

/** Voided by people who may not do as they like. */
const GUARDED: ReadonlySet<string> = new Set(['sales_exchanges', 'inventory_transfers'])

function createHistory(): History {
  const rowsByKey = new Map<string, Map<string, SyncRecord>>()
  const find = (key: string) => [...(rowsByKey.get(key)?.values() ?? [])]
  return {
    versionsOf: (table, billNo) => find(versionKey(table, billNo)),
    hasAnchor: (anchor) => rowsByKey.has(anchor),
    findSame: (table, row) => find(sameKey(table, row) ?? '')[0],
    originalOf: (table, { originalOrderId }) => {
      const originals = ORIGINAL_TABLES[table]
      if (!originals || !originalOrderId) return []
      return find(idKey(originals, String(originalOrderId))).flatMap(({ billNo }) =>
        find(versionKey(originals, String(billNo))),
      )
    },
    followersOf: (table, versions) =>
      versions
        .flatMap(({ id }) => find(followerKey(table, id)))
        .filter((follower) => follower.isLatest === true)
        .filter((follower) => ORIGINAL_TABLES[table] === table || !isTerminalRow(follower)),
    linesOf: (table, billNo) =>
      find(versionKey(table, billNo)).filter(({ isLatest }) => isLatest === true),
    openingsOf: (table, partnerOrSkuId) => find(openingKey(table, partnerOrSkuId)),
    sharesOf: (direction, sourceBillNo) => find(shareKey(direction, sourceBillNo)),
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
    const original = ORIGINAL_TABLES[table] && row.originalOrderId
    return [
      versionKey(table, String(row.billNo)),
      idKey(table, row.id),
      anchorOf(table, row),
      ...(original ? [followerKey(table, String(original))] : []),
    ]
  }
  if (table === 'shops') return [versionKey(table, row.id)]
  if (row.isDeleted === true) return []
  if (isDocumentEventSourcedDetailTable(table)) return [versionKey(table, String(row.billNo))]
  const openingOf = openingOwnerOf(table, row)
  const keys = [
    sameKey(table, row),
    isNumberedMoney(table) && versionKey(table, String(row.billNo)),
    openingOf && openingKey(table, openingOf),
    table === 'settlement_allocations' && shareKey(row.direction, row.sourceBillNo),
  ]
  return keys.filter((key) => typeof key === 'string')
}

/** The partner or SKU, when the row belongs to an opening balance or is opening stock. */
function openingOwnerOf(table: string, row: SyncRecord): string | undefined {
  if (!isOpeningFigure(table, row)) return undefined
  return String(table === 'stock_movements' ? row.skuBusinessId : row.partnerId)
}

const versionKey = (table: string, billNo: string) => `version/${table}/${billNo}`
const idKey = (table: string, versionId: string) => `id/${table}/${versionId}`
const followerKey = (table: string, originalId: string) => `follower/${table}/${originalId}`
const shareKey = (direction: unknown, sourceBillNo: unknown) => `share/${direction}/${sourceBillNo}`
const openingKey = (table: string, ownerId: string) => `opening/${table}/${ownerId}`

function sameKey(table: string, row: SyncRecord): string | undefined {
  const key = replayKeyOf(table, row)
  return key && `same/${table}/${key.entityKey.value}`
}

interface Lookup {
  readonly table: SyncTableName
  readonly column: string
  readonly value: unknown
}

function lookupsOf({ table, stored, next }: PushedRow): readonly Lookup[] {
  if (isDocumentEventSourcedHeaderTable(table)) {
    const originals = ORIGINAL_TABLES[table]
    const value = !stored && next.eventType === 'created' && next.originalOrderId
    const isVoid = !stored && GUARDED.has(table) && isTerminalRow(next)
    return [
      { table, column: 'bill_no', value: next.billNo },
      ...(originals && value ? [{ table: originals, column: 'id', value }] : []),
      ...(table === 'inventory_transfers'
        ? [{ table: 'shops' as const, column: 'id', value: next.targetShopId }]
        : []),
      // Its goods go back as they came.
      ...(isVoid ? getDetailTablesForHeader(table) : []).flatMap(({ detailTable: lines }) =>
        isSyncTable(lines) ? { table: lines, column: 'bill_no', value: next.billNo } : [],
      ),
    ]
  }
  if (table === 'settlement_allocations') {
    const orderTable = String(next.orderTable)
    const value = next.orderBillNo
    const isOrder = isDocumentEventSourcedHeaderTable(orderTable) && isSyncTable(orderTable)
    const money = next.direction === 'payment' ? 'payments' : 'receipts'
    const { numberOf } = MONEY_NUMBERS[money]
    const source = String(next.sourceBillNo)
    return [
      { table, column: 'order_bill_no', value },
      { table, column: 'source_bill_no', value: source },
      { table: money, column: 'bill_no', value: numberOf(source) },
      { table: money, column: 'bill_no', value: numberOf(source, 'cancel') },
      ...(isOrder ? [{ table: orderTable, column: 'bill_no', value }] : []),
    ]
  }
  if (openingOwnerOf(table, next)) {
    return table === 'stock_movements'
      ? [{ table, column: 'sku_business_id', value: next.skuBusinessId }]
      : [{ table, column: 'partner_id', value: next.partnerId }]
  }
  if (isNumberedMoney(table)) {
    const { source, original, reversal } = numbersOfMoney(table, String(next.billNo))
    // What comes with a document is as new as that.
    const isNew = next.billNo !== reversal && !isNumberOf(table, source)
    return isNew ? [] : [original, reversal].map((value) => ({ table, column: 'bill_no', value }))
  }
  return replayKeyOf(table, next)
    ? [{ table, column: 'reference_no', value: next.referenceNo }]
    : []
}

function lookupsOfOriginal({ table, next }: PushedRow, history: History): readonly Lookup[] {
  const originals = ORIGINAL_TABLES[table]
  const [original] = history.originalOf(table, next)
  return originals && original
    ? [{ table: originals, column: 'bill_no', value: original.billNo }]
    : []
}

function lookupsOfFollowers({ table, next }: PushedRow, history: History): readonly Lookup[] {
  const column = 'original_order_id'
  const originals = history.originalOf(table, next)
  const returned =
    table === 'sales_orders' && isTerminalRow(next)
      ? history.versionsOf(table, String(next.billNo))
      : []
  return [
    ...originals.map(({ id: value }) => ({ table, column, value })),
    ...returned.map(({ id: value }) => ({ table: 'sales_exchanges' as const, column, value })),
  ]
}

/** What was sold, and what has come back of it. */
function lookupsOfReturned({ table, next }: PushedRow, history: History): readonly Lookup[] {
  if (table !== 'sales_exchanges') return []
  const sale = history.originalOf(table, next)
  const [version] = sale
  if (!version) return []
  const column = 'bill_no'
  return [
    // Also when nothing has come back yet: the push may bring two exchanges.
    { table: 'sales_order_details', column, value: version.billNo },
    ...history.followersOf(table, sale).map(({ billNo: value }) => ({
      table: 'sales_exchange_return_details' as const,
      column,
      value,
    })),
  ]
}

/**
 * Whoever may only write documents must not take goods, debts or money out of the books with them: every row that comes
 * with a document, a receipt or a payment is one that a device writes for it, and none is missing. Whoever may void
 * could do the same anyway, and what they write is stored as it is.
 */

import {
  type LedgerAction,
  MONEY_NUMBERS,
  REFERENCE_FAMILY_ALIASES,
  referenceFamilyOf,
  sumBy,
  type WrittenRow,
} from '@corvane/shared/ledger'
import { roundQuantity } from '@corvane/shared/money'
import { groupBy, matchesPermission, snakeToCamel } from '@corvane/shared/records'
import {
  DOCUMENT_EVENT_SOURCED_HEADER_TABLES,
  HEADER_DETAIL_TABLE_MAP,
  isEventSourcedTable,
  isOpeningFigure,
  isSyncTable,
  normalizeDocumentHeaderTable,
  ownValue,
  SYNC_ERROR_CODES,
  type SyncTableName,
  VERSION_COLUMNS,
} from '@corvane/shared/sync'
import type { Fault, PushRights, RowFault } from '../faults'
import { fieldsOf } from '../rows/fields'
import type { PushedRow } from '../rows/pushedRows'
import { continues, type DocumentChain, mayVoid, pairWithHeads } from './documentChain'
import { expectFor, type RowsOf } from './expectedRows'
import type { History } from './history'
import { anchorOf } from './replayKeys'
import { findReplay } from './replays'
import type { Unit } from './units'

export function findUnfoundedRow(
  rows: Unit,
  chains: readonly DocumentChain[],
  history: History,
  { caller }: PushRights,
): RowFault | undefined {
  const pairs = chains.flatMap(({ table, billNo, versions }) =>
    pairWithHeads(versions, history.versionsOf(table, billNo)),
  )
  // Nothing of the unit is stored then, and its device is told why.
  if (pairs.some(({ version, head }) => !continues(version.next, head))) return undefined
  const heads = new Map(pairs.map(({ version, head }) => [version, head]))
  const written = rows.filter(
    (row) => !row.stored && row.next.isDeleted !== true && !isTrusted(row, caller.permissions),
  )
  const pushed = groupBy(written, ({ table, next }) => `${table}/${next.billNo}`)
  const rowsOf: RowsOf = (table, billNo) => [
    ...(pushed.get(`${table}/${billNo}`) ?? []).map(({ next }) => next),
    ...history.versionsOf(table, billNo),
  ]
  // Two that say the same stand for one.
  const sources = groupBy(written, ({ table, next }) => [table, next.billNo, next.eventId].join())
  const found = [...sources.values()].flatMap(([source]) =>
    expectFor({ table: source.table, row: source.next }, heads.get(source), rowsOf).map((row) => ({
      ...row,
      source,
    })),
  )
  const rowsByKey = groupBy(found, ({ table, says }) => keyOf(table, says))
  const expected = new Map([...rowsByKey].map(([key, ofKey]) => [key, [...ofKey]]))
  const shares = written.filter(({ table }) => table === 'settlement_allocations')
  const versions = shares.length === 0 ? [] : written
  const anchors = new Set(versions.map(({ table, next }) => anchorOf(table, next)))
  const isStray = (row: PushedRow) => {
    const { table, next } = row
    if (!COLUMNS.has(table) || isOpeningFigure(table, next)) return false
    const match = expected.get(keyOf(table, next))?.pop()
    // A share of an order that has changed since is left out, and its device counts it anew.
    return match ? !isAtOnce(match.says.at, next) : !findReplay(row, history, anchors)
  }
  const mayTakePayment = matchesPermission(caller.permissions, 'sales.final_payment')
  const stray = written.find(isStray)
  const missing = [...expected.values()].flat()
  const row =
    stray ??
    missing[0]?.source ??
    written.find((row) => isEmptyExchange(row, rowsOf)) ??
    // What a receipt has settled is for those to say who take receipts.
    shares.find(({ next }) => next.direction === 'receipt' && !mayTakePayment) ??
    findUncovered(shares, rowsOf, history)
  const field = stray && findWrongField(stray, missing)
  return row && { row, fault: { ...UNFOUNDED, field } }
}

export const UNFOUNDED: Fault = {
  code: SYNC_ERROR_CODES.PERMISSION_DENIED,
  message: 'A document comes with what its lines say and no more',
}

/** Without goods that come back it would only keep the sale from being voided. */
function isEmptyExchange({ table, next }: PushedRow, rowsOf: RowsOf): boolean {
  if (table !== 'sales_exchanges' || next.eventType !== 'created') return false
  const returned = rowsOf('sales_exchange_return_details', String(next.billNo))
  return !returned.some(({ quantity }) => Number(quantity) > 0)
}

/** Whoever writes an exchange may void it, but not the sale. What a transfer does in another shop nobody has granted. */
export function isTrusted(
  { table, next }: Pick<PushedRow, 'table' | 'next'>,
  permissions: readonly string[],
): boolean {
  const kind = kindOf(table, next)
  return kind !== 'inventory_transfers' && mayVoid(kind, permissions)
}

function kindOf(table: string, row: PushedRow['next']): string {
  if (table === 'stock_movements') {
    return ownValue(KINDS, referenceFamilyOf(String(row.referenceType))) ?? 'sales_orders'
  }
  const isPurchase = row.partnerType === 'supplier' || row.direction === 'payment'
  if (table === 'payments' || isPurchase) return 'purchase_orders'
  const kind = normalizeDocumentHeaderTable(table)
  return isEventSourcedTable(table) && kind !== 'sales_exchanges' ? kind : 'sales_orders'
}

/** By what moved the goods. */
const KINDS: Readonly<Record<string, SyncTableName>> = {
  purchase: 'purchase_orders',
  purchase_return: 'purchase_orders',
  inventory_check: 'inventory_checks',
  inventory_transfer: 'inventory_transfers',
  transfer: 'inventory_transfers',
}

/** A voided document has its rows a moment later. */
const MOMENT = 60_000

function isAtOnce(at: unknown, { occurredAt, receiptDate, paymentDate }: PushedRow['next']) {
  const written = occurredAt ?? receiptDate ?? paymentDate
  return at === undefined || Math.abs(Number(at) - Number(written)) < MOMENT
}

/** Of each version itself. */
const OWN_FIELDS = [
  'id',
  'operatedBy',
  'createdAt',
  'lastModified',
  ...VERSION_COLUMNS.map(snakeToCamel),
]

const FLOW = [
  'shopId',
  'partnerType',
  'partnerId',
  'flowType',
  'amount',
  'referenceNo',
  'operatedBy',
]
const LINE = ['shopId', 'billNo', 'quantity', 'amount', 'finalAmount']
const MONEY = ['shopId', 'amount', 'billNo', 'referenceNo', 'createdBy']

/** What has to be right in a row of the table, beside its reference type. */
const COLUMNS: ReadonlyMap<string, readonly string[]> = new Map<string, readonly string[]>([
  ...[...DOCUMENT_EVENT_SOURCED_HEADER_TABLES].filter(isSyncTable).map((table) => {
    const fields = fieldsOf(table).map(({ name }) => name)
    return [table, fields.filter((name) => !OWN_FIELDS.includes(name))] as const
  }),
  // A large stocktake has 10,000 lines: each field more would keep everybody waiting.
  ...Object.values(HEADER_DETAIL_TABLE_MAP)
    .flat()
    .map(({ detailTable, fkField }) => [detailTable, [...LINE, fkField]] as const),
  ['stock_movements', ['shopId', 'skuBusinessId', 'type', 'quantity', 'referenceNo', 'operatedBy']],
  ['partner_ar_flows', FLOW],
  ['partner_wallet_flows', FLOW],
  ['receipts', [...MONEY, 'customerId']],
  ['payments', [...MONEY, 'supplierId']],
  ['settlement_allocations', ['shopId', 'orderTable', 'orderBillNo', 'orderEventId', 'amount']],
])

function keyOf(table: string, row: WrittenRow['says']): string {
  const type = String(row.referenceType)
  const said = (COLUMNS.get(table) ?? []).map((field) => readSaid(row, field))
  return JSON.stringify([table, ownValue(REFERENCE_FAMILY_ALIASES, type) ?? type, ...said])
}

function readSaid(row: WrittenRow['says'], field: string): unknown {
  const value = row[field] || null
  return typeof value === 'number' && !Number.isInteger(value) ? roundQuantity(value) : value
}

/** In which the row differs from the one that a device would have written, as far as that can be told. */
function findWrongField(
  { table, next }: PushedRow,
  expected: readonly WrittenRow[],
): string | undefined {
  const fields = COLUMNS.get(table) ?? []
  const differences = expected
    .filter((row) => row.table === table)
    .map(({ says }) => fields.filter((field) => readSaid(says, field) !== readSaid(next, field)))
  return differences.sort((a, b) => a.length - b.length)[0]?.[0]
}

/** Money is counted once, towards orders of whoever paid it, and taken off them when it has gone back. */
function findUncovered(shares: Unit, rowsOf: RowsOf, history: History): PushedRow | undefined {
  const sources = groupBy(shares, ({ next }) => `${next.direction}/${next.sourceBillNo}`)
  return [...sources.values()].flatMap((own) => {
    const [share] = own
    const { direction, sourceBillNo } = share.next
    const table = direction === 'payment' ? 'payments' : 'receipts'
    const moneyOf = (action: LedgerAction) =>
      rowsOf(table, MONEY_NUMBERS[table].numberOf(String(sourceBillNo), action))
    const rows = own.map(({ next }) => next)
    const paid = moneyOf('create')
    const counted = sumBy([...history.sharesOf(direction, sourceBillNo), ...rows], amountOf)
    const isKept = rows.some((row) => amountOf(row) < 0) && moneyOf('cancel').length === 0
    const orders = groupBy(rows, ({ orderTable, orderBillNo }) => `${orderTable}/${orderBillNo}`)
    const partners = [...orders.values()].map(([{ orderTable, orderBillNo }]) =>
      partnerOf(rowsOf(String(orderTable), String(orderBillNo))[0]),
    )
    const isOthers = partners.some((partner) => partner !== partnerOf(paid[0]))
    return isOthers || isKept || counted < 0 || counted > sumBy(paid, amountOf) ? share : []
  })[0]
}

const partnerOf = (row?: PushedRow['next']) => row?.customerId || row?.supplierId
const amountOf = ({ amount }: PushedRow['next']) => Number(amount)

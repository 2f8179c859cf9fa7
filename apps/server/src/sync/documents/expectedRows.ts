/** The rows that go with a document, a receipt or a payment, by the rules by which devices write them. */

import {
  documentLineOf,
  effectsOfDocument,
  isDeterministicReverseBillNo,
  isMoneyTable,
  isNumberOf,
  MONEY_NUMBERS,
  type MoneyTable,
  numbersOfMoney,
  resolveReferenceTypeForAction,
  settleDocument,
  summarizeDocument,
  undoRow,
  versionOnPayment,
  versionOnVoid,
  type WrittenRow,
} from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import {
  getDetailTablesForHeader,
  isDocumentEventSourcedHeaderTable,
  isSyncTable,
  isTerminalRow,
  type SyncRecord,
} from '@corvane/shared/sync'
import type { Write } from '../rows/storedRows'

export type RowsOf = (table: string, billNo: string) => readonly SyncRecord[]

/** Of a document these are its versions and lines too. */
export function expectFor(
  { table, row }: Write,
  /** The version that it continues. */
  head: SyncRecord | undefined,
  rowsOf: RowsOf,
): readonly WrittenRow[] {
  if (isMoneyTable(table)) return sign(row, expectForMoney(table, row, rowsOf))
  // A line voids nothing, whatever it calls itself.
  if (!isDocumentEventSourcedHeaderTable(table)) return []
  if (head && !isTerminalRow(row)) return expectForPayment({ table, row }, head)
  // The goods would be in none.
  const isLost = table === 'inventory_transfers' && !rowsOf('shops', String(row.targetShopId))[0]
  if (isLost) return []

  const billNo = String(row.billNo)
  const lines = linesOf(table, billNo, rowsOf)
  const first = rowsOf(table, billNo).find(isFirst) ?? row
  const effects = effectsOfDocument({ table, row: first }, lines)
  if (head) return [{ table, says: versionOnVoid(row, head) }, ...sign(row, effects.map(undoRow))]
  return [
    { table, says: summarizeDocument(table, row, lines) },
    ...lines.map((line) => ({ table: line.table, says: documentLineOf(line, row) })),
    ...sign(row, effects),
  ]
}

const isFirst = ({ eventType }: SyncRecord) => eventType === 'created'

export function linesOf(table: string, billNo: string, rowsOf: RowsOf) {
  return getDetailTablesForHeader(table).flatMap(({ detailTable, fkField }) => {
    if (!isSyncTable(detailTable)) return []
    const latest = rowsOf(detailTable, billNo).filter(({ isLatest }) => isLatest === true)
    // Each stands there once.
    const lines = new Map(latest.map((line) => [line.lineBusinessId, line]))
    return [...lines.values()].map((row) => ({ table: detailTable, row, fkField }))
  })
}

/** Whoever writes one of the rows writes them all, at one moment. */
function sign(source: SyncRecord, rows: readonly WrittenRow[]): readonly WrittenRow[] {
  const { cancelledAt, billDate, checkDate, receiptDate, paymentDate } = source
  const at = cancelledAt ?? billDate ?? checkDate ?? receiptDate ?? paymentDate
  const operatedBy = source.operatedBy ?? source.createdBy
  const signature = { operatedBy, createdBy: operatedBy, at }
  return rows.map(({ table, says }) => ({ table, says: { ...says, ...signature } }))
}

/** What is paid later comes with the share of a receipt or payment that was counted towards this very version. */
function expectForPayment({ table, row }: Write, head: SyncRecord): readonly WrittenRow[] {
  const says = versionOnPayment(row, head)
  const amount = safeSubtract(Number(says.paidAmount ?? 0), Number(head.paidAmount ?? 0))
  const { shopId, billNo: orderBillNo, eventId: orderEventId } = row
  const share = { shopId, orderTable: table, orderBillNo, orderEventId, amount }
  return [
    { table, says },
    ...(amount ? [{ table: 'settlement_allocations' as const, says: share }] : []),
  ]
}

/** Money that came with a document is expected for that. */
function expectForMoney(
  table: MoneyTable,
  money: SyncRecord,
  rowsOf: RowsOf,
): readonly WrittenRow[] {
  const billNo = String(money.billNo)
  if (isDeterministicReverseBillNo(billNo)) {
    const { original } = numbersOfMoney(table, billNo)
    // A server that was put back to a backup may get it later.
    const same = { ...money, amount: 0 - Number(money.amount), billNo: original }
    return expectForMoney(table, rowsOf(table, original)[0] ?? same, rowsOf).map(undoRow)
  }
  const referenceType = resolveReferenceTypeForAction(String(money.referenceType), 'create')
  const paid = Number(money.amount)
  const source = MONEY_NUMBERS[table].sourceOf(billNo)
  if (!STANDALONE.has(referenceType) || paid <= 0 || !isNumberOf(table, source)) return []
  const settlement = { referenceType, owed: 0, paid }
  return settleDocument({ ...money, billNo: source }, settlement, money.referenceNo)
}

const STANDALONE: ReadonlySet<string> = new Set(['manual_receipt', 'manual_payment', 'deposit'])

/** The rows that go with a document, a receipt or a payment, by the rules by which devices write them. */

import {
  documentLineOf,
  effectsOfDocument,
  isDeterministicReverseBillNo,
  isMoneyTable,
  isNumberOf,
  MONEY_NUMBERS,
  type MoneyTable,
  moneyVoidedBy,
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
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Write } from '../rows/storedRows'

export type RowsOf = (table: SyncTableName, billNo: string) => readonly SyncRecord[]

/** Of a document these are its versions and lines too. Nothing when it continues what none of the places has. */
export function expectFor(
  { table, row }: Write,
  places: readonly RowsOf[],
): readonly WrittenRow[] | undefined {
  if (isMoneyTable(table)) return sign(row, expectForMoney(table, row, places))
  // A line voids nothing, whatever it calls itself.
  if (!isDocumentEventSourcedHeaderTable(table)) return []
  const billNo = String(row.billNo)
  const versionsIn = (rowsOf: RowsOf) => rowsOf(table, billNo)
  const head = places.flatMap(versionsIn).find(({ eventId }) => eventId === row.prevEventId)
  if (head && !isTerminalRow(row)) return expectForPayment({ table, row }, head)
  // Another document may have the number, which is for the chain to say.
  const rowsOf = places.find((place) => versionsIn(place).some(isFirst))
  const first = rowsOf && versionsIn(rowsOf).find(isFirst)
  if (!first || (!head && row !== first)) return undefined

  const lines = linesOf(table, billNo, rowsOf)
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
    return latest.map((line) => ({ table: detailTable, row: line, fkField }))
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
  places: readonly RowsOf[],
): readonly WrittenRow[] {
  const billNo = String(money.billNo)
  if (isDeterministicReverseBillNo(billNo)) {
    const number = moneyVoidedBy(table, billNo)
    const [original] = places.flatMap((rowsOf) => rowsOf(table, number))
    // A server that was put back to a backup may get it later.
    const same = { ...money, amount: 0 - Number(money.amount), billNo: number }
    return expectForMoney(table, original ?? same, []).map(undoRow)
  }
  const referenceType = resolveReferenceTypeForAction(String(money.referenceType), 'create')
  const paid = Number(money.amount)
  const source = MONEY_NUMBERS[table].sourceOf(billNo)
  if (!STANDALONE.has(referenceType) || paid <= 0 || !isNumberOf(table, source)) return []
  const settlement = { referenceType, owed: 0, paid }
  return settleDocument({ ...money, billNo: source }, settlement, money.referenceNo)
}

const STANDALONE: ReadonlySet<string> = new Set(['manual_receipt', 'manual_payment', 'deposit'])

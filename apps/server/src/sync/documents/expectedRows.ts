/** The rows that go with a document, a receipt or a payment, by the rules by which devices write them. */

import {
  countedMove,
  GOODS_MOVES,
  isDeterministicReverseBillNo,
  MONEY_NUMBERS,
  type MoneyTable,
  moveAgain,
  movedGoods,
  partnerFlowsOf,
  resolveArFlowType,
  resolveReferenceTypeForAction,
  reversalOf,
  SETTLEMENTS,
  type Settlement,
  settledAmounts,
} from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import {
  getDetailTablesForHeader,
  isDocumentEventSourcedHeaderTable,
  isSyncTable,
  isTerminalRow,
  ownValue,
  type SyncRecord,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Write } from '../rows/storedRows'
import { describeLine, endOf, isOwnNumber, payOf, summarize } from './expectedVersions'

export interface ExpectedRow {
  readonly table: SyncTableName
  /** By the names of the row's fields; `at` is when it was written, whatever the field is called. */
  readonly says: Readonly<Record<string, unknown>>
}

export type RowsOf = (table: SyncTableName, billNo: string) => readonly SyncRecord[]

/** Of a document these are its versions and lines too. Nothing when it continues what none of the places has. */
export function expectFor(
  { table, row }: Write,
  places: readonly RowsOf[],
): readonly ExpectedRow[] | undefined {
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

  const lines = getDetailTablesForHeader(table).flatMap(({ detailTable, fkField }) => {
    if (!isSyncTable(detailTable)) return []
    const latest = rowsOf(detailTable, billNo).filter(({ isLatest }) => isLatest === true)
    return latest.map((line) => ({ table: detailTable, row: line, fkField }))
  })
  const effects = expectForLines({ table, row: first }, lines)
  if (head) return [{ table, says: endOf(row, head) }, ...sign(row, effects.map(undo))]
  return [
    { table, says: summarize(table, row, lines) },
    ...lines.map((line) => ({ table: line.table, says: describeLine(line, row) })),
    ...sign(row, effects),
  ]
}

const isFirst = ({ eventType }: SyncRecord) => eventType === 'created'

/** Whoever writes one of the rows writes them all, at one moment. */
function sign(source: SyncRecord, rows: readonly ExpectedRow[]): readonly ExpectedRow[] {
  const { cancelledAt, billDate, checkDate, receiptDate, paymentDate } = source
  const at = cancelledAt ?? billDate ?? checkDate ?? receiptDate ?? paymentDate
  const operatedBy = source.operatedBy ?? source.createdBy
  const signature = { operatedBy, createdBy: operatedBy, at }
  return rows.map(({ table, says }) => ({ table, says: { ...says, ...signature } }))
}

/** What is paid later comes with the share of a receipt or payment that was counted towards this very version. */
function expectForPayment({ table, row }: Write, head: SyncRecord): readonly ExpectedRow[] {
  const says = payOf(row, head)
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
): readonly ExpectedRow[] {
  const billNo = String(money.billNo)
  if (isDeterministicReverseBillNo(billNo)) {
    const number = moneyVoidedBy(table, billNo)
    const [original] = places.flatMap((rowsOf) => rowsOf(table, number))
    // A server that was put back to a backup may get it later.
    const same = { ...money, amount: 0 - Number(money.amount), billNo: number }
    return expectForMoney(table, original ?? same, []).map(undo)
  }
  const referenceType = resolveReferenceTypeForAction(String(money.referenceType), 'create')
  const paid = Number(money.amount)
  const source = MONEY_NUMBERS[table].sourceOf(billNo)
  if (!STANDALONE.has(referenceType) || paid <= 0 || !isOwnNumber(table, source)) return []
  const settlement = { referenceType, owed: 0, paid }
  return settle({ ...money, billNo: source }, settlement, money.referenceNo)
}

const STANDALONE: ReadonlySet<string> = new Set(['manual_receipt', 'manual_payment', 'deposit'])

function expectForLines({ table, row: header }: Write, lines: readonly Write[]) {
  const settlements = ownValue(
    SETTLEMENTS,
    table,
  )?.({
    totalAmount: Number(header.totalAmount),
    finalAmount: Number(header.finalAmount),
    returnTotalAmount: Number(header.returnTotalAmount),
    outTotalAmount: Number(header.outTotalAmount),
    discountAmount: Number(header.discountAmount),
    paidAmount: Number(header.paidAmount),
  })
  return [
    ...lines.flatMap((line) => move(header, line)),
    ...(settlements ?? []).flatMap((settlement) => settle(header, settlement)),
  ]
}

function move(header: SyncRecord, { table, row: line }: Write): readonly ExpectedRow[] {
  const { skuBusinessId, quantity, actualQuantity, bookQuantity } = line
  const isCounted = table === 'inventory_check_details'
  const pieces = isCounted ? Number(actualQuantity) - Number(bookQuantity) : Number(quantity)
  if (pieces === 0 || (pieces < 0 && !isCounted)) return []
  const moves = isCounted ? [countedMove(pieces)] : (ownValue(GOODS_MOVES, table) ?? [])
  return moves.map(({ type, referenceType }) => ({
    table: 'stock_movements',
    says: {
      ...movedGoods(type, pieces),
      shopId: type === 'transfer_in' ? header.targetShopId : header.shopId,
      skuBusinessId,
      referenceType,
      referenceNo: header.billNo,
    },
  }))
}

/** `settled` are the documents that the money is for. */
function settle(
  { shopId, ...row }: SyncRecord,
  settlement: Settlement,
  settled: unknown = row.billNo,
): readonly ExpectedRow[] {
  const { referenceType, paid: amount } = settlement
  const reference = { referenceType, referenceNo: String(row.billNo) }
  const type = 'customerId' in row ? 'customer' : 'supplier'
  const idField = `${type}Id`
  const partner = { type, id: String(row[idField]) } as const
  const table = type === 'customer' ? 'receipts' : 'payments'
  const billNo = MONEY_NUMBERS[table].numberOf(reference.referenceNo)
  const money = {
    referenceType,
    referenceNo: settled,
    [idField]: partner.id,
    shopId,
    billNo,
    amount,
  }
  const flows =
    referenceType === 'deposit'
      ? [{ ...reference, partnerType: type, partnerId: partner.id, flowType: 'deposit', amount }]
      : partnerFlowsOf(partner, reference, settledAmounts(type, settlement))
  const account = referenceType === 'deposit' ? 'partner_wallet_flows' : 'partner_ar_flows'
  return [
    ...flows.map((flow) => ({ table: account, says: { ...flow, shopId } }) as const),
    ...(amount === 0 ? [] : [{ table, says: money } as const]),
  ]
}

/** What voiding writes for it. */
function undo({ table, says }: ExpectedRow): ExpectedRow {
  const undone = { ...says, referenceType: reversalOf(String(says.referenceType)) }
  if (table === 'stock_movements') {
    const quantity = Number(says.quantity)
    const moved = { type: String(says.type), quantity, totalCost: null }
    return { table, says: { ...undone, ...moveAgain(moved, 0 - quantity) } }
  }
  const amount = 0 - Number(says.amount)
  if (isMoneyTable(table)) {
    const billNo = MONEY_NUMBERS[table].numberOf(String(says.billNo), 'cancel')
    return { table, says: { ...undone, amount, billNo } }
  }
  const isDeposit = table === 'partner_wallet_flows'
  const flowType = isDeposit ? 'adjust' : resolveArFlowType(String(says.partnerType), amount)
  return { table, says: { ...undone, amount, flowType } }
}

/** The number of the receipt or payment that the reversal takes back. */
export function moneyVoidedBy(table: MoneyTable, billNo: string): string {
  const { sourceOf, numberOf } = MONEY_NUMBERS[table]
  return numberOf(sourceOf(billNo))
}

export function isMoneyTable(table: string): table is MoneyTable {
  return Object.hasOwn(MONEY_NUMBERS, table)
}

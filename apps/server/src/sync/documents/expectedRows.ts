/** The rows that go with a document, a receipt or a payment, by the rules by which devices write them. */

import {
  calculateExchangeNetAmount,
  calculateFinalAmount,
  countedMove,
  GOODS_MOVES,
  isDeterministicReverseBillNo,
  MONEY_NUMBERS,
  type MoneyTable,
  partnerFlowsOf,
  resolveArFlowType,
  resolveReferenceTypeForAction,
  resolveStockQuantity,
  reverseStockMovementType,
  SETTLEMENTS,
  type Settlement,
  settledAmounts,
} from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import {
  getDetailTablesForHeader,
  isDocumentEventSourcedHeaderTable,
  isSyncTable,
  isTerminalRow,
  ownValue,
  readDocumentNumbers,
  type SyncRecord,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Write } from '../rows/storedRows'

export interface ExpectedRow {
  readonly table: SyncTableName
  readonly says: Readonly<Record<string, unknown>>
}

export type RowsOf = (table: SyncTableName, billNo: string) => readonly SyncRecord[]

/**
 * Of a document these are its lines too. What is voided is in the first of the places that has it; nothing when none
 * has.
 */
export function expectFor(
  source: Write,
  places: readonly RowsOf[],
): readonly ExpectedRow[] | undefined {
  const { table, row } = source
  if (isMoneyTable(table)) return expectForMoney(table, row, places)
  // A line voids nothing, whatever it calls itself.
  if (!isDocumentEventSourcedHeaderTable(table)) return []
  const isVoid = isTerminalRow(row)
  if (!isVoid && row.eventType !== 'created') return []
  const billNo = String(row.billNo)
  for (const rowsOf of places) {
    const first = rowsOf(table, billNo).find(({ eventType }) => eventType === 'created')
    if (!first) continue
    const lines = getDetailTablesForHeader(table)
      .map(({ detailTable }) => detailTable)
      .filter(isSyncTable)
      .flatMap((line) => rowsOf(line, billNo).map((row) => ({ table: line, row })))
      .filter((line) => line.row.isLatest === true)
    const effects = expectForLines({ table, row: first }, lines)
    if (isVoid) return effects.map(undo)
    const isSound = agrees(row, lines) && hasOwnMoney(billNo)
    return isSound ? [...lines.map((line) => ({ ...line, says: line.row })), ...effects] : []
  }
  return undefined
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
  if (!STANDALONE.has(referenceType) || paid <= 0) return []
  const settlement = { referenceType, owed: 0, paid }
  return settle(
    { ...money, billNo: MONEY_NUMBERS[table].sourceOf(billNo) },
    settlement,
    money.referenceNo,
  )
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
      type,
      shopId: type === 'transfer_in' ? header.targetShopId : header.shopId,
      skuBusinessId,
      quantity: resolveStockQuantity(type, pieces),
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
  const referenceType = resolveReferenceTypeForAction(String(says.referenceType), 'cancel')
  const undone = { ...says, referenceType }
  if (table === 'stock_movements') {
    const type = reverseStockMovementType(String(says.type))
    return { table, says: { ...undone, type, quantity: 0 - Number(says.quantity) } }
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

const TOTALS = {
  sales_order_details: 'totalAmount',
  purchase_order_details: 'totalAmount',
  sales_exchange_return_details: 'returnTotalAmount',
  sales_exchange_out_details: 'outTotalAmount',
} as const

/** A document comes to what its lines do, and no more is paid than that. */
function agrees(header: SyncRecord, lines: readonly Write[]): boolean {
  if (!('paidAmount' in header)) return true
  const totals = { totalAmount: 0, returnTotalAmount: 0, outTotalAmount: 0 }
  for (const { table, row } of lines) {
    const total = ownValue(TOTALS, table)
    if (total) totals[total] = safeAdd(totals[total], Number(row.amount))
  }
  const [discountAmount, paid] = [Number(header.discountAmount), Number(header.paidAmount)]
  const isExchange = 'netAmount' in header
  const amounts = { ...totals, discountAmount }
  const due = isExchange ? calculateExchangeNetAmount(amounts) : calculateFinalAmount(amounts)
  return (
    lines.every(({ row }) => Number(row.amount) >= 0) &&
    Object.entries(totals).every(([field, total]) => Number(header[field] ?? 0) === total) &&
    Number(header.netAmount ?? header.finalAmount) === due &&
    discountAmount >= 0 &&
    (isExchange || due >= 0) &&
    paid * due >= 0 &&
    Math.abs(paid) <= Math.abs(due)
  )
}

/**
 * What is paid with order CAN-SO7 would pass for the void of what was paid with SO7, which could then never be voided. And
 * what is paid with "SO8,SO7" would be for both.
 */
function hasOwnMoney(billNo: string): boolean {
  return Object.entries(MONEY_NUMBERS).every(([table, { numberOf }]) =>
    readDocumentNumbers(table, { billNo: numberOf(billNo), referenceNo: billNo }).every(
      (number) => number === billNo,
    ),
  )
}

/** The number of the receipt or payment that the reversal takes back. */
export function moneyVoidedBy(table: MoneyTable, billNo: string): string {
  const { sourceOf, numberOf } = MONEY_NUMBERS[table]
  return numberOf(sourceOf(billNo))
}

export function isMoneyTable(table: string): table is MoneyTable {
  return Object.hasOwn(MONEY_NUMBERS, table)
}

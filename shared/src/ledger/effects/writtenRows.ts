/**
 * The rows that go with a document, a receipt or a payment, as a device writes them: what they say under the names of their
 * fields. By this the server tells whether it was sent one of them.
 */

import { ownValue } from '../../sync/rows/ownValue'
import { partnerFlowsOf, resolveArFlowType } from '../balances/moneyFlows'
import { isMoneyTable, MONEY_NUMBERS } from '../financeBillNos'
import { moveAgain, movedGoods } from '../goods/movedGoods'
import {
  countedMove,
  GOODS_MOVES,
  SETTLEMENTS,
  type Settlement,
  settledAmounts,
} from './documentEffects'
import { reversalOf } from './effectRules'

type Row = Readonly<Record<string, unknown>>

export interface StoredRow {
  readonly table: string
  readonly row: Row
}

export interface WrittenRow {
  readonly table: string
  readonly says: Row
}

/** Goods that come or go with a document, what is owed for them, and money. */
export function effectsOfDocument(
  { table, row: header }: StoredRow,
  lines: readonly StoredRow[],
): readonly WrittenRow[] {
  // Number turns amounts that came as text into numbers. A table without settlements gives
  // undefined here, and so no money.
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
    ...(settlements ?? []).flatMap((settlement) => settleDocument(header, settlement)),
  ]
}

/**
 * One line may give several movements, or none when its table moves no goods.
 */
function move(header: Row, { table, row: line }: StoredRow): readonly WrittenRow[] {
  const { skuBusinessId, quantity, actualQuantity, bookQuantity } = line
  const isCounted = table === 'inventory_check_details'
  // A count writes the difference: 7 found against 10 in the books gives -3.
  const pieces = isCounted ? Number(actualQuantity) - Number(bookQuantity) : Number(quantity)
  // A loss is a proper result of a count, but elsewhere a negative quantity moves nothing. Without
  // a difference there is no movement.
  if (pieces === 0 || (pieces < 0 && !isCounted)) return []
  const moves = isCounted ? [countedMove(pieces)] : (ownValue(GOODS_MOVES, table) ?? [])
  // Goods of a transfer arrive at the header's target shop, so the shop depends on the type of the
  // movement.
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
export function settleDocument(
  { shopId, ...row }: Row,
  settlement: Settlement,
  settled: unknown = row.billNo,
): readonly WrittenRow[] {
  const { referenceType, paid: amount } = settlement
  const reference = { referenceType, referenceNo: String(row.billNo) }
  // The presence of the field decides, not its value: a header with an empty customerId is still a
  // customer's.
  const type = 'customerId' in row ? 'customer' : 'supplier'
  const idField = `${type}Id`
  const partner = { type, id: String(row[idField]) } as const
  const table = type === 'customer' ? 'receipts' : 'payments'
  const billNo = MONEY_NUMBERS[table].numberOf(reference.referenceNo)
  // The money points at the documents settled, which may differ from the row's own number, while
  // the flows point at the row itself.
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
  // With nothing paid there is no receipt or payment, but the flows are still written.
  return [
    ...flows.map((flow) => ({ table: account, says: { ...flow, shopId } }) as const),
    ...(amount === 0 ? [] : [{ table, says: money } as const]),
  ]
}

/** What voiding writes for a row. */
export function undoRow({ table, says }: WrittenRow): WrittenRow {
  // The reference number stays as it was, so that the reversal can be matched to what it undoes.
  const undone = { ...says, referenceType: reversalOf(String(says.referenceType)) }
  if (table === 'stock_movements') {
    const quantity = Number(says.quantity)
    const moved = { type: String(says.type), quantity, totalCost: null }
    return { table, says: { ...undone, ...moveAgain(moved, 0 - quantity) } }
  }
  // Subtracting from 0 keeps 0 as 0, where a minus sign would give -0.
  const amount = 0 - Number(says.amount)
  if (isMoneyTable(table)) {
    // The reversal of money gets a number of its own, made from the number that the money had.
    const billNo = MONEY_NUMBERS[table].numberOf(String(says.billNo), 'cancel')
    return { table, says: { ...undone, amount, billNo } }
  }
  const isDeposit = table === 'partner_wallet_flows'
  // The flow type is chosen for the negated amount, so 50 is undone by -50 with the type that goes
  // with -50. A deposit is undone as an adjustment whatever its sign.
  const flowType = isDeposit ? 'adjust' : resolveArFlowType(String(says.partnerType), amount)
  return { table, says: { ...undone, amount, flowType } }
}

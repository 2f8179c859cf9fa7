/**
 * What a document moves agrees with its lines: whoever may only sell must not take goods or debts out of the books with
 * a sale. Whoever may void could do that anyway, and what they write is stored as it is.
 */

import {
  calculateFinalAmount,
  getOrderUnpaid,
  inPartnerTerms,
  type PartnerType,
} from '@corvane/shared/ledger'
import { roundQuantity, safeAdd } from '@corvane/shared/money'
import { SYNC_ERROR_CODES, type SyncRecord, type SyncTableName } from '@corvane/shared/sync'
import { mayVoid } from './documentChain'
import type { Fault, PushRights, RowFault } from './faults'
import type { Unit } from './units'

interface DocumentKind {
  readonly header: SyncTableName
  readonly lines: SyncTableName
  /** What its goods and money refer to it as. */
  readonly referenceTypes: readonly string[]
  /** With whom it is settled, and where the money that came with it is. */
  readonly settlement?: readonly [PartnerType, 'receipts' | 'payments']
  /** The pieces that a line brings into a shop, below 0 when it takes them out. */
  readonly movesOf: (line: SyncRecord, header: SyncRecord) => readonly Move[]
}

/**
 * One line can give two of these, as a transfer does.
 */
interface Move {
  readonly shopId: unknown
  readonly pieces: number
}

const KINDS: readonly DocumentKind[] = [
  {
    header: 'sales_orders',
    lines: 'sales_order_details',
    referenceTypes: ['sales', 'sale'],
    settlement: ['customer', 'receipts'],
    movesOf: ({ quantity }, { shopId }) => [{ shopId, pieces: -Number(quantity) }],
  },
  {
    header: 'purchase_orders',
    lines: 'purchase_order_details',
    referenceTypes: ['purchase'],
    settlement: ['supplier', 'payments'],
    movesOf: ({ quantity }, { shopId }) => [{ shopId, pieces: Number(quantity) }],
  },
  {
    header: 'inventory_checks',
    lines: 'inventory_check_details',
    referenceTypes: ['inventory_check'],
    // Counting 7 where the books say 10 gives -3, so the movements have to take 3 pieces out.
    movesOf: ({ actualQuantity, bookQuantity }, { shopId }) => [
      { shopId, pieces: Number(actualQuantity) - Number(bookQuantity) },
    ],
  },
  {
    header: 'inventory_transfers',
    lines: 'inventory_transfer_details',
    referenceTypes: ['inventory_transfer', 'transfer'],
    // Moving 5 pieces gives -5 in the source shop and 5 in the target shop, so goods can't leave
    // one without reaching the other.
    movesOf: ({ quantity }, { sourceShopId, targetShopId }) => [
      { shopId: sourceShopId, pieces: -Number(quantity) },
      { shopId: targetShopId, pieces: Number(quantity) },
    ],
  },
]

/**
 * Gives back the first row that breaks the rule, or undefined. Only rows that are not stored yet
 * are judged, and a kind of document that the caller may void is passed over altogether.
 */
export function findEffectFault(rows: Unit, { caller }: PushRights): RowFault | undefined {
  const added = rows.filter(({ stored }) => !stored)
  for (const kind of KINDS.filter(({ header }) => !mayVoid(header, caller.permissions))) {
    // A missing `referenceType` becomes the text 'undefined', which is in none of the lists.
    const effects = added.filter(({ next }) =>
      kind.referenceTypes.includes(String(next.referenceType)),
    )
    // Later versions don't count, so goods or money that point to a document from an earlier push
    // are stray for this caller.
    const headers = added.filter(
      ({ table, next }) => table === kind.header && next.eventType === 'created',
    )
    const stray = effects.find(
      ({ next }) => !headers.some((header) => header.next.billNo === next.referenceNo),
    )
    const lines = added.filter(({ table }) => table === kind.lines)
    // A stray row belongs to no header, so comparing the headers would never find it. `agrees`
    // gets the lines and effects of all documents of the kind and picks out its own by number.
    const row = stray ?? headers.find(({ next }) => !agrees(kind, next, [...lines, ...effects]))
    if (row) return { row, fault: UNFOUNDED }
  }
  return undefined
}

const UNFOUNDED: Fault = {
  code: SYNC_ERROR_CODES.PERMISSION_DENIED,
  message: 'Without the right to void, a document moves what its lines say and no more',
}

/**
 * Goods are compared for every kind, money only for one with a settlement. For a sale of 200 with
 * 50 paid, the receipts must add up to 50 and the partner flows to what `inPartnerTerms` makes of
 * the unpaid rest.
 */
function agrees(kind: DocumentKind, header: SyncRecord, written: Unit): boolean {
  const { lines: lineTable, settlement } = kind
  // Lines carry the document's own `billNo`, while goods and money point to it with `referenceNo`.
  const rowsOf = (wanted: SyncTableName, field: 'billNo' | 'referenceNo') =>
    written
      .filter(({ table, next }) => table === wanted && next[field] === header.billNo)
      .map(({ next }) => next)
  const lines = rowsOf(lineTable, 'billNo')
  const movements = rowsOf('stock_movements', 'referenceNo')
  if (!areGoodsRight(kind, header, lines, movements)) return false
  if (!settlement) return true
  const [partnerType, moneyTable] = settlement
  const flows = rowsOf('partner_ar_flows', 'referenceNo')
  const money = rowsOf(moneyTable, 'referenceNo')
  const [finalAmount, paidAmount] = [Number(header.finalAmount), Number(header.paidAmount)]
  const unpaid = getOrderUnpaid({ finalAmount, paidAmount })
  return (
    arePricesRight(header, lines) &&
    unpaid >= 0 &&
    sumOf(money, 'amount') === paidAmount &&
    sumOf(flows, 'amount') === inPartnerTerms(partnerType, unpaid)
  )
}

/** By shop and SKU, no piece more or less. */
function areGoodsRight(
  { movesOf }: DocumentKind,
  header: SyncRecord,
  lines: readonly SyncRecord[],
  movements: readonly SyncRecord[],
): boolean {
  // What the lines ask for is added, and what the movements do is taken off. A line of 2 sold
  // pieces gives -2, its movement of -2 adds 2, and 0 is left. Pieces in another shop or of
  // another SKU have a key of their own and leave a remainder there.
  const left = new Map<string, number>()
  const add = (shopId: unknown, sku: unknown, pieces: number) => {
    const key = `${shopId}/${sku}`
    left.set(key, (left.get(key) ?? 0) + pieces)
  }
  for (const line of lines) {
    for (const { shopId, pieces } of movesOf(line, header)) add(shopId, line.skuBusinessId, pieces)
  }
  for (const { shopId, skuBusinessId, quantity } of movements) {
    add(shopId, skuBusinessId, -Number(quantity))
  }
  // Rounded first, because fractions such as 0.1 + 0.2 - 0.3 don't end on exactly 0. Without lines
  // and movements the map is empty and passes.
  return [...left.values()].every((pieces) => roundQuantity(pieces) === 0)
}

function arePricesRight(
  { finalAmount, paidAmount, ...header }: SyncRecord,
  lines: readonly SyncRecord[],
): boolean {
  const totalAmount = Number(header.totalAmount)
  const discountAmount = Number(header.discountAmount)
  // Lines are checked one by one for values below 0, because 300 and -100 would still add up to a
  // total of 200. An amount that is missing becomes NaN, which fails these comparisons.
  return (
    lines.every(({ quantity, amount }) => Number(quantity) >= 0 && Number(amount) >= 0) &&
    sumOf(lines, 'amount') === totalAmount &&
    calculateFinalAmount({ totalAmount, discountAmount }) === Number(finalAmount) &&
    discountAmount >= 0 &&
    Number(paidAmount) >= 0
  )
}

function sumOf(rows: readonly SyncRecord[], field: 'amount'): number {
  return safeAdd(...rows.map((row) => Number(row[field])))
}

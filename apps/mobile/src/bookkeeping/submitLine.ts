/** A line as documents are written from it: so many pieces of one SKU. */

import { generateId, type SkuBreakdown } from '@corvane/shared/catalog'
import { buildLineCostWriteFields, calculateOrderTotals } from '@corvane/shared/ledger'
import { lineAmountFromItem } from '@corvane/shared/money'
import { buildDetailEventBase, resolveOrderPaymentStatus } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import type { CartLineFlags } from '../cart/line'
import {
  buildPackDetailFields,
  type PackFieldSource,
  prepareStockMovementOp,
  type StockMovementInput,
} from '../database/stockMovement'
import { buildDocumentLineSnapshotCore } from './lineSnapshots'
import type { Entry } from './moneyRows'
import type { OriginalLine } from './originalLines'

export interface MaterializedItem extends PackFieldSource {
  /** The cart line's, which several of these may come from. */
  readonly id: string
  readonly productBusinessId: string
  /** The id of the SKU's row. */
  readonly skuId: string
  readonly skuBusinessId: string
  readonly skuCode: string
  /** What the document calls the SKU: its code, unless it was sold from stock by another name. */
  readonly sku: string
  /** For a piece, as the catalogue has it. */
  readonly costPrice: number | null
  readonly productCode: string
  readonly colorName: string
  readonly sizeName: string
  /** Pieces. */
  readonly quantity: number
  /** For a piece. */
  readonly unitPrice: number
  /** The stock that was shown when the counting began. */
  readonly bookQuantitySnapshot?: number | undefined
  readonly inventory?: number | undefined
  readonly customFields?: CartLineFlags | undefined
  readonly isNewProduct?: boolean | undefined
  /** Of the whole cart line, where it is split. */
  readonly skuBreakdown?: SkuBreakdown | undefined
}

/** The columns that the lines of all documents share, but for the id of their header. */
export function lineFieldsOf(
  { tenantId, shopId, billNo }: Entry,
  line: MaterializedItem,
  index: number,
) {
  return {
    tenantId,
    shopId,
    billNo,
    lineBusinessId: generateId(),
    ...buildDetailEventBase(index),
    ...buildDocumentLineSnapshotCore(line),
    ...buildPackDetailFields(line),
  }
}

export function pricedFieldsOf(line: MaterializedItem) {
  const { quantity, unitPrice } = line
  return { quantity, unitPrice, amount: lineAmountFromItem(line) }
}

/** The goods of a line come or go; their cost may be the line's own or another. */
export function prepareLineMovement(
  database: Database,
  entry: Entry,
  line: MaterializedItem,
  movement: Pick<StockMovementInput, 'type' | 'referenceType' | 'totalCost'>,
): Model {
  const { skuCode: sku } = line
  return prepareStockMovementOp(database, {
    ...entry,
    ...line,
    ...movement,
    sku,
    referenceNo: entry.billNo,
  })
}

interface GoodsMovement extends Pick<StockMovementInput, 'type' | 'referenceType'> {
  /** With which goods that come back once went. */
  readonly originalLine?: OriginalLine | undefined
}

/** A line that keeps what its goods cost, as the stock does that they enter or leave. */
export function prepareCostedLine(
  database: Database,
  entry: Entry,
  [line, index]: readonly [MaterializedItem, number],
  { originalLine, ...movement }: GoodsMovement,
) {
  const { quantity: baseQty, costPrice: pieceCost } = line
  const cost = buildLineCostWriteFields({ baseQty, pieceCost, originalLine })
  return {
    fields: { ...lineFieldsOf(entry, line, index), ...pricedFieldsOf(line), ...cost },
    movement: prepareLineMovement(database, entry, line, {
      ...movement,
      totalCost: cost.totalCost,
    }),
  }
}

export interface OrderToWrite {
  readonly lines: readonly MaterializedItem[]
  readonly discountAmount?: number | null | undefined
  readonly paidAmount?: number | null | undefined
}

/** The header's amounts follow from its lines, to the cent: reports refuse an order that disagrees with them. */
export function orderAmountsOf({ lines, discountAmount, paidAmount }: OrderToWrite) {
  const totals = calculateOrderTotals({ items: lines, discountAmount: discountAmount ?? 0 })
  const paid = paidAmount ?? 0
  const status = resolveOrderPaymentStatus(totals.finalAmount, paid)
  return { ...totals, paidAmount: paid, status }
}

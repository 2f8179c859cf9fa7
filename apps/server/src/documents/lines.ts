/** What every document has: a number, a place and a time, lines of goods, and what they do to the stock. */

import { generateId } from '@corvane/shared/catalog'
import {
  buildLineCostWriteFields,
  type LineCostFields,
  movedGoods,
  type StockMovementType,
} from '@corvane/shared/ledger'
import { lineAmount, safeAdd } from '@corvane/shared/money'
import { buildDetailEventBase } from '@corvane/shared/sync'
import type { Row } from './rows'

/** A SKU as documents copy it. */
export interface Goods {
  readonly skuBusinessId: string
  readonly productBusinessId: string
  readonly productCode: string
  readonly sku: string
  readonly colorName: string
  readonly sizeName: string
  readonly isPackPrice: boolean
  /**
   * Pieces in a pack. Missing for goods that are sold singly, which `piecesIn` counts as 1.
   */
  readonly packRatio?: number
  readonly packUnitName?: string
  /** What a piece costs the shop, and its customers. */
  readonly cost: number
  readonly price: number
}

/** Who wrote which document, where and when. */
export interface Entry {
  readonly billNo: string
  readonly shopId: string
  readonly userId: string
  /**
   * Milliseconds don't matter here, but one moment does: header, lines and movements of a document
   * all take this same time.
   */
  readonly at: number
}

export interface Line {
  readonly goods: Goods
  /** In pieces. */
  readonly quantity: number
  readonly unitPrice: number
}

/**
 * Draws new ids at each call, so a document calls it once and keeps the result: its lines refer to
 * the header's `id`. The fixed fields make it the first event of the document and the latest so
 * far.
 */
export function headerOf({ billNo, shopId, userId, at }: Entry) {
  return {
    id: generateId(),
    shopId,
    billNo,
    sequence: 1,
    eventType: 'created',
    isLatest: true,
    eventId: generateId(),
    operatedBy: userId,
    createdBy: userId,
    createdAt: at,
  }
}

export function lineOf({ billNo, shopId, at }: Entry, goods: Goods, place: number) {
  // Cost and price are taken out so that they don't slip into the row with the rest of the goods.
  // Each kind of document adds them under field names of its own, such as `costPrice` in a
  // stocktake.
  const { cost, price, ...snapshot } = goods
  return {
    id: generateId(),
    shopId,
    billNo,
    lineBusinessId: generateId(),
    ...buildDetailEventBase(place),
    eventId: generateId(),
    ...snapshot,
    createdAt: at,
  }
}

export function amountsOf({ quantity, unitPrice }: Line) {
  return { quantity, unitPrice, amount: lineAmount(unitPrice, quantity) }
}

/**
 * The quantity must be in pieces, as it is multiplied out against the cost of one piece, not of a
 * pack.
 */
export function costOf({ goods, quantity }: Pick<Line, 'goods' | 'quantity'>): LineCostFields {
  return buildLineCostWriteFields({ baseQty: quantity, pieceCost: goods.cost })
}

/**
 * Adds up the same amounts that `amountsOf` gives for the single lines, so the total can't differ
 * from what the lines show.
 */
export function totalOf(lines: readonly Line[]): number {
  return safeAdd(...lines.map((line) => amountsOf(line).amount))
}

/**
 * Quantities of 2 and 5 give 7; no lines give 0.
 */
export function piecesOf(lines: readonly Pick<Line, 'quantity'>[]): number {
  return lines.reduce((pieces, { quantity }) => pieces + quantity, 0)
}

/** Goods that come in packs aren't taken apart. */
export function piecesIn(goods: Goods): number {
  return goods.packRatio ?? 1
}

export interface Movement {
  readonly goods: Goods
  /** In pieces; the type says whether they come or go. */
  readonly quantity: number
  readonly unitPrice?: number
  readonly cost: LineCostFields
}

/**
 * The entry's shop is the one whose stock moves, and its `billNo` becomes the movement's
 * reference. A transfer therefore calls this twice, with another shop the second time.
 */
export function moveStock(
  { billNo, shopId, userId, at }: Entry,
  type: StockMovementType,
  referenceType: string,
  { goods, quantity, unitPrice, cost }: Movement,
): Row<'stock_movements'> {
  const { skuBusinessId, sku, isPackPrice, packRatio, packUnitName } = goods
  // `totalCost` is taken out because it may be null, and then the row goes without the field. A
  // missing unit price is left out too, while a price of 0 is kept. Pack ratio and unit name are
  // written together or not at all.
  const { totalCost, ...moved } = movedGoods(type, quantity, cost.totalCost)
  return {
    id: generateId(),
    shopId,
    skuBusinessId,
    sku,
    ...moved,
    referenceType,
    referenceNo: billNo,
    unitCost: cost.unitCostSnapshot,
    ...(totalCost !== null && { totalCost }),
    ...(unitPrice !== undefined && { unitPrice }),
    isPackPrice,
    ...(packRatio && packUnitName && { packRatio, packUnitName }),
    operatedBy: userId,
    occurredAt: at,
    operatedAt: at,
    createdAt: at,
  }
}

/** Stock is the sum of its movements. The split into stock in and stock out exists as a function and as SQL. */

import { asCents, type Cents, centsToYuan, toCents } from '../../money/cents'
import { sqlRoundHalfUpCents } from '../../money/moneySql'
import { INBOUND_TYPES, OUTBOUND_TYPES, type StockMovementType } from '../enums'

export interface StockMovement {
  readonly skuBusinessId: string
  readonly type?: string | null | undefined
  /** Pieces; below 0 when goods leave. */
  readonly quantity: number
  readonly referenceType?: string | null | undefined
  readonly isDeleted?: boolean | null | undefined
}

export interface InOutStock {
  readonly totalIn: number
  readonly totalOut: number
  readonly current: number
}

export interface InOutStockCents {
  readonly inCents: number
  readonly outCents: number
}

export type StockMovementCheck =
  { readonly valid: true } | { readonly valid: false; readonly error: string }

/** What tells a correction of stock in or stock out from a movement of its own. */
export const IN_OUT_STOCK_RULES = {
  inboundSideReferenceTypes: ['purchase_return', 'purchase_return_cancellation'],
  inboundSideMovementType: 'purchase_return',
  salesExchangeInReferenceType: 'sales_exchange_in',
  salesExchangeInCancelReferenceType: 'sales_exchange_in_cancel',
  cancellationInfix: 'cancellation',
  cancelSuffix: '_cancel',
} as const

const INBOUND: ReadonlySet<string> = new Set(INBOUND_TYPES)
const OUTBOUND: ReadonlySet<string> = new Set(OUTBOUND_TYPES)

const REVERSED_TYPES: ReadonlyMap<string, StockMovementType> = new Map([
  ['purchase', 'purchase_return'],
  ['purchase_return', 'purchase'],
  ['sale', 'sale_return'],
  ['sale_return', 'sale'],
  ['transfer_in', 'transfer_out'],
  ['transfer_out', 'transfer_in'],
  ['check_gain', 'check_loss'],
  ['check_loss', 'check_gain'],
])

export function resolveStockQuantity(movementType: string, quantity: number): number {
  if (INBOUND.has(movementType)) return Math.abs(quantity)
  if (OUTBOUND.has(movementType)) return 0 - Math.abs(quantity)
  throw new Error(`Unknown stock movement type: ${movementType}`)
}

export function reverseStockMovementType(movementType: string): StockMovementType {
  const reversed = REVERSED_TYPES.get(movementType)
  if (!reversed) throw new Error(`Unsupported stock movement type for reversal: ${movementType}`)
  return reversed
}

export function validateStockMovement(movement: {
  readonly skuBusinessId?: string | null | undefined
  readonly quantity: number
  readonly type: string
}): StockMovementCheck {
  if (!movement.skuBusinessId) return { valid: false, error: '缺少 skuBusinessId' }
  if (movement.quantity === 0) return { valid: false, error: '库存变动数量不能为 0' }
  if (INBOUND.has(movement.type) || OUTBOUND.has(movement.type)) return { valid: true }
  return { valid: false, error: `无效的变动类型: ${movement.type}` }
}

/** With a list, exactly its SKUs have a balance, those that never moved included. */
export function calculateInventoryBalancesFromMovements(
  movements: readonly StockMovement[],
  skuBusinessIds?: readonly string[],
): Readonly<Record<string, number>> {
  const totals = new Map(skuBusinessIds?.map((id) => [id, 0]))
  for (const { skuBusinessId, quantity, isDeleted } of movements) {
    if (isDeleted || (skuBusinessIds && !totals.has(skuBusinessId))) continue
    totals.set(skuBusinessId, (totals.get(skuBusinessId) ?? 0) + toCents(quantity))
  }
  return Object.fromEntries([...totals].map(([id, total]) => [id, centsToYuan(asCents(total))]))
}

export function calculateInventoryFromMovements(
  movements: readonly StockMovement[],
): Readonly<Record<string, number>> {
  return calculateInventoryBalancesFromMovements(movements)
}

export function calculateBatchInventory(
  movements: readonly StockMovement[],
  skuBusinessIds: readonly string[],
): Readonly<Record<string, number>> {
  return calculateInventoryBalancesFromMovements(movements, skuBusinessIds)
}

export function calculateBatchInOutStock(
  movements: readonly StockMovement[],
  skuBusinessIds: readonly string[],
): Readonly<Record<string, InOutStock>> {
  const totals = new Map(skuBusinessIds.map((id) => [id, { inCents: 0, outCents: 0 }]))
  for (const movement of movements) {
    const total = totals.get(movement.skuBusinessId)
    if (!total || movement.isDeleted) continue
    const { inCents, outCents } = inOutCents(movement)
    total.inCents += inCents
    total.outCents += outCents
  }
  return Object.fromEntries([...totals].map(([id, total]) => [id, inOutStockFromCents(total)]))
}

export function inOutStockFromCents({ inCents, outCents }: InOutStockCents): InOutStock {
  return {
    totalIn: centsToYuan(asCents(inCents)),
    totalOut: centsToYuan(asCents(outCents)),
    current: centsToYuan(asCents(inCents - outCents)),
  }
}

/** The same split for a grouped query of the local database; the caller sums both and leaves out deleted rows. */
export function buildInOutStockCentsSqlExpressions(columns: {
  readonly quantity: string
  readonly referenceType: string
  readonly type: string
}): { readonly inCents: string; readonly outCents: string } {
  const { quantity } = columns
  const inboundSide = inboundSideSql(columns)
  const cancellation = cancellationSql(columns.referenceType)
  const moved = sqlRoundHalfUpCents(quantity)
  const movedBack = sqlRoundHalfUpCents(`(-${quantity})`)
  return {
    inCents:
      `CASE WHEN ${inboundSide} THEN ${moved}` +
      ` WHEN ${cancellation} THEN CASE WHEN ${quantity} > 0 THEN 0 ELSE ${moved} END` +
      ` WHEN ${quantity} > 0 THEN ${moved} ELSE 0 END`,
    outCents:
      `CASE WHEN ${inboundSide} THEN 0` +
      ` WHEN ${cancellation} THEN CASE WHEN ${quantity} > 0 THEN ${movedBack} ELSE 0 END` +
      ` WHEN ${quantity} < 0 THEN ${movedBack} ELSE 0 END`,
  }
}

/** A purchase return lowers stock in, a voided sale lowers stock out: neither is a movement of its own. */
function inOutCents(movement: StockMovement): {
  readonly inCents: Cents
  readonly outCents: Cents
} {
  const { quantity } = movement
  const none = asCents(0)
  const broughtIn = { inCents: toCents(quantity), outCents: none }
  const takenOut = { inCents: none, outCents: toCents(-quantity) }
  if (isInboundSide(movement)) return broughtIn
  if (isCancellation(movement.referenceType ?? '')) return quantity > 0 ? takenOut : broughtIn
  return quantity > 0 ? broughtIn : takenOut
}

function isInboundSide({ referenceType, type }: StockMovement): boolean {
  const { inboundSideReferenceTypes, inboundSideMovementType } = IN_OUT_STOCK_RULES
  return (
    inboundSideReferenceTypes.some((inboundSide) => inboundSide === referenceType) ||
    type === inboundSideMovementType
  )
}

/** Wider than the list of cancellation types: transfers are stored under types of their own. */
function isCancellation(referenceType: string): boolean {
  const rules = IN_OUT_STOCK_RULES
  if (referenceType === rules.salesExchangeInReferenceType) return true
  if (referenceType === rules.salesExchangeInCancelReferenceType) return false
  return (
    referenceType.includes(rules.cancellationInfix) || referenceType.endsWith(rules.cancelSuffix)
  )
}

function inboundSideSql(columns: {
  readonly referenceType: string
  readonly type: string
}): string {
  const { inboundSideReferenceTypes, inboundSideMovementType } = IN_OUT_STOCK_RULES
  const comparisons = [
    ...inboundSideReferenceTypes.map((type) => `${columns.referenceType} = ${sqlText(type)}`),
    `${columns.type} = ${sqlText(inboundSideMovementType)}`,
  ]
  return `(${comparisons.join(' OR ')})`
}

function cancellationSql(referenceType: string): string {
  const rules = IN_OUT_STOCK_RULES
  const suffix = rules.cancelSuffix
  return (
    `(${referenceType} IS NOT NULL AND ${referenceType} != ''` +
    ` AND (${referenceType} = ${sqlText(rules.salesExchangeInReferenceType)}` +
    ` OR (${referenceType} != ${sqlText(rules.salesExchangeInCancelReferenceType)}` +
    ` AND (instr(${referenceType}, ${sqlText(rules.cancellationInfix)}) > 0` +
    ` OR substr(${referenceType}, -${suffix.length}) = ${sqlText(suffix)}))))`
  )
}

export function sqlText(text: string): string {
  return `'${text.replaceAll("'", "''")}'`
}

/** How recently a product was sold or received in a shop, and how choice lists say so. */

import { DAY_MS } from '../../catalog/businessDates'
import {
  PRODUCT_SHOP_ACTIVITY_HINT_DAYS,
  PRODUCT_SHOP_ACTIVITY_LOOKBACK_DAYS,
} from '../../catalog/codes/seedData'
import { INBOUND_TYPES, STOCK_MOVEMENT_TYPES } from '../../ledger/enums'

export interface ShopActivityTimes {
  readonly lastSaleAtMs?: number | null | undefined
  readonly lastInboundAtMs?: number | null | undefined
}

/** "近7天销售过 · 近30天入库过", or nothing when the shop hasn't touched the product for long. */
export function buildProductShopActivityHint({
  nowMs,
  lastSaleAtMs,
  lastInboundAtMs,
}: ShopActivityTimes & { readonly nowMs: number }): string | undefined {
  const saleDays = hintDays(nowMs, lastSaleAtMs)
  const inboundDays = hintDays(nowMs, lastInboundAtMs)
  const parts = [
    ...(saleDays ? [`近${saleDays}天销售过`] : []),
    ...(inboundDays ? [`近${inboundDays}天入库过`] : []),
  ]
  return parts.join(' · ') || undefined
}

export function isProductShopActivityHint(text: string | null | undefined): boolean {
  return !!text && text.startsWith('近') && text.includes('天')
}

export function getProductShopActivityRecencyMs(
  lastSaleAtMs: number | null | undefined,
  lastInboundAtMs: number | null | undefined,
): number {
  return Math.max(finiteOrZero(lastSaleAtMs), finiteOrZero(lastInboundAtMs))
}

export function isProductShopSaleMovementType(movementType: string): boolean {
  return movementType === STOCK_MOVEMENT_TYPES.SALE
}

export function isProductShopInboundMovementType(movementType: string): boolean {
  return INBOUND_TYPES.some((inboundType) => inboundType === movementType)
}

export interface MovementTime {
  readonly type: string
  readonly occurredAt: number
}

/** Of the movements of a product in one shop. */
export function findShopActivityTimes(movements: readonly MovementTime[]): ShopActivityTimes {
  const last = (isOfType: (type: string) => boolean) => {
    const times = movements.filter(({ type }) => isOfType(type)).map(({ occurredAt }) => occurredAt)
    return times.length > 0 ? Math.max(...times) : undefined
  }
  return {
    lastSaleAtMs: last(isProductShopSaleMovementType),
    lastInboundAtMs: last(isProductShopInboundMovementType),
  }
}

export function productShopActivityLookbackCutoffMs(nowMs: number): number {
  return nowMs - PRODUCT_SHOP_ACTIVITY_LOOKBACK_DAYS * DAY_MS
}

/** A time in the future comes from a device whose clock is wrong, and says nothing. */
function hintDays(nowMs: number, timeMs: number | null | undefined): number | undefined {
  const age = nowMs - (timeMs ?? Number.NaN)
  return age >= 0 ? PRODUCT_SHOP_ACTIVITY_HINT_DAYS.find((days) => age <= days * DAY_MS) : undefined
}

function finiteOrZero(timeMs: number | null | undefined): number {
  return typeof timeMs === 'number' && Number.isFinite(timeMs) ? timeMs : 0
}

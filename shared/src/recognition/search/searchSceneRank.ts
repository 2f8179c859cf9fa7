/** How much a product matters on the screen that searches: a sale wants what sells, a purchase what runs out. */

import { DAY_MS } from '../../catalog/businessDates'
import { getProductShopActivityRecencyMs, type ShopActivityTimes } from './shopActivity'

export const PRODUCT_SEARCH_SCENES = [
  'selection',
  'sales',
  'ocr',
  'purchase',
  'purchaseReturn',
  'salesExchangeReturn',
  'salesExchangeOut',
] as const

export type ProductSearchScene = (typeof PRODUCT_SEARCH_SCENES)[number]

/** The standing of a product in the shop that searches. */
export interface ProductSearchRankSignals extends ShopActivityTimes {
  readonly inventory?: number | null | undefined
  readonly createdAt?: number | null | undefined
  readonly linkedToPreferredSupplier?: boolean | undefined
}

export interface RankTier {
  readonly value: number
  readonly reason: string
}

const RECENCY_BOUNDS = [
  { days: 7, tier: 3, name: 'week' },
  { days: 30, tier: 2, name: 'month' },
  { days: 90, tier: 1, name: 'quarter' },
] as const

export function gradeAge(createdAt: number | null | undefined, nowMs: number): RankTier {
  return gradeRecency(createdAt, nowMs, 'createdAt')
}

/** Screens without a rule of their own rank by the keyword alone. */
export function gradeScene(
  scene: string,
  signals: ProductSearchRankSignals | undefined,
  nowMs: number,
): RankTier {
  if (!signals) return { value: 0, reason: 'scene=none' }
  const activity = getProductShopActivityRecencyMs(signals.lastSaleAtMs, signals.lastInboundAtMs)
  const recency = gradeRecency(activity, nowMs, `scene=${scene}`)
  const isFromPreferredSupplier = signals.linkedToPreferredSupplier === true
  switch (scene) {
    case 'sales':
    case 'selection':
    case 'ocr':
      return recency
    case 'purchase':
      return isFromPreferredSupplier ? preferredSupplierTier(scene) : gradeRestock(signals, nowMs)
    case 'purchaseReturn':
      return isFromPreferredSupplier ? preferredSupplierTier(scene) : recency
    case 'salesExchangeReturn':
    case 'salesExchangeOut': {
      const stock = (stockOf(signals) ?? 0) > 0 ? 1 : 0
      return {
        value: Math.max(recency.value, stock),
        reason: `scene=${scene}:activity=${recency.value},stock=${stock}`,
      }
    }
    default:
      return { value: 0, reason: 'scene=none' }
  }
}

function gradeRecency(timeMs: number | null | undefined, nowMs: number, subject: string): RankTier {
  if (!timeMs || timeMs < 0) return { value: 0, reason: `${subject}=none` }
  const days = daysSince(timeMs, nowMs)
  const bound = RECENCY_BOUNDS.find((recent) => days <= recent.days)
  return { value: bound?.tier ?? 0, reason: `${subject}=${bound?.name ?? 'older'}` }
}

function preferredSupplierTier(scene: ProductSearchScene): RankTier {
  return { value: 3, reason: `scene=${scene}:preferredSupplier` }
}

/** Products that run out, or have not come in for long, are what a purchase is likely about. */
function gradeRestock(signals: ProductSearchRankSignals, nowMs: number): RankTier {
  const inventory = gradeStock(stockOf(signals))
  const inbound = gradeLastInbound(signals.lastInboundAtMs, nowMs)
  return {
    value: Math.max(inventory, inbound),
    reason: `scene=purchase:inventory=${inventory},inbound=${inbound}`,
  }
}

function gradeStock(stock: number | undefined): number {
  if (stock === undefined || stock > 20) return 0
  if (stock === 0) return 3
  return stock <= 5 ? 2 : 1
}

function gradeLastInbound(lastInboundAtMs: number | null | undefined, nowMs: number): number {
  if (!lastInboundAtMs || lastInboundAtMs < 0) return 2
  const days = daysSince(lastInboundAtMs, nowMs)
  if (days >= 30) return 3
  if (days >= 14) return 2
  return days >= 7 ? 1 : 0
}

function stockOf({ inventory }: ProductSearchRankSignals): number | undefined {
  return typeof inventory === 'number' && Number.isFinite(inventory)
    ? Math.max(0, inventory)
    : undefined
}

function daysSince(timeMs: number, nowMs: number): number {
  return Math.max(0, (nowMs - timeMs) / DAY_MS)
}

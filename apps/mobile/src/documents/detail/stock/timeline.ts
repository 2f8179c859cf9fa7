/** The movements of stock as a timeline: newest first, under one heading for each day. */

import {
  formatDateTime,
  formatLocalDayChapterLabel,
  localDayKey,
  safeToDate,
} from '../../../ui/dates'
import type { RouteTarget } from '../../../ui/navigation/routes'

export interface StockMovementTimelineItem {
  readonly movement: {
    readonly id: string
    readonly type: string
    readonly referenceType: string | null
    /** Pieces; above 0 they came in. */
    readonly quantity: number
    readonly operatedAt: Date | number | string | null | undefined
  }
  /** Of the document behind it. */
  readonly partnerName?: string | undefined
  readonly target?: RouteTarget | undefined
}

export type StockMovementTimelineRow =
  | { readonly kind: 'day'; readonly id: string; readonly dayKey: string; readonly label: string }
  | {
      readonly kind: 'movement'
      readonly id: string
      readonly item: StockMovementTimelineItem
    }

export type QuantityTone = 'in' | 'out' | 'zero'

const UNKNOWN_DAY = { dayKey: 'unknown', label: '日期未知' } as const

/** Movements without a usable time come last. `now` only names the days. */
export function buildStockMovementTimeline(
  items: readonly StockMovementTimelineItem[],
  now: Date = new Date(),
): readonly StockMovementTimelineRow[] {
  const rows: StockMovementTimelineRow[] = []
  let currentDay: string | undefined
  for (const item of [...items].sort(newestFirst)) {
    const { dayKey, label } = chapterFor(item, now)
    if (dayKey !== currentDay) rows.push({ kind: 'day', id: `day:${dayKey}`, dayKey, label })
    currentDay = dayKey
    rows.push({ kind: 'movement', id: item.movement.id, item })
  }
  return rows
}

export function formatStockMovementTime(time: unknown): string {
  const date = safeToDate(time)
  return date ? formatDateTime(date).slice(-5) : ''
}

export function resolveStockMovementPartnerName({
  partnerName,
}: Pick<StockMovementTimelineItem, 'partnerName'>): string | undefined {
  return partnerName?.trim() || undefined
}

export function resolveStockMovementQuantityTone(quantity: number): QuantityTone {
  if (quantity === 0) return 'zero'
  return quantity > 0 ? 'in' : 'out'
}

/** By the letters of the type: a loss at a count has the icon of a transfer, as users know it. */
export function getMovementIcon(type: string): string {
  if (type.includes('in') || type === 'purchase') return 'Add'
  if (type.includes('out') || type === 'sale' || type === 'purchase_return') return 'Remove'
  return 'InventoryTransfer'
}

function newestFirst(one: StockMovementTimelineItem, other: StockMovementTimelineItem): number {
  return timeOf(other) - timeOf(one) || 0
}

function timeOf({ movement }: StockMovementTimelineItem): number {
  return safeToDate(movement.operatedAt)?.getTime() ?? Number.NEGATIVE_INFINITY
}

function chapterFor({ movement }: StockMovementTimelineItem, now: Date) {
  const date = safeToDate(movement.operatedAt)
  return date
    ? { dayKey: localDayKey(date), label: formatLocalDayChapterLabel(date, now) }
    : UNKNOWN_DAY
}

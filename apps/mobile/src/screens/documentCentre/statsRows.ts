/** Breaks the figures of a card into rows where they would not fit side by side. */

import type { DocumentStatsItem } from './cardContent'

export interface StatsMetrics {
  /** The smallest sizes that the figures may take. */
  readonly primarySize: number
  readonly secondarySize: number
  readonly labelSize: number
  /** The user's text size. */
  readonly fontScale: number
}

/** Each row is a list of places in `items`. Before the width is known there is one row. */
export function responsiveDocumentStatsRows(
  items: readonly DocumentStatsItem[],
  width: number,
  { primarySize, secondarySize, labelSize, fontScale }: StatsMetrics,
): readonly (readonly number[])[] {
  const places = items.map((_, index) => index)
  const weights = statsColumnWeights(items.length)
  const total = weights.reduce((sum, weight) => sum + weight, 0)
  const fits = items.every(({ label, value, isPrimary }, index) => {
    const column = (width * (weights[index] ?? 1)) / total - COLUMN_GAP
    const valueWidth = textWidth(value) * (isPrimary ? primarySize : secondarySize)
    return Math.max(valueWidth, textWidth(label) * labelSize) * fontScale <= column
  })
  if (width <= 0 || fits || items.length < 3) return [places]
  return places.flatMap((place) => (place % 2 === 0 ? [places.slice(place, place + 2)] : []))
}

/** The first of three figures is the one that the card is about. */
export function statsColumnWeights(count: number): readonly number[] {
  return Array.from({ length: count }, (_, index) =>
    count === 3 && index === 0 ? 4 : count === 3 ? 3 : 1,
  )
}

const COLUMN_GAP = 8

/** In letters' heights: Chinese ones are as wide as they are high. */
function textWidth(text: string): number {
  return [...text].reduce((sum, letter) => sum + (letter > '\u2e80' ? 1 : 0.6), 0)
}

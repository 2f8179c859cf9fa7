/** The geometry of trend charts. Days by the calendar, so that none is missing and none comes twice. */

import { DAY_MS } from '@corvane/shared/catalog'
import { formatCurrencyCompact } from '@corvane/shared/money'
import { estimateTextWidthAtMaxFont } from '../ui/settlement/fitting'

export interface TrendPoint {
  readonly label: string
  readonly value: number
}

export interface TrendLinePoint {
  readonly x: number
  readonly y: number
  readonly point: TrendPoint
}

export const TREND_COLUMN_MIN_WIDTH = 44
export const TREND_COLUMN_GAP = 6
export const TREND_CHART_HEIGHT = 160
export const TREND_BAR_PLOT_HEIGHT = 72

const ISO_DAY = /^(\d{4})-(\d{2})-(\d{2})$/
/** A date that went wrong long ago would otherwise draw tens of thousands of days. */
const MOST_DAYS = 400

/** With a 0 for each day on which there was nothing. */
export function fillContinuousDailyPoints(series: readonly TrendPoint[]): readonly TrendPoint[] {
  const dated = series.flatMap(({ label, value }) => {
    const [, year, month, day] = ISO_DAY.exec(label) ?? []
    return year ? [{ time: Date.UTC(Number(year), Number(month) - 1, Number(day)), value }] : []
  })
  if (dated.length < 2) return series
  const times = dated.map(({ time }) => time)
  const [first, last] = [Math.min(...times), Math.max(...times)]
  const days = (last - first) / DAY_MS + 1
  if (days > MOST_DAYS) return series
  const values = new Map(dated.map(({ time, value }) => [time, value]))
  return Array.from({ length: days }, (_, index) => {
    const time = first + index * DAY_MS
    return { label: new Date(time).toISOString().slice(0, 10), value: values.get(time) ?? 0 }
  })
}

/** Without the words with which all of them begin: the colours of one product are told apart by what follows. */
export function tellLabelsApart(labels: readonly string[]): readonly string[] {
  const [first = [], ...others] = labels.map((label) => label.split(' '))
  let shared = 0
  while (
    others.length > 0 &&
    [first, ...others].every(
      (words) => words.length > shared + 1 && words[shared] === first[shared],
    )
  ) {
    shared += 1
  }
  return labels.map((label) => label.split(' ').slice(shared).join(' '))
}

/** Never below 1, so that nothing is divided by 0. */
export function maxSeriesValue(values: readonly number[]): number {
  return values.reduce((most, value) => Math.max(most, value), 1)
}

export function buildTrendLinePoints(
  points: readonly TrendPoint[],
  width: number,
  height: number,
): readonly TrendLinePoint[] {
  const plotWidth = Math.max(width - 2 * MARGIN.side, 1)
  const plotHeight = Math.max(height - MARGIN.top - MARGIN.bottom, 1)
  const most = maxSeriesValue(points.map(({ value }) => value))
  const steps = Math.max(points.length - 1, 1)
  return points.map((point, index) => ({
    x: MARGIN.side + (index / steps) * plotWidth,
    y: MARGIN.top + plotHeight - (point.value / most) * plotHeight,
    point,
  }))
}

export function getTrendChartContentWidth(
  count: number,
  columnWidth = TREND_COLUMN_MIN_WIDTH,
): number {
  if (count <= 0) return 0
  return columnWidth * count + TREND_COLUMN_GAP * (count - 1)
}

/** Wide enough for each text under its column: amounts of millions would run into each other. */
export function getTrendColumnWidth(texts: readonly string[], fontSize: number): number {
  const widths = texts.map((text) => Math.ceil(estimateTextWidthAtMaxFont(text, fontSize)))
  return Math.max(TREND_COLUMN_MIN_WIDTH, ...widths)
}

/** What is there can be seen, however little it is. */
export function getTrendBarHeightPercent(value: number, most: number): `${number}%` {
  return value <= 0 ? '0%' : `${Math.max(8, (value / most) * 100)}%`
}

export function getSparseLabelIndices(count: number): readonly number[] {
  if (count <= 5) return Array.from({ length: Math.max(count, 0) }, (_, index) => index)
  return [0, Math.floor((count - 1) / 2), count - 1]
}

export function isDay({ label }: Pick<TrendPoint, 'label'>): boolean {
  return ISO_DAY.test(label)
}

export function formatTrendAxisLabel(label: string): string {
  return ISO_DAY.test(label) ? label.slice('2024-'.length) : label
}

export function formatTrendValue(value: number): string {
  return Number.isFinite(value) ? formatCurrencyCompact(value, { grouping: true }) : '—'
}

const MARGIN = { top: 12, bottom: 28, side: 8 }

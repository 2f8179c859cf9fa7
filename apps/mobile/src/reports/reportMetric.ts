/** How the figures of one product stand side by side. */

export interface ReportMetric {
  /** No two of a row have the same. */
  readonly label: string
  readonly value: string | number
  /** Under the value, such as the same quantity in packs. */
  readonly gloss?: string | undefined
  readonly align?: MetricAlign | undefined
}

export type MetricAlign = 'left' | 'center' | 'right'

export const REPORT_METRIC_VALUE_MAX_LINES = 2

/** From four on. An amount comes first, and is shorter than the quantities behind it. */
const WEIGHTS_OF_MANY = [0.82, 1.25, 1.2, 1.2]

export function reportMetricColumnLayout(
  align: MetricAlign = 'left',
  index: number,
  count: number,
) {
  const flex = count >= WEIGHTS_OF_MANY.length ? (WEIGHTS_OF_MANY[index] ?? 1) : 1
  return { flex, minWidth: 0, alignItems: ITEM_PLACES[align] } as const
}

const ITEM_PLACES = { left: 'flex-start', center: 'center', right: 'flex-end' } as const

/** How the answers of the rules look. */

import { buildMetricsCardPayload, computeCompareDeltaPercent } from '@corvane/shared/ai'
import { formatCurrencyCompact, formatQuantityDisplay } from '@corvane/shared/money'
import type { AnswerTools } from '../model'

type Tools = Pick<AnswerTools, 'show' | 'say'>

export function yuan(amount: number): string {
  return formatCurrencyCompact(amount, { grouping: true })
}

export function pieces(count: number): string {
  return formatQuantityDisplay(count, { grouping: true })
}

export function showMetrics(
  tools: Tools,
  title: string,
  figures: Readonly<Record<string, string>>,
): void {
  const metrics = Object.entries(figures).map(([label, value]) => ({ label, value }))
  tools.show({ cardType: 'metrics', title, payload: buildMetricsCardPayload({ metrics }) })
}

export interface Comparison {
  readonly title: string
  readonly baselineLabel: string
  readonly currentLabel: string
  readonly figures: readonly (readonly [
    label: string,
    baseline: number,
    current: number,
    write: (figure: number) => string,
  ])[]
}

export function showComparison(tools: Tools, { figures, title, ...labels }: Comparison): void {
  const compareMetrics = figures.map(([label, baseline, current, write]) => ({
    label,
    baseline: write(baseline),
    current: write(current),
    deltaPercent: computeCompareDeltaPercent(baseline, current),
  }))
  const payload = buildMetricsCardPayload({ ...labels, compareMetrics })
  tools.show({ cardType: 'metrics', title, payload })
}

/** Each row as texts, by the headings of their columns. */
export function showTable(
  tools: Tools,
  title: string,
  rows: readonly Readonly<Record<string, string>>[],
): void {
  const [first] = rows
  if (!first) {
    tools.say(`${title}：没有记录。`)
    return
  }
  const columns = Object.keys(first).map((label) => ({ key: label, label }))
  tools.show({ cardType: 'list', title, payload: { variant: 'rows', columns, rows } })
}

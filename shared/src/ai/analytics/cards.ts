/** Turns the arguments of the card tools into what the cards show. */

import { resolveAnalyticsDisplayLabel } from './columns'
import { computeCompareDeltaPercent, formatAnalyticsCardScalar } from './figures'
import type {
  AnalyticsCardScalar,
  ChartCardPayload,
  InsightCardPayload,
  ListCardPayload,
  MetricsCardPayload,
} from './payloads'

/**
 * Each of these picks one member of the union by its `variant`, so a field added to the schema
 * reaches the arguments without being repeated here.
 */
type RowsCard = Extract<ListCardPayload, { variant: 'rows' }>
type RankedCard = Extract<ListCardPayload, { variant: 'ranked' }>
type DocumentCard = Extract<ListCardPayload, { variant: 'document' }>

/**
 * The model gives a comparison flat, as two period labels and one list; the builder nests it into
 * the single group of the payload.
 */
export interface MetricsCardArgs
  extends Pick<MetricsCardPayload, 'summary' | 'footnote' | 'metrics'> {
  readonly baselineLabel?: string | undefined
  readonly currentLabel?: string | undefined
  readonly compareMetrics?: readonly ComparedMetric[] | undefined
}

/** One record for all variants, as the model fills it in. */
export type ListCardArgs = { readonly variant: ListCardPayload['variant'] } & LeftOut<
  Omit<RowsCard, 'variant'> & Omit<RankedCard, 'variant'> & Omit<DocumentCard, 'variant'>
>

/** Any of the fields may be missing. */
type LeftOut<Fields> = { readonly [Name in keyof Fields]?: Fields[Name] | undefined }

interface ComparedMetric {
  readonly label: string
  readonly baseline: AnalyticsCardScalar
  readonly current: AnalyticsCardScalar
  /**
   * Worked out from the two figures when it is absent or blank.
   */
  readonly deltaPercent?: string | undefined
  readonly tone?: string | undefined
}

/**
 * Both parts may appear on one card. An empty list is left out instead of being stored, so a card
 * without figures has neither `metrics` nor `groups`.
 */
export function buildMetricsCardPayload(args: MetricsCardArgs): MetricsCardPayload {
  // The default names apply only to an undefined label; a blank one is trimmed to an empty text.
  const { metrics, compareMetrics, baselineLabel = '基准', currentLabel = '当前' } = args
  const payload: MetricsCardPayload = frameTexts(args)
  if (metrics?.length) {
    payload.metrics = metrics.map(({ label, value, tone }) => ({
      label: metricLabel(label),
      value: formatAnalyticsCardScalar(value),
      tone: shownText(tone),
    }))
  }
  if (compareMetrics?.length) {
    payload.groups = [
      {
        baselineLabel: baselineLabel.trim(),
        currentLabel: currentLabel.trim(),
        metrics: compareMetrics.map(comparedMetric),
      },
    ]
  }
  return payload
}

/**
 * Only the fields of the chosen variant are copied, because the arguments may carry fields of the
 * other two. Required fields that weren't given become an empty list or an empty text.
 */
export function buildListCardPayload(args: ListCardArgs): ListCardPayload {
  switch (args.variant) {
    case 'rows':
      return {
        variant: 'rows',
        ...frameTexts(args),
        columns: args.columns?.map(({ key, label, align }) => ({
          key: key.trim(),
          label: resolveAnalyticsDisplayLabel(key.trim(), label),
          align,
        })),
        rows: args.rows ?? [],
      }
    case 'ranked':
      return { variant: 'ranked', ...frameTexts(args), items: (args.items ?? []).map(rankedItem) }
    case 'document':
      return {
        variant: 'document',
        ...frameTexts(args),
        billNo: args.billNo?.trim() ?? '',
        billDate: shownText(args.billDate),
        partnerName: shownText(args.partnerName),
        amountLabel: shownText(args.amountLabel),
        amount: shownText(args.amount),
        details: shownTexts(args.details),
      }
  }
}

/**
 * The values stay numbers, unlike those of metrics, since the payload's series takes nothing else.
 */
export function buildChartCardPayload(args: ChartCardPayload): ChartCardPayload {
  return {
    kind: args.kind,
    ...frameTexts(args),
    series: args.series.map(({ label, value, color }) => ({
      label: label.trim(),
      value,
      color: shownText(color),
    })),
  }
}

/**
 * `summary` is set after the spread because it is required here: an empty one must still be
 * present, and `frameTexts` would leave it out. The ids of the evidence are passed on untrimmed.
 */
export function buildInsightCardPayload(args: InsightCardPayload): InsightCardPayload {
  const { evidenceArtifactIds } = args
  return {
    ...frameTexts(args),
    summary: args.summary.trim(),
    evidenceArtifactIds: evidenceArtifactIds?.length ? evidenceArtifactIds : undefined,
    recommendations: shownTexts(args.recommendations),
    caveats: shownTexts(args.caveats),
  }
}

/**
 * The change is computed from the raw figures. Their formatted texts wouldn't do: 12000 becomes
 * '12,000', which can't be read back as a number.
 */
function comparedMetric({ label, baseline, current, deltaPercent, tone }: ComparedMetric) {
  return {
    label: metricLabel(label),
    baseline: formatAnalyticsCardScalar(baseline),
    current: formatAnalyticsCardScalar(current),
    deltaPercent: shownText(deltaPercent) ?? computeCompareDeltaPercent(baseline, current),
    tone: shownText(tone),
  }
}

/**
 * `severity` is the one text that isn't trimmed; only an empty one turns into undefined.
 */
function rankedItem(item: RankedCard['items'][number]): RankedCard['items'][number] {
  return {
    id: item.id.trim(),
    title: item.title.trim(),
    subtitle: shownText(item.subtitle),
    metric: shownText(item.metric),
    trailing: shownText(item.trailing),
    severity: item.severity || undefined,
  }
}

/**
 * The label serves as its own key, because a metric has no column behind it: 'salesAmount' becomes
 * 销售额, and an unknown name is shown as given.
 */
function metricLabel(label: string): string {
  return resolveAnalyticsDisplayLabel(label.trim(), label)
}

/**
 * Spreading an undefined or empty text adds nothing, so the field is then absent from the card. A
 * text of blanks does count as given and ends up empty.
 */
function frameTexts({ summary, footnote }: Pick<MetricsCardPayload, 'summary' | 'footnote'>) {
  return {
    ...(summary && { summary: summary.trim() }),
    ...(footnote && { footnote: footnote.trim() }),
  }
}

/**
 * `||` rather than `??`, so that a text of blanks becomes undefined too.
 */
function shownText(text: string | undefined): string | undefined {
  return text?.trim() || undefined
}

/**
 * An empty or absent list gives undefined; otherwise blank entries are dropped, so [' ', '两件']
 * becomes ['两件'].
 */
function shownTexts(texts: readonly string[] | undefined): string[] | undefined {
  return texts?.length ? texts.map((text) => text.trim()).filter((text) => text !== '') : undefined
}

/** What the four display cards hold when they are shown. */

import { z } from 'zod'
import { extra, extraText, listOf } from '../cardFields'

/**
 * Figures may arrive already written, such as '12,000', so texts are accepted next to numbers.
 */
const scalar = z.union([z.string(), z.number()])

/** Text above and below the card's body. */
const frame = { summary: extraText, footnote: extraText }

const metricSchema = z.object({
  label: z.string(),
  value: scalar,
  /** "positive", "negative" and "warning" have colours; anything else is neutral. */
  tone: extraText,
})

/**
 * A change given as a number is turned into text; one of another type is dropped, and the metric
 * stays valid without it.
 */
const comparedMetricSchema = z.object({
  label: z.string(),
  baseline: scalar,
  current: scalar,
  deltaPercent: extraText,
  tone: extraText,
})

/**
 * Nothing here is an extra: a group that lacks a label or its list is invalid.
 */
const comparisonGroupSchema = z.object({
  baselineLabel: z.string(),
  currentLabel: z.string(),
  metrics: listOf(comparedMetricSchema),
})

/**
 * The whole list is the extra, not its elements. One metric with a bad label therefore drops all
 * of `metrics`, while the card still parses with its texts and groups.
 */
export const metricsCardPayloadSchema = z.object({
  ...frame,
  metrics: extra(listOf(metricSchema)),
  groups: extra(listOf(comparisonGroupSchema)),
})

/**
 * A wrong `align` is forgiven, a wrong `key` or `label` isn't.
 */
const columnSchema = z.object({
  key: z.string(),
  label: z.string(),
  align: extra(z.enum(['left', 'right', 'center'])),
})

const rankedItemSchema = z.object({
  id: z.string(),
  title: z.string(),
  subtitle: extraText,
  /** Shown at the item's end; `trailing` takes its place when there is none. */
  metric: extraText,
  trailing: extraText,
  severity: extraText,
})

/**
 * `variant` decides which object applies, and an unknown one fails. `columns` may be absent but,
 * unlike an extra, fails the card when malformed. Cells are text, number or null, so booleans must
 * be rewritten before they get here.
 */
export const listCardPayloadSchema = z.discriminatedUnion('variant', [
  z.object({
    variant: z.literal('rows'),
    ...frame,
    columns: listOf(columnSchema).optional(),
    rows: listOf(z.record(z.string(), scalar.nullable())),
  }),
  z.object({ variant: z.literal('ranked'), ...frame, items: listOf(rankedItemSchema) }),
  z.object({
    variant: z.literal('document'),
    ...frame,
    billNo: z.string(),
    billDate: extraText,
    partnerName: extraText,
    amountLabel: extraText,
    amount: extraText,
    details: extra(listOf(z.string())),
  }),
])

/**
 * One point whose value isn't a number fails the whole chart, as `series` isn't an extra.
 */
export const chartCardPayloadSchema = z.object({
  kind: z.enum(['line', 'bar', 'pie']),
  ...frame,
  series: listOf(z.object({ label: z.string(), value: z.number(), color: extraText })),
})

/**
 * Doesn't use the shared frame, because the summary is the body of this card and has to be
 * present.
 */
export const insightCardPayloadSchema = z.object({
  summary: z.string(),
  footnote: extraText,
  /** Earlier cards that the insight rests on. */
  evidenceArtifactIds: extra(listOf(z.string())),
  recommendations: extra(listOf(z.string())),
  caveats: extra(listOf(z.string())),
})

export type AnalyticsCardScalar = z.infer<typeof scalar>
export type MetricsCardPayload = z.infer<typeof metricsCardPayloadSchema>
export type ListCardPayload = z.infer<typeof listCardPayloadSchema>
export type ChartCardPayload = z.infer<typeof chartCardPayloadSchema>
export type InsightCardPayload = z.infer<typeof insightCardPayloadSchema>

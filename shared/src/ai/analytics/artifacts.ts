/** The cards that an answer of the analytics assistant left behind, and whether they can be shown. */

import type { z } from 'zod'
import { isPlainRecord } from '../../records/keyCase'
import {
  type DecisionCardPayload,
  decisionCardPayloadSchema,
  validateDecisionCardPayload,
} from '../decisionCard'
import {
  validateChartCardInput,
  validateInsightCardInput,
  validateListCardInput,
  validateMetricsCardInput,
} from './cardChecks'
import { normalizeListRowsPayload } from './columns'
import {
  type ChartCardPayload,
  chartCardPayloadSchema,
  type InsightCardPayload,
  insightCardPayloadSchema,
  type ListCardPayload,
  listCardPayloadSchema,
  type MetricsCardPayload,
  metricsCardPayloadSchema,
} from './payloads'

export const ANALYTICS_DISPLAY_ARTIFACT_TYPES = ['metrics', 'list', 'chart', 'insight'] as const
export const ANALYTICS_INTERACTIVE_ARTIFACT_TYPES = ['decision'] as const
export const ANALYTICS_PRODUCTION_ARTIFACT_TYPES = [
  ...ANALYTICS_DISPLAY_ARTIFACT_TYPES,
  ...ANALYTICS_INTERACTIVE_ARTIFACT_TYPES,
] as const

export type AnalyticsArtifactType = (typeof ANALYTICS_PRODUCTION_ARTIFACT_TYPES)[number]

export interface AnalyticsArtifact {
  readonly cardType: string
  readonly title: string
  readonly payload: unknown
}

export interface AnalyticsCardPayloads {
  readonly metrics: MetricsCardPayload
  readonly list: ListCardPayload
  readonly chart: ChartCardPayload
  readonly insight: InsightCardPayload
  readonly decision: DecisionCardPayload
}

export interface CoercedCardPayload<Payload> {
  /** What to show; missing exactly when there are errors. */
  readonly payload?: Payload
  readonly validationErrors: readonly string[]
}

export function isAnalyticsProductionArtifactType(
  cardType: string,
): cardType is AnalyticsArtifactType {
  return Object.hasOwn(CARD_READERS, cardType)
}

/**
 * Reads a card's payload as it arrived, or as it was read before. Extras that can't be shown are left
 * out; what the card is about is never mended: a guessed figure would look like the shop's own.
 */
export function coerceAnalyticsCardPayload<Type extends AnalyticsArtifactType>(
  cardType: Type,
  payload: unknown,
): CoercedCardPayload<AnalyticsCardPayloads[Type]> {
  return CARD_READERS[cardType](payload)
}

export function isRenderableAnalyticsArtifact({
  cardType,
  payload,
}: Pick<AnalyticsArtifact, 'cardType' | 'payload'>): boolean {
  return (
    isAnalyticsProductionArtifactType(cardType) &&
    coerceAnalyticsCardPayload(cardType, payload).validationErrors.length === 0
  )
}

/** Stands for the cards of a turn in the history that goes back to the model. */
export function summarizeArtifactTitles(
  artifacts: readonly Pick<AnalyticsArtifact, 'title'>[],
): string {
  const titles = artifacts.map(({ title }) => title.trim()).filter((title) => title !== '')
  return titles.length === 0 ? '[已展示分析卡片]' : `[分析卡片] ${titles.join('；')}`
}

type CardReader<Payload> = (payload: unknown) => CoercedCardPayload<Payload>

const readList = cardReader('list', validateListCardInput, listCardPayloadSchema)

const CARD_READERS: {
  readonly [Type in AnalyticsArtifactType]: CardReader<AnalyticsCardPayloads[Type]>
} = {
  metrics: cardReader('metrics', validateMetricsCardInput, metricsCardPayloadSchema),
  list: (payload) => {
    const isTable = isPlainRecord(payload) && payload.variant === 'rows'
    return readList(isTable ? normalizeListRowsPayload(payload) : payload)
  },
  chart: cardReader('chart', validateChartCardInput, chartCardPayloadSchema),
  insight: cardReader('insight', validateInsightCardInput, insightCardPayloadSchema),
  decision: cardReader('decision', validateDecisionCardPayload, decisionCardPayloadSchema),
}

function cardReader<Payload>(
  cardType: AnalyticsArtifactType,
  validate: (payload: unknown) => readonly string[],
  shown: z.ZodType<Payload>,
): CardReader<Payload> {
  return (payload) => {
    const faults = validate(payload)
    if (faults.length > 0) return { validationErrors: faults }
    const read = shown.safeParse(payload)
    if (read.success) return { payload: read.data, validationErrors: [] }
    const places = read.error.issues.map(({ path }) => [cardType, ...path].join('.'))
    return { validationErrors: places.map((place) => `${place} 格式不正确`) }
  }
}

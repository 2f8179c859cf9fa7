/** The tools by which a language model shows figures as cards: what it sends is checked before anybody sees it. */

import {
  type AnalyticsCardPayloads,
  buildAnalyticsCardToolValidationHint,
  buildChartCardPayload,
  buildInsightCardPayload,
  buildListCardPayload,
  buildMetricsCardPayload,
  coerceAnalyticsCardPayload,
} from '@corvane/shared/ai'
import { z } from 'zod'

/**
 * A union with one member per card type, so testing `cardType` also tells TypeScript which payload
 * is there.
 */
export type AssistantCard = {
  readonly [Type in keyof AnalyticsCardPayloads]: {
    readonly cardType: Type
    readonly title: string
    readonly payload: AnalyticsCardPayloads[Type]
  }
}[keyof AnalyticsCardPayloads]

export interface CardTool {
  readonly name: string
  readonly parameters: object
  /** The card, or what is wrong with it in words for the model. */
  read(given: unknown): AssistantCard | string
}

const text = z.string().optional()
const scalar = z.union([z.string(), z.number()])
/**
 * Spread first into the schemas below, so a later field of the same name replaces it: that is how
 * an insight must have a summary while the others may go without.
 */
const frame = { title: z.string().min(1), summary: text, footnote: text }

const metricsArgs = z.object({
  ...frame,
  metrics: z.array(z.object({ label: z.string(), value: scalar, tone: text })).optional(),
  baselineLabel: text,
  currentLabel: text,
  compareMetrics: z
    .array(
      z.object({
        label: z.string(),
        baseline: scalar,
        current: scalar,
        deltaPercent: text,
        tone: text,
      }),
    )
    .optional(),
})

/**
 * One flat schema for three variants; which fields belong to which variant isn't checked at this
 * step. A cell may be null, for a table with gaps.
 */
const listArgs = z.object({
  ...frame,
  variant: z.enum(['rows', 'ranked', 'document']),
  columns: z
    .array(
      z.object({
        key: z.string(),
        label: z.string(),
        align: z.enum(['left', 'right', 'center']).optional(),
      }),
    )
    .optional(),
  rows: z.array(z.record(z.string(), scalar.nullable())).optional(),
  items: z
    .array(
      z.object({
        id: z.string(),
        title: z.string(),
        subtitle: text,
        metric: text,
        trailing: text,
        severity: text,
      }),
    )
    .optional(),
  billNo: text,
  billDate: text,
  partnerName: text,
  amountLabel: text,
  amount: text,
  details: z.array(z.string()).optional(),
})

const chartArgs = z.object({
  ...frame,
  kind: z.enum(['line', 'bar', 'pie']),
  series: z.array(z.object({ label: z.string(), value: z.number(), color: text })),
})

const insightArgs = z.object({
  ...frame,
  summary: z.string(),
  recommendations: z.array(z.string()).optional(),
  caveats: z.array(z.string()).optional(),
  evidenceArtifactIds: z.array(z.string()).optional(),
})

/**
 * With fewer than two items there would be nothing to choose, so the schema refuses them.
 */
const decisionArgs = z.object({
  title: frame.title,
  items: z.array(z.object({ id: z.string(), label: z.string(), subtitle: text })).min(2),
})

/** Asks the user: whoever has called it waits for the answer. */
export const DECISION_TOOL = 'presentDecision'

/**
 * `presentList` may answer with a metrics card: `singleRow` goes first and gives undefined when it
 * doesn't apply. Read the type from the card, then, and not from the tool's name.
 */
export const CARD_TOOLS: readonly CardTool[] = [
  cardTool('presentMetrics', 'metrics', metricsArgs, (args) => metricsCard(args)),
  cardTool('presentList', 'list', listArgs, (args) => singleRow(args) ?? listCard(args)),
  cardTool('presentChart', 'chart', chartArgs, (args) => {
    return { cardType: 'chart', title: args.title, payload: buildChartCardPayload(args) }
  }),
  cardTool('presentInsight', 'insight', insightArgs, (args) => {
    return { cardType: 'insight', title: args.title, payload: buildInsightCardPayload(args) }
  }),
  cardTool(DECISION_TOOL, 'decision', decisionArgs, ({ title, items }) => {
    return { cardType: 'decision', title, payload: { mode: 'select', items } }
  }),
]

/**
 * Two checks in a row: the schema judges the model's arguments, and the shared check the payload
 * built from them. The type parameter ties `build` to the schema, so it is only given arguments
 * that were parsed.
 */
function cardTool<Args>(
  name: string,
  cardType: string,
  schema: z.ZodType<Args>,
  build: (args: Args) => AssistantCard,
): CardTool {
  // Ends with the hint on the tool's own card type, so that the model can correct its call.
  const refuse = (faults: readonly string[]) =>
    [...faults, buildAnalyticsCardToolValidationHint(cardType)].join('；')
  return {
    name,
    parameters: z.toJSONSchema(schema),
    read(given) {
      const args = schema.safeParse(given)
      if (!args.success) {
        // A missing label in the first figure is reported as `metrics.0.label`, followed by the
        // message.
        return refuse(args.error.issues.map(({ path, message }) => `${path.join('.')} ${message}`))
      }
      const card = build(args.data)
      // Goes by the type of the card, which can differ from the tool's. Only the errors are taken
      // from the result: the card goes out with the payload as built.
      const { validationErrors } = coerceAnalyticsCardPayload(card.cardType, card.payload)
      return validationErrors.length > 0 ? refuse(validationErrors) : card
    },
  }
}

function metricsCard(args: z.infer<typeof metricsArgs>): AssistantCard {
  return { cardType: 'metrics', title: args.title, payload: buildMetricsCardPayload(args) }
}

function listCard({ title, ...args }: z.infer<typeof listArgs>): AssistantCard {
  return { cardType: 'list', title, payload: buildListCardPayload(args) }
}

/** A table with one row reads better as figures. */
function singleRow({
  variant,
  columns = [],
  rows = [],
  ...frameTexts
}: z.infer<typeof listArgs>): AssistantCard | undefined {
  const [row] = rows
  if (variant !== 'rows' || rows.length !== 1 || !row || columns.length === 0) return undefined
  // A null or absent cell becomes a dash, while 0 and empty text stay, as `??` gives way to null
  // and undefined only. Columns `color` and `pieces` with the row `{ pieces: 3 }` give a dash and
  // 3.
  const metrics = columns.map(({ key, label }) => ({ label, value: row[key] ?? '—' }))
  return metricsCard({ ...frameTexts, metrics })
}

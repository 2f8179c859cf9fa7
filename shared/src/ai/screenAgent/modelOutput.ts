/** The one record in which the language model answers, and what can be said of an answer that is refused. */

import { z } from 'zod'
import { isPlainRecord, type PlainRecord } from '../../records/keyCase'
import { checkModelValue, type ModelValueIssue, typeNameOf } from './modelValue'
import { filledTextSchema } from './productLineValues'
import { screenAgentSetValueSchema, screenAgentTapSchema } from './protocol'
import { SCREEN_AGENT_TOOL_NAMES } from './toolNames'

export const screenAgentStepSchema = z.discriminatedUnion('op', [
  screenAgentTapSchema.strict(),
  screenAgentSetValueSchema.strict(),
  z.strictObject({
    op: z.literal('invoke'),
    toolName: z.enum(SCREEN_AGENT_TOOL_NAMES),
    args: z.record(z.string(), z.unknown()).refine(holdsOnlyJson),
  }),
])

/** Several intents and questions may share a group: one wish of the user. */
const origin = { groupRef: filledTextSchema, sourceText: filledTextSchema }

const intentSchema = z.strictObject({
  result: z.literal('intent'),
  intents: z.array(z.strictObject({ ...origin, operation: screenAgentStepSchema })),
  clarifications: z.array(z.strictObject({ ...origin, question: filledTextSchema })),
})

/** Not trimmed: a choice is known by its id as it was written. */
const verbatimText = z.string().min(1)

/** Changes nothing by itself, so unknown fields are dropped and not refused. */
const decisionSchema = z.object({
  result: z.literal('decision'),
  decision: z.object({
    mode: z.literal('select'),
    title: z.string().optional(),
    items: z
      .array(z.object({ id: verbatimText, label: verbatimText, subtitle: z.string().optional() }))
      .min(1),
  }),
})

export const screenAgentModelOutputSchema = z.discriminatedUnion('result', [
  intentSchema,
  decisionSchema,
])

export type ScreenAgentModelOutput = Readonly<z.infer<typeof screenAgentModelOutputSchema>>
export type ScreenAgentModelOutputKind = ScreenAgentModelOutput['result']

export const SCREEN_AGENT_MODEL_OUTPUT_KINDS: readonly ScreenAgentModelOutputKind[] = [
  'intent',
  'decision',
]

export const SCREEN_AGENT_EMPTY_INTENT_OUTPUT = JSON.stringify({
  result: 'intent',
  intents: [],
  clarifications: [],
})

export type ScreenAgentModelOutputDiagnosis =
  | { readonly kind: 'null' }
  | { readonly kind: 'non_object'; readonly receivedType: string }
  | {
      readonly kind: 'schema_invalid'
      readonly topLevelKeys: readonly string[]
      readonly unknownTopLevelKeyCount: number
      readonly issues: readonly Pick<ModelValueIssue, 'code' | 'path'>[]
    }

const KNOWN_TOP_LEVEL_KEYS: readonly string[] = [
  'result',
  'intents',
  'clarifications',
  'decision',
  'steps',
]

const DIAGNOSED_ISSUE_LIMIT = 8

export function screenAgentResultToken(kind: ScreenAgentModelOutputKind): string {
  return `result=${kind}`
}

export function parseScreenAgentModelOutput(value: unknown): ScreenAgentModelOutput | null {
  return screenAgentModelOutputSchema.safeParse(value).data ?? null
}

/** Goes into logs: it holds no value of the output and no name that the model invented. */
export function diagnoseScreenAgentModelOutput(value: unknown): ScreenAgentModelOutputDiagnosis {
  if (value === null || value === undefined) return { kind: 'null' }
  if (!isPlainRecord(value)) return { kind: 'non_object', receivedType: typeNameOf(value) }
  const checked = checkModelValue(screenAgentModelOutputSchema, value)
  if (checked.ok) return schemaDiagnosis({}, [])
  return schemaDiagnosis(value, checked.issues)
}

function schemaDiagnosis(
  output: PlainRecord,
  issues: readonly ModelValueIssue[],
): ScreenAgentModelOutputDiagnosis {
  const keys = Object.keys(output)
  const topLevelKeys = keys.filter((key) => KNOWN_TOP_LEVEL_KEYS.includes(key)).sort()
  return {
    kind: 'schema_invalid',
    topLevelKeys,
    unknownTopLevelKeyCount: keys.length - topLevelKeys.length,
    issues: issues.slice(0, DIAGNOSED_ISSUE_LIMIT).map(({ code, path }) => ({ code, path })),
  }
}

/** Walks without recursion: an output may be nested deeper than the call stack. */
function holdsOnlyJson(args: PlainRecord): boolean {
  const unseen: unknown[] = [args]
  while (unseen.length > 0) {
    const value = unseen.pop()
    if (Array.isArray(value) || isPlainRecord(value)) {
      for (const part of Object.values(value)) unseen.push(part)
    } else if (!isJsonScalar(value)) {
      return false
    }
  }
  return true
}

function isJsonScalar(value: unknown): boolean {
  return (
    value === null ||
    typeof value === 'string' ||
    typeof value === 'boolean' ||
    Number.isFinite(value)
  )
}

/** What the conversation keeps of the agent's side: JSON texts that tell of decisions and of steps carried out. */

import { z } from 'zod'
import { isPlainRecord, type PlainRecord } from '../../records/keyCase'
import { parseStoredJson } from '../../records/storedJson'
import type { ScreenAgentAppliedEffect } from './lineRefs'
import { SCREEN_AGENT_INTERRUPTED_ERROR, type ScreenAgentStep } from './protocol'

/**
 * The status decides the shape: only a run that stopped early has failedAt and error. Both kinds
 * list the effects applied, which for a stopped run may be none.
 */
export type ScreenAgentStepsOutcome =
  | { readonly status: 'completed'; readonly applied: readonly ScreenAgentAppliedEffect[] }
  | {
      readonly status: 'failed' | 'cancelled'
      /** The step at which the run stopped. */
      readonly failedAt: number
      /**
       * Must not be empty, or buildScreenAgentStepsMessage throws.
       */
      readonly error: string
      readonly applied: readonly ScreenAgentAppliedEffect[]
    }

/**
 * The builder writes this list each time, yet reading accepts a message without it. Within an
 * effect a key may be missing but not null.
 */
const appliedSchema = z
  .array(
    z.object({
      stepIndex: z.number(),
      itemId: z.string().optional(),
      label: z.string().optional(),
    }),
  )
  .optional()

/**
 * Without an execution the message is still valid and simply tells of no outcome. A failed or
 * cancelled one needs both failedAt and error.
 */
const stepsMessageSchema = z.object({
  result: z.literal('steps'),
  /** Unchecked when read: `parseScreenAgentSteps` tells whether they can be used. */
  steps: z.array(z.unknown()),
  execution: z
    .discriminatedUnion('status', [
      z.object({ status: z.literal('completed'), applied: appliedSchema }),
      z.object({
        status: z.enum(['failed', 'cancelled']),
        failedAt: z.number(),
        error: z.string(),
        applied: appliedSchema,
      }),
    ])
    .optional(),
})

export type ScreenAgentStepsMessage = Readonly<z.infer<typeof stepsMessageSchema>>

export function buildScreenAgentStepsMessage(
  steps: readonly ScreenAgentStep[],
  outcome: ScreenAgentStepsOutcome,
): ScreenAgentStepsMessage {
  // Copies the list, so that later additions to the caller's array do not reach the message; the
  // effects themselves are shared.
  const applied = [...outcome.applied]
  if (outcome.status === 'completed') {
    return { result: 'steps', steps: [...steps], execution: { status: 'completed', applied } }
  }
  const { status, failedAt, error } = outcome
  // The type cannot rule out an empty string, so it is caught here before such a record is stored.
  if (error === '') throw new Error('failed execution requires failedAt and error')
  return { result: 'steps', steps: [...steps], execution: { status, failedAt, error, applied } }
}

/**
 * Gives back the very object it was handed, not a parsed copy, or null when the shape is wrong.
 */
export function parseScreenAgentStepsMessage(value: unknown): ScreenAgentStepsMessage | null {
  return isStepsMessage(value) ? value : null
}

/**
 * Missing text, broken JSON and JSON that is no object all give null, so callers need no error
 * handling of their own.
 */
export function parseAssistantJsonContent(text: string | null | undefined): PlainRecord | null {
  const value = parseStoredJson(text)
  return isObject(value) ? value : null
}

export function isPendingDecisionAssistantContent(text: string | null | undefined): boolean {
  const content = parseAssistantJsonContent(text)
  if (content?.result !== 'decision') return false
  const { execution } = content
  // Only the status "cancelled" closes a decision here. A missing execution, one that is no
  // record, or one with another status leaves it pending.
  return !isPlainRecord(execution) || execution.status !== 'cancelled'
}

export function buildDecisionCancelledAssistantContent(): string {
  // This status is what isPendingDecisionAssistantContent looks for; change the two together.
  const execution = { status: 'cancelled', error: SCREEN_AGENT_INTERRUPTED_ERROR }
  return JSON.stringify({ result: 'decision', execution })
}

function isStepsMessage(value: unknown): value is ScreenAgentStepsMessage {
  return stepsMessageSchema.safeParse(value).success
}

function isObject(value: unknown): value is PlainRecord {
  return typeof value === 'object' && value !== null
}

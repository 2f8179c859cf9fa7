/** The picture of a screen that goes to the language model, with an id that changes whenever the screen does. */

import { z } from 'zod'
import { fnv1a } from '../../sync/protocol/fnv1a'
import { canonicalJson } from './canonicalJson'
import { SCREEN_AGENT_CONTEXT_SCHEMAS, type ScreenAgentPageContext } from './contexts'
import {
  SCREEN_AGENT_PROTOCOL_VERSION,
  SCREEN_AGENT_SCREEN_IDS,
  type ScreenAgentScreenId,
  unregisteredScreenError,
} from './protocol'
import { isScreenAgentScreenId, screenAllowsTool } from './screens'

const filledText = z.string().min(1)

const operableSchema = z.strictObject({
  /** A path such as "cart/lines/42/qty". */
  targetRef: filledText,
  type: z.enum(['button', 'input']),
  label: filledText,
  lineRef: filledText.optional(),
  aliases: z.array(z.string()).optional(),
  value: z.union([z.string(), z.number(), z.boolean(), z.null()]).optional(),
  enabled: z.boolean().optional(),
})

export const screenAgentPageSnapshotSchema = z.strictObject({
  context: z.unknown(),
  operables: z.array(operableSchema),
  toolNames: z.array(filledText),
})

/** One control of the screen that a step may act on. */
export type ScreenAgentOperable = Readonly<z.infer<typeof operableSchema>>

export interface ScreenAgentPageSnapshot<Context = ScreenAgentPageContext> {
  readonly context: Context
  readonly operables: readonly ScreenAgentOperable[]
  readonly toolNames: readonly string[]
}

export interface ScreenAgentRequestPayload {
  readonly protocolVersion: typeof SCREEN_AGENT_PROTOCOL_VERSION
  readonly screenId: ScreenAgentScreenId
  readonly snapshotId: string
  readonly snapshot: ScreenAgentPageSnapshot
}

const [firstScreenId, ...otherScreenIds] = SCREEN_AGENT_SCREEN_IDS

export const screenAgentRequestPayloadSchema: z.ZodType<ScreenAgentRequestPayload> =
  z.discriminatedUnion('screenId', [
    payloadSchemaOf(firstScreenId),
    ...otherScreenIds.map(payloadSchemaOf),
  ])

/** Throws when the screen describes itself wrongly: a fault of its builder, never of the user. */
export function normalizeScreenAgentPageSnapshot(
  screenId: string,
  { context, operables, toolNames }: ScreenAgentPageSnapshot<unknown>,
): ScreenAgentPageSnapshot {
  if (!isScreenAgentScreenId(screenId)) throw unregisteredScreenError(screenId)
  const parsedContext = SCREEN_AGENT_CONTEXT_SCHEMAS[screenId].parse(context)
  assertDistinctTargetRefs(operables)
  const sortedToolNames = [...new Set(toolNames)].sort()
  const refused = sortedToolNames.find((toolName) => !screenAllowsTool(screenId, toolName))
  if (refused !== undefined) throw new Error(`tool_not_allowed_on_screen:${screenId}:${refused}`)
  return { context: parsedContext, operables, toolNames: sortedToolNames }
}

/**
 * Local dependencies are state that the model isn't shown but that its answer depends on: they
 * change the snapshot id and stay on the device.
 */
export function buildScreenAgentRequestPayload(
  screenId: ScreenAgentScreenId,
  pageSnapshot: ScreenAgentPageSnapshot<unknown>,
  localDependencies?: unknown,
): ScreenAgentRequestPayload {
  const snapshot = normalizeScreenAgentPageSnapshot(screenId, pageSnapshot)
  const hash = fnv1a(canonicalJson({ screenId, snapshot, localDependencies }))
  return {
    protocolVersion: SCREEN_AGENT_PROTOCOL_VERSION,
    screenId,
    snapshotId: `sa1_${hash.toString(16).padStart(8, '0')}`,
    snapshot,
  }
}

function payloadSchemaOf(screenId: ScreenAgentScreenId) {
  return z.strictObject({
    protocolVersion: z.literal(SCREEN_AGENT_PROTOCOL_VERSION),
    screenId: z.literal(screenId),
    snapshotId: filledText,
    snapshot: z.strictObject({
      ...screenAgentPageSnapshotSchema.shape,
      context: SCREEN_AGENT_CONTEXT_SCHEMAS[screenId],
    }),
  })
}

function assertDistinctTargetRefs(operables: readonly ScreenAgentOperable[]): void {
  const targetRefs = new Set([''])
  for (const { targetRef } of operables) {
    if (targetRefs.has(targetRef)) throw new Error(`duplicate_or_empty_target_ref:${targetRef}`)
    targetRefs.add(targetRef)
  }
}

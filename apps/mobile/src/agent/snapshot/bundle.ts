/** What a screen tells the agent about itself: its state, its controls and tools, and what each of them does. */

import {
  buildScreenAgentRequestPayload,
  type LineTarget,
  type ScreenAgentOperable,
  type ScreenAgentScreenId,
  type ScreenAgentToolName,
} from '@corvane/shared/ai'
import type { ScreenAgentToolResult, ToolExecution, ToolParams } from '../tools/results'

export type StepValue = string | number | boolean

/** Only a record with `ok` false tells of a failure. */
export type HandlerAnswer = unknown

export interface SnapshotHandlers {
  readonly tap: Record<string, (execution?: ToolExecution) => HandlerAnswer>
  readonly setValue: Record<string, (value: StepValue) => HandlerAnswer>
  readonly invoke: InvokeHandlers
  /** Whoever was named has prices of his own: what is said of money next is of those. */
  quoteGoods?: () => HandlerAnswer
}

export type InvokeHandler = (
  params: ToolParams,
  execution?: ToolExecution,
) => ScreenAgentToolResult | Promise<ScreenAgentToolResult>

export type InvokeHandlers = Readonly<Record<string, InvokeHandler>>

/** Made anew for every request: its handlers act on the screen as it was then. */
export interface SnapshotBundle {
  readonly context: unknown
  /** Blank until finalised. */
  readonly snapshotId: string
  readonly operables: ScreenAgentOperable[]
  readonly toolNames: readonly ScreenAgentToolName[]
  readonly lineTargets: LineTarget[]
  readonly handlers: SnapshotHandlers
}

export function createEmptySnapshotBundle(context: unknown): SnapshotBundle {
  return {
    context,
    snapshotId: '',
    operables: [],
    toolNames: [],
    lineTargets: [],
    handlers: { tap: {}, setValue: {}, invoke: {} },
  }
}

/** Throws when a control or a tool can't do what it offers: a fault of the screen's builder. */
export function finalizeSnapshotWithTools(
  bundle: SnapshotBundle,
  screenId: ScreenAgentScreenId,
  toolNames: readonly ScreenAgentToolName[],
  localDependencies?: unknown,
): SnapshotBundle {
  assertHandlersFit(bundle, toolNames)
  const complete = { ...bundle, toolNames: [...toolNames] }
  const { context, operables } = complete
  const { snapshotId, snapshot } = buildScreenAgentRequestPayload(
    screenId,
    { context, operables, toolNames: complete.toolNames },
    localDependencies,
  )
  return { ...complete, context: snapshot.context, snapshotId }
}

function assertHandlersFit(
  { operables, handlers }: SnapshotBundle,
  toolNames: readonly string[],
): void {
  const typesByRef = new Map(operables.map(({ targetRef, type }) => [targetRef, type]))
  for (const { targetRef, type } of operables) {
    const own = type === 'button' ? handlers.tap : handlers.setValue
    if (!Object.hasOwn(own, targetRef)) throw new Error(`missing_operable_handler:${targetRef}`)
  }
  for (const ref of Object.keys(handlers.tap)) {
    if (typesByRef.get(ref) !== 'button') {
      throw new Error(`orphan_or_mismatched_tap_handler:${ref}`)
    }
  }
  for (const ref of Object.keys(handlers.setValue)) {
    if (typesByRef.get(ref) !== 'input') {
      throw new Error(`orphan_or_mismatched_setValue_handler:${ref}`)
    }
  }
  for (const name of toolNames) {
    if (!Object.hasOwn(handlers.invoke, name)) throw new Error(`missing_tool_handler:${name}`)
  }
  for (const name of Object.keys(handlers.invoke)) {
    if (!toolNames.includes(name)) throw new Error(`undeclared_tool_handler:${name}`)
  }
}

import type { ScreenAgentScreenId, ScreenAgentToolName } from '@corvane/shared/ai'
import {
  finalizeSnapshotWithTools,
  type InvokeHandler,
  type InvokeHandlers,
  type SnapshotBundle,
} from './bundle'

/** The tools that one snapshot offers. A tool that can't work now stays and says why by itself. */
export interface ToolRegistry {
  readonly registerTool: (name: ScreenAgentToolName, handler: InvokeHandler) => void
  readonly buildInvokeHandlers: () => InvokeHandlers
  readonly toolNames: () => readonly ScreenAgentToolName[]
}

/** A screen that is described lacks only its tools. */
export function completeSnapshot(
  described: SnapshotBundle,
  screenId: ScreenAgentScreenId,
  registerTools: (registry: ToolRegistry) => void,
  localDependencies?: unknown,
): SnapshotBundle {
  const registry = createToolRegistry()
  registerTools(registry)
  const handlers = { ...described.handlers, invoke: registry.buildInvokeHandlers() }
  const bundle = { ...described, handlers }
  return finalizeSnapshotWithTools(bundle, screenId, registry.toolNames(), localDependencies)
}

function createToolRegistry(): ToolRegistry {
  const handlers = new Map<ScreenAgentToolName, InvokeHandler>()
  return {
    registerTool: (name, handler) => void handlers.set(name, handler),
    buildInvokeHandlers: () => Object.fromEntries(handlers),
    toolNames: () => [...handlers.keys()],
  }
}

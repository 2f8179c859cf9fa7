import type { ScreenAgentToolName } from '@corvane/shared/ai'
import type { InvokeHandler, InvokeHandlers } from './bundle'

/** The tools that one snapshot offers. A tool that can't work now stays and says why by itself. */
export interface ToolRegistry {
  readonly registerTool: (name: ScreenAgentToolName, handler: InvokeHandler) => void
  readonly buildInvokeHandlers: () => InvokeHandlers
  readonly toolNames: () => readonly ScreenAgentToolName[]
}

export function createToolRegistry(): ToolRegistry {
  const handlers = new Map<ScreenAgentToolName, InvokeHandler>()
  return {
    registerTool: (name, handler) => void handlers.set(name, handler),
    buildInvokeHandlers: () => Object.fromEntries(handlers),
    toolNames: () => [...handlers.keys()],
  }
}

/** Reads the arguments of an invoked tool: the tool receives what this returns, not what the model wrote. */

import type { z } from 'zod'
import { isPlainRecord, type PlainRecord } from '../../records/keyCase'
import { ownValue } from '../../sync/rows/ownValue'
import { checkModelValue, type ModelValueIssue } from './modelValue'
import { SCREEN_AGENT_TOOL_NAMES } from './toolNames'
import { SCREEN_AGENT_TOOLS } from './tools'

export interface InvokeParamsDiagnostic {
  readonly toolName: string
  readonly issues: readonly ModelValueIssue[]
}

/**
 * The diagnostic is there only when a schema was found and the arguments failed it; an unknown
 * tool gives a reason alone.
 */
export interface InvokeParamsRefusal {
  readonly ok: false
  readonly reason: string
  readonly diagnostic?: InvokeParamsDiagnostic
}

export type InvokeParamsResult =
  { readonly ok: true; readonly args: PlainRecord } | InvokeParamsRefusal

/**
 * Written by `invalidParamsReason` and looked for by `isInvalidInvokeParamsReason`, so both must
 * go on using this one constant.
 */
const INVALID_PARAMS_PREFIX = 'invalid_invoke_params:'

export const SCREEN_AGENT_TOOL_PARAM_SCHEMAS: Readonly<Record<string, z.ZodObject>> =
  Object.fromEntries(
    SCREEN_AGENT_TOOL_NAMES.map((toolName) => [toolName, SCREEN_AGENT_TOOLS[toolName].paramSchema]),
  )

/** Anything but a record counts as no arguments at all. */
export function parseScreenAgentInvokeParams(toolName: string, args: unknown): InvokeParamsResult {
  // The tool name comes from outside, and a plain index would also find inherited members such as
  // "constructor".
  const schema = ownValue(SCREEN_AGENT_TOOL_PARAM_SCHEMAS, toolName)
  if (!schema) return { ok: false, reason: unknownInvokeReason(toolName) }
  const checked = checkModelValue(schema, isPlainRecord(args) ? args : {})
  if (checked.ok) return { ok: true, args: checked.value }
  const { issues } = checked
  // The reason carries the first issue only, while the diagnostic keeps them all. With the detail
  // "duplicate_lineRef", the tool "removeLines" gives
  // "invalid_invoke_params:removeLines:duplicate_lineRef".
  const reason = invalidParamsReason(toolName, issues[0]?.message ?? 'invalid_params')
  return { ok: false, reason, diagnostic: { toolName, issues } }
}

/**
 * Runs the same full parse but drops the parsed arguments and the diagnostic. A caller that goes
 * on to run the tool needs `parseScreenAgentInvokeParams`, whose `args` are the schema's output.
 */
export function validateScreenAgentInvokeParams(
  toolName: string,
  args: unknown,
): { readonly ok: true } | Pick<InvokeParamsRefusal, 'ok' | 'reason'> {
  const result = parseScreenAgentInvokeParams(toolName, args)
  return result.ok ? { ok: true } : { ok: false, reason: result.reason }
}

/**
 * False for the "unknown_invoke:" reasons, which have a prefix of their own.
 */
export function isInvalidInvokeParamsReason(reason: string): boolean {
  return reason.startsWith(INVALID_PARAMS_PREFIX)
}

export function invalidParamsReason(toolName: string, detail: string): string {
  return `${INVALID_PARAMS_PREFIX}${toolName}:${detail}`
}

export function unknownInvokeReason(toolName: string): string {
  return `unknown_invoke:${toolName}`
}

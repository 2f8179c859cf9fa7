/** What is said of one product in one breath changes it in one go: all of it happens or nothing. */

import type { ScreenAgentStep } from '@corvane/shared/ai'

type Args = Readonly<Record<string, unknown>>

const TARGET = ['collectionRef', 'lineRef', 'targetIdentity']
/** Nothing when they are about different products, or contradict each other. */
export function joinConfigurations(
  before: ScreenAgentStep | undefined,
  next: ScreenAgentStep,
): ScreenAgentStep | undefined {
  const isPair = isConfiguration(before) && isConfiguration(next)
  if (!isPair || TARGET.some((key) => before.args[key] !== next.args[key])) return undefined
  const args: Record<string, unknown> = { ...before.args }
  for (const [key, value] of Object.entries(next.args)) {
    const joined = args[key] === undefined ? value : joinValues(args[key], value)
    if (joined === undefined) return undefined
    args[key] = joined
  }
  return { ...next, args }
}

function isConfiguration(
  step: ScreenAgentStep | undefined,
): step is Extract<ScreenAgentStep, { readonly op: 'invoke' }> {
  return step?.op === 'invoke' && step.toolName === 'configureProductLine'
}

/** Lists are carried out one after the other. */
function joinValues(before: unknown, next: unknown): unknown {
  if (before === next) return before
  if (Array.isArray(before) && Array.isArray(next)) return [...before, ...next]
  if (!isRecord(before) || !isRecord(next)) return undefined
  const joined: Record<string, unknown> = { ...before }
  for (const [field, value] of Object.entries(next)) {
    const both = Object.hasOwn(joined, field) ? joinValues(joined[field], value) : value
    if (both === undefined) return undefined
    joined[field] = both
  }
  return joined
}

function isRecord(value: unknown): value is Args {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** What is said of one product in one breath changes it in one go: all of it happens or nothing. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { isPlainRecord } from '@corvane/shared/records'

type Invocation = Extract<ScreenAgentStep, { readonly op: 'invoke' }>

const TARGET = ['collectionRef', 'lineRef', 'targetIdentity']
const COUNTED = 'matrixQuantities'
const ADDITIONS = ['addSalesProduct', 'addProduct', 'addExistingProduct']

/** Nothing when they are about different products, or contradict each other. */
export function joinSteps(
  before: ScreenAgentStep | undefined,
  next: ScreenAgentStep,
): ScreenAgentStep | undefined {
  if (before?.op !== 'invoke' || next.op !== 'invoke') return undefined
  if (before.toolName !== next.toolName || !areJoinable(before, next)) return undefined
  // So many in all, said twice, are no more than said once.
  const isRepeated = JSON.stringify(before.args) === JSON.stringify(next.args)
  if (isRepeated && next.args.quantityPlan !== undefined) return next
  const args = joinValues(before.args, next.args)
  return isPlainRecord(args) ? { ...next, args: { ...args } } : undefined
}

function areJoinable(before: Invocation, next: Invocation): boolean {
  const isSame = (key: string) => before.args[key] === next.args[key]
  if (next.toolName === 'configureProductLine') return TARGET.every(isSame)
  // Of goods that are added, colours and sizes may stand beside each other: a price is that of its own.
  const areCounted = [before, next].every(({ args }) => args[COUNTED] !== undefined)
  const others = Object.keys({ ...before.args, ...next.args }).filter((key) => key !== COUNTED)
  return ADDITIONS.includes(next.toolName) && areCounted && others.every(isSame)
}

/** Lists are carried out one after the other. */
function joinValues(before: unknown, next: unknown): unknown {
  if (before === next) return before
  if (Array.isArray(before) && Array.isArray(next)) return [...before, ...next]
  if (!isPlainRecord(before) || !isPlainRecord(next)) return undefined
  const joined: Record<string, unknown> = { ...before }
  for (const [field, value] of Object.entries(next)) {
    const both = Object.hasOwn(joined, field) ? joinValues(joined[field], value) : value
    if (both === undefined) return undefined
    joined[field] = both
  }
  return joined
}

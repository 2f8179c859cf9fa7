/** What no plan does without the user's yes: a model reads the names of products, and one could hold an order for it. */

import { parseScreenAgentLineRef, SCREEN_TARGETS, type ScreenAgentStep } from '@corvane/shared/ai'
import { z } from 'zod'
import type { SnapshotBundle } from '../snapshot/bundle'

export interface Consent {
  readonly title: string
  readonly summary: string
  readonly confirmLabel: string
}

const CLEARING: Consent = {
  title: '清空整个列表？',
  summary: '列表中的商品会全部移除。',
  confirmLabel: '清空',
}
const GIVING_AWAY: Consent = {
  title: '全部改成 0 元？',
  summary: '列表中所有商品的价格都会变成 0 元。',
  confirmLabel: '改成 0 元',
}

/** Nothing for steps that need none. */
export function findNeededConsent(
  steps: readonly ScreenAgentStep[],
  { lineTargets }: Pick<SnapshotBundle, 'lineTargets'>,
): Consent | undefined {
  // A plan reaches the whole list when one step says 'all', or when the lines named by its steps
  // together are as many as the list has. Two steps that each remove one line of a two-line list
  // need consent; removing the only line of a list does not, since the size must exceed 1.
  const isWholeList = (of: (step: ScreenAgentStep) => Reach) => {
    const reached = steps.map(of)
    const lines = new Set(reached.flat())
    return reached.includes('all') || (lines.size > 1 && lines.size === lineTargets.length)
  }
  // Clearing is checked first, so a plan that does both to the whole list asks about the removal.
  if (isWholeList(removedBy)) return CLEARING
  return isWholeList(givenAwayBy) ? GIVING_AWAY : undefined
}

/** Of one step: the lines that it names, or all. */
type Reach = 'all' | readonly string[]

const removalSchema = z.object({ lineRefs: z.array(z.string()) })
const pricingSchema = z.object({
  operation: z.string(),
  value: z.number(),
  target: z.object({ scope: z.string(), lineRefs: z.array(z.string()).default([]) }),
})

function removedBy(step: ScreenAgentStep): Reach {
  if (step.op === 'tap') {
    if (step.targetRef === SCREEN_TARGETS.clearCart) return 'all'
    return step.targetRef.endsWith('/delete') ? lineOf(step) : []
  }
  if (step.op !== 'invoke') return []
  if (step.toolName === 'clearCollection') return 'all'
  // Arguments of another shape give no data, and the step then counts as reaching no line.
  const removal = step.toolName === 'removeLines' && removalSchema.safeParse(step.args).data
  return removal ? removal.lineRefs : []
}

function givenAwayBy(step: ScreenAgentStep): Reach {
  if (step.op === 'setValue') {
    return step.targetRef.endsWith('/price') && Number(step.value) === 0 ? lineOf(step) : []
  }
  if (step.op !== 'invoke') return []
  const { operation, value = 1, target } = pricingSchema.safeParse(step.args).data ?? {}
  // Free means set to 0, or changed by -100 percent or less; -50 percent needs no consent.
  const isFree = operation === 'set' ? value === 0 : operation === 'percent' && value <= -100
  if (!target || !isFree) return []
  return target.scope === 'all' ? 'all' : target.lineRefs
}

function lineOf({ targetRef }: { readonly targetRef: string }): readonly string[] {
  // A ref without a line ends as [[]].flat(), which is empty and adds nothing to the count.
  return [parseScreenAgentLineRef(targetRef) ?? []].flat()
}

/** Which product line a control or a step belongs to. */

import type { ScreenAgentStep } from './protocol'

/** Of the product form, which has one product only. */
export const DRAFT_REF = 'draft'

export interface LineTarget {
  readonly lineRef: string
  /** The cart line. */
  readonly itemId: string
  readonly label: string
}

/** What a step did, as the conversation keeps it. */
export interface ScreenAgentAppliedEffect {
  readonly stepIndex: number
  readonly itemId?: string | undefined
  readonly label?: string | undefined
}

export function parseScreenAgentLineRef(targetRef: string): string | undefined {
  const encoded = /^(?:cart\/lines|rows)\/([^/]+)/.exec(targetRef)?.[1]
  if (encoded === undefined) return undefined
  try {
    return decodeURIComponent(encoded)
  } catch {
    return undefined
  }
}

export function resolveScreenAgentAppliedEffect(
  step: ScreenAgentStep,
  stepIndex: number,
  lineTargets: readonly LineTarget[],
): ScreenAgentAppliedEffect {
  const lineRef = step.op === 'invoke' ? step.args.lineRef : parseScreenAgentLineRef(step.targetRef)
  const target = lineTargets.find((line) => line.lineRef === lineRef)
  return target ? { stepIndex, itemId: target.itemId, label: target.label } : { stepIndex }
}

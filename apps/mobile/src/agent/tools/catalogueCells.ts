/*
 * Plans the matrix cells that a spoken request adds, and puts a question in place of the plan
 * where a colour or size was only assumed. The shared planner runs first; its plan is then
 * searched axis by axis, and the first gap wins.
 */
import {
  planSpokenProductMatrixAddition,
  type SpokenMatrixPlan,
  type SpokenMatrixQuestion,
  type SpokenMatrixRequest,
  spokenSpecName,
} from '@corvane/shared/recognition'

/** For goods that the catalogue has in certain colours and sizes: "M码两件" of several colours asks in which. */
export function planCatalogueCells(request: SpokenMatrixRequest): SpokenMatrixPlan {
  const plan = planSpokenProductMatrixAddition(request)
  return findUnsaidValue(plan, request) ?? plan
}

function findUnsaidValue(
  plan: SpokenMatrixPlan,
  { catalog, entries, selections = [] }: SpokenMatrixRequest,
): SpokenMatrixQuestion | undefined {
  if (plan.kind !== 'apply') return undefined
  for (const axis of ['axis1', 'axis2'] as const) {
    const candidates = catalog[axis]
    const isUnsaid = plan.cells.some((cell) => cell[axis].kind === 'default')
    if (!isUnsaid || candidates.length === 0) continue
    // An entry has a gap when neither its own value nor an earlier answer for this axis and index
    // fills it. With -1 the assumed value stands and the next axis is looked at.
    const entryIndex = entries.findIndex(
      (entry, index) =>
        !spokenSpecName(entry[`${axis}Value`]) &&
        !selections.some((chosen) => chosen.axis === axis && chosen.entryIndex === index),
    )
    if (entryIndex >= 0) return { kind: 'decision', entryIndex, axis, candidates }
  }
  return undefined
}

/** What one part of a sentence would spoil for another: each is planned for the screen before all of them. */

import { parseScreenAgentLineRef, type ScreenAgentStep } from '@corvane/shared/ai'
import { z } from 'zod'
import type { Doubt } from './screen'

export function findConflict(steps: readonly ScreenAgentStep[]): Doubt | undefined {
  // Collects what may be settled only once. Refs that differ only behind paymentMethod become the
  // same key, so two ways to pay collide. Of the invoked tools only those named resolve… take
  // part; the others add nothing.
  const settled = steps.flatMap((step) => {
    if (step.op !== 'invoke') return step.targetRef.replace(/(?<=paymentMethod).*/, '')
    return step.toolName.startsWith('resolve') ? step.toolName : []
  })
  if (new Set(settled).size < settled.length) return { question: '客户和付款方式请各说一个' }
  const counted = steps.flatMap(findCounted)
  const isTwice = counted.some((one, index) =>
    counted.slice(index + 1).some((other) => isSame(one, other)),
  )
  return isTwice ? { question: '同一件商品改几处，请分几句说' } : undefined
}

const cellSchema = z.object({ axis1Value: z.string(), axis2Value: z.string() }).partial()
const cellsSchema = z.array(cellSchema)
/**
 * A pricingPlan or openingStockPlan makes the parse fail on purpose: a price and a count for one
 * line can go together. Steps without a lineRef fail as well, so goods not yet on the screen are
 * not compared.
 */
const countSchema = z.object({
  lineRef: z.string(),
  pricingPlan: z.undefined().optional(),
  openingStockPlan: z.undefined().optional(),
  matrixQuantities: cellsSchema.optional(),
  quantityPlan: z.object({ cells: cellsSchema.optional() }).optional(),
})

/** A line, or some colours and sizes of it: what isn't said may be any. */
interface Counted extends z.infer<typeof cellSchema> {
  readonly lineRef: string
}

/**
 * An unsaid part takes the other's value and so matches. Black and M of one line clash, since both
 * may touch black M; black M and black L don't.
 */
function isSame(one: Counted, other: Counted): boolean {
  return (['lineRef', 'axis1Value', 'axis2Value'] as const).every(
    (part) => (one[part] ?? other[part]) === (other[part] ?? one[part]),
  )
}

function findCounted(step: ScreenAgentStep): readonly Counted[] {
  if (step.op !== 'invoke') {
    const lineRef = parseScreenAgentLineRef(step.targetRef)
    return lineRef && /\/(?:delete|qty)$/.test(step.targetRef) ? [{ lineRef }] : []
  }
  const count = countSchema.safeParse(step.args).data
  if (!count) return []
  const { lineRef, matrixQuantities, quantityPlan } = count
  // No cells at all means the whole line, which then clashes with any other count of it.
  const cells = quantityPlan?.cells ?? matrixQuantities ?? [{}]
  return cells.map((cell) => ({ lineRef, ...cell }))
}

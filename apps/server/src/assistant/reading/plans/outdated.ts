/** What was said of the money before, and may hold no longer once the goods are others. A text asks. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { isPurchase, type Page } from '../page'
import { readControl, readPayable } from './held'
import { countGrowth } from './outcome'

export function findOutdated(steps: readonly ScreenAgentStep[], page: Page): string | undefined {
  const discount = readControl('/discount', page)
  const growth = countGrowth(steps, page)
  // It was meant for all that stood there.
  if (discount > 0 && growth < 0) {
    return `优惠${discount}元还算吗？请说一共收多少元`
  }
  const paid = readControl('/paidAmount', page)
  const isPaidUp = isPurchase(page) && paid > 0 && paid === readPayable(page)
  return isPaidUp && (growth !== 0 || steps.some(isOfPrice))
    ? `付了${paid}元，现在金额变了，请说付了多少`
    : undefined
}

function isOfPrice(step: ScreenAgentStep): boolean {
  if (step.op !== 'invoke') return false
  return step.toolName === 'changeCostPrices' || step.args.pricingPlan !== undefined
}

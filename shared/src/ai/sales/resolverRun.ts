/** One run of the sales resolver: from what the model heard to what the device does about it. */

import type { SalesCustomerMatch } from '../../recognition/matching/salesCustomer'
import { resolveSalesItems } from '../../recognition/matching/salesItems'
import type { SalesLineRules, SalesProductMatch } from '../../recognition/matching/salesLine'
import { ownValue } from '../../sync/rows/ownValue'
import { type AiClientAction, salesResolvePipelineResultToClientAction } from '../clientActions'
import {
  mapSalesResolveSettlementToInitialParams,
  type SalesResolveToolInput,
} from './resolveInput'

/** What the shop's records hold for the words that were said. */
export interface RecalledSalesMatches {
  readonly customers: readonly SalesCustomerMatch[]
  /** By the id of the line. */
  readonly products: Readonly<Record<string, readonly SalesProductMatch[]>>
}

export function runSalesResolver(
  input: SalesResolveToolInput,
  recalled: RecalledSalesMatches,
  rules?: Partial<SalesLineRules>,
): AiClientAction | undefined {
  const productLines = (input.lines ?? []).map((line) => ({
    ...line,
    // Who names a product and no number wants one; a card without a number would be refused.
    quantity: line.quantity ?? 1,
    matches: ownValue(recalled.products, line.itemId) ?? [],
  }))
  const result = resolveSalesItems(
    {
      customer: { ...input.buyer, matches: recalled.customers },
      productLines,
      resolvedItems: input.resolutionReplies ?? [],
    },
    rules,
  )
  if (result.kind === 'card') return salesResolvePipelineResultToClientAction(result)
  const settlement = mapSalesResolveSettlementToInitialParams(input.settlement)
  // The device asks who it is: left out, he would be taken for a stranger who has paid.
  const unknown = input.buyer?.keyword?.trim()
  const params = {
    ...(unknown && { initialCustomerName: unknown }),
    ...result.output,
    ...settlement,
  }
  return salesResolvePipelineResultToClientAction({ kind: 'navigate', params })
}

/** The tools that every screen with lists of goods has: they work on the list that is named to them. */

import {
  addExistingProductParamsSchema,
  clearCollectionParamsSchema,
  removeLinesParamsSchema,
  type ScreenAgentCollectionRef,
  type ScreenAgentScreenId,
  type ScreenAgentToolName,
  scopedDealPricesParamsSchema,
  setLineQuantitiesParamsSchema,
} from '@corvane/shared/ai'
import type { z } from 'zod'
import { showChangedLines } from '../../cart/ui/list/spokenLine'
import { getCartSceneItems, useCartStore } from '../../cart/ui/stores/cartStore'
import { SALES_NEW_PRODUCT_OPTION_ID } from '../decision/replies'
import type { ToolRegistry } from '../snapshot/toolRegistry'
import { type ConfigureLinePorts, configureProductLine } from './configureLine'
import { presentProducts } from './productPresentation'
import {
  INVALID_PARAMS,
  productExecution,
  type ScreenAgentToolResult,
  type ToolExecution,
  type ToolParams,
} from './results'
import { salesProductPresentation } from './sales'
import { addExistingProductCommand, type ScopedAddPorts } from './scopedAdd'
import { prepareScopedCartChanges, type ScopedCartChange } from './scopedChanges'
import { showAddition } from './showAddition'
import { commandToToolResult } from './toolResults'

/**
 * What a screen supplies to the tools. A list is reachable only if it stands in `collections`,
 * which each tool checks before it works on one.
 */
export interface ScopedCartPorts extends ScopedAddPorts {
  readonly screenId: ScreenAgentScreenId
  /** The lists of the screen. */
  readonly collections: readonly ScreenAgentCollectionRef[]
  /** "none": the document has no prices. "hidden": this user may not know them. */
  readonly prices: 'shown' | 'hidden' | 'none'
  /**
   * The scene is left out because it is known only when a call names its list.
   */
  readonly configureLine: Omit<ConfigureLinePorts, 'scene'>
  readonly showCollection: (collection: ScreenAgentCollectionRef) => void
}

/**
 * Given both for "hidden" and for "none" where a price is named in other tools.
 */
const PRICES_HIDDEN = { ok: false, error: 'price_permission_required' } as const

/**
 * Goods that still await their specs get a request to check the quantity instead of the report
 * that it was recorded.
 */
const countPresentation = presentProducts(SALES_NEW_PRODUCT_OPTION_ID, ({ awaitsSpecs }, code) =>
  awaitsSpecs ? `${code} 在盘点列表中，请核对数量` : `已记录实盘数量：${code}`,
)

/**
 * What is registered depends on the prices of the screen, read once at registration; the tools
 * that add and configure read them through the ports or this constant when they are called.
 */
export function registerScopedCartTools(registry: ToolRegistry, ports: ScopedCartPorts): void {
  const { prices } = ports
  registry.registerTool('addExistingProduct', (baseParams, execution) =>
    addExisting(ports, baseParams, execution),
  )
  registry.registerTool('configureProductLine', (params, execution) => {
    // Looks the list up among those of the screen. The raw parameter is compared but not used, so
    // what goes on is a known list with its proper type.
    const scene = ports.collections.find((ref) => ref === params.collectionRef)
    if (!scene) return { ok: false, error: 'invalid_collection_ref' }
    // The mere presence of a pricing plan is enough for the refusal, and the rest of the change
    // isn't carried out without it.
    if (params.pricingPlan !== undefined && prices !== 'shown') return PRICES_HIDDEN
    return configureProductLine({ ...ports.configureLine, scene }, params, execution)
  })
  const offer = changeToolOf(registry, ports.collections)
  offer('setLineQuantities', setLineQuantitiesParamsSchema, (params) => ({
    kind: 'quantity',
    params,
  }))
  offer('removeLines', removeLinesParamsSchema, ({ lineRefs }) => ({ kind: 'remove', lineRefs }))
  offer('clearCollection', clearCollectionParamsSchema, () => ({ kind: 'clear' }))
  // With shown prices the tool works, with hidden ones it exists but answers that permission is
  // missing, and with none it isn't registered at all.
  if (prices === 'shown') {
    offer('changeDealPrices', scopedDealPricesParamsSchema, (params) => ({ kind: 'price', params }))
  }
  if (prices === 'hidden') registry.registerTool('changeDealPrices', () => PRICES_HIDDEN)
}

/** For tools that work out the whole change before anything happens. */
function changeToolOf(registry: ToolRegistry, collections: readonly ScreenAgentCollectionRef[]) {
  // Ties the schema to `toChange` by one type, so each tool only says how its parameters become a
  // change. Parsing, the stale check and the list are handled here once.
  return <Params extends { readonly collectionRef?: ScreenAgentCollectionRef | undefined }>(
    toolName: ScreenAgentToolName,
    schema: z.ZodType<Params>,
    toChange: (params: Params) => ScopedCartChange,
  ) =>
    registry.registerTool(toolName, (baseParams, execution) => {
      const params = schema.safeParse(baseParams)
      if (!params.success) return INVALID_PARAMS
      // One check is enough: from here to the commit nothing waits. Without an execution the
      // change goes ahead.
      if (execution?.canCommit() === false) return { ok: false, error: 'stale_snapshot' }
      // A `collectionRef` that is absent or foreign to the screen yields undefined, which
      // `applyScopedCartChange` refuses.
      const collection = collections.find((ref) => ref === params.data.collectionRef)
      return applyScopedCartChange(collection, toChange(params.data))
    })
}

/** All lines change, or none. */
export function applyScopedCartChange(
  collection: ScreenAgentCollectionRef | undefined,
  change: ScopedCartChange,
): ScreenAgentToolResult {
  if (!collection) return { ok: false, error: 'invalid_collection_ref' }
  // The plan is worked out from the lines as they are now. One error returns here, before the
  // store has been touched.
  const prepared = prepareScopedCartChanges(getCartSceneItems(collection), change)
  if (!prepared.ok) return prepared
  const { plan, report } = prepared
  const { commitLines, clearScene } = useCartStore.getState()
  // The store can still turn the plan down; then nothing is shown and the caller hears that its
  // view was out of date.
  if (!commitLines(plan)) return { ok: false, error: 'stale_snapshot' }
  // Comes after the commit, so that a plan that was turned down doesn't clear the list.
  if (change.kind === 'clear') clearScene(collection)
  // A null candidate marks a line that was removed, and there is nothing left of it to show. After
  // removing b from a and b, the plan holds just b, so the list of changed lines is empty.
  const remaining = plan.filter(({ candidate }) => candidate !== null)
  showChangedLines(
    collection,
    remaining.map(({ itemId }) => itemId),
  )
  return { ok: true, flashLabel: report }
}

async function addExisting(
  ports: ScopedCartPorts,
  baseParams: ToolParams,
  execution: ToolExecution | undefined,
): Promise<ScreenAgentToolResult> {
  const params = addExistingProductParamsSchema.safeParse(baseParams)
  if (!params.success) return INVALID_PARAMS
  const { collectionRef, unitPrice, matrixQuantities = [] } = params.data
  const collection = ports.collections.find((ref) => ref === collectionRef)
  if (!collection) return { ok: false, error: 'invalid_collection_ref' }
  // Looks at the price for the whole and at those of the single colours and sizes. A price of 0
  // counts as named. With no unit price and cells priced undefined and 12, the 12 alone makes it
  // true.
  const namesPrice = [unitPrice, ...matrixQuantities.map((cell) => cell.unitPrice)].some(
    (price) => price !== undefined,
  )
  // Refused before the search and as a whole: the goods aren't added without the price, which
  // would quietly drop a part of what was said.
  if (namesPrice && ports.prices !== 'shown') return PRICES_HIDDEN
  const chosen = productExecution(execution)
  const outcome = await addExistingProductCommand(ports, collection, params.data, chosen)
  // Switches to the list only after goods went in; a question or a refusal leaves the user where
  // he is. `showAddition` gets the outcome in either case.
  if (outcome.ok) ports.showCollection(collection)
  showAddition(ports.screenId, collection, outcome)
  const invocation = { toolName: 'addExistingProduct', baseParams } as const
  // A count reports what was recorded, the other lists report as a sale does.
  const isCount = collection === 'inventoryCheck'
  const presentation = isCount ? countPresentation : salesProductPresentation
  return commandToToolResult(invocation, outcome, presentation)
}

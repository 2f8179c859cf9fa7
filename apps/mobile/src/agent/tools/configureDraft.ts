/** Changes all that one sentence says of a product that is still being created, on its form. */

import {
  type ConfigureProductLineParams,
  configureLineSpecsParamsSchema,
  validateDraftSpecParams,
} from '@corvane/shared/ai'
import {
  applyProductDraftSpecCommand,
  type DealSpecState,
  hasProductLinePricingConfigChanged,
  hasProductLinePricingMarkup,
  type MatrixPricingState,
  type ProductDraftSpecCommand,
} from '@corvane/shared/catalog'
import { isAlreadySo } from '../../cart/spec/commands'
import { readSpecAxisFillers } from '../../cart/specFillers'
import type { AttributeActions } from '../../cart/ui/attributes/useAttributeActions'
import { usePurchasePricingConfigStore } from '../../services/settings/purchasePricing'
import type { ToolRegistry } from '../snapshot/toolRegistry'
import { type DraftLine, planDraftProductLine } from './draftPlan'
import type { ToolCommandOutcome } from './outcomes'
import { INVALID_PARAMS, type ProductExecution, productExecution, refuse } from './results'
import { readSpecProfile } from './specAxes'
import { prepareSpecChanges, previewSpecChanges } from './specChanges'
import { nameSpokenSpecs } from './spokenCells'
import { commandToToolResult } from './toolResults'

/**
 * The form as the command sees it: the draft is read more than once, because it can change during
 * a wait, and is written once, at the end.
 */
export interface DraftLinePort {
  /** As it is now, also right after a change. */
  readonly readDraft: () => DraftLine
  /** What a shop has of goods that it buys is counted by the purchase. */
  readonly allowOpeningStock: boolean
  /** Whether the user may know what goods cost, and what follows from it. */
  readonly canSeeCost: boolean
  /**
   * Undefined for an unknown name, which refuses the whole sentence: the category is not silently
   * left out.
   */
  readonly resolveCategoryId: (name: string) => string | undefined
  readonly onCreateAttributes: AttributeActions['onCreateAttributes']
  /** In one step: written one after the other, the switch to several colours would bring back the old ones. */
  readonly commitPreparedPlan: (plan: PreparedDraftPlan) => void
}

/**
 * All that one commit writes: the state and prices as planned from the latest draft, the pack plan
 * as spoken, and the product fields with the category already turned into its id.
 */
export interface PreparedDraftPlan extends Pick<ConfigureProductLineParams, 'packPlan'> {
  readonly state: DealSpecState
  readonly pricing: MatrixPricingState
  readonly productFields: DraftProductFields
}

export interface DraftProductFields {
  readonly productCode?: string | undefined
  readonly barcode?: string | undefined
  readonly description?: string | undefined
  readonly categoryId?: string | undefined
}

export function registerDraftConfigureLineSpecsTool(
  registry: ToolRegistry,
  port: DraftLinePort,
): void {
  registry.registerTool('configureProductLine', async (baseParams, execution) => {
    const params = configureLineSpecsParamsSchema.safeParse(baseParams)
    if (!params.success) return INVALID_PARAMS
    const chosen = productExecution(execution)
    const outcome = await configureDraftLineSpecsCommand(port, params.data, chosen)
    return commandToToolResult({ toolName: 'configureProductLine', baseParams }, outcome)
  })
}

/**
 * What needs no waiting is checked first: permissions, category, names, and a trial plan. Only
 * then are new attributes prepared. As that takes time, the stop signal, the markup setting and
 * the draft are looked at again before anything is written.
 */
export async function configureDraftLineSpecsCommand(
  port: DraftLinePort,
  said: ConfigureProductLineParams,
  { canCommit, selection }: ProductExecution = { canCommit: () => true },
): Promise<ToolCommandOutcome> {
  const refusal = validateDraftSpecParams(said)
  if (refusal) return refuse(refusal)
  if (said.openingStockPlan && !port.allowOpeningStock) {
    return refuse('draft_opening_stock_unavailable')
  }
  const { pricingPlan: prices = [] } = said
  // A markup is treated like a spoken cost price, so a user who may not see costs can't set a
  // price through one either.
  const needsCost =
    prices.some(({ role }) => role === 'catalogCost') || hasProductLinePricingMarkup(prices)
  if (needsCost && !port.canSeeCost) return refuse('draft_price_role_unavailable:catalogCost')
  const { categoryName, ...fields } = said.productFields ?? {}
  const categoryId = categoryName && port.resolveCategoryId(categoryName)
  if (categoryName && !categoryId) return refuse('draft_category_unresolved')

  const draft = port.readDraft()
  const profile = readSpecProfile()
  const named = nameSpokenSpecs(said, 'openingStockPlan', {
    state: draft.state,
    // Shows nameSpokenSpecs what the draft would look like after a change, without touching the
    // form.
    reshape: (command) => reshapeDraft(draft.state, command),
    profile,
    selection,
    isSplitForGood: true,
  })
  if (!named.ok) return named
  const { params } = named
  const { axisChanges = [], pricingPlan = [], packPlan } = params
  const markup = usePurchasePricingConfigStore.getState()
  const request = { draft, params, profile, markup }
  // A dry run with previewed axis changes. A sentence that can't be carried out ends here, before
  // onCreateAttributes is asked for anything.
  const preview = planDraftProductLine({
    ...request,
    axisChanges: previewSpecChanges(axisChanges),
  })
  if (!preview.ok) return preview

  const prepared = await prepareSpecChanges(axisChanges, port.onCreateAttributes)
  if (!prepared.ok) return prepared
  if (!canCommit()) return refuse('stale_snapshot')
  // Both plans use the markup read before the wait. If the setting has changed since, the prices
  // would follow the old one, so the command refuses.
  if (hasProductLinePricingConfigChanged(usePurchasePricingConfigStore.getState(), markup)) {
    return refuse('stale_pricing_config')
  }
  // Planned anew, since the user may have edited the form during the wait and the trial ran on
  // previewed changes. The result can still be a refusal.
  const plan = planDraftProductLine({
    ...request,
    draft: port.readDraft(),
    axisChanges: prepared.axisChanges,
  })
  if (!plan.ok) return plan
  const { state, pricing } = plan
  const productFields = { ...fields, ...(categoryId && { categoryId }) }
  // The form takes the plan before the prepared attributes are committed, so any refusal above
  // leaves no new colour or size behind.
  port.commitPreparedPlan({ state, pricing, packPlan, productFields })
  prepared.commit()
  const { targetMode, openingStockPlan } = params
  // A sentence with only prices, packs or product fields reports the specs as kept. An opening
  // stock counts as a change of them.
  const isReshaped = targetMode || openingStockPlan || axisChanges.length > 0
  const specs = isReshaped ? 'changed' : 'kept'
  const usedDefaultMarkup = hasProductLinePricingMarkup(pricingPlan) && !markup.configured
  return { ok: true, effect: { kind: 'draftSpecsConfigured', state, specs, usedDefaultMarkup } }
}

function reshapeDraft(
  state: DealSpecState,
  command: ProductDraftSpecCommand,
): DealSpecState | string {
  // A draft that is already as asked is no failure: its state comes back unchanged. A real error
  // comes back as a string, with the colon kept although no detail follows it.
  const result = applyProductDraftSpecCommand(state, command, readSpecAxisFillers())
  if (result.ok) return result.state
  return isAlreadySo(result.error) ? state : `${result.error.code}:`
}

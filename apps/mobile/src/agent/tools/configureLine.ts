/** Changes all that one sentence says of one line of a cart: its colours and sizes, quantities, prices and pack. */

import {
  type ConfigureProductLineParams,
  configureLineSpecsParamsSchema,
  type ProductLinePricingPlan,
  productLineQuantityPlanToBase,
} from '@corvane/shared/ai'
import {
  type DealSpecState,
  hasProductLinePricingConfigChanged,
  hasProductLinePricingMarkup,
  type MarkupSetting,
  type SpecAxisChange,
} from '@corvane/shared/catalog'
import type { CartItem } from '../../cart/line'
import { resolveCartDisplayRatio } from '../../cart/packs'
import { applyProductLinePricingPlan } from '../../cart/pricing/plans'
import {
  applyCartLineQuoteResolution,
  type CartLineQuoteResolution,
} from '../../cart/quotes/lineQuotes'
import { resolvePartnerQuotePolicy } from '../../cart/quotes/quotes'
import type { CartScene } from '../../cart/scenes'
import {
  applyProductLineSpecCommandToCartItem,
  isAlreadySo,
  type ProductLineSpecCommand,
} from '../../cart/spec/commands'
import { readDealSpecState, validateCartItemSpecState } from '../../cart/spec/dealState'
import type { AttributeActions } from '../../cart/ui/attributes/useAttributeActions'
import { showSpokenLine } from '../../cart/ui/list/spokenLine'
import { getCartSceneItems, useCartStore } from '../../cart/ui/stores/cartStore'
import { usePurchasePricingConfigStore } from '../../services/settings/purchasePricing'
import type { ToolRegistry } from '../snapshot/toolRegistry'
import { resolveCartLineByRef, resolveCartLinesByIdentity } from './cartLines'
import {
  applyProductLineOpeningStockPlan,
  applyProductLinePackPlan,
  resolveSpokenUnits,
} from './linePlans'
import type { LineConfigured, ToolCommandOutcome, ToolRefusal } from './outcomes'
import {
  type ProductExecution,
  type ProductSelection,
  productExecution,
  refuse,
  type ScreenAgentToolResult,
  type ToolExecution,
  type ToolParams,
} from './results'
import { readSpecProfile } from './specAxes'
import { prepareSpecChanges, previewSpecChanges, type SpokenAxisChange } from './specChanges'
import { nameSpokenSpecs, priceEverySize } from './spokenCells'
import { commandToToolResult } from './toolResults'

/** What the tool needs of a screen whose lines lie in a cart. */
export interface ConfigureLinePorts {
  readonly scene: CartScene
  readonly onCreateAttributes: AttributeActions['onCreateAttributes']
  /** The last prices of the document's partner; without it nothing is reckoned from a price that could be another. */
  readonly loadLinePartnerQuotes?:
    | ((line: CartItem) => Promise<CartLineQuoteResolution>)
    | undefined
  /** Puts them on all lines. */
  readonly quoteCart?: ((scene: CartScene) => Promise<void>) | undefined
}

/** In pieces, whatever unit was spoken of. */
interface Plans extends Pick<ProductLineSpecCommand, 'targetMode' | 'quantityPlan'> {
  /**
   * Empty when no price was spoken. In that case no quotes are loaded, and the pricing step is
   * passed over.
   */
  readonly pricingPlan: ProductLinePricingPlan
  readonly packPlan: ConfigureProductLineParams['packPlan']
  readonly openingStock: ProductLineSpecCommand['quantityPlan']
}

interface Wish {
  readonly line: CartItem
  readonly plans: Plans
  readonly axisChanges: readonly SpokenAxisChange[]
  /**
   * False when the trial found the line's specs and quantities already as asked. Prices, packs and
   * opening stock are not part of that trial.
   */
  readonly changesSpecs: boolean
}

/**
 * Both are fetched before the line is read for the last time, and are used together when the copy
 * is priced. Undefined quotes count as still to come, not as none.
 */
interface PriceSources {
  readonly markup: MarkupSetting
  readonly quotes: CartLineQuoteResolution | undefined
}

export function registerConfigureLineSpecsTool(
  registry: ToolRegistry,
  ports: ConfigureLinePorts,
): void {
  registry.registerTool('configureProductLine', (params, execution) =>
    configureProductLine(ports, params, execution),
  )
}

/** For screens with several lists, which choose the ports by the list that is meant. */
export async function configureProductLine(
  ports: ConfigureLinePorts,
  baseParams: ToolParams,
  execution?: ToolExecution,
): Promise<ScreenAgentToolResult> {
  const params = configureLineSpecsParamsSchema.safeParse(baseParams)
  if (!params.success) {
    return { ok: false, error: `invalid_params:${params.error.issues[0]?.message ?? 'unknown'}` }
  }
  const outcome = await configureLineSpecsCommand(ports, params.data, productExecution(execution))
  return commandToToolResult({ toolName: 'configureProductLine', baseParams }, outcome)
}

/** All of it happens or nothing: everything is worked out on a copy of the line. */
export async function configureLineSpecsCommand(
  { scene, onCreateAttributes, loadLinePartnerQuotes }: ConfigureLinePorts,
  spoken: ConfigureProductLineParams,
  { canCommit, selection }: ProductExecution = { canCommit: () => true },
): Promise<ToolCommandOutcome> {
  const wish = readWish(scene, spoken, selection)
  // A refusal carries an ok field and a wish does not, which is how the two are told apart here
  // and after the second reading.
  if ('ok' in wish) return wish
  const { line, axisChanges, changesSpecs } = wish
  const { pricingPlan, packPlan, openingStock } = wish.plans
  const changesMore = pricingPlan.length > 0 || packPlan !== undefined || openingStock !== undefined
  if (!changesSpecs && !changesMore) {
    // Even with nothing to do, a run that was stopped must not report success.
    return canCommit() ? configured(line, 'alreadySo') : refuse('stale_snapshot')
  }

  // Held across both waits, so that the prices rest on one setting and a change of it can be
  // noticed afterwards.
  const markup = usePurchasePricingConfigStore.getState()
  const usesMarkup = hasProductLinePricingMarkup(pricingPlan)
  const prepared = await prepareSpecChanges(axisChanges, onCreateAttributes)
  if (!prepared.ok) return prepared
  // Without a loader this stays undefined, and the line's deal base then counts as pending where a
  // partner's prices matter.
  const quotes = pricingPlan.length > 0 ? await loadLinePartnerQuotes?.(line) : undefined
  if (!canCommit()) return refuse('stale_snapshot')
  const isMarkupCurrent = !hasProductLinePricingConfigChanged(
    usePurchasePricingConfigStore.getState(),
    markup,
  )
  // A changed setting matters only to prices that are reckoned by markup; a spoken price of 80
  // stays right.
  if (usesMarkup && !isMarkupCurrent) return refuse('stale_pricing_config')

  // The customer's earlier prices may have come onto the line meanwhile: it is read anew.
  const latest = readWish(scene, { ...spoken, lineRef: line.id }, selection)
  if ('ok' in latest) return latest
  const expected = latest.line
  const candidate = { ...expected }
  // The plans come from the second reading, while the axis changes are those prepared after the
  // first, with the real attributes in place of the previewed ones. An error leaves only the copy
  // changed.
  const error = applyPlans(candidate, latest.plans, prepared.axisChanges, { markup, quotes })
  if (error) return refuse(error)
  const commit = { scene, itemId: line.id, expected, candidate }
  if (!useCartStore.getState().commitLines([commit])) return refuse('product_line_commit_failed')
  // New attributes are registered only once the line has taken them. The other way round, a failed
  // commit would leave a colour in the shop that no line uses.
  prepared.commit()
  showSpokenLine(scene, line.id)
  const specs = changesSpecs ? 'changed' : 'kept'
  return configured(candidate, specs, usesMarkup && !markup.configured)
}

/** Finds the line and tries out what is wanted of it, before anything has to be made up or waited for. */
function readWish(
  scene: CartScene,
  spoken: ConfigureProductLineParams,
  selection: ProductSelection | undefined,
): Wish | ToolRefusal {
  // Product fields belong to the form of a new product; a cart line refuses the whole sentence
  // instead of dropping them.
  if (spoken.productFields) return refuse('product_fields_unavailable')
  const target = findTarget(getCartSceneItems(scene), scene, spoken, selection)
  if ('ok' in target) return target
  const { line } = target
  const check = validateCartItemSpecState(line)
  if (!check.ok) return refuse(withDetail(check))
  const named = nameSpokenSpecs(spoken, 'quantityPlan', {
    state: readDealSpecState(line),
    // Lets the naming step see the line as it would be after a change, for instance with several
    // colours, without changing the cart.
    reshape: (command) => reshapeLine(line, command),
    profile: readSpecProfile(),
    selection,
    isSplitForGood: line.isNewProductDraft !== true && line.specMode === 'multi',
  })
  if (!named.ok) return named
  const { targetMode, axisChanges = [], pricingPlan = [], packPlan } = named.params
  const pieces = countInPieces(line, named.params)
  if (!pieces.ok) return pieces
  const { quantityPlan, openingStock } = pieces
  const preview = { targetMode, axisChanges: previewSpecChanges(axisChanges), quantityPlan }
  // Tried on a copy with previewed axis changes, so that an impossible sentence fails before an
  // attribute is prepared. When all is already so, that is no refusal but sets changesSpecs to
  // false.
  const trial = applyProductLineSpecCommandToCartItem({ ...line }, preview)
  if (!trial.ok && !isAlreadySo(trial.error)) return refuse(withDetail(trial.error))
  const plans = { targetMode, quantityPlan, pricingPlan, packPlan, openingStock }
  return { line, plans, axisChanges, changesSpecs: trial.ok }
}

function findTarget(
  lines: readonly CartItem[],
  scene: CartScene,
  { lineRef, targetIdentity = '' }: ConfigureProductLineParams,
  selection: ProductSelection | undefined,
): { readonly line: CartItem } | ToolRefusal {
  // A spoken lineRef goes first, then the line chosen in an earlier question, then the product's
  // identity. A ref that finds nothing is refused and does not fall back to the identity, which
  // could hit another line.
  const namedRef = lineRef ?? selection?.line?.id
  if (namedRef !== undefined) {
    const line = resolveCartLineByRef(lines, namedRef)
    return line ? { line } : refuse(`stale_lineRef:${namedRef}`)
  }
  const resolution = resolveCartLinesByIdentity(lines, targetIdentity, scene)
  if (resolution.kind === 'one') return resolution
  // Two lines of one product can't be told apart by identity, so the candidates go back as a
  // decision for the user.
  return resolution.kind === 'none'
    ? refuse('line_not_found')
    : { ok: false, decision: { kind: 'line', candidates: resolution.candidates } }
}

/**
 * Answers with the state after the change, or with a string that says why it can't be made. The
 * line itself stays as it is, since the command works on a copy.
 */
function reshapeLine(line: CartItem, command: ProductLineSpecCommand): DealSpecState | string {
  const reshaped = { ...line }
  const result = applyProductLineSpecCommandToCartItem(reshaped, command)
  const isReshaped = result.ok || isAlreadySo(result.error)
  return isReshaped ? readDealSpecState(reshaped) : withDetail(result.error)
}

function countInPieces(
  line: CartItem,
  { packPlan, quantityPlan, openingStockPlan }: ConfigureProductLineParams,
) {
  const { packRatio = null } = line
  // The pack plan of the same sentence is taken into account, so "six to a pack, two packs" gives
  // 12 pieces although the line has no ratio yet.
  const units = resolveSpokenUnits(
    { packRatio, displayRatio: resolveCartDisplayRatio(line) },
    packPlan,
  )
  if (!units.ok) return units
  // Quantity and opening stock go through the same ratios, or one sentence would count its packs
  // in two ways.
  const toPieces = (plan: typeof quantityPlan) =>
    productLineQuantityPlanToBase(plan, units.displayRatio, units.packRatio)
  const quantity = toPieces(quantityPlan)
  if (!quantity.ok) return quantity
  const opening = toPieces(openingStockPlan)
  if (!opening.ok) return opening
  return { ok: true, quantityPlan: quantity.plan, openingStock: opening.plan } as const
}

/** Answers why it can't be done, else nothing. */
function applyPlans(
  line: CartItem,
  { targetMode, quantityPlan, pricingPlan, packPlan, openingStock }: Plans,
  axisChanges: readonly SpecAxisChange[],
  { markup, quotes }: PriceSources,
): string | undefined {
  // The steps build on each other: the pack comes first, then colours, sizes and quantities, then
  // the prices, which need the new cells to be there, and the opening stock last. The first error
  // ends it, and the half-changed copy must then be thrown away.
  const packError = packPlan && applyProductLinePackPlan(line, packPlan)
  if (packError) return packError
  const command = { targetMode, axisChanges, quantityPlan }
  const specs = applyProductLineSpecCommandToCartItem(line, command)
  // Specs that are already so must not stop here, as the same sentence may still bring prices or a
  // stock.
  if (!specs.ok && !isAlreadySo(specs.error)) return withDetail(specs.error)
  const profile = readSpecProfile()
  if (pricingPlan.length > 0) {
    // Has to run before the pricing: besides answering, it puts the partner's prices onto the
    // line, and a discount may start from them.
    const dealBasePending = resolveLineDealBasePending(line, quotes)
    // Read after the specs were applied, so a price for 红 without a size also reaches the sizes
    // that this sentence has just added.
    const prices = priceEverySize(pricingPlan, readDealSpecState(line))
    const priced = applyProductLinePricingPlan(line, prices, profile, markup, { dealBasePending })
    if (!priced.ok) return priced.error
  }
  return openingStock && applyProductLineOpeningStockPlan(line, openingStock, profile)
}

/** Whether the partner's last prices are still to come; those that are there go onto the line. */
function resolveLineDealBasePending(
  line: CartItem,
  quotes: CartLineQuoteResolution = { status: 'pending' },
): boolean {
  // A new product and a scene without a partner quote policy have no earlier prices to wait for,
  // so their prices can be reckoned at once.
  if (line.isNewProductDraft === true || !resolvePartnerQuotePolicy(line.scene)) return false
  // Also the case when no quotes were passed at all. A fixed price still goes through, but a
  // change relative to the old price is refused, as its base may yet turn out lower.
  if (quotes.status === 'pending') return true
  applyCartLineQuoteResolution(line, quotes)
  return false
}

function configured(
  item: CartItem,
  specs: LineConfigured['specs'],
  usedDefaultMarkup = false,
): ToolCommandOutcome {
  return { ok: true, effect: { kind: 'lineSpecsConfigured', item, specs, usedDefaultMarkup } }
}

/**
 * The colon is there even without a detail, so the code can be read off as the part before it.
 */
function withDetail({
  code,
  detail = '',
}: {
  readonly code: string
  readonly detail?: string | undefined
}) {
  return `${code}:${detail}`
}

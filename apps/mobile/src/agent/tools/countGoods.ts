/** What somebody has counted on the shelf replaces what the stocktake said of it before; it is never added up. */

import { type SpecQuantityPlan, toBaseQty } from '@corvane/shared/catalog'
import { hasExplicitSpokenProductMatrixAxis } from '@corvane/shared/recognition'
import type { CartItem } from '../../cart/line'
import { applyProductLineSpecCommandToCartItem, isAlreadySo } from '../../cart/spec/commands'
import { cartActionsOf } from '../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../cart/ui/stores/cartStore'
import type { SearchProduct } from '../../queries/products/searchProduct'
import { holdsSeveral, type SpokenGoods, spokenPackRatio } from './addToCart'
import { toLineCandidate } from './cartLines'
import { planCatalogueCells } from './catalogueCells'
import type { ToolCommandOutcome, ToolRefusal } from './outcomes'
import { type ProductExecution, refuse } from './results'
import { readSpecProfile } from './specAxes'
import { noneOfAny } from './spokenCells'

/**
 * Reading, adding and committing all use this scene, so an index in an answer is a place in the
 * list of its lines.
 */
const SCENE = 'inventoryCheck'

/** Without colours and sizes, or without a number, the line shows the book stock for the user to correct. */
export async function countSpokenProduct(
  product: SearchProduct,
  goods: SpokenGoods,
  { canCommit, selection }: ProductExecution,
): Promise<ToolCommandOutcome> {
  // The count is worked out before the cart is touched, so a refusal or a question about specs
  // leaves every line as it was.
  const count = readCount(product, goods, selection)
  if (!count.ok) return count
  // From here to the recount nothing is awaited, so the lines read below are the ones that the
  // commit is based on.
  if (!canCommit()) return refuse('stale_snapshot')
  const { productBusinessId, productCode } = product
  const lines = getCartSceneItems(SCENE)
  const own = lines.filter((line) => line.productBusinessId === productBusinessId)
  const chosen = selection?.line
  // A line chosen earlier must still belong to this product. Otherwise nothing is left here and
  // the choice is refused as stale further down.
  const meant = chosen ? own.filter(({ id }) => id === chosen.id) : own
  const [line, another] = meant
  if (line && another) {
    // Candidates carry their place in the whole scene, not among the matches: lines of this
    // product at 0 and 3 keep 0 and 3.
    const candidates = meant.map((candidate) =>
      toLineCandidate(candidate, lines.indexOf(candidate)),
    )
    return { ok: false, decision: { kind: 'line', candidates } }
  }
  // No plan means that nothing could be counted yet; the line is still shown, and the answer says
  // that its specs are awaited.
  const awaitsSpecs = count.plan === undefined
  if (line) {
    const refusal = recount(line, count.plan)
    const index = lines.indexOf(line)
    return (
      refusal ?? { ok: true, effect: { kind: 'productAdded', productCode, index, awaitsSpecs } }
    )
  }
  // The user meant a line that is gone, so no new one is added in its place.
  if (chosen) return refuse('stale_lineRef')
  // readCount has already turned packs into pieces, hence the base denomination. An undefined plan
  // is passed on as it is.
  const { outcome, index } = await cartActionsOf(SCENE).addProductToCart({
    productBusinessId,
    options: { initialQuantityPlan: count.plan, quantityDenomination: 'base' },
  })
  return outcome === 'added'
    ? { ok: true, effect: { kind: 'productAdded', productCode, index, awaitsSpecs } }
    : refuse('product_not_added')
}

type Count = { readonly ok: true; readonly plan: SpecQuantityPlan | undefined } | ToolRefusal

/**
 * Gives a plan in base units, a plan of undefined when there is nothing definite to count, or a
 * refusal. Only a single product takes a bare number, and only a product with specs takes named
 * cells.
 */
function readCount(
  product: SearchProduct,
  { quantity, unit, matrixQuantities: entries = [] }: SpokenGoods,
  selection: ProductExecution['selection'],
): Count {
  const ratio = spokenPackRatio(product, unit)
  // Without the ratio a count of packs can't be turned into pieces, and taking it as pieces would
  // record a wrong stock.
  if (ratio === null && holdsSeveral(unit)) return refuse('pack_ratio_missing')
  const isSingle = product.specMode === 'single'
  if (!hasExplicitSpokenProductMatrixAxis(entries)) {
    // No colour or size was named, so the number may stand in the first entry instead. A count of
    // 0 is kept, since only a missing value falls through. For a product with specs even a given
    // number is dropped: it doesn't say which cells it belongs to.
    const counted = quantity ?? entries[0]?.quantity
    if (!isSingle || counted === undefined) return { ok: true, plan: undefined }
    return { ok: true, plan: { kind: 'set_single', quantity: toBaseQty(counted, ratio) } }
  }
  if (isSingle) return refuse('matrix_required')
  const catalog = { axis1: product.productColors, axis2: product.productSizes }
  const plan = planCatalogueCells({
    catalog,
    entries: noneOfAny(entries, catalog),
    profile: readSpecProfile(),
    allowStructureOnly: false,
    selections: selection?.matrixSelections,
  })
  if (plan.kind === 'decision') return { ok: false, decision: { kind: 'spec', plan, selection } }
  if (plan.kind === 'reject') return refuse(plan.code)
  const cells = plan.cells.map(({ axis1, axis2, quantity: counted }) => ({
    axis1Value: axis1.name,
    axis2Value: axis2.name,
    quantity: toBaseQty(counted, ratio),
  }))
  return { ok: true, plan: { kind: 'patch_cells', cells } }
}

/**
 * Works on a copy, so the line in the cart stays untouched if the command is refused. Without a
 * plan the copy is merely expanded and committed.
 */
function recount(
  line: CartItem,
  quantityPlan: SpecQuantityPlan | undefined,
): ToolRefusal | undefined {
  const candidate = { ...line, isExpanded: true }
  if (quantityPlan) {
    const result = applyProductLineSpecCommandToCartItem(candidate, { quantityPlan })
    // Counting the quantity that the line already has is no failure: the expanded line is still
    // committed.
    if (!result.ok && !isAlreadySo(result.error)) return refuse(result.error.code)
  }
  // The line as it was read goes along as the expected one; a commit that isn't accepted is
  // answered as a stale snapshot.
  const commit = { scene: SCENE, itemId: line.id, expected: line, candidate } as const
  return useCartStore.getState().commitLines([commit]) ? undefined : refuse('stale_snapshot')
}

/** Changes of many lines of one list at once: worked out on copies, so that all of them happen or none. */

import {
  type LineRange,
  productLineQuantityPlanToBase,
  type RestoreBookQuantitiesParams,
  type ScopedDealPricesParams,
  type SetLineQuantitiesParams,
} from '@corvane/shared/ai'
import {
  allCells,
  findProductDraftSpecCellKeys,
  isMatrixSkuState,
  isValidSpecQuantity,
  type SkuAllocation,
  type SpecQuantityPlan,
} from '@corvane/shared/catalog'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import type { CartItem } from '../../cart/line'
import { resolveCartDisplayRatio } from '../../cart/packs'
import { getInventoryCheckBookQuantitySnapshot } from '../../cart/policies/inventoryCheck'
import { applyProductLineSpecCommandToCartItem, isAlreadySo } from '../../cart/spec/commands'
import { forgetCounted } from '../../cart/spec/countedCells'
import type { CartLineCommit } from '../../cart/ui/stores/cartStore'
import {
  applyDealPriceMutation,
  describePriceChange,
  prepareChangeCartDealPrices,
} from './changePrices'
import { refuse } from './results'

/**
 * The first two kinds carry their lines directly or need none; the other three name them through
 * the target inside their params.
 */
export type ScopedCartChange =
  | { readonly kind: 'remove'; readonly lineRefs: readonly string[] }
  | { readonly kind: 'clear' }
  | { readonly kind: 'price'; readonly params: ScopedDealPricesParams }
  | { readonly kind: 'quantity'; readonly params: SetLineQuantitiesParams }
  | { readonly kind: 'restoreBook'; readonly params: RestoreBookQuantitiesParams }

/**
 * Commits stand in the order of the list. A price change can have fewer of them than there are
 * selected lines, since a line without a price mutation yields none.
 */
export type ScopedCartChangePlan =
  | {
      readonly ok: true
      /** For the cart's all-or-nothing commit. */
      readonly plan: readonly CartLineCommit[]
      /** Lines and cells without a price to start from. */
      readonly skipped: readonly string[]
      /** What has to be told besides what kind of change it was. */
      readonly report?: string | undefined
    }
  | { readonly ok: false; readonly error: string }

/** The lines are those of one list, in its order. */
export function prepareScopedCartChanges(
  lines: readonly CartItem[],
  change: ScopedCartChange,
): ScopedCartChangePlan {
  // The selection comes first for every kind, so even clearing an empty list is refused, with
  // "empty_collection".
  const selected = selectLines(lines, namedLinesOf(change))
  if (typeof selected === 'string') return refuse(selected)
  switch (change.kind) {
    case 'remove':
    case 'clear':
      // A null candidate marks a line that is to go, where the other kinds hand over a changed
      // copy.
      return planned(selected.map((line) => commitOf(line, null)))
    case 'price':
      return planPrices(selected, change.params)
    case 'quantity':
      return planEach(selected, (line) => planQuantity(line, change.params))
    case 'restoreBook':
      // The number of a line in an error is its place in the whole list, not among the selected:
      // if only the third line is named, the text says 第3行. indexOf finds it because selecting
      // keeps the same objects.
      return planEach(
        selected,
        (line) => planBookQuantity(line, change.params, lines.indexOf(line) + 1),
        forgetCounted,
      )
  }
}

/** What is to be counted on a line; a text says why it can't be. */
type LineQuantityPlan = SpecQuantityPlan | string

/**
 * Undefined means all lines, which is not the same as an empty array: that names no line and ends
 * in a refusal.
 */
function namedLinesOf(change: ScopedCartChange): readonly string[] | undefined {
  if (change.kind === 'clear') return undefined
  if (change.kind === 'remove') return change.lineRefs
  return lineRefsOf(change.params.target)
}

/** Nothing for all lines. */
export function lineRefsOf(target: LineRange): readonly string[] | undefined {
  return target.scope === 'lines' ? target.lineRefs : undefined
}

/** A text says why the change can't be made. */
export function selectLines(
  lines: readonly CartItem[],
  lineRefs: readonly string[] | undefined,
): readonly CartItem[] | string {
  // The result follows the order of the list, not that of the references.
  const named = new Set(lineRefs)
  const selected = lineRefs ? lines.filter(({ id }) => named.has(id)) : lines
  // One reference that finds no line fails the whole change. A repeated one does too: ["a", "a"]
  // finds one line but counts as two references.
  if (lineRefs && selected.length !== lineRefs.length) return 'stale_lineRef'
  return selected.length > 0 ? selected : 'empty_collection'
}

function planPrices(
  lines: readonly CartItem[],
  { collectionRef, ...params }: ScopedDealPricesParams,
): ScopedCartChangePlan {
  // A single line of another scene refuses the whole batch, before any price is worked out.
  if (lines.some(({ scene }) => scene !== collectionRef)) return refuse('invalid_collection_ref')
  const prices = prepareChangeCartDealPrices(lines, params)
  if (!prices.ok) return prices
  const { mutations } = prices.plan
  const commits = lines.flatMap((line) => {
    const mutation = mutations.find(({ itemId }) => itemId === line.id)
    if (!mutation) return []
    // The mutation is written into the object it is given, so it gets a copy and the line stays as
    // it was. The copy is one level deep: nested values are still shared with the line.
    const candidate = { ...line }
    applyDealPriceMutation(candidate, mutation)
    return [commitOf(line, candidate)]
  })
  const skipped = prices.skipped?.map(({ label }) => label)
  return { ...planned(commits, skipped), report: describePriceChange(prices) }
}

function planQuantity(
  line: CartItem,
  { collectionRef, quantityPlan }: SetLineQuantitiesParams,
): LineQuantityPlan {
  if (line.scene !== collectionRef) return 'invalid_collection_ref'
  const { specMode, packRatio = null } = line
  // Ten pieces of goods with colours: of which?
  if (specMode === 'multi' && quantityPlan.kind === 'set_single') return 'needs_spec_selection'
  // A line without a matrix takes "all" as its one quantity; only the kind changes, the number and
  // its unit stay. For a line in multi mode the plan goes on as it is.
  const plan =
    specMode === 'single' && quantityPlan.kind === 'set_all'
      ? ({ ...quantityPlan, kind: 'set_single' } as const)
      : quantityPlan
  // Quantities may be said in packs, so the plan is turned into base quantities with the ratios of
  // this very line. The same sentence can therefore give different numbers on different lines.
  const pieces = productLineQuantityPlanToBase(plan, resolveCartDisplayRatio(line), packRatio)
  return pieces.ok ? (pieces.plan ?? 'invalid_base_quantity') : pieces.error
}

function planBookQuantity(
  line: CartItem,
  { cells }: RestoreBookQuantitiesParams,
  place: number,
): LineQuantityPlan {
  const { scene, skuState, bookQuantitySnapshot, inventory } = line
  if (scene !== 'inventoryCheck') return 'invalid_collection_ref'
  const code = formatIdentifierCodeForDisplay(line.productCode)
  // With a detail, the text for the third line ends in （第3行，红色/M）; without one, in （第3行）.
  const invalid = (detail = '') => `invalid_book_quantity:${code}（第${place}行${detail}）`
  if (!isMatrixSkuState(skuState)) {
    if (cells) return `matrix_required:${code}`
    const quantity = getInventoryCheckBookQuantitySnapshot(line)
    // The number read above counts only if the line has a snapshot or an inventory to take it
    // from; otherwise the line is refused, not set to a number nobody recorded.
    const isKnown = bookQuantitySnapshot !== undefined || inventory !== undefined
    return isKnown && isValidSpecQuantity(quantity) ? { kind: 'set_single', quantity } : invalid()
  }
  // A named cell can match several keys. If one matches none, the line is refused, even when the
  // others are found.
  const named = cells?.map((cell) => findProductDraftSpecCellKeys(skuState, cell))
  if (named?.some((keys) => keys.length === 0)) return `stale_cell:${code}`
  // Stays undefined when no cells were named, and then every cell is restored. The set also keeps
  // a cell that was named twice from being patched twice.
  const keys = named && new Set(named.flat())
  const restored = allCells(skuState).filter(({ key }) => !keys || keys.has(key))
  const wrong = restored.find((cell) => !isValidSpecQuantity(cell.inventory))
  if (wrong) return invalid(`，${wrong.colorName}/${wrong.sizeName}`)
  // Nothing to restore is an error too: an empty matrix, or an empty list of named cells, ends
  // here.
  return restored.length > 0 ? { kind: 'patch_cells', cells: restored.map(bookOf) } : invalid()
}

/**
 * The quantity to count is taken from the inventory of the cell, not from what is counted in it
 * now.
 */
function bookOf({ colorName, sizeName, inventory }: SkuAllocation) {
  return { axis1Value: colorName, axis2Value: sizeName, quantity: inventory }
}

function planEach(
  lines: readonly CartItem[],
  planLine: (line: CartItem) => LineQuantityPlan,
  finish?: (candidate: CartItem, plan: SpecQuantityPlan) => void,
): ScopedCartChangePlan {
  // Commits are gathered here and handed out only at the end, so a refusal on the third line drops
  // the work on the first two.
  const commits: CartLineCommit[] = []
  for (const line of lines) {
    const quantityPlan = planLine(line)
    if (typeof quantityPlan === 'string') return refuse(quantityPlan)
    const candidate = { ...line }
    const result = applyProductLineSpecCommandToCartItem(candidate, { quantityPlan })
    // A line that already has the wanted quantity is no failure. It still goes through the
    // finishing step and gets its commit, so that one such line doesn't stop the rest.
    if (!result.ok && !isAlreadySo(result.error)) {
      return refuse(`${result.error.code}:${result.error.detail ?? ''}`)
    }
    // Must come after the command, since it works on the candidate as the command has left it.
    finish?.(candidate, quantityPlan)
    commits.push(commitOf(line, candidate))
  }
  return planned(commits)
}

/**
 * Holds the line the plan was made from beside its replacement, so a commit shows both what was
 * assumed and what is wanted.
 */
function commitOf(expected: CartItem, candidate: CartItem | null): CartLineCommit {
  return { scene: expected.scene, itemId: expected.id, expected, candidate }
}

function planned(plan: readonly CartLineCommit[], skipped: readonly string[] = []) {
  return { ok: true, plan, skipped } as const
}

/** "Ten per cent off everything": works out the new prices of many lines before any of them changes. */

import {
  type ChangePricesParams,
  changePricesParamsSchema,
  type LineRange,
  resolveProductLineUnitRatio,
} from '@corvane/shared/ai'
import {
  allCells,
  formatVisibleSkuSpecParts,
  isMatrixSkuState,
  resolveAllocationUnitPrice,
  resolveLineUnitPrice,
  type SkuAllocation,
} from '@corvane/shared/catalog'
import { type UnitPrice, unitPriceValue } from '@corvane/shared/money'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { type CartItem, isPurchaseNewProductDraft } from '../../cart/line'
import { resolveCartDisplayRatio } from '../../cart/packs'
import { planProductLinePriceOperation } from '../../cart/pricing/planOperation'
import { reducePurchaseDraftAllocationCostMapOnCartItem } from '../../cart/purchaseDraft/cartCommits'
import { applyLineDealPriceWrite } from '../../cart/salesDraft/dealPrice'
import type { CartScene } from '../../cart/scenes'
import { showChangedLines } from '../../cart/ui/list/spokenLine'
import { useCartStore } from '../../cart/ui/stores/cartStore'
import { writeAllocationPrices } from '../../cart/ui/stores/linePrices'

/** Prices are per piece. */
export type DealPriceMutation =
  | { readonly kind: 'uniform'; readonly itemId: string; readonly piecePrice: number }
  | {
      /**
       * The map must hold a price for each cell of the line: planLine gives no matrix mutation
       * while a cell lacks one.
       */
      readonly kind: 'matrix'
      readonly itemId: string
      readonly piecePricesByAllocationKey: Readonly<Record<string, number>>
    }

export interface DealPriceMutationPlan {
  readonly mutations: readonly DealPriceMutation[]
}

/** A line or a cell that has no price to start from. */
export interface SkippedPrice {
  readonly lineRef: string
  readonly allocationKey?: string | undefined
  readonly label: string
}

/**
 * A success may still leave lines out: itemCount and priceCount cover only what gets a new price,
 * and skipped is there only when something was passed over. A failure means that no line changes
 * at all.
 */
export type PriceChangePlanning =
  | {
      readonly ok: true
      readonly plan: DealPriceMutationPlan
      readonly itemCount: number
      readonly priceCount: number
      readonly skipped?: readonly SkippedPrice[] | undefined
    }
  | { readonly ok: false; readonly error: string }

/** All prices change, or none. */
export function executeChangeCartDealPrices(
  scene: CartScene,
  lines: readonly CartItem[],
  rawParams: unknown,
): PriceChangePlanning {
  const params = changePricesParamsSchema.safeParse(rawParams)
  if (!params.success) return { ok: false, error: 'invalid_price_change' }
  const planning = prepareChangeCartDealPrices(lines, params.data)
  if (!planning.ok) return planning
  const { plan } = planning
  // The lines are shown only after the commit has gone through, so a refused commit leaves the
  // screen as it was.
  if (!commitDealPrices(scene, plan)) return { ok: false, error: 'price_change_commit_failed' }
  showChangedLines(
    scene,
    plan.mutations.map(({ itemId }) => itemId),
  )
  return planning
}

/**
 * Reads the lines and changes none of them. A line without a starting price is only noted, but any
 * other error ends the whole change. Of three lines with one unpriced, two mutations and one
 * skipped entry come out; if all three are unpriced, the answer is price_change_missing_base.
 */
export function prepareChangeCartDealPrices(
  lines: readonly CartItem[],
  params: ChangePricesParams,
): PriceChangePlanning {
  const selected = selectItems(lines, params.target)
  // selectItems answers with the error code itself, so a string here is a refusal and not a
  // selection.
  if (typeof selected === 'string') return { ok: false, error: selected }
  const mutations: DealPriceMutation[] = []
  const skipped: SkippedPrice[] = []
  for (const line of selected) {
    const planned = planLine(line, params)
    if ('error' in planned) return { ok: false, error: planned.error }
    skipped.push(...planned.skipped)
    if (planned.mutation) mutations.push(planned.mutation)
  }
  if (mutations.length === 0) return { ok: false, error: 'price_change_missing_base' }
  const priceCount = mutations.reduce((count, mutation) => count + countPrices(mutation), 0)
  const counts = { itemCount: mutations.length, priceCount }
  return { ok: true, plan: { mutations }, ...counts, ...(skipped.length > 0 && { skipped }) }
}

/** For a private copy of the line. */
export function applyDealPriceMutation(line: CartItem, mutation: DealPriceMutation): void {
  if (mutation.kind === 'uniform') {
    applyLineDealPriceWrite(line, mutation.piecePrice)
    return
  }
  const { piecePricesByAllocationKey: pricesByAllocationKey } = mutation
  // A new product that is being bought takes its prices through priceDraft, which tells one common
  // cost from several. Other matrix lines get them as entered prices on their cells.
  if (isPurchaseNewProductDraft(line)) {
    priceDraft(line, pricesByAllocationKey)
    return
  }
  const { pendingFocusColorId } = line
  writeAllocationPrices(line, { field: 'entered', pricesByAllocationKey, pendingFocusColorId })
}

/** One cost for all cells is the cost of the style, also for the colours that are added later. */
function priceDraft(line: CartItem, costs: Readonly<Record<string, number>>): void {
  // The Set folds equal costs together: 30 and 30 leave one cost and go onto the line as a whole,
  // while 30 and 32 leave a second one and go cell by cell. An empty map has no cost at all and
  // also takes the second way.
  const [cost, ...others] = new Set(Object.values(costs))
  if (cost !== undefined && others.length === 0) applyLineDealPriceWrite(line, cost)
  else reducePurchaseDraftAllocationCostMapOnCartItem(line, costs)
}

/** False when a line has gone or changed since the plan was made: then none of them is priced. */
function commitDealPrices(scene: CartScene, { mutations }: DealPriceMutationPlan): boolean {
  const { carts, commitLines } = useCartStore.getState()
  // A line that has gone gives no commit, so the list comes out shorter than the mutations, and
  // the length check below stops before commitLines is called.
  const commits = mutations.flatMap((mutation) => {
    const expected = carts[scene].byId[mutation.itemId]
    if (!expected) return []
    // The spread copies only the top level, and nested objects are still those of the stored line.
    // A price write must therefore replace them and not alter them in place.
    const candidate = { ...expected }
    applyDealPriceMutation(candidate, mutation)
    return [{ scene, itemId: expected.id, expected, candidate }]
  })
  return commits.length === mutations.length && commitLines(commits)
}

/** Goods without a price to start from are named, or nobody would notice that they cost what they did. */
export function describePriceChange(
  { itemCount, priceCount, skipped = [] }: Extract<PriceChangePlanning, { readonly ok: true }>,
  price = '本单成交价',
): string {
  const changed = `已更新 ${itemCount} 款商品、${priceCount} 个${price}`
  if (skipped.length === 0) return changed
  // Cells of one line are skipped singly but share its lineRef, so three unpriced cells count as
  // one product here, while the labels still name all three.
  const lineCount = new Set(skipped.map(({ lineRef }) => lineRef)).size
  const labels = skipped.map(({ label }) => label).join('、')
  return `${changed}；有 ${lineCount} 款商品缺少原价，暂未修改（${labels}）`
}

function selectItems(lines: readonly CartItem[], target: LineRange): readonly CartItem[] | string {
  if (target.scope === 'all') return lines.length > 0 ? lines : 'price_change_no_lines'
  // A ref without a line adds nothing, so two refs of which one has gone select one line, and the
  // lengths differ. The whole range is then refused, or a part of what was asked would be left out
  // unnoticed.
  const selected = target.lineRefs.flatMap((ref) => lines.find(({ id }) => id === ref) ?? [])
  return selected.length === target.lineRefs.length ? selected : 'price_change_target_stale'
}

type LinePlan =
  | { readonly error: string }
  | {
      readonly mutation?: DealPriceMutation | undefined
      readonly skipped: readonly SkippedPrice[]
    }

function planLine(line: CartItem, { unit, operation: kind, value }: ChangePricesParams): LinePlan {
  const { id: itemId, productCode, skuState, packRatio = null } = line
  // The spoken unit is resolved against this line's own packing, so the same words can mean
  // another ratio on the next line. Without a ratio for one line the whole change fails.
  const unitRatio = resolveProductLineUnitRatio(unit, resolveCartDisplayRatio(line), packRatio)
  if (!unitRatio.ok) return { error: 'price_change_pack_ratio_missing' }
  // Used for a plain line and for each cell alike. A missing base is passed as undefined, which
  // comes back as price_base_missing where the operation needs a price to start from.
  const plan = (base: UnitPrice) =>
    planProductLinePriceOperation(
      { kind, value },
      unitPriceValue(base) ?? undefined,
      unitRatio.ratio,
    )

  if (!isMatrixSkuState(skuState)) {
    const planned = plan(resolveLineUnitPrice(line))
    if (planned.ok) {
      return { mutation: { kind: 'uniform', itemId, piecePrice: planned.piece }, skipped: [] }
    }
    // Only a missing base may be skipped. A result below zero, for one, has to stop the whole
    // change.
    if (planned.error !== 'price_base_missing') return { error: nameFailure(planned.error) }
    return { skipped: [{ lineRef: itemId, label: formatIdentifierCodeForDisplay(productCode) }] }
  }

  const prices: Record<string, number> = {}
  const skipped: SkippedPrice[] = []
  // The loop goes on after a cell without a price, so that all of them are named to the user and
  // not just the first.
  for (const cell of allCells(skuState)) {
    const planned = plan(resolveAllocationUnitPrice(cell))
    if (planned.ok) prices[cell.key] = planned.piece
    else if (planned.error !== 'price_base_missing') return { error: nameFailure(planned.error) }
    else {
      const label = labelOf(productCode, cell)
      skipped.push({ lineRef: itemId, allocationKey: cell.key, label })
    }
  }
  // Half a style at new prices would be worse than none of it.
  const isWhole = skipped.length === 0 && Object.keys(prices).length > 0
  const mutation = { kind: 'matrix', itemId, piecePricesByAllocationKey: prices } as const
  // With four cells of which one has no price, three prices were worked out but none is passed on,
  // and the one cell is listed. A matrix without cells gives no mutation either, and lists
  // nothing.
  return { mutation: isWhole ? mutation : undefined, skipped }
}

function nameFailure(error: string): string {
  return error === 'price_below_zero' ? 'price_change_below_zero' : 'price_change_invalid_result'
}

function labelOf(productCode: string, cell: SkuAllocation): string {
  const code = formatIdentifierCodeForDisplay(productCode)
  return [code, ...formatVisibleSkuSpecParts(cell)].join('/')
}

/**
 * Four repriced cells count as four prices of one item, which is why the message gives both
 * numbers.
 */
function countPrices(mutation: DealPriceMutation): number {
  return mutation.kind === 'uniform' ? 1 : Object.keys(mutation.piecePricesByAllocationKey).length
}

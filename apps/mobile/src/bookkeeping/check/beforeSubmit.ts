/** What the user has to settle before a stocktake is written. */

import type { CartItem } from '../../cart/line'
import { hasInventoryCheckSkuLevelDiff } from '../../cart/policies/inventoryCheck'
import {
  getDriftedInventoryCheckLines,
  type InventoryCheckDraftLine,
  type InventoryCheckDraftResolution,
  type InventorySources,
  resolveInventoryCheckDraft,
  type SkuSnapshotDrift,
} from '../../cart/stock/checkDraft'
import { showAlert } from '../../platform/alert'

interface CheckedDraft {
  readonly items: readonly CartItem[]
  readonly resolution: InventoryCheckDraftResolution
}

export type PreSubmitResult = CheckedDraft & { readonly shouldContinue: boolean }

/**
 * The part of a draft line that the question needs; draft lines are passed as they are.
 */
export interface DriftedProduct {
  readonly productCode: string
  readonly skuSnapshotDrifts: readonly SkuSnapshotDrift[]
}

/**
 * The caller gets recountWarned back and has to hand it in with the next attempt, as nothing here
 * remembers it.
 */
export interface DriftAnswer {
  readonly outcome: 'stop' | 'rebase'
  readonly recountWarned: boolean
}

/** Asks what to do about goods that moved since they were counted. */
export async function reconcileInventoryCheckSnapshotDrift({
  getItems,
  resolution,
  recountWarned,
  applyRebase,
  inventorySources,
  canSeeStock,
}: {
  readonly getItems: () => readonly CartItem[]
  readonly resolution: InventoryCheckDraftResolution
  /** The user was sent back to count once already. */
  readonly recountWarned: boolean
  readonly applyRebase: (lines: readonly InventoryCheckDraftLine[]) => void
  readonly inventorySources: InventorySources
  readonly canSeeStock: boolean
}): Promise<PreSubmitResult & { readonly recountWarned: boolean }> {
  // Taken before the question, so that stopping returns the cart as it was when submitted.
  const items = getItems()
  // Without drift nobody is asked, and the earlier warning is passed on unchanged.
  if (!resolution.hasSnapshotDrift) {
    return { shouldContinue: true, recountWarned, items, resolution }
  }
  const lines = getDriftedInventoryCheckLines(resolution)
  const answer = await promptInventoryCheckSnapshotDriftBeforeSubmit(lines, {
    recountWarned,
    canSeeStock,
  })
  if (answer.outcome === 'stop') {
    const warned = answer.recountWarned
    return { shouldContinue: false, recountWarned: warned, items, resolution }
  }
  // Has to change the cart before it returns, because getItems is read again right after it. A
  // delayed update would resolve the old counts once more.
  applyRebase(lines)
  const rebased = getItems()
  // The old resolution still holds the drift, so it is worked out again from the rebased lines.
  // The warning starts afresh, too.
  return {
    shouldContinue: true,
    recountWarned: false,
    items: rebased,
    resolution: resolveInventoryCheckDraft(rebased, inventorySources),
  }
}

/** Only differences are written, and with them which goods are still as an earlier stocktake has found them. */
export async function reconcileInventoryCheckZeroDiffBeforeSubmit({
  items,
  resolution,
  inventorySources,
  correctedSkus = new Set(),
}: CheckedDraft & {
  readonly inventorySources: InventorySources
  readonly correctedSkus?: ReadonlySet<string> | undefined
}): Promise<PreSubmitResult> {
  // The ids of the lines with nothing to correct.
  const agreeing = new Set(
    resolution.lines
      .filter(({ itemId, diffQuantity }) => {
        const item = items.find(({ id }) => id === itemId)
        // The sum alone could mislead: one red too many and one blue too few make 0, yet both need
        // correcting. It decides only where the item is no longer in the list.
        return item ? !hasInventoryCheckSkuLevelDiff(item) : diffQuantity === 0
      })
      .map(({ itemId }) => itemId),
  )
  if (agreeing.size === 0) return { shouldContinue: true, items, resolution }
  const differing = resolution.lines.length - agreeing.size
  // Comes before the lines are picked, so when all agree the answer is to stop, even if some were
  // corrected earlier.
  if (!(await promptInventoryCheckZeroDiffBeforeSubmit(agreeing.size, differing))) {
    return { shouldContinue: false, items, resolution }
  }
  // Looks at the whole product: one corrected SKU keeps the line with all its colours and sizes. A
  // product without a source counts as not corrected.
  const wasCorrected = ({ productBusinessId }: CartItem) =>
    inventorySources
      .get(productBusinessId ?? '')
      ?.skus.some(({ businessId }) => correctedSkus.has(businessId))
  // Of 3 lines, 2 agreeing and 1 of these corrected before, 2 are left: the differing one and the
  // corrected one.
  const left = items.filter((item) => !agreeing.has(item.id) || wasCorrected(item))
  return {
    shouldContinue: true,
    items: left,
    resolution: resolveInventoryCheckDraft(left, inventorySources),
  }
}

/** False when there is nothing to save. */
export async function promptInventoryCheckZeroDiffBeforeSubmit(
  agreeing: number,
  differing: number,
): Promise<boolean> {
  // With 2 agreeing and 1 differing there is still something to write, so no notice is shown.
  if (agreeing === 0 || differing > 0) return true
  // Not awaited: there is just one button, and the submission is stopped whatever becomes of the
  // notice.
  void showAlert({
    title: '无需保存',
    message: `全部 ${agreeing} 项商品账面与实盘一致，没有需要保存的盘点差异。`,
    buttons: [{ text: '知道了' }],
  })
  return false
}

export async function promptInventoryCheckSnapshotDriftBeforeSubmit(
  products: readonly DriftedProduct[],
  {
    recountWarned,
    canSeeStock,
  }: { readonly recountWarned: boolean; readonly canSeeStock: boolean },
): Promise<DriftAnswer> {
  // Kept in a constant because the answer is recognised below by being this very object.
  const rebase = { text: '按当前库存继续' }
  const warning = recountWarned
    ? '与开始盘点时相比，以下商品的库存有变动：'
    : '盘点期间，以下商品的库存有变动：'
  const drifts = products.flatMap(({ skuSnapshotDrifts }) => skuSnapshotDrifts)
  // Compared with undefined, since a count of 0 is a count as well.
  const isCounted = drifts.some(({ countedQuantity }) => countedQuantity !== undefined)
  const answer = await showAlert({
    title: '库存已变动',
    message: [
      warning,
      ...products.flatMap((product) => describeDrifts(product, canSeeStock)),
      ...(isCounted ? [COUNT_AGAIN] : []),
    ].join('\n'),
    buttons: [{ text: '重新盘点', style: 'cancel' }, rebase],
  })
  // Whatever else comes back, a null included, means stop, so the cart is rebased on an explicit
  // choice alone.
  return answer === rebase
    ? { outcome: 'rebase', recountWarned: false }
    : { outcome: 'stop', recountWarned: true }
}

/** Nobody knows whether a piece was sold before or after the shelf was counted. */
const COUNT_AGAIN = '标有“已点”的商品如果是在变动前点的，请重新清点，否则账面会与实物不符。'

function describeDrifts(
  { productCode, skuSnapshotDrifts }: DriftedProduct,
  canSeeStock: boolean,
): readonly string[] {
  // Gives one line per SKU, such as K1 红 M：6 → 5 件，已点 5 件. The first figures are left out for
  // those who may not see the stock.
  return skuSnapshotDrifts.map((drift) => {
    const { colorName, sizeName, bookQuantitySnapshot, currentBookQuantity } = drift
    const { countedQuantity } = drift
    // Goods without colour or size leave no double spaces behind.
    const name = [productCode, colorName, sizeName].filter(Boolean).join(' ')
    const figures = [
      ...(canSeeStock ? [`${bookQuantitySnapshot} → ${currentBookQuantity} 件`] : []),
      ...(countedQuantity === undefined ? [] : [`已点 ${countedQuantity} 件`]),
    ]
    // With no figures at all the name stands alone, without a colon after it.
    return [name, figures.join('，')].filter(Boolean).join('：')
  })
}

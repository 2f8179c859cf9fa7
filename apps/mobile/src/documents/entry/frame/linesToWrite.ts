/** Looks through the carts of a document before it is written. */

import { formatCurrencyCompact } from '@corvane/shared/money'
import type { SpecAxisLabels } from '@corvane/shared/records'
import type { CartItem } from '../../../cart/line'
import { policyOf } from '../../../cart/policies/policies'
import type { CartScene } from '../../../cart/scenes'
import {
  type CartItemInventorySource,
  collectCartItemInventoryShortages,
  joinLinesOfOneStock,
  projectCartItemInventory,
} from '../../../cart/stock/stockFigures'
import { alertIncompleteCartLineSubmission } from '../../../cart/ui/entry/alerts'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import { showAlert } from '../../../platform/alert'
import { listShown } from '../../../ui/alerts/listShown'
import { prepareCartItemsForSubmit, validateCartSubmitInvariants } from '../submit/cartChecks'
import { alertZeroQuantityCartIssues } from '../submit/zeroQuantityAlert'

export type LinesByScene<Scene extends CartScene> = Readonly<Record<Scene, readonly CartItem[]>>

/** As they are written; nothing when the user was told what is to be mended first. */
export function readLinesToWrite<Scene extends CartScene>(
  scenes: readonly Scene[],
  labels: SpecAxisLabels,
): LinesByScene<Scene> | undefined
export function readLinesToWrite(scenes: readonly CartScene[], labels: SpecAxisLabels) {
  const carts = scenes.map((scene) => {
    const lines = getCartSceneItems(scene)
    return { scene, lines, prepared: prepareCartItemsForSubmit(lines, scene) }
  })
  const lines = carts.flatMap((cart) => cart.lines)
  if (lines.length === 0) return void showAlert({ title: '请先添加商品' })
  const issues = carts.flatMap(({ prepared }) => (prepared.ok ? [] : prepared.issues))
  if (alertZeroQuantityCartIssues(issues)) return undefined
  const ready = carts.map(
    ({ scene, prepared }) => [scene, prepared.ok ? prepared.items : []] as const,
  )
  const faults = ready.flatMap(([scene, items]) => findFaults(items, scene))
  if (faults.length > 0) {
    return void showAlert({ title: '商品信息有误', message: listShown(faults) })
  }
  if (alertIncompleteCartLineSubmission(lines, labels)) return undefined
  return Object.fromEntries(ready)
}

/** Of every line, so that the user can mend them all at once. */
function findFaults(lines: readonly CartItem[], scene: CartScene): readonly string[] {
  const messageOf = (group: readonly CartItem[]) => {
    const check = validateCartSubmitInvariants(group)
    return check.ok ? [] : [check.message]
  }
  const ofLines = lines.flatMap((line) => messageOf([line]))
  // Where goods don't join the line that they have already, a product may stand on several.
  return ofLines.length > 0 || !policyOf(scene).autoMerge ? ofLines : messageOf(withoutApart(lines))
}

/** Goods without colours are kept apart by their price: the cart gave each price a line of its own. */
function withoutApart(lines: readonly CartItem[]): readonly CartItem[] {
  return lines.filter((line, place) => {
    const earlier = lines
      .slice(0, place)
      .filter((one) => one.productBusinessId === line.productBusinessId)
    const isApart = (one: CartItem) => one.specMode === 'single' && one.unitPrice !== line.unitPrice
    return line.specMode !== 'single' || earlier.length === 0 || !earlier.every(isApart)
  })
}

/** Goods on the counter may well be missing in the books: the user decides whether they go out. */
export async function confirmShortages(
  lines: readonly CartItem[],
  stock: ReadonlyMap<string, CartItemInventorySource>,
  canSeeStock: boolean,
): Promise<boolean> {
  const shortages = joinLinesOfOneStock(lines).flatMap((line) => {
    const source = stock.get(line.productBusinessId)
    if (!source) return []
    return collectCartItemInventoryShortages(projectCartItemInventory(line, source), {
      includeInventoryQuantity: canSeeStock,
    })
  })
  return confirmDespite('库存不足，仍要提交？', shortages)
}

/** A small shop hardly trades for as much at once: more likely a barcode stands in the field of a price. */
const UNUSUAL_AMOUNT = 1_000_000

export function confirmAmount(amount: number): Promise<boolean> {
  const isUnusual = Math.abs(amount) >= UNUSUAL_AMOUNT
  const doubts = isUnusual ? [`本单合计 ${formatCurrencyCompact(amount)}`] : []
  return confirmDespite('金额这么大，仍要提交？', doubts)
}

const OVERPAID = {
  sales: { title: '实收金额不能大于应收金额', message: '收以前的欠款，请到「收款」' },
  purchase: { title: '付款金额不能大于应付金额', message: '付以前的欠款，请到「付款」' },
} as const

/** Older debts are settled by a document of their own. */
export function isPaidWithinTotal(
  scene: keyof typeof OVERPAID,
  { paid, payable }: { readonly paid: number; readonly payable: number },
): boolean {
  if (paid <= payable) return true
  void showAlert(OVERPAID[scene])
  return false
}

/** Asks nothing when there is no doubt. */
export async function confirmDespite(title: string, doubts: readonly string[]): Promise<boolean> {
  if (doubts.length === 0) return true
  const answer = await showAlert({
    title,
    message: listShown(doubts),
    buttons: [{ text: '返回修改', style: 'cancel' }, { text: '继续提交' }],
  })
  return answer?.text === '继续提交'
}

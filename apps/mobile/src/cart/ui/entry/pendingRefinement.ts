/** Finds the lines of a cart whose colours and sizes aren't filled in yet, and says which ones in the shop's words. */

import {
  getPendingSkuCatalogEntries,
  type PendingSkuCatalogEntry,
  specAxisNoun,
  specAxisPair,
} from '@corvane/shared/catalog'
import { DEFAULT_SPEC_AXIS_LABELS, type SpecAxisLabels } from '@corvane/shared/records'
import { type CartItem, codeLabel } from '../../line'
import { policyOf } from '../../policies/policies'
import { validateCartItemSpecState } from '../../spec/dealState'

export interface PendingRefinementIssue {
  readonly item: UnplacedLine
  readonly productCode: string
  /** Colours first, then sizes. */
  readonly pendingEntries: readonly PendingSkuCatalogEntry[]
}

export interface RefinementAlert {
  readonly title: string
  readonly message: string
}

/** Recognised lines may stand in no cart yet. */
export type UnplacedLine = Omit<CartItem, 'scene'> & Partial<Pick<CartItem, 'scene'>>

export const PENDING_REFINEMENT_ALERT_FOOTER = {
  submit: '请在细化面板填写数量，或删除该规格后再提交。',
  confirm: '请在细化面板填写数量，或删除该规格后再确认。',
} as const

/** Carts let colours and sizes wait without a quantity. */
export function getPendingRefinementIssues(
  items: readonly UnplacedLine[],
): readonly PendingRefinementIssue[] {
  return items.flatMap((item) => {
    const { scene, skuState, productCode } = item
    if (!skuState || (scene && policyOf(scene).allowUnallocatedCatalogEntries)) return []
    const pendingEntries = getPendingSkuCatalogEntries(skuState)
    if (pendingEntries.length === 0) return []
    return [{ item, productCode: productCode || '商品', pendingEntries }]
  })
}

export function formatPendingRefinementAlertMessage(
  list: string,
  footer: string = PENDING_REFINEMENT_ALERT_FOOTER.submit,
  labels: SpecAxisLabels = DEFAULT_SPEC_AXIS_LABELS,
): string {
  const axes = `${specAxisNoun(labels, 'color')}或${specAxisNoun(labels, 'size')}`
  return `以下商品新增了${axes}，但尚未填写数量：\n\n${list}\n\n${footer}`
}

/** Nothing when no line waits. */
export function describePendingRefinement(
  items: readonly UnplacedLine[],
  labels: SpecAxisLabels = DEFAULT_SPEC_AXIS_LABELS,
): RefinementAlert | undefined {
  const issues = getPendingRefinementIssues(items)
  if (issues.length === 0) return undefined
  const list = issues.map(({ productCode }) => `• ${codeLabel(productCode)}`).join('\n')
  const message = formatPendingRefinementAlertMessage(list, undefined, labels)
  return { title: titleOf(labels), message }
}

/** Nothing when every line can be submitted as it is. */
export function describeIncompleteLines(
  items: readonly CartItem[],
  labels: SpecAxisLabels = DEFAULT_SPEC_AXIS_LABELS,
): RefinementAlert | undefined {
  const incomplete = items.filter(
    (item) => !validateCartItemSpecState(item, { requireSettled: true }).ok,
  )
  if (incomplete.length === 0) return undefined
  const list = incomplete.map(({ productCode }) => `• ${codeLabel(productCode)}`).join('\n')
  const message = `以下商品的${specAxisPair(labels)}数量尚未完成或状态异常：\n\n${list}\n\n请在细化面板完成填写，或移除后重新添加。`
  return { title: titleOf(labels), message }
}

function titleOf(labels: SpecAxisLabels): string {
  return `${specAxisPair(labels)}未完成`
}

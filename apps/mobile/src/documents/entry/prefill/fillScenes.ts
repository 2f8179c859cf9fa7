/** Brings work from elsewhere into the carts of a document, and names what could not come along. */

import type { CartScene } from '../../../cart/scenes'
import { getCartSceneItems, hasGoods, useCartStore } from '../../../cart/ui/stores/cartStore'
import type { DocumentHandoff } from '../../../handoff/payloads'
import type { PrefillResult } from './load'

export interface FilledScenes extends PrefillResult {
  /** None of the goods was left to come, so the document is what it was before. */
  readonly isUnchanged?: boolean | undefined
}

/** With "replace" the work takes the place of the whole document, or, when it can't be loaded, of nothing. */
export async function fillScenes<Result extends PrefillResult>(
  scenes: readonly CartScene[],
  mode: DocumentHandoff['mode'],
  fill: () => Promise<Result>,
): Promise<Result & FilledScenes> {
  if (mode === 'append') return fill()
  const { forms, replaceSceneItems, setForm, finishScenes } = useCartStore.getState()
  const before = scenes.map((scene) => ({ scene, lines: getCartSceneItems(scene) }))
  const hadLines = hasGoods(scenes)
  const putBack = () => {
    for (const { scene, lines } of before) {
      replaceSceneItems(scene, lines)
      setForm(scene, forms[scene])
    }
  }
  useCartStore.setState({ isBeingReplaced: true })
  finishScenes(...scenes)
  try {
    const result = await fill()
    if (!hadLines || !hasGaps(result) || hasGoods(scenes)) return result
    putBack()
    return { ...result, isUnchanged: true }
  } catch (error) {
    putBack()
    throw error
  } finally {
    useCartStore.setState({ isBeingReplaced: false })
  }
}

function hasGaps({ skippedLabels, refusedLabels }: PrefillResult): boolean {
  return skippedLabels.length + refusedLabels.length > 0
}

export const PREFILL_GAPS_TITLE = '部分商品无法恢复'

/** A sentence for each kind of gap. */
export function describePrefillGaps({
  skippedLabels,
  refusedLabels,
  isUnchanged = false,
}: FilledScenes): readonly string[] {
  return [
    ...(skippedLabels.length > 0
      ? [`以下商品已删除或已下架，已自动跳过：${listLabels(skippedLabels)}`]
      : []),
    ...(refusedLabels.length > 0
      ? [`以下商品未能加入，请手动添加：${listLabels(refusedLabels)}`]
      : []),
    ...(isUnchanged ? ['没有可以加入的商品，原来的内容保持不变。'] : []),
  ]
}

const MOST_LABELS = 5

function listLabels(labels: readonly string[]): string {
  const shown = labels.slice(0, MOST_LABELS).join('、')
  return labels.length > MOST_LABELS ? `${shown}等${labels.length}款` : shown
}

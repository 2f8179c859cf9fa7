/** Brings work from elsewhere into the carts of a document, and names what could not come along. */

import type { CartScene } from '../../../cart/scenes'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import type { DocumentHandoff } from '../../detail/handoff/payloads'
import type { PrefillResult } from './load'

/** With "replace" the work takes the place of the whole document, or, when it can't be loaded, of nothing. */
export async function fillScenes<Result>(
  scenes: readonly CartScene[],
  mode: DocumentHandoff['mode'],
  fill: () => Promise<Result>,
): Promise<Result> {
  if (mode === 'append') return fill()
  const { forms, replaceSceneItems, setForm, finishScenes } = useCartStore.getState()
  const before = scenes.map((scene) => ({ scene, lines: getCartSceneItems(scene) }))
  useCartStore.setState({ isBeingReplaced: true })
  finishScenes(...scenes)
  try {
    return await fill()
  } catch (error) {
    for (const { scene, lines } of before) {
      replaceSceneItems(scene, lines)
      setForm(scene, forms[scene])
    }
    throw error
  } finally {
    useCartStore.setState({ isBeingReplaced: false })
  }
}

export const PREFILL_GAPS_TITLE = '部分商品无法恢复'

/** A sentence for each kind of gap. */
export function describePrefillGaps({
  skippedLabels,
  refusedLabels,
}: PrefillResult): readonly string[] {
  return [
    ...(skippedLabels.length > 0
      ? [`以下商品已删除或已下架，已自动跳过：${listLabels(skippedLabels)}`]
      : []),
    ...(refusedLabels.length > 0
      ? [`以下商品未能加入，请手动添加：${listLabels(refusedLabels)}`]
      : []),
  ]
}

const MOST_LABELS = 5

function listLabels(labels: readonly string[]): string {
  const shown = labels.slice(0, MOST_LABELS).join('、')
  return labels.length > MOST_LABELS ? `${shown}等${labels.length}款` : shown
}

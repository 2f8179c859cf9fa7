import type { CartScene } from '../../../cart/scenes'
import { hasGoods } from '../../../cart/ui/stores/cartStore'
import { askIfSure } from '../../../ui/alerts/askIfSure'

/** Before work from elsewhere takes the place of goods that somebody has entered. False: these stay. */
export async function mayReplace(
  scenes: readonly CartScene[],
  mode: string | undefined,
): Promise<boolean> {
  if (mode !== 'replace' || !hasGoods(scenes)) return true
  return askIfSure({
    title: '这里还有没提交的商品',
    message: '继续会清空它们，换成新的内容。',
    answer: '清空并继续',
  })
}

/** Goods take a while to be recognised, and their document may be finished meanwhile. */

import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { UserFacingError } from '@corvane/shared/records'
import type { CartScene } from '../../../cart/scenes'
import { readOpenDocument } from '../../../cart/ui/stores/writtenCarts'
import { showToast } from '../../../services/toastStore'
import { askIfSure } from '../../../ui/alerts/askIfSure'
import type { ProductSearch } from './useProductSearch'

/** Nobody may find out later that a piece was never sold. */
export class LateGoodsError extends UserFacingError {
  constructor(code?: string) {
    const goods = code ? formatIdentifierCodeForDisplay(code) : '刚拍的商品'
    super(`${goods} 识别完时，原来那张单已经提交、换掉或关闭了。它还没有记在任何单上，请重新添加。`)
  }
}

/** `document` was open when they were scanned. The next one is somebody else's. */
export async function refuseLateGoods(
  scene: CartScene,
  document: string,
  code?: string,
): Promise<void> {
  if ((await readOpenDocument(scene)) !== document) throw new LateGoodsError(code)
}

/** Before a document is written that a photographed tag is still on its way to. */
export async function mayLeaveOutTag(search: ProductSearch): Promise<boolean> {
  if (!search.getState().isReadingTag) return true
  const goesOn = await askIfSure({
    title: '吊牌还在识别',
    message: '刚拍的那件还没有加入这张单。',
    answer: '不等了，直接提交',
    refusal: '等一等',
  })
  if (!goesOn || search.getState().isReadingTag) return goesOn
  // Nobody has seen yet what it makes of the total.
  showToast('吊牌刚刚识别完，请核对商品后再提交')
  return false
}

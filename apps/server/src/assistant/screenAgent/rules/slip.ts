/** The rows of a photographed slip. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { readSpokenGoods } from '../spokenGoods'
import { type Answer, given, invoke, lineAt } from './answer'

/** "第一行是2001", "第二行是K305，三件进价三十" */
export function nameSlipRow(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  if (!page.toolNames.includes('rematchOcrProduct')) return undefined
  const [, ordinal, said = ''] =
    /^第(.+?)[行条个](?:应该)?(?:是|改成|改为|换成|匹配)(.+)$/.exec(text) ?? []
  const goods = readSpokenGoods(said)
  const productCode = goods?.productCode ?? goods?.productName
  if (!ordinal || !goods || !productCode) return undefined
  const lineRef = lineAt(ordinal, page)
  if (!lineRef) return { question: `没有第${ordinal}行` }
  const { price, cost, retail } = goods.prices
  return invoke('rematchOcrProduct', {
    lineRef,
    productCode,
    ...given('quantity', goods.quantity),
    ...given('unitPrice', cost ?? price ?? retail),
  })
}

/** The rows of a photographed slip. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { readSpokenGoods } from '../spokenGoods'
import { MONEY, readPrice } from '../spokenNumbers'
import { type Answer, given, invoke, lineAt, placeOf } from './answer'
import { changeLine, findLineControl } from './lines'
import { readNamedProduct } from './namedProduct'

/**
 * The amount may be any words, as 改成 also brings counts and goods; whether it is a price is
 * decided below.
 */
const PRICED = new RegExp(
  `^第(.+?)行(?:(?:单价|进价|价格)(?:改成|改为|改|是)?|改成|改为|改)(${MONEY}|.+)$`,
)

/** "第一行单价六十", and "K1023改成十二件": rows are called by what was read of them, too. */
export function changeSlipRow(said: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  if (!page.toolNames.includes('rematchOcrProduct')) return undefined
  const { lines = [], rest = '' } = readNamedProduct(said, page) ?? {}
  const [line, another] = lines
  // A row called by its goods is rewritten to its place, so that the patterns for "第…行" fit. Where
  // two rows match, the words stay as they were said.
  const text = line && !another ? `第${placeOf(line)}行${rest}` : said
  const [, ordinal = '', amount = ''] = PRICED.exec(text) ?? []
  // "K1023改成十二件" has neither 价 nor an amount of money alone, so no price is set and the rewritten
  // text goes on to the last line.
  const isPrice = /价/.test(text) || new RegExp(`^${MONEY}$`).test(amount)
  const price = isPrice ? readPrice(amount) : undefined
  const control = price !== undefined && findLineControl(lineAt(ordinal, page), '/price', page)
  if (control) return { step: { op: 'setValue', targetRef: control.targetRef, value: price } }
  // Unchanged words are left to the rules that follow. Rewritten ones must be tried here, since
  // those rules get the sentence as it was said.
  return text === said ? undefined : (nameSlipRow(text, page) ?? changeLine(text, page))
}

/** "第一行是2001", "第二行是K305，三件进价三十" */
export function nameSlipRow(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  if (!page.toolNames.includes('rematchOcrProduct')) return undefined
  const [, ordinal, said = ''] =
    /^第(.+?)[行条个](?:应该)?(?:是|改成|改为|换成|匹配)(.+)$/.exec(text) ?? []
  const goods = readSpokenGoods(said)
  // A name stands in for a missing item number and is sent in the same field.
  const productCode = goods?.productCode ?? goods?.productName
  // Comes before the look at the row: "第九行改成五件" names no goods and is left to other rules, even if
  // there is no such row.
  if (!ordinal || !goods || !productCode) return undefined
  const lineRef = lineAt(ordinal, page)
  if (!lineRef) return { question: `没有第${ordinal}行` }
  if (goods.cells.length > 0) return { question: '请只说货号，颜色尺码请在这一行里改' }
  // Of several prices the cost wins, then the plain price, then the retail price.
  const { price, cost, retail } = goods.prices
  return invoke('rematchOcrProduct', {
    lineRef,
    productCode,
    ...given('quantity', goods.quantity),
    ...given('unitPrice', cost ?? price ?? retail),
  })
}

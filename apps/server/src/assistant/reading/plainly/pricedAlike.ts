/** "衬衫打九折，裤子也是", and "酒红的八十，鹅黄的同价": the second costs what was said of the first. */

import type { Page } from '../page'
import { linesOf } from '../plans/lines'
import { NUMBER, readNumber } from '../words/spokenNumbers'

const YUAN = '(?:块钱?|元)'
/**
 * The two groups belong to the last alternative, a bare price; for a discount or a reduction both
 * stay undefined.
 */
const PRICE = `打?${NUMBER}折|(?:便宜|优惠|[减降涨少])了?${NUMBER}${YUAN}?|[算按收]?(${NUMBER})(${YUAN}?)`
const ALIKE = '(?:也是|也?一样|也?同样|(?:也是?)?(?:按?[这那]个?|同|一样|同样)的?价[钱格]?)的?'
const PRICED = new RegExp(`^([^，,。\\d]*?的?)(${PRICE})[，,]([^，,。\\d]{1,6}?的?)${ALIKE}$`)
/** No size is as large. */
export const LEAST_PRICE = 47

export function priceAlike(text: string): string | undefined {
  const [, first = '', price = '', number, yuan, second = ''] = PRICED.exec(text) ?? []
  // A bare number could be a size. It is taken for a price with 元 or 块 behind it, with 价 in the
  // sentence, or from LEAST_PRICE up: "酒红的八十，鹅黄的同价" gives "酒红的八十，鹅黄的八十".
  const isClear =
    number === undefined || yuan || /价/.test(text) || (readNumber(number) ?? 0) >= LEAST_PRICE
  return first && second && isClear ? `${first}${price}，${second}${price}` : undefined
}

const REPRICED = new RegExp(
  `^(?:进价|单价)?(${NUMBER})(?:块钱?|元)?的?[改降涨][成到为]?了?(?=${NUMBER}(?:块钱?|元)?$)`,
)
/** "进价76改成70", where all cost 76 */
export function priceAnew(text: string, page: Page): string | undefined {
  const [said, before] = REPRICED.exec(text) ?? []
  const lines = linesOf(page)
  // `every` is true of an empty list, so the length is asked first. "进价76改成70" then becomes
  // "进价70".
  const isOfAll =
    lines.length > 0 && lines.every(({ unitPrice }) => unitPrice === readNumber(before))
  return said && isOfAll ? text.replace(said, '进价') : undefined
}

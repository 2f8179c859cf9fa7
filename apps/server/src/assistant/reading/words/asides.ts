/** Bags, receipts and tags: what goes with the goods and isn't sold. */

import { END, ENOUGH } from './amounts'
import { KNOWN, readPattern, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'
import type { ShopWords } from './words'

const THINGS =
  '(?:小票|收据|发票|(?:塑料|购物|包装|纸)?袋子?|(?:包装)?盒子?|(?:吊牌|标签)(?!价)|水洗标|衣架|包装)'
const ASIDE = new RegExp(
  `(?<=^|[，。,；;！!])[那这把给她他再帮就要拿换找装个张套不别用开打]*(${THINGS})[她他我您们客人说也就都先给不别没要用拿剪装开打带放换留掉了好上里个吧啊]*${END}`,
)

/** "小票她不要" takes no goods away, unless the shop sells such things. */
export function readAsides({ products }: ShopWords): WordReader<ScreenWord> {
  return readPattern(ASIDE, KNOWN - 1, ([, thing = '']) =>
    products.some(({ name }) => name.includes(thing)) ? undefined : ENOUGH,
  )
}

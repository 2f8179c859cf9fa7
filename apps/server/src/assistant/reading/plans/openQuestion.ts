/** What was said before a question that is still open may be meant, though nothing of it has been done. */

import type { Page } from '../page'
import type { Part } from '../parts/parts'
import { goodsOf } from '../parts/takeGoods'
import type { SpokenWord } from '../words/vocabulary'
import { findProduct, linesOf } from './lines'

/** A text asks. */
export function askByOpenQuestion(
  asked: readonly SpokenWord[],
  { parts, text, page }: { readonly parts: readonly Part[]; readonly text: string; page: Page },
): string | undefined {
  const goods = parts.filter((part) => part.kind === 'goods')
  if (goods.length === 0) return undefined
  const isNowNamed = goods.every(({ of }) => of !== undefined)
  // "T恤来三十件", then "修身那款，三个颜色平分"
  const isUncounted = goods.every(({ groups }) => groups.every(({ count }) => !count))
  const isOfMany = asked.some((word) => word.kind === 'count' && word.quantity > 1)
  if (isNowNamed && isUncounted && isOfMany && linesOf(page).length === 0) {
    return `“${text}”要几件？`
  }
  // "不是26038，货号是26020", then "颜色酒红": not of what still stands there
  const isOfOthers = asked.some((word) => {
    const of = goodsOf(word)
    const isNamed = of?.kind === 'product' && (!of.number || of.number.length > 3)
    return isNamed && findProduct(of, page).length === 0
  })
  const isLeaning = goods.every(({ of }) => of === undefined)
  return isLeaning && isOfOthers && linesOf(page).length > 0
    ? `“${text}”说的是哪款商品？`
    : undefined
}

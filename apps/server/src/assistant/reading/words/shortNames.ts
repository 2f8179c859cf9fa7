/** "锦绣" for 锦绣制衣厂, and "东街" for 东街分店, where only one is called so. */

import { KNOWN, readList, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'
import type { ShopWords } from './words'

/** What kind of business it is, as people leave it out. */
const BUSINESS =
  /(?:服[饰装]|时装|[女男童]装|制衣厂?|衣[铺橱柜舍坊阁]|商[行贸场]|批发|分店|门?店|总店|厂)$/
/** Shorter than any word that everybody knows, and longer than a guess. */
const SHORTENED = KNOWN + 5

export function readShortNames(words: ShopWords): readonly WordReader<ScreenWord>[] {
  const partners = [...words.customers, ...words.suppliers]
  const [branch, another] = words.shops.filter((name) => name.endsWith(BRANCH))
  const named = [
    ...shorten(partners).map(([said, name]) => [said, { kind: 'partner', name }] as const),
    ...(branch && !another ? [[BRANCH, { kind: 'shop', name: branch }] as const] : []),
    ...shorten(words.shops).map(
      ([said, name]) => [said, { kind: 'shop', name, isKnown: true }] as const,
    ),
  ]
  return [readList<ScreenWord>(named, SHORTENED)]
}

/** Of all shops, where only one is a branch. */
const BRANCH = '分店'

function shorten(names: readonly string[]): readonly (readonly [said: string, name: string])[] {
  return names.flatMap((name) => {
    const said = name.replace(BUSINESS, '')
    const isClear = names.every((each) => each === name || !each.startsWith(said))
    return said.length > 1 && said !== name && isClear ? [[said, name] as const] : []
  })
}

/** "三十九块那个冰丝T恤" and "一百四十九的裙子": of several that are called so, the one at that price is meant. */

import { isPurchase, type Page } from '../page'
import { isSaid } from '../parts/state'
import { linesOf, readLabel } from '../plans/lines'
import type { SpokenWord } from '../words/vocabulary'
import { isCalled, type ProductWords } from '../words/words'
import { meaning } from './joinProducts'

/** "三十九块那款多扫了一件", of the only goods there at that price */
function findStanding(yuan: number, next: SpokenWord | undefined, page: Page): string | undefined {
  if (!/^的?那[件条个款双套]$/.test(next?.text ?? '')) return undefined
  const [line, another] = linesOf(page).filter(({ unitPrice }) => unitPrice === yuan)
  return line && !another ? readLabel(line).number || undefined : undefined
}

/** What a price has to be followed by, to describe goods and not to sell them. */
const DESCRIBING = /^(?:的|那[件条个款双套]|的那[件条个款双套])$/

export function namePriced(
  words: readonly SpokenWord[],
  products: readonly ProductWords[],
  page: Page,
): readonly SpokenWord[] {
  const named = [...words]
  for (const [at, word] of words.entries()) {
    if (word.kind !== 'number' && word.kind !== 'yuan') continue
    const line = findStanding(word.value, words[at + 1], page)
    if (line) {
      named[at] = meaning(word, { kind: 'product', number: line })
      continue
    }
    const behind = words.slice(at + 1).findIndex(isSaid) + at + 1
    const product = words[behind]
    const between = words.slice(at + 1, behind).map(({ text }) => text)
    if (product?.kind !== 'product' || product.number || !DESCRIBING.test(between.join('')))
      continue
    const { name = '' } = product
    const [only, another] = products.filter((each) => {
      return (isPurchase(page) ? each.cost : each.price) === word.value && isCalled(each.name, name)
    })
    if (!only || another) continue
    named[at] = meaning(word, { kind: 'filler' })
    named[behind] = meaning(product, { kind: 'product', number: only.number })
  }
  return named
}

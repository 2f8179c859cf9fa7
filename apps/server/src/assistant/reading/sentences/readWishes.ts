/** A sentence as wishes. This is where every word has to be used: what no form takes is given back, and nothing is done. */

import type { ShopWords } from '../words/words'
import { correct } from './corrections'
import { Cursor } from './cursor'
import { cutSentence } from './cut'
import { readChange } from './forms/changes'
import { readGoods, type SizesOf } from './forms/goods'
import { readOwedRest, readPartner, readSetting, readText, readTotal } from './forms/settings'
import type { Screen } from './plan/screen'
import { tellUnread, type Unread } from './unread'
import type { Wish } from './wishes'
import type { Spoken } from './word'

export function readWishes({ text, screenId, page, shop }: Screen): readonly Wish[] | Unread {
  const heard = cutSentence(text, screenId, page.operables, shop)
  const unknown = heard.filter(({ kind }) => kind === 'unknown')
  if (unknown.length > 0) return tellUnread(unknown, heard, text)
  const c = new Cursor(joinNames(correct(heard.filter((word) => word.kind !== 'unknown'))))
  const findField = (end: string) =>
    page.operables.find(({ targetRef }) => targetRef.endsWith(end))?.targetRef
  const sizesOf = sizesIn(shop)
  const wishes: Wish[] = []
  const forms: readonly (() => Wish | readonly Wish[] | undefined)[] = [
    () => readText(c),
    () => readOwedRest(c, wishes),
    () => readSetting(c, findField('/paidAmount')),
    () => readTotal(c, findField('/total')),
    () => readPartner(c),
    () => readChange(c, sizesOf),
    () => readGoods(c, sizesOf),
  ]
  while (c.next) {
    // "跟东街要两件" is no list.
    if (c.take('pause') ?? (c.isAtClause ? undefined : c.take('and'))) continue
    const found = readFirst(forms, c)
    if (!found) return tellUnread(c.restOfClause(), heard, text)
    wishes.push(...[found].flat())
  }
  return wishes
}

/** "26040白色百褶裙" is one product. */
function joinNames(words: readonly Spoken[]): readonly Spoken[] {
  const joined: Spoken[] = []
  let at = 0
  for (const word of words) {
    const goods = joined[at]
    const isBehindSpecs = goods?.kind === 'goods' && !goods.name && at < joined.length - 1
    if (isBehindSpecs && word.kind === 'goods' && !word.number) {
      joined[at] = { ...goods, name: word.name }
      continue
    }
    if (word.kind !== 'color' && word.kind !== 'size') at = joined.length
    joined.push(word)
  }
  return joined
}

function readFirst<Found>(
  forms: readonly (() => Found | undefined)[],
  c: Cursor,
): Found | undefined {
  for (const form of forms) {
    const found = c.attempt(form)
    if (found) return found
  }
  return undefined
}

function sizesIn({ products, sizes }: ShopWords): SizesOf {
  return (goods) => {
    const known = goods && products.find(({ number }) => number !== '' && number === goods.number)
    return (digits) => (known?.sizes ?? sizes).includes(digits)
  }
}

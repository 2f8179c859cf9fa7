/** A sentence as wishes. This is where every word has to be used: what no form takes is given back, and nothing is done. */

import { isCalled } from '../words/words'
import { correct } from './corrections'
import { Cursor } from './cursor'
import { cutSentence } from './cut'
import { readChange } from './forms/changes'
import { readGoods, type SizesOf } from './forms/goods'
import { readOwedRest, readPartner, readSetting } from './forms/settings'
import { findLines } from './plan/lines'
import type { Screen } from './plan/screen'
import type { ChangeWish, Spoken, Wish } from './wishes'

export function readWishes(screen: Screen): readonly Wish[] | { readonly said: string } {
  const { text, shop } = screen
  const heard = cutSentence(screen)
  const unknown = heard.filter(({ kind }) => kind === 'unknown')
  if (unknown.length > 0) return { said: unknown.map((word) => word.text).join('…') }
  const known = correct(heard.filter((word) => word.kind !== 'unknown'))
  const c = new Cursor(nameTotals(joinNames(known, screen)))
  const sizesOf: SizesOf = (goods) => {
    const known = shop.products.find(({ number }) => number !== '' && number === goods?.number)
    return (digits) => (known?.sizes ?? shop.sizes).includes(digits)
  }
  const wishes: Wish[] = []
  const forms: readonly (() => Wish | readonly Wish[] | undefined)[] = [
    () => c.take('value'),
    () => readOwedRest(c, wishes),
    () => readSetting(c, screen),
    () => readPartner(c, wishes),
    () => {
      const wish = readChange(c, sizesOf)
      return wish && bringsGoods(wish, screen) ? undefined : wish
    },
    () => readGoods(c, sizesOf),
  ]
  while (c.next) {
    // "跟东街要两件" is no list.
    if (c.take('pause') ?? (c.isAtClause ? undefined : c.take('and'))) continue
    // "包拿掉，换26067"
    const isOther = wishes.some((wish) => wish.kind === 'change' && wish.change.kind === 'remove')
    if (c.attempt(() => isOther && c.takeDeed('swap') && c.next?.kind === 'goods')) continue
    const found = c.first(forms)
    if (!found) {
      const rest = c.restOfClause()
      return { said: text.slice(rest[0]?.from, rest.at(-1)?.to) }
    }
    wishes.push(...[found].flat())
  }
  return wishes
}

/** "26001每个颜色每个码两件", where none stands there yet. */
function bringsGoods({ of: [named], change }: ChangeWish, { page }: Screen): boolean {
  const isOfEach = change.kind === 'set' && change.isEach === true
  const isNumbered = named?.kind === 'goods' && Boolean(named.number)
  return isOfEach && isNumbered && findLines(named, page, undefined).length === 0
}

/** "黑色M一条，藏青M一条，两条两百八": who counts all of them again says what they come to. */
function nameTotals(words: readonly Spoken[]): readonly Spoken[] {
  let pieces = 0
  return words.map((word, index) => {
    if (word.kind !== 'count') return word
    const isAll =
      word.quantity > 1 && word.quantity === pieces && words[index - 1]?.kind === 'pause'
    const isPriced = /yuan|number|total/.test(words[index + 1]?.kind ?? '')
    pieces += word.quantity
    return isAll && isPriced ? { ...word, kind: 'total' } : word
  })
}

const SPECS: readonly Spoken['kind'][] = ['color', 'size', 'number']

/** "26040白色百褶裙" and "26022那条碎花裙" are one product. */
function joinNames(words: readonly Spoken[], { text, shop }: Screen): readonly Spoken[] {
  const joined: Spoken[] = []
  let at = 0
  for (const [index, word] of words.entries()) {
    // "拿个包，帆布的"
    const isLate = text[word.to] === '的' && (words[index + 1]?.kind ?? 'pause') === 'pause'
    const last = joined.map(({ kind }) => kind).lastIndexOf('goods')
    const named = isLate && joined.at(-1)?.kind === 'pause' ? joined[last] : undefined
    if (word.kind === 'goods' && named?.kind === 'goods' && named.name) {
      const isSaid = named.name.includes(`${word.name}`)
      const name = isSaid ? named.name : `${word.name}${named.name}`
      if (shop.products.some((each) => isCalled(each, name))) {
        joined[last] = { ...named, name }
        joined.pop()
        continue
      }
    }
    if (word.kind === 'this' && joined.at(-1)?.kind === 'goods') continue
    const goods = joined[at]
    const isBehindSpecs = goods?.kind === 'goods' && !goods.name && at < joined.length - 1
    if (isBehindSpecs && word.kind === 'goods' && !word.number) {
      joined[at] = { ...goods, name: word.name }
      continue
    }
    if (!SPECS.includes(word.kind)) at = joined.length
    joined.push(word)
  }
  return joined
}

/** A sentence as wishes. This is where every word has to be used: what no form takes is given back, and nothing is done. */

import type { Token } from '../words/tokens'
import type { ShopWords } from '../words/words'
import { correct } from './corrections'
import { Cursor } from './cursor'
import { cutSentence } from './cut'
import { readChange } from './forms/changes'
import { readGoods, type SizesOf } from './forms/goods'
import { readOwedRest, readPartner, readSetting } from './forms/settings'
import type { Screen } from './plan/screen'
import type { Spoken, Wish, Word } from './wishes'

export function readWishes(screen: Screen): readonly Wish[] | Unread {
  const { text, shop } = screen
  const heard = cutSentence(screen)
  const unknown = heard.filter(({ kind }) => kind === 'unknown')
  if (unknown.length > 0) return tellUnread(unknown, heard, text)
  const c = new Cursor(joinNames(correct(heard.filter((word) => word.kind !== 'unknown'))))
  const sizesOf = sizesIn(shop)
  const wishes: Wish[] = []
  const forms: readonly (() => Wish | readonly Wish[] | undefined)[] = [
    () => c.take('value'),
    () => readOwedRest(c, wishes),
    () => readSetting(c, screen),
    () => readPartner(c, wishes),
    () => readChange(c, sizesOf),
    () => readGoods(c, sizesOf),
  ]
  while (c.next) {
    // "跟东街要两件" is no list.
    if (c.take('pause') ?? (c.isAtClause ? undefined : c.take('and'))) continue
    // "包拿掉，换26067"
    const isOther = wishes.some((wish) => wish.kind === 'change' && wish.change.kind === 'remove')
    if (c.attempt(() => isOther && c.takeDeed('swap') && c.next?.kind === 'goods')) continue
    const found = c.first(forms)
    if (!found) return tellUnread(c.restOfClause(), heard, text)
    wishes.push(...[found].flat())
  }
  return wishes
}

const SPECS: readonly Spoken['kind'][] = ['color', 'size', 'number']

/** "26040白色百褶裙" and "26022那条碎花裙" are one product. */
function joinNames(words: readonly Spoken[]): readonly Spoken[] {
  const joined: Spoken[] = []
  let at = 0
  for (const word of words) {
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

function sizesIn({ products, sizes }: ShopWords): SizesOf {
  return (goods) => {
    const known = goods && products.find(({ number }) => number !== '' && number === goods.number)
    return (digits) => (known?.sizes ?? sizes).includes(digits)
  }
}

type Heard = readonly Token<Word>[]

export interface Unread {
  readonly said: string
  /** What could be done without the clauses that hold it. */
  readonly rest?: string | undefined
}

/** What nobody may lose by a touch. */
const UNDERSTOOD = 'goods color size partner control credit count number yuan percent'.split(' ')
/** "先别拿", "是退的", "不用补钱": without it the rest says the opposite. */
const TURNING = /[不没别未无非退还借送换]/

/** What is told of a sentence that holds words which no form takes. */
function tellUnread(words: Heard, heard: Heard, text: string): Unread {
  const isRead = ({ from }: Heard[number]) => words.every((word) => word.from !== from)
  const clauses = splitClauses(heard)
  const write = (some: readonly Heard[]) =>
    some.map((clause) => text.slice(clause.at(0)?.from, clause.at(-1)?.to)).join('，')
  const unread = clauses.filter((clause) => !clause.every(isRead))
  const read = clauses.filter((clause) => clause.every(isRead))
  const isUnknown = words.every(({ kind }) => kind === 'unknown')
  const told = words.map(({ from, to }) => text.slice(from, to)).join('…')
  // Without its goods a sentence says something else: of "王姐拿26029，记账" nobody wants 记账.
  const isWhole = tell(read, ['goods']) && !tell(unread, UNDERSTOOD) && !TURNING.test(write(unread))
  return { said: isUnknown ? told : write(unread), rest: isWhole ? write(read) : undefined }
}

function tell(clauses: readonly Heard[], kinds: readonly string[]): boolean {
  return clauses.flat().some(({ kind }) => kinds.includes(kind))
}

function splitClauses(words: Heard): readonly Heard[] {
  const end = words.findIndex(({ kind }) => kind === 'pause')
  if (end < 0) return words.length > 0 ? [words] : []
  return [...(end > 0 ? [words.slice(0, end)] : []), ...splitClauses(words.slice(end + 1))]
}

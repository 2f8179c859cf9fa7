/** What an amount is by the words around it, before anything else is made of them. */

import { safeSubtract } from '@corvane/shared/money'
import { isExchange, type Page } from '../page'
import { isDeed, isSaid } from '../parts/state'
import { isBought } from '../plans/change'
import { amountOf, isLowered, readControl, readPayable } from '../plans/held'
import { findProduct, linesOf, type ProductLine, readLabel } from '../plans/lines'
import { readYuan } from '../words/amounts'
import type { SpokenWord } from '../words/vocabulary'
import type { ShopWords } from '../words/words'
import { meaning } from './joinProducts'
import { isLikelyPrice } from './knownAmount'

/** "两百七现金收到了" is 收到两百七, and 三百块两件 is 两件三百块. */
export function settlePayments(heard: readonly SpokenWord[], page: Page): readonly SpokenWord[] {
  // Change is taken off while the sentence is whole, because the amount given and the change often
  // stand in different clauses.
  const words = isExchange(page) ? heard : subtractChange(heard, page)
  const clauses = clausesOf(words)
  return clauses.flatMap((clause, index) => {
    const [change] = clauses[index + 1]?.filter(({ kind }) => kind !== 'pause') ?? []
    const [amount, another] = clause.filter((word) => isSaid(word) && word.kind !== 'pause')
    // "七百，找她十块": what she has handed over
    const isHandedOver = amount && isAmount(amount) && !another && change?.text.startsWith('找')
    // The amount alone in its clause would be just a number; the word put ahead of it makes it a
    // payment.
    return isHandedOver ? [payAt(amount), ...clause] : payAhead(clause)
  })
}

function isAmount({ kind }: SpokenWord): boolean {
  return kind === 'number' || kind === 'yuan'
}

/**
 * It has no text and no width, since nobody said it: it starts and ends where the amount begins.
 */
function payAt({ from }: SpokenWord): SpokenWord {
  return { kind: 'settles', what: 'paid', text: '', from, to: from }
}

/** "给了三百，找五十" is 收两百五, whatever the goods come to. */
function subtractChange(words: readonly SpokenWord[], page: Page): readonly SpokenWord[] {
  const at = words.findIndex(({ text }) => text.startsWith('找'))
  const change = readYuan(/\D*?([\d一二两三四五六七八九十].*)/.exec(words[at]?.text ?? '')?.[1])
  // The last amount ahead of the change is what was handed over: of "给了三百，找五十" 300 becomes 250.
  const given = words.slice(0, at).filter(isAmount).at(-1)
  if (!change || (given?.kind !== 'number' && given?.kind !== 'yuan')) return words
  const value = safeSubtract(given.value, change)
  // If 250 is what the page asks for anyway, nothing more is needed. If the page asks for 280, a
  // total is put ahead of the 250. A page with nothing to pay gets none.
  const isOther = value !== readPayable(page) && readPayable(page) > 0
  return words.flatMap((word): readonly SpokenWord[] => {
    if (word !== given) return [word]
    const total = { kind: 'total', text: '', from: word.from, to: word.from } as const
    return [...(isOther ? [total] : []), { ...given, value }]
  })
}

/** "针织衫原价", once it is known which words name goods */
export function settlePrices(
  words: readonly SpokenWord[],
  known: ShopWords,
  page: Page,
): readonly SpokenWord[] {
  const clauses = clausesOf(words)
  return clauses.flatMap((clause, index) =>
    clause.flatMap((word, at) => {
      const of = clauses[index - 1]
      // With 收 turned into filler, the amount is no longer taken for a payment and can be the
      // price of the goods in the clause before.
      if (of && isPriceOf(of, clause, { words, known, page }) && word.kind === 'settles') {
        return meaning(word, { kind: 'filler' })
      }
      if (word.kind !== 'deed' && ORIGINAL.test(word.text)) {
        // "三十九一件不打折" says itself what it costs.
        const isPriced = clause.slice(0, at).some(isAmount)
        // The amount ahead already gives the price, so the shop's own mustn't be put in beside it.
        return isPriced
          ? meaning(word, { kind: 'filler' })
          : nameOriginalPrice(word, clause, { words, known, page })
      }
      if (UNDONE.test(word.text)) return payWhole(word)
      return SAME.test(word.text) ? nameSamePrice(word, words, page) : word
    }),
  )
}

/** Each with the pause that ends it. */
function clausesOf(words: readonly SpokenWord[]): readonly (readonly SpokenWord[])[] {
  // A sentence that ends in a pause leaves an empty clause at the end. Put together again, the
  // clauses give the same words in the same order.
  const clauses: SpokenWord[][] = [[]]
  for (const word of words) {
    clauses.at(-1)?.push(word)
    if (word.kind === 'pause') clauses.push([])
  }
  return clauses
}

function payAhead(clause: readonly SpokenWord[]): readonly SpokenWord[] {
  const [amount, ...others] = clause.filter((word) => isSaid(word) && word.kind !== 'pause')
  // "287微信到账", but 26011 may be goods.
  const isOfMethod = others[0]?.kind === 'method' && (amount?.text.length ?? 0) < 5
  // An amount in yuan counts at once, and so does a number that wasn't said in digits. One in
  // digits needs a method right behind it and fewer than five characters: 287 passes, 26011
  // doesn't.
  const isAhead =
    amount?.kind === 'yuan' || (amount?.kind === 'number' && (!amount.digits || isOfMethod))
  const last = others.at(-1)
  const isPaid = last?.kind === 'settles' && last.what === 'paid' && /[了到账]$/.test(last.text)
  // "三百块一件" stays as it is; only from two pieces on is the count moved ahead.
  const isCount = last?.kind === 'count' && last.quantity > 1
  // "九百块付清了"
  const isCleared = last?.kind === 'reckoned' && last.control === 'payInFull'
  if (isAhead && isCleared && others.every((word) => word === last || word.kind === 'method')) {
    // Here the last word keeps its own meaning and stays in its place; a payment is added ahead of
    // the amount.
    return [payAt(amount), ...clause]
  }
  // Between the amount and a word of payment there may be methods, but between the amount and a
  // count nothing.
  const isOnly = others.slice(0, -1).every(({ kind }) => isPaid && kind === 'method')
  const isBehind = isAhead && isOnly && (isPaid || isCount)
  // "两百七现金收到了" becomes 收到了, 两百七, 现金. The pause keeps its place at the end.
  return isBehind ? [last, ...clause.filter((word) => word !== last)] : clause
}

interface Sentence {
  readonly words: readonly SpokenWord[]
  readonly known: ShopWords
  readonly page: Page
}

/**
 * With one of these anywhere in the sentence, 收 is taken to speak of paying and not of a price.
 */
const OWED: readonly SpokenWord['kind'][] = ['onCredit', 'rest', 'method', 'reckoned']

/** "再拿一件卡其L，收一百": what these cost, unless all that stands there may come to as much. */
function isPriceOf(
  of: readonly SpokenWord[],
  clause: readonly SpokenWord[],
  { words, known, page }: Sentence,
): boolean {
  // The clause has to be 收 and one amount, with nothing else said.
  const [charged, amount, another] = clause.filter((word) => isSaid(word) && word.kind !== 'pause')
  const isCharged = charged?.kind === 'settles' && /^收[她他您]?$/.test(charged.text)
  if (!isCharged || (amount?.kind !== 'number' && amount?.kind !== 'yuan') || another) return false
  const named = of.filter((word) => word.kind === 'product').at(-1)
  const isNamed = named || of.some(({ kind }) => kind === 'color' || kind === 'size')
  const isOther = of.some((word) => isAmount(word) || isDeed(word, 'only', 'remove', 'giveBack'))
  if (!isNamed || isExchange(page) || isOther) return false
  if (words.some(({ kind }) => OWED.includes(kind))) return false
  // Without a product name, a colour or size can only mean goods on the page. If there are two
  // lines to choose from, no price is settled.
  const [line, other] = named ? findProduct(named, page) : linesOf(page)
  const product = known.products.find(({ number }) => number === named?.number)
  // The price on the page goes before the shop's, since it may have been changed there. Bought
  // goods are compared by cost.
  const price = line?.unitPrice ?? (isBought(page) ? product?.cost : product?.price)
  const count = of.find((word) => word.kind === 'count')?.quantity ?? 1
  if (!price || other) return false
  const isMore = of.some((word) => isDeed(word, 'add', 'more'))
  const held = amountOf(linesOf(page))
  // With 200 on the page and one more piece at 100, all would come to 300. An amount of 280 fits
  // that and is no price; 100 doesn't, and fits the one piece.
  const isOfAll = held > 0 && isLikelyPrice(amount.value, isMore ? held + price * count : held)
  // The amount may be for one piece or for as many as were counted.
  return !isOfAll && [price, price * count].some((sum) => isLikelyPrice(amount.value, sum))
}

/**
 * "原价200" is kept out, because a figure behind it already says the price, and so is 原价 with 不
 * behind it.
 */
const ORIGINAL =
  /(?:[原正照标]|正常|标签|吊牌)价(?!格?不|是?[\d一二两三四五六七八九])|^(?:还是|就)?[按照].*(?:进货?|拿货|成本)价?[退算来结]?$|^[不没]有?打(?:折|$)|^不送/

/** "针织衫原价": as the shop asks or pays for it, whatever was taken off before. */
function nameOriginalPrice(
  word: SpokenWord,
  clause: readonly SpokenWord[],
  { words, known, page }: Sentence,
): readonly SpokenWord[] {
  const isNamed = ({ kind }: SpokenWord) => kind === 'product'
  // The name nearest ahead in the clause goes first, then one behind it, then the last in the
  // sentence. Without any, all lines on the page are meant.
  const before = clause.slice(0, clause.indexOf(word)).filter(isNamed).at(-1)
  const named = before ?? clause.find(isNamed) ?? words.filter(isNamed).at(-1)
  const lines = named?.kind === 'product' ? findProduct(named, page) : linesOf(page)
  const priceOf = (line: ProductLine) => {
    const { number } = readLabel(line)
    const product = known.products.find((each) => each.number === number && each.price)
    return isBought(page) ? product?.cost : product?.price
  }
  const changed = lines.filter((line) => line.unitPrice !== priceOf(line))
  const [line, another] = lines
  const value = line && priceOf(line)
  // If several lines all have the shop's price already, there is nothing to bring back and the
  // word stays.
  if (!line || (another && changed.length === 0)) return [word]
  // Several lines of which some were changed leave open which is meant, and goods without a known
  // price have none to go back to. Neither is guessed.
  if (another || value === undefined) return [meaning(word, { kind: 'unknown' })]
  return priceAt(word, value)
}

const CHANGES: readonly SpokenWord['kind'][] = ['dearer', 'percent']
/**
 * With 的 at its end, as in "这个价的", the phrase describes goods and isn't matched.
 */
const SAME = /^[也还都就按是算]*(?:[这那]个?|[同一]样的?|同)价(?!.*的$)/

/** "再来一件26011，也这个价": other goods cost what those that stand there do. */
function nameSamePrice(
  word: SpokenWord,
  words: readonly SpokenWord[],
  page: Page,
): readonly SpokenWord[] {
  const named = words.filter((each) => each.kind === 'product').at(-1)
  // "便宜十块，再来一件，同价"
  const isChanged = words.some(({ kind, from }) => from < word.from && CHANGES.includes(kind))
  // A price that is being changed in the same sentence can't be copied yet, as it isn't clear
  // whether the old or the new one is meant.
  if (isChanged && words.some(({ kind }) => kind === 'count')) {
    return [meaning(word, { kind: 'unknown' })]
  }
  // Goods that stand on the page already have a price of their own, so only others take one over.
  const isOther = named?.kind === 'product' && findProduct(named, page).length === 0
  if (!isOther && isLowered(page)) return lowerAlike(word, words, page)
  // The set leaves each price once: two lines at 120 give 120, while 120 and 90 give two, and the
  // word becomes unknown.
  const [price, another] = new Set(linesOf(page).map(({ unitPrice }) => unitPrice))
  if (!isOther || price === undefined || isExchange(page)) return [word]
  return another === undefined ? priceAt(word, price) : [meaning(word, { kind: 'unknown' })]
}

/** "豆绿的也拿一条，一样的价", where ten were taken off the first: as much is taken off the second. */
function lowerAlike(
  word: SpokenWord,
  words: readonly SpokenWord[],
  page: Page,
): readonly SpokenWord[] {
  const counts = words.flatMap((each) => (each.kind === 'count' ? [each.quantity] : []))
  const [count, more] = counts
  const [line, another] = linesOf(page)
  const held = line?.quantity ?? 0
  // The discount is on the whole, so it grows with the pieces: 10 off one piece, and one more of
  // them, makes 20. With nothing held this divides by zero, which the check of held below catches
  // before the result is used.
  const discount = (readControl('/discount', page) * (held + (count ?? 0))) / held
  const isOfGoods = words.some(({ kind }) => ['count', 'color', 'size', 'product'].includes(kind))
  // Without a word about goods, there is nothing that the discount could be carried over to.
  if (!isOfGoods) return [word]
  const isClear = count !== undefined && more === undefined && line && !another && held > 0
  // It has to come out in whole hundredths of a yuan. 10 off three pieces and one more would make
  // 13.33…, and is left unknown.
  if (!isClear || !Number.isInteger(discount * 100)) return [meaning(word, { kind: 'unknown' })]
  return takeOff(word, discount)
}

const UNDONE = /^不(?:再)?(?:优惠|便宜)了|^优惠(?:取消|去掉|不要|算)/

/** "不优惠了": nothing is taken off the whole any more. */
function payWhole(word: SpokenWord): readonly SpokenWord[] {
  // Zero is written out as an amount, so that it replaces a discount that stands there.
  return takeOff(word, 0)
}

/**
 * One spoken word becomes two: the first keeps its text and says what is set, the second has the
 * value. The second has no text and begins where the word ends, because the figure itself wasn't
 * said.
 */
function takeOff(word: SpokenWord, value: number): readonly SpokenWord[] {
  return [
    meaning(word, { kind: 'settles', what: 'discount' }),
    { ...meaning(word, { kind: 'yuan', value }), text: '', from: word.to },
  ]
}

/**
 * The same pair as for a discount, but it sets the price of goods and not what is taken off the
 * whole.
 */
function priceAt(word: SpokenWord, value: number): readonly SpokenWord[] {
  return [
    meaning(word, { kind: 'priceName', role: 'price' }),
    { ...meaning(word, { kind: 'yuan', value }), text: '', from: word.to },
  ]
}

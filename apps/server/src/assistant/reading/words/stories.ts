/**
 * "看错单子了", "她急着走": what people tell beside what they want needs no answer. Their words are endless, but those
 * that weigh in a shop are few: where none of them is heard, nothing is lost.
 */

import { clauseBefore, clauseBehind, isSaid, type Kind } from '../parts/state'
import { meaning } from '../settled/joinProducts'
import type { SpokenWord } from './vocabulary'

/** Figures, refusals and exceptions, money, conditions, and what moves goods or turns round what was said. */
const OF_WEIGHT =
  /[a-z\d零二两三四五六七八九十百千万半几双俩仨件条包块元毛折码号色钱款价费税]|[不没别未无免除非剩留少多缺漏倍]|[先另反退换调改减扣抵欠赊付给收找补赔送转走齐]|.个|一(?![次下点直会些])|[卖扔丢]掉|重[新来]|如果|假如|要是|万一|的话/i
/** What happens, and how things are. A name alone may be goods that nobody knows: "小发夹". */
const TELLS =
  /.[了过着得有在]|有点|很|挺|太(?!阳)|嫌|喜欢|[翻找]出来|好[看穿]|舒服|漂亮|合适|满意|划算|好[冷热忙累大多香]|的事|电话|下$|遍$|^[她他我].+看$|^(?:都是|也是|还在|刚).*的?$|还能.$|^[她他].+的$/
const DEGREE = /^(?:很|太(?!阳)|真|挺|最|更|刚|正)/

export function isStory(clause: readonly SpokenWord[]): boolean {
  return clause.some(isSaid) && tells(clause) && clause.every(isTelling)
}

export function tells(words: readonly SpokenWord[]): boolean {
  return TELLS.test(words.map(({ text }) => text).join(''))
}

/** "又数了一遍", and 涨价了 without an amount */
function isTelling(word: SpokenWord): boolean {
  switch (word.kind) {
    case 'unknown':
      return !OF_WEIGHT.test(word.text)
    case 'filler':
    case 'priceName':
    case 'axis':
      return true
    case 'deed':
      // "她进去试了": nothing comes in that isn't named.
      return ['add', 'buy', 'more', 'fetch', 'count'].includes(word.deed)
    case 'cue':
      return true
    case 'all':
      return word.isOfThese === true
    case 'per':
      return word.text.startsWith('这')
    case 'correction':
      return word.isOfSize === true
    case 'dearer':
      return /[贵涨]/.test(word.text)
    default:
      return false
  }
}

/** What a clause has to say beside the goods, so that something can be done. */
const COMPLETE: readonly Kind[] = ['count', 'counts', 'partner', 'shop', 'method', 'reckoned']
const NAMES: readonly Kind[] = ['product', 'place', 'partner', 'shop']
/** What stands behind these belongs to them. */
const OPEN: readonly Kind[] = ['deed', 'joint', 'cue', 'number', 'yuan', 'percent', 'unknown']

/** "26011黑色M两件她很喜欢": what is told behind a complete wish leaves it as it is. */
export function passOver(
  words: readonly SpokenWord[],
  heard: readonly SpokenWord[],
): readonly SpokenWord[] {
  // What became unclear only beside other words was heard, and matters.
  const strange = new Set(heard.flatMap(({ kind, from }) => (kind === 'unknown' ? [from] : [])))
  return words.map((word, at) => {
    const isLight = strange.has(word.from) && word.kind === 'unknown' && isTelling(word)
    const isLast = !clauseBehind({ words, at }).some(isSaid)
    const before = clauseBefore({ words, at })
    return isLight && isLast && isToldBehind(before, words.slice(at, at + 2))
      ? meaning(word, { kind: 'filler' })
      : word
  })
}

function isToldBehind(wish: readonly SpokenWord[], behind: readonly SpokenWord[]): boolean {
  const last = wish.filter(isSaid).at(-1)
  if (!last || OPEN.includes(last.kind)) return false
  // "李姐童装" may be one name.
  const isPartly = (last.kind === 'partner' || last.kind === 'shop') && !last.isKnown
  if (isPartly && last.to === behind[0]?.from) return false
  const told = [...wish.slice(wish.indexOf(last) + 1), ...behind].map(({ text }) => text).join('')
  const isNamed = wish.some(({ kind }) => NAMES.includes(kind))
  const isComplete = wish.some(({ kind }) => COMPLETE.includes(kind))
  return isComplete && (DEGREE.test(told) || (isNamed && TELLS.test(told)))
}

/** A name that is said apart: "手提包，格纹的", and "简约天丝那款阔腿裤". What kind of goods it is, is said once for several, too. */

import { isSaid } from '../parts/state'
import type { SpokenWord } from '../words/vocabulary'
import { isCalled, type ProductWords, withoutEnding } from '../words/words'
import { meaning } from './joinProducts'

/**
 * Joins a name that was said in parts into one product word: a kind such as 手提包, a description
 * such as 格纹, or a number that fits one of them. The words are walked once from the left, while
 * kind, description and last keep the places of names that may still be completed. The joined name
 * or number is written over one of its words and the other becomes filler, so the list keeps its
 * length and order. Neighbours are read from the words as they came in; changes go into a copy.
 */
const DESCRIBING = /^(?:[的，,]|的?[那这][款个件条双])$/

interface Said {
  readonly at: number
  readonly name: string
}

export function nameInFull(
  words: readonly SpokenWord[],
  products: readonly ProductWords[],
): readonly SpokenWord[] {
  // The end of a number is enough from three characters on: 014 finds 26014, but 14 finds nothing.
  const isOf = (number: string, name: string) =>
    products.some((product) => {
      return number.length > 2 && product.number.endsWith(number) && isCalled(product.name, name)
    })
  // "还有个26014的包", and "零五八那款提花裙"
  const isNumbered = (at: number, name: string) => {
    const [ahead] = words
      .slice(0, at)
      .filter(({ text }) => !DESCRIBING.test(text))
      .slice(-1)
    // In 26014的包, the 的 parts the two, and 包 only repeats what the number says. A name right
    // behind a number doesn't pass here.
    const isApart = ahead !== undefined && ahead !== words[at - 1]
    return isApart && ahead.kind === 'product' && isOf(ahead.number ?? '', name)
  }
  const isKnown = (name: string) => products.some((product) => isCalled(product.name, name))
  const named = [...words]
  const rename = (at: number, name: string) => {
    const word = named[at]
    if (word) named[at] = meaning(word, { kind: 'product', name })
  }
  const leaveOut = (at: number) => {
    const word = named[at]
    if (word) named[at] = meaning(word, { kind: 'filler' })
  }
  let kind: Said | undefined
  let description: Said | undefined
  let last: Said | undefined
  for (const [at, word] of words.entries()) {
    if (word.kind === 'filler' || word.kind === 'pause') continue
    if (word.kind !== 'product') {
      // A count or a colour cuts a description off from a kind behind it. The kind itself stays,
      // for descriptions still to come.
      description = undefined
      continue
    }
    const { name = '', number, isGarment } = word
    const isBare = kind !== undefined && words.slice(kind.at + 1, at).every(isBetween)
    const isKind =
      isGarment === true ||
      products.some(({ name: title }) => isCalled(title, name) && title.endsWith(lastOf(name)))
    if (number !== undefined) {
      // "再配件衬衫，26044白的", and "有件短袖，26027白的"
      const meant = [description, kind, last].find((each) => each && isOf(number, each.name))
      const between = words.slice((meant?.at ?? 0) + 1, at)
      // "棉线针织衫L码一件，26020那款"
      const isOnlyNamed =
        isAlone(words, at) && between.every((each) => isCountedBetween(each) || isSpecBetween(each))
      const isNear = between.every(isCountedBetween) || between.every(isSpecBetween)
      if (meant && (isOnlyNamed || isNear)) {
        // The number moves to the place of the name, so that a count or size said behind the name
        // now follows the number.
        named[meant.at] = meaning(words[meant.at] ?? word, { kind: 'product', number })
        leaveOut(at)
      }
      // No name ahead of a number is joined with one behind it.
      kind = undefined
      description = undefined
      last = undefined
      continue
    }
    last = { at, name }
    if (isNumbered(at, name)) leaveOut(at)
    else if (isKind) {
      const isWhole = description !== undefined && isKnown(description.name + name)
      kind = { at, name: isWhole ? `${description?.name}${name}` : name }
      if (description && isWhole) leaveOut(description.at)
      if (isWhole) rename(at, kind.name)
    } else if (kind && isKnown(name + kind.name)) {
      // "手提包两个，格纹的" has 格纹 alone in its clause, so the kind is renamed where it stands and keeps
      // its count. In "手提包，帆布的两个" the description has the count, so it takes the full name and the
      // bare kind is left out.
      const isOfKind = isAlone(words, at) || (isBare && !isAlone(words, kind.at))
      rename(isOfKind ? kind.at : at, name + kind.name)
      if (isOfKind) leaveOut(at)
      // "手提包，帆布的两个，格纹的一个"
      else if (isBare) leaveOut(kind.at)
    } else description = { at, name }
  }
  return named
}

function isBetween({ kind }: SpokenWord): boolean {
  return kind === 'filler' || kind === 'pause'
}

/** In its clause. */
function isAlone(words: readonly SpokenWord[], at: number): boolean {
  const isEnd = (word: SpokenWord | undefined) => !word || word.kind === 'pause'
  return isEnd(words.slice(0, at).filter(isSaid).at(-1)) && isEnd(words.slice(at + 1).find(isSaid))
}

/** 包 of 帆布包, and 裙 of 裙子 */
function lastOf(name: string): string {
  return withoutEnding(name).slice(-1)
}

/** "衬衫裙，卡其的26070" */
function isSpecBetween(word: SpokenWord): boolean {
  return isBetween(word) || word.kind === 'color' || word.kind === 'size'
}

/** "毛衣退五件，26029鹅黄"; but of "毛衣不要了，26029鹅黄" only the second is wanted. */
function isCountedBetween(word: SpokenWord): boolean {
  const isDone = word.kind === 'deed' && word.deed !== 'remove'
  return isBetween(word) || word.kind === 'count' || isDone
}

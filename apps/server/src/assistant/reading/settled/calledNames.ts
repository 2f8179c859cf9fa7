/** Whom and what people call by names that nobody knows yet: 客户先锋服饰, and 颜色雾霾. */

import { isReturn, type Page } from '../page'
import { isSaid } from '../parts/state'
import { tells } from '../words/stories'
import type { ScreenWord, SpokenWord } from '../words/vocabulary'

/** A name that is called one may hold any words: 客户先锋服饰. Its end is where something else begins for sure. */
const IN_NAMES: readonly SpokenWord['kind'][] = [
  'unknown',
  'color',
  'size',
  'filler',
  'shop',
  'partner',
  'method',
  'number',
]

export function nameWhoIsMeant(words: readonly SpokenWord[], page: Page): readonly SpokenWord[] {
  const named: SpokenWord[] = []
  for (let index = 0; index < words.length; index += 1) {
    const word = words[index]
    if (!word) break
    named.push(word)
    const isName =
      word.kind === 'axis' ||
      (word.kind === 'cue' && !word.isUnnamed && isCalledByName(word.whom, page))
    const behind = words.slice(index + 1)
    const end = behind.findIndex((each) => !isInName(each))
    const within = behind.slice(0, end < 0 ? undefined : end)
    const last = within.map(({ kind }) => kind).lastIndexOf('unknown')
    const first = within.findIndex(isSaid)
    // "颜色染了" is no colour that is called so.
    const isTold = word.kind === 'axis' && tells(within)
    if (!isName || isTold || last < 0 || first < 0) continue
    const meant = within.slice(first, last + 1)
    const text = meant.map((each) => each.text).join('')
    const place = { text, from: meant[0]?.from ?? 0, to: meant.at(-1)?.to ?? 0 }
    named.push({ ...nameAs(word, text.trim()), ...place })
    index += last + 1
  }
  return named
}

function isInName(word: SpokenWord): boolean {
  const isKnown = (word.kind === 'partner' || word.kind === 'shop') && word.isKnown === true
  return IN_NAMES.includes(word.kind) && !isKnown
}

/** 给 alone may stand before anything; whom goods are sent back to, the page knows. */
function isCalledByName(whom: string, page: Page): boolean {
  return whom !== 'anyone' || isReturn(page)
}

function nameAs(word: SpokenWord, name: string): ScreenWord {
  if (word.kind === 'axis') {
    return word.axis === 'axis1' ? { kind: 'color', value: name } : { kind: 'size', values: [name] }
  }
  const isShop = word.kind === 'cue' && (word.whom === 'target' || word.whom === 'source')
  return { kind: isShop ? 'shop' : 'partner', name }
}

/** Whether an amount that is paid is all that the goods cost, a part of it, or perhaps the price of one. */

import { safeSubtract } from '@corvane/shared/money'
import { isPurchase, isWalkIn } from '../page'
import { amountOf, readPayable } from '../plans/held'
import { linesOf } from '../plans/lines'
import { isLikelyPrice } from '../settled/knownAmount'
import type { SpokenWord } from '../words/vocabulary'
import { type State, take } from './state'

/** "一共付了一千", of twelve hundred: who can owe the rest does. */
export function isPartOfDebt(yuan: number, settles: SpokenWord | undefined, state: State): boolean {
  const left = safeSubtract(readPayable(state.page), yuan)
  // "总共收七百，欠五十", of 750
  const isOwed = state.words.some((word) => word.kind === 'onCredit' && word.owed === left)
  if (isOwed && left > 0) return true
  return /^[付给转交]/.test(settles?.text ?? '') && left >= ODD_CHANGE && canOwe(state)
}

/** "今天给三十八", of twenty that cost thirty-nine each: it may be their price. */
export function isPriceAsked(
  yuan: number,
  settles: SpokenWord | undefined,
  { page }: State,
): boolean {
  const isOpen = isPurchase(page) && /[给收]$/.test(settles?.text ?? '')
  const isLittle = yuan > 0 && yuan < readPayable(page) / 4
  const isLikely = linesOf(page).some(({ unitPrice = 0 }) => isLikelyPrice(yuan, unitPrice))
  return isOpen && isLittle && isLikely
}

/** Yuan that are rather let go than owed */
const ODD_CHANGE = 10

/** "收两百", of two hundred and sixteen: who isn't known can't owe the rest. */
export function isSoldFor(yuan: number, settles: SpokenWord | undefined, state: State): boolean {
  const { page, words } = state
  const at = words[state.at]?.from ?? 0
  // "打八折，收五百五"
  const total = words.reduce(
    (sum, word) => (word.kind === 'percent' ? (sum * (100 + word.value)) / 100 : sum),
    amountOf(linesOf(page)),
  )
  const isLikely = yuan <= total && yuan > LEAST * total
  if (!/^收(?![款到])/.test(settles?.text ?? '') || !isLikely) return false
  // "剩下的收两百八", once something is gone
  if (take(state, 'rest')) return true
  // "收两百三，已经付了": nothing is owed.
  const isDone = words.some(({ text, from }) => from > at && /^(?:已经?|都|钱)*[付给转]/.test(text))
  if (isDone && yuan < total) return true
  const isOnly = words.filter(({ kind }) => kind === 'settles').length === 1
  const isOwed = words.some(({ kind }) => OWING.includes(kind))
  // "孙敏买的，收她两百三" is what it costs, and 收了 may be a part of it.
  const isPrice = /^收(?!了)/.test(settles?.text ?? '') && !words.some(isForNow)
  return (isPrice || !canOwe(state)) && !isOwed && isOnly && yuan < total
}

export function canOwe({ words, page }: State): boolean {
  return !isWalkIn(page) || words.some(({ kind }) => BUYER.includes(kind))
}

function isForNow({ text }: SpokenWord): boolean {
  return /^(?:今天|现在|这次|先)/.test(text)
}

/** Below it, the rest is paid in another way, or this is a deposit. */
const LEAST = 0.8
const OWING: readonly SpokenWord['kind'][] = ['onCredit', 'rest', 'product']
const BUYER: readonly SpokenWord['kind'][] = ['partner', 'phone', 'cue']

/** What was said, beside what would happen: where a sentence and its plan don't fit, the user is asked and nothing is done. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { isSameSpecValue } from '@corvane/shared/recognition'
import { isPlainRecord } from '@corvane/shared/records'
import { isExchange, isForm, isSlip, isStocktake, type Page } from '../page'
import type { Specs } from '../parts/parts'
import { clauseBehind, isDeed, isSaid } from '../parts/state'
import { type CellName, denominationOf } from '../pieces'
import { isLikelyPrice } from '../settled/knownAmount'
import type { SpokenWord } from '../words/vocabulary'
import { changesLine } from './contradictions'
import { countHeld, countPieces, readPayable, specsOf } from './held'
import type { ProductLine } from './lines'
import { countsIn } from './outcome'
import { isUnsaid, type Shown } from './unsaid'

/** Of goods that have a price, nobody sells ten times as many as stand there without saying so plainly. */
const LEAP = 10
/** Yuan by which a price of one differs from its share of a sum. */
const ROUNDING = 0.06

export function isDoubtful(
  words: readonly SpokenWord[],
  steps: readonly ScreenAgentStep[],
  shown: Shown,
): boolean {
  const { page } = shown
  if (isForm(page) || isSlip(page) || steps.length === 0) return false
  const { productLines: lines = [] } = page.context
  const isEmpty = lines.length === 0
  // "黑的没错": what a stocktake has counted stays, and its colours stand beside the counts.
  const isKept = steps.every((step) => {
    return step.op === 'invoke' && step.toolName === 'addExistingProduct' && step.args.lineRef
  })
  const counts = isKept && 'counts' in page.context ? page.context.counts : []
  const texts = leavesOf([steps, lines, counts]).filter((each) => typeof each === 'string')
  return (
    words.some((word, at) => isSpecLost(word, texts) && !(isEmpty && isRefused(words, at))) ||
    (!isStocktake(page) && isNumberLost(words, steps, page)) ||
    (asksForChange(words, page) && steps.every((step) => isIdle(step, lines))) ||
    (!words.some(isPlain) && words.some((word) => isLeap(word, steps, lines))) ||
    (!isExchange(page) && !isStocktake(page) && isGrown(words, steps, lines)) ||
    isUnsaid(words, steps, shown)
  )
}

/** "豆绿那行其实是卡其", and 卡其 stands nowhere in the end. */
function isSpecLost(word: SpokenWord, texts: readonly string[]): boolean {
  if (word.kind !== 'color' && word.kind !== 'size') return false
  const { kind } = word
  const values = word.kind === 'color' ? [word.value] : word.values
  return !values.some((said) =>
    texts.some(
      (text) =>
        isSameSpecValue(said, text, kind) ||
        (kind === 'color' && text.includes(said.replace(/色$/, ''))),
    ),
  )
}

/** "鹅黄不要", where there are none */
function isRefused(words: readonly SpokenWord[], at: number): boolean {
  return isDeed(clauseBehind({ words, at }).filter(isSaid).at(-1), 'remove', 'none')
}

/** Each number stands in the plan or on the screen, or lies between the two. */
function isNumberLost(words: readonly SpokenWord[], steps: readonly ScreenAgentStep[], page: Page) {
  // "黑灰各三件", "两盒" and "两件，不对，三件" are other numbers in the end.
  const isReckoned = words.some(
    (word) =>
      word.kind === 'each' ||
      word.kind === 'correction' ||
      word.kind === 'packs' ||
      (word.kind === 'count' && (word.unit === '打' || denominationOf(word.unit) === 'pack')),
  )
  if (isReckoned) return false
  const { productLines: lines = [] } = page.context
  const planned = numbersIn(steps)
  const shown = [...numbersIn(lines), ...numbersIn(page.operables), readPayable(page)]
  const counts = countsIn(steps).map(({ quantity }) => quantity)
  const held = countPieces(lines)
  const sums = [
    ...steps.map((step) => sum(countsIn(step).map(({ quantity }) => quantity))),
    sum(counts),
  ]
  const pieces = [1, held, ...sums, ...sums.map((each) => held + each)]
  const isNear = (said: number, other: number) => Math.abs(Math.abs(other) - said) < ROUNDING
  const isKnown = (said: number) =>
    [...pieces, ...planned, ...shown].some((each) => isNear(said, each)) ||
    planned.some((one) => shown.some((other) => isNear(said, one - other)))
  // "单价五十，九五折"
  const shares = words.flatMap((word) => (word.kind === 'percent' ? [1 + word.value / 100] : [1]))
  const all = [
    ...pieces,
    ...counts,
    ...lines.flatMap(({ cells = [] }) => cells.map(({ quantity }) => quantity)),
  ]
  const isAmount = (said: number) =>
    planned.some((price) => planned.some((other) => isNear(said, price - other))) ||
    planned.some((price) => shares.some((share) => isNear(said * share, price))) ||
    planned.some((price) => {
      return all.some((count) => isNear(said, price * count) || isNear(said * count, price))
    })
  return words.some((word, at) => {
    if (word.kind === 'count') return !isKnown(word.quantity)
    // A sum of other amounts was checked where they were added up.
    if (words[at - 1]?.kind === 'total') return false
    const isYuan = word.kind === 'yuan' || word.kind === 'number'
    return isYuan && !isKnown(word.value) && !isAmount(word.value)
  })
}

/** Something is to go, or isn't what stands there. */
function asksForChange(words: readonly SpokenWord[], page: Page): boolean {
  return words.some((word) => {
    // "M的扣不上" only says why it came back.
    const isReason = word.kind === 'correction' && word.isOfSize && isExchange(page)
    return (word.kind === 'correction' && !isReason) || isDeed(word, 'remove')
  })
}

/** Counts again what is there, and nothing else. */
function isIdle(step: ScreenAgentStep, lines: readonly ProductLine[]): boolean {
  if (step.op !== 'invoke' || step.toolName !== 'configureProductLine') return false
  const { lineRef, collectionRef: _list, quantityPlan, ...others } = step.args
  const line = lines.find((each) => each.lineRef === lineRef)
  const counts = countsIn(quantityPlan)
  if (!line || Object.keys(others).length > 0 || counts.length === 0) return false
  return counts.every(({ quantity, ...name }) => countHeld(line, cellOf(name)) === quantity)
}

/** "改成六十件" and "又到了六十件" */
function isPlain(word: SpokenWord): boolean {
  return (word.kind === 'deed' && word.deed !== 'giveBack') || word.kind === 'total'
}

/** "三件改两件" brings in no pieces. */
function isGrown(
  words: readonly SpokenWord[],
  steps: readonly ScreenAgentStep[],
  lines: readonly ProductLine[],
): boolean {
  const changes = steps.flatMap((step) => {
    const lineRef = step.op === 'invoke' ? step.args.lineRef : undefined
    return changesLine(step) && lines.some((each) => each.lineRef === lineRef) ? countsIn(step) : []
  })
  return words.some((word, at) => {
    const next = words[at + 1]
    const before = words[at - 1]
    const isSet = isDeed(word, 'set') && before?.kind === 'count' && next?.kind === 'count'
    return (
      isSet && changes.length > 0 && !changes.some(({ quantity }) => quantity === next.quantity)
    )
  })
}

/** "包六十一个", where three stand at 69 yuan: their price may be meant. */
function isLeap(
  word: SpokenWord,
  steps: readonly ScreenAgentStep[],
  lines: readonly ProductLine[],
): boolean {
  if (word.kind !== 'count') return false
  const most = Math.max(...lines.map(({ quantity = 0 }) => quantity))
  return steps.some((step) => {
    const lineRef = step.op === 'invoke' ? step.args.lineRef : undefined
    const { unitPrice = 0 } = lines.find((each) => each.lineRef === lineRef) ?? {}
    const isMeant = countsIn(step).some(({ quantity }) => quantity === word.quantity)
    return (
      isMeant && most > 0 && word.quantity >= LEAP * most && isLikelyPrice(word.quantity, unitPrice)
    )
  })
}

function cellOf(name: CellName): readonly Specs[] {
  return Object.keys(name).length > 0 ? [specsOf(name)] : []
}

function leavesOf(value: unknown): readonly unknown[] {
  if (Array.isArray(value)) return value.flatMap(leavesOf)
  return isPlainRecord(value) ? Object.values(value).flatMap(leavesOf) : [value]
}

function numbersIn(value: unknown): readonly number[] {
  return leavesOf(value).filter((each) => typeof each === 'number')
}

function sum(numbers: readonly number[]): number {
  return numbers.reduce((all, each) => all + each, 0)
}

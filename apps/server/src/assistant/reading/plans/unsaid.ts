/** Pieces that would come, go or get another price though nobody said so, seen by what there is before and after. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { isPlainRecord } from '@corvane/shared/records'
import { splitClauses } from '../clauses'
import { isExchange, isStocktake, type Page } from '../page'
import { isDeed, isSaid } from '../state'
import type { SpokenWord } from '../vocabulary'
import { type Piles, readOutcome } from './outcome'

export function isUnsaid(
  words: readonly SpokenWord[],
  steps: readonly ScreenAgentStep[],
  page: Page,
): boolean {
  if (steps.some(isContradictory) || isPaidTwice(steps)) return true
  if (isExchange(page) || isStocktake(page)) return false
  const piles = readOutcome(steps, page)
  const clauses = splitClauses(words)
  return (
    isOnlyAdded(words, piles) ||
    clauses.some((clause) => isOfOthers(clause, piles)) ||
    clauses.slice(1).some((clause) => isSumOfAll(clause, piles))
  )
}

/** Of one colour and size, a plan says only once how many there are, and what each costs. */
function isContradictory(step: ScreenAgentStep): boolean {
  if (step.op !== 'invoke') return false
  const { quantityPlan, pricingPlan } = step.args
  const counted = isPlainRecord(quantityPlan) ? listOf(quantityPlan.cells) : []
  const priced = listOf(pricingPlan).flatMap(({ role, cells, price }) => {
    const isSet = isPlainRecord(price) ? price.kind === 'set' : true
    const named = cells === undefined && isSet ? [{}] : listOf(cells)
    return named.map((cell): Readonly<Record<string, unknown>> => ({ ...cell, role }))
  })
  return [counted, priced].some((cells) => {
    const names = cells.map(({ axis1Value, axis2Value, role }) =>
      JSON.stringify([axis1Value, axis2Value, role]),
    )
    return new Set(names).size < names.length
  })
}

function listOf(value: unknown): readonly Readonly<Record<string, unknown>>[] {
  return Array.isArray(value) ? value.filter(isPlainRecord) : []
}

/** "裙子的钱给了，包的下回给" is neither all nor nothing. */
function isPaidTwice(steps: readonly ScreenAgentStep[]): boolean {
  const isInFull = steps.some((step) => step.op === 'tap' && step.targetRef.endsWith('/payInFull'))
  return (
    isInFull &&
    steps.some((step) => step.op === 'setValue' && step.targetRef.endsWith('/paidAmount'))
  )
}

/** "换成灰色的L一件M两件": what stands there in another colour or size doesn't stay beside them. */
function isOnlyAdded(words: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const isSwap = words.some((word, at) => {
    const next = words.slice(at + 1).find((each) => isSaid(each) && each.kind !== 'joint')
    const isOfSpec = next?.kind === 'color' || next?.kind === 'size'
    return isDeed(word, 'set') && /[换改变]成?$/.test(word.text) && isOfSpec
  })
  const isAdded = piles.some(({ before, after }) => after > before)
  const isHeld = piles.some(({ before }) => before > 0)
  return isSwap && isAdded && isHeld && piles.every(({ before, after }) => after >= before)
}

/** "剩下两个颜色不进了": those that stand there, or those that don't. */
function isOfOthers(clause: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const isRefused = clause.some((word) => isDeed(word, 'remove'))
  const isRest = clause.some(({ kind }) => kind === 'rest')
  return isRest && isRefused && piles.some(({ before, after }) => after < before)
}

const NAMING: readonly SpokenWord['kind'][] = ['color', 'size', 'product', 'place']
const PAYING: readonly SpokenWord['kind'][] = ['yuan', 'number', 'total']

/** "还有粉的，三条两百五", beside two that stand there: three more, or all three. */
function isSumOfAll(clause: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const sum = (count: (pile: Piles) => number) => piles.reduce((all, each) => all + count(each), 0)
  const held = sum(({ before }) => before)
  const added = sum(({ before, after }) => Math.max(0, after - before))
  const isAll = held > 0 && added === held + 1
  const isCounted = clause.some((word) => word.kind === 'count' && word.quantity === added)
  const isOfNamed = clause.some(({ kind }) => NAMING.includes(kind))
  return isAll && isCounted && !isOfNamed && clause.some(({ kind }) => PAYING.includes(kind))
}

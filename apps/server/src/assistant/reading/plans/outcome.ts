/** How many pieces of each colour and size there are before and after a plan is carried out. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { isSameSpecValue } from '@corvane/shared/recognition'
import { isPlainRecord } from '@corvane/shared/records'
import { isStocktake, type Page } from '../page'
import type { CellName } from '../pieces'
import { hasCode, type ProductLine } from './lines'

export interface Piles extends CellName {
  /** Where the screen has several. */
  readonly list: unknown
  /** The line on which they stand, or the goods that come in. */
  readonly of: string
  readonly before: number
  after: number
}

export interface Count extends CellName {
  readonly quantity: number
}

type Invocation = Extract<ScreenAgentStep, { readonly op: 'invoke' }>

/**
 * Plays the steps through in their order on piles built afresh from the page, whose own lines stay
 * as they are. Each step works on what the ones before it left, so the order of the steps counts.
 */
export function readOutcome(steps: readonly ScreenAgentStep[], page: Page): readonly Piles[] {
  const { productLines = [] } = page.context
  const piles = productLines.flatMap(pilesOf)
  for (const step of steps) {
    if (step.op === 'tap') empty(piles, removedBy(step.targetRef, productLines))
    if (step.op === 'invoke') for (const each of splitByLine(step)) carryOut(each, piles, page)
  }
  return piles
}

/** What is set for several lines at once, for each of them */
function splitByLine(step: Invocation): readonly Invocation[] {
  const { target } = step.args
  const lineRefs = isPlainRecord(target) ? target.lineRefs : undefined
  // Line references [a, b] in the target become two invocations, one with lineRef a and one with
  // b, so that carryOut has a single line to deal with. An empty list yields none, and the step
  // then changes nothing.
  if (!Array.isArray(lineRefs)) return [step]
  return lineRefs.map((lineRef) => ({ ...step, args: { ...step.args, lineRef } }))
}

/** Below zero where fewer pieces are left. */
export function countGrowth(steps: readonly ScreenAgentStep[], page: Page): number {
  // One pile that goes from 3 to 1 and a new one from 0 to 1 give -2 + 1 = -1.
  return readOutcome(steps, page).reduce((sum, { before, after }) => sum + after - before, 0)
}

function pilesOf({
  lineRef,
  collectionRef: list,
  cells,
  quantity = 0,
}: ProductLine): readonly Piles[] {
  // A line without cells still gets one pile, with its whole quantity and no colour or size.
  const counted = cells?.length ? cells : [{ quantity }]
  return counted.map(({ quantity: before, ...name }) => {
    return { ...name, of: lineRef, list, before, after: before }
  })
}

function removedBy(targetRef: string, lines: readonly ProductLine[]): readonly string[] {
  const all = lines.map(({ lineRef }) => lineRef)
  if (targetRef.endsWith('/clearCart')) return all
  return targetRef.endsWith('/delete') ? all.filter((each) => targetRef.includes(each)) : []
}

function empty(piles: readonly Piles[], lineRefs: readonly unknown[]): void {
  for (const pile of piles) if (lineRefs.includes(pile.of)) pile.after = 0
}

function carryOut({ toolName, args }: Invocation, piles: Piles[], page: Page): void {
  const { lineRefs, quantityPlan, collectionRef: list } = args
  if (toolName === 'removeLines' && Array.isArray(lineRefs)) empty(piles, lineRefs)
  const of = findGoods(args, page)
  const isSet = isPlainRecord(quantityPlan)
  // This has to come before the counts are written: with S 2 and M 3, a replacement by M 1 leaves
  // S at 0 and M at 1. The before values stay, so the loss of S still shows.
  if (isSet && quantityPlan.kind === 'replace_cells') empty(piles, [of])
  const { matrixQuantities: cells } = args
  // "杏色拿29码", too, wants one.
  const added = Array.isArray(cells) ? cells.map((cell) => ({ quantity: 1, ...cell })) : args
  const counts = countsIn(isSet ? quantityPlan : added)
  // "26014" alone wants one.
  const isNamedOnly = toolName === 'addExistingProduct' && counts.length === 0
  for (const { quantity, ...name } of isNamedOnly ? [{ quantity: 1 }] : counts) {
    // A step that names no list reaches the piles of every list.
    const isOfList = (pile: Piles) => list === undefined || pile.list === list
    const same = piles.filter((pile) => pile.of === of && isOfList(pile) && isOfName(pile, name))
    // Goods that aren't there yet start from 0. The pile is kept under the same name, so a later
    // step for them finds it and counts on from there.
    if (same.length === 0) piles.push({ ...name, of, list, before: 0, after: quantity })
    for (const pile of same) {
      // With 3 there and 5 said, a plan or a stocktake gives 5, while other steps add up to 8.
      pile.after = isSet || isStocktake(page) ? quantity : pile.after + quantity
    }
  }
}

/** By its reference, or by what it is called, on the list that the step works on. */
function findGoods(args: Invocation['args'], { context: { productLines = [] } }: Page): string {
  const { lineRef, targetIdentity, productCode, productName, collectionRef: list } = args
  const said = String(lineRef ?? targetIdentity ?? productCode ?? productName ?? '')
  const line = productLines.find((each) => {
    const isOfList = list === undefined || each.collectionRef === list
    return isOfList && (each.lineRef === said || hasCode(each, said))
  })
  // Goods that stand on no line go by the words that named them.
  return line?.lineRef ?? said
}

/**
 * A colour or size that the count leaves out matches any: "黑" without a size fits the black piles
 * of all sizes. One that is given doesn't fit a pile without it.
 */
function isOfName(pile: CellName, { axis1Value: color, axis2Value: size }: CellName): boolean {
  return (
    (!color || isSameSpecValue(color, pile.axis1Value ?? '', 'color')) &&
    (!size || isSameSpecValue(size, pile.axis2Value ?? '', 'size'))
  )
}

/**
 * Looks for quantities at any depth, in lists and in records, and doesn't go further down once a
 * record has a numeric one. A plan whose cells hold 2 of S and 1 of M gives two counts; text, null
 * and numbers on their own give none.
 */
export function countsIn(value: unknown): readonly Count[] {
  if (Array.isArray(value)) return value.flatMap(countsIn)
  if (!isPlainRecord(value)) return []
  const { quantity, axis1Value, axis2Value } = value
  if (typeof quantity !== 'number') return Object.values(value).flatMap(countsIn)
  return [
    {
      quantity,
      ...(typeof axis1Value === 'string' && { axis1Value }),
      ...(typeof axis2Value === 'string' && { axis2Value }),
    },
  ]
}

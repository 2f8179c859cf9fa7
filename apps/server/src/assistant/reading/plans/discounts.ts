/** "打八折", then "打九折": the second is of the price before the first, unless it is said to come on top. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { calculateAdjustedUnitPrice } from '@corvane/shared/catalog'
import { isPlainRecord } from '@corvane/shared/records'
import type { findStepsBefore } from '../before'
import type { Page } from '../page'
import type { ProductWords } from '../words/words'
import { isBought } from './change'
import { linesOf, type ProductLine, readLabel } from './lines'

type Wish = { readonly operation: ScreenAgentStep }
type Spoken = ReturnType<typeof findStepsBefore>[number]

interface Discount {
  readonly percent: number
  /** What it was taken off, as the step names it. */
  readonly goods: string
}

const OF_ALL = JSON.stringify({ scope: 'all' })

/** Goods that come in now have their whole price. */
export function replaceDiscounts<Of extends Wish>(
  wishes: readonly Of[],
  done: readonly Spoken[],
  isOneOnly: boolean,
): Of[] {
  const isAddition = ({ operation: step }: Wish) =>
    step.op === 'invoke' && step.toolName.startsWith('add')
  // How it is paid has nothing to do with it.
  const last = done.filter(({ steps }) => steps.some(isOfGoods)).at(-1)
  if (last?.execution?.status !== 'completed' || wishes.some(isAddition)) return [...wishes]
  const before = last.steps.flatMap((step) => readDiscount(step) ?? [])
  return wishes.map((wish) => {
    const wanted = readDiscount(wish.operation)
    const replaced = before.find(({ goods }) => {
      return isOneOnly || goods === OF_ALL || goods === wanted?.goods
    })
    if (!wanted || !replaced || replaced.percent <= -100) return wish
    const percent = (100 * (100 + wanted.percent)) / (100 + replaced.percent) - 100
    return { ...wish, operation: changePercents(wish.operation, () => percent) }
  })
}

interface Shown {
  readonly page: Page
  readonly products: readonly ProductWords[]
}

/** "全部打九折", where some of them got cheaper before: each is of its own price, and none gets cheaper twice. */
export function discountEachOnce<Of extends Wish>(
  wish: Of,
  done: readonly Spoken[],
  { page, products }: Shown,
): Of[] {
  const { operation: step } = wish
  const wanted = readDiscount(step)
  if (step.op !== 'invoke' || wanted?.goods !== OF_ALL) return [wish]
  const before = done.flatMap(({ steps }) => steps.flatMap((each) => readDiscount(each) ?? []))
  const takenOff = (line: ProductLine) => {
    const { number } = readLabel(line)
    const product = products.find((each) => each.number === number)
    const price = (isBought(page) ? product?.cost : product?.price) ?? 0
    const isSo = ({ percent }: Discount) =>
      calculateAdjustedUnitPrice(price, 'percent', percent) === line.unitPrice
    return before.find(isSo)?.percent ?? 0
  }
  const byPercent = new Map<number, string[]>()
  for (const line of linesOf(page)) {
    const percent = (100 * (100 + wanted.percent)) / (100 + takenOff(line)) - 100
    byPercent.set(percent, [...(byPercent.get(percent) ?? []), line.lineRef])
  }
  if (byPercent.size < 2) return [wish]
  return [...byPercent].flatMap(([percent, lineRefs]) => {
    const args = {
      ...changePercents(step.args, () => percent),
      target: { scope: 'lines', lineRefs },
    }
    return percent === 0 ? [] : [{ ...wish, operation: { ...step, args } }]
  })
}

function isOfGoods(step: unknown): boolean {
  return isPlainRecord(step) && step.op === 'invoke'
}

function readDiscount(step: unknown): Discount | undefined {
  const percents = new Set<number>()
  const named = changePercents(step, (percent) => {
    percents.add(percent)
    return 0
  })
  const [percent, another] = percents
  if (percent === undefined || another !== undefined || !isPlainRecord(named)) return undefined
  const args = isPlainRecord(named.args) ? named.args : {}
  return { percent, goods: JSON.stringify(args.target ?? args) }
}

/** Wherever the step holds them: of the whole list, of a line, or of its colours and sizes. */
function changePercents<Of>(value: Of, change: (percent: number) => number): Of
function changePercents(value: unknown, change: (percent: number) => number): unknown {
  if (Array.isArray(value)) return value.map((each) => changePercents(each, change))
  if (!isPlainRecord(value)) return value
  const { kind, operation, value: percent } = value
  const isPercent = (kind === 'percent' || operation === 'percent') && typeof percent === 'number'
  if (isPercent) return { ...value, value: change(percent) }
  return Object.fromEntries(
    Object.entries(value).map(([name, each]) => [name, changePercents(each, change)]),
  )
}

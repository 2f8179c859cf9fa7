/** "说反了" and "数反了，S六条，M三条": what was said or stands there of two is to be the other way round. */

import { AMOUNT, END } from './amounts'
import type { Page } from './page'
import { linesOf, readLabel } from './plans/lines'
import { NUMBER, readNumber } from './spokenNumbers'

const REVERSED =
  /^(?:[哦哎啊呀诶等不对一下]*[，,])?[哦哎啊呀诶]*(?:刚才|我|他|她|数量|件数|价格|价钱|价)*[说数写记打弄搞录报算听看填标]?反了[，,]?(.*)$/
const PRICED = new RegExp(`${AMOUNT}${END}`, 'g')
/** "黄的才是一百" */
const TOLD = new RegExp(`^([^，,]).{0,3}?(?:的|才|是|就|应该)*(${NUMBER})`)

/** As it should have been said; nothing where what is told beside it doesn't fit. */
export function readReversed(
  text: string,
  page: Page,
  before: string | undefined,
): string | undefined {
  const rest = REVERSED.exec(text)?.[1]
  if (rest === undefined) return undefined
  const meant = swapPrices(before) ?? swapCounts(page)
  const clauses = meant?.split('，') ?? []
  const isFitting = rest.split(/[，,。]/).every((told) => {
    const [, name = '', number] = TOLD.exec(told) ?? []
    const isOf = (clause: string) => {
      return clause.includes(name) && readNumber(NUMBERS.exec(clause)?.[1]) === readNumber(number)
    }
    return told === '' || (number !== undefined && clauses.some(isOf))
  })
  return isFitting ? meant : undefined
}

const NUMBERS = new RegExp(`(${NUMBER})(?:块钱?|元|件)?$`)

/** "黄的九十五，杏色的一百" */
function swapPrices(said = ''): string | undefined {
  const [first, second, another] = said.match(PRICED) ?? []
  if (!first || !second || another || said.split(/[，,]/).length !== 2) return undefined
  return said
    .split(/[，,]/)
    .map((clause, at) => clause.replace(PRICED, at === 0 ? second : first))
    .join('，')
}

/** Of two colours or sizes that stand there, with a different count each. */
function swapCounts(page: Page): string | undefined {
  const piles = linesOf(page).flatMap((line) => {
    const { number } = readLabel(line)
    const cells = line.cells ?? []
    return cells.map(({ axis1Value, axis2Value, quantity }) => {
      return { name: `${number}${axis1Value}${axis2Value}`, quantity }
    })
  })
  const [first, second, another] = piles
  if (!first || !second || another || first.quantity === second.quantity) return undefined
  return `${first.name}改成${second.quantity}件，${second.name}改成${first.quantity}件`
}

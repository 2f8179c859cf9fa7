/** Prices as changes of a line that stands there. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import type { GoodsWish } from '../wishes'
import { changeLine } from './changeLine'
import type { CountedGoods } from './countGoods'
import { type Line, nameLine, specsOf } from './lines'
import { listPrices, percentOff } from './prices'
import { type Answer, isDoubt, type Screen } from './screen'

/** "26006一百五" of goods that stand there; a slip holds nothing else. */
export function changeOnly(
  line: Line,
  goods: CountedGoods,
  wish: GoodsWish,
  screen: Screen,
): Answer {
  const { quantity, unit = '件', cells, prices } = goods
  // The count comes first, then the price for the whole line, then those of single cells, and the
  // percentage last. A quantity of 0 is still a change, only undefined is none.
  const changes = [
    ...(quantity === undefined ? [] : [{ specs: [], change: setCount(quantity, unit) }]),
    ...[{ prices }, ...cells].flatMap((cell) =>
      listPrices(cell.prices).map((price) => ({ specs: specsOf(cell), change: price })),
    ),
    ...(wish.percent === undefined
      ? []
      : [{ specs: cells.flatMap(specsOf), change: percentOff(wish.percent) }]),
  ]
  if (changes.length === 0) return { question: `“${nameLine(line)}”要改什么？` }
  const steps: ScreenAgentStep[] = []
  for (const change of changes) {
    // Each change is worked out from the same line as it stood at the start, not from the result
    // of the one before.
    const answer = changeLine(line, { ...change, from: wish.from }, screen)
    // One doubt discards the steps gathered so far, so a line is never changed by half.
    if (isDoubt(answer)) return answer
    steps.push(...answer)
  }
  return steps
}

/**
 * The count is for the line as a whole and replaces what is there, so 3 means three in all, not
 * three of each.
 */
const setCount = (quantity: number, unit: string) =>
  ({ kind: 'set', count: { kind: 'count', quantity, unit }, isEach: false }) as const

/** What an exchange would come to, beside what was said: nobody takes more than came back, or the same, without saying so. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { type Page, showList } from '../page'
import { isDeed } from '../parts/state'
import type { SpokenWord } from '../words/vocabulary'
import { countHeld, specsOf } from './held'
import { hasCode, linesOf } from './lines'
import { countsIn, type Piles, readOutcome } from './outcome'

const BACK = 'salesExchangeReturn'
const OUT = 'salesExchangeOut'
type List = typeof BACK | typeof OUT

export function isSwapDoubtful(
  words: readonly SpokenWord[],
  steps: readonly ScreenAgentStep[],
  page: Page,
): boolean {
  const piles = readOutcome(steps, page)
  const [back, out] = [countList(BACK, piles), countList(OUT, piles)]
  if (back.before === 0 || steps.length === 0) return false
  const isTaken = out.after > out.before
  const isGivenBack = words.some((word) => isDeed(word, 'giveBack'))
  // "29的给她一条", and "L码" alone
  const isNamed = words.some((word) => word.kind === 'product' || isAddition(word))
  const isUnsaid = back.after > back.before && !isNamed
  if (back.isGrown && !isTaken && !isGivenBack && (isUnsaid || words.some(isTaking))) return true
  // "S也不合适，退钱算了": what was taken for it is to go.
  const isRefunded = words.some((word) => isDeed(word, 'giveBack') && /[钱款]$/.test(word.text))
  if (isRefunded && out.before >= back.before && out.after >= out.before) return true
  // "L的那件不换，退钱": it comes back all the same.
  if (isRefunded && back.after < back.before) return true
  if (!isTaken) return false
  // "尺码30": of what is taken already, or of another piece
  const isSizeOnly = words.every(({ kind }) => ['size', 'axis', 'number', 'filler'].includes(kind))
  if (out.before > 0 && isSizeOnly && /^(?:尺码|码数|尺寸)/.test(words[0]?.text ?? '')) return true
  // "一件换粉色一件换灰色": the pink one doesn't come back.
  const isPlain = words.some(({ kind }) => kind === 'product' || kind === 'place')
  if (back.isGrown && !isGivenBack && !isPlain) return true
  const isMore = out.after > Math.max(back.after, out.before)
  const isOfRest = words.some(({ kind }) => kind === 'rest') || back.after < back.before
  // "两条换27，剩下的换28", "退两件就行，换M的" and "还是白的，要S"
  if (isMore && (isOfRest || !words.some(isAddition))) return true
  // "换粉色M和黑色M", of three: nobody said how many of each.
  const isCounted = words.some(({ kind }) => kind === 'count')
  if (isMore && !isCounted && out.isInSeveral) return true
  return isSameAgain(words, steps, page)
}

function isTaking(word: SpokenWord, at: number, words: readonly SpokenWord[]): boolean {
  const next = words[at + 1]
  const isAhead = next !== undefined && next.kind !== 'pause' && !/^[的了吧啊]/.test(next.text)
  return word.text.startsWith('给') || (isAhead && isDeed(word, 'takeOut', 'add', 'buy', 'set'))
}

/** "再来一件", "黑的也要" and "换两样" */
function isAddition({ kind, text }: SpokenWord): boolean {
  return (
    ['count', 'each', 'joint'].includes(kind) ||
    /^(?:也|另|还(?!是)|又(?!说)|再(?!说)|顺|多|[买加添配带搭送])/.test(text)
  )
}

/** "也要S码", of a pink one in S that came back */
function isSameAgain(
  words: readonly SpokenWord[],
  steps: readonly ScreenAgentStep[],
  page: Page,
): boolean {
  const isOfSpec = words.some(({ kind }) => kind === 'color' || kind === 'size')
  const given = linesOf(showList(page, BACK))
  return (
    isOfSpec &&
    steps.some((step) => {
      if (step.op !== 'invoke' || step.args.collectionRef !== OUT) return false
      const { productCode } = step.args
      const line = given.find((each) => hasCode(each, productCode))
      const taken = countsIn(step.args.matrixQuantities)
      return line !== undefined && taken.some((cell) => countHeld(line, [specsOf(cell)]))
    })
  )
}

function countList(list: List, piles: readonly Piles[]) {
  const own = piles.filter((pile) => pile.list === list)
  const sum = (count: (pile: Piles) => number) => own.reduce((all, each) => all + count(each), 0)
  return {
    before: sum(({ before }) => before),
    after: sum(({ after }) => after),
    isGrown: own.some(({ before, after }) => after > before),
    isInSeveral: own.some(({ before, after }) => after > before + 1),
  }
}

/** "再来两件", then "不对，再来三件": the second holds instead of the first. */

import { isExchange, isStocktake, type Page } from '../page'
import { AMOUNT } from '../words/amounts'
import { NUMBER, readNumber, UNIT } from '../words/spokenNumbers'

/**
 * "多了" or "太多了" alone is no correction: it counts as one where a comma and a word of adding
 * follow.
 */
const WRONG =
  '[哦哎啊呀诶唉，,]*(?:(?:不对|不是|不|算了|[说记数看弄搞算写点]?[错反]了|(?:[加退拿扫]?多了|太多了?)(?=[，,][再又加补添]))[啊呀，,]*)+(?:应该|是|要)*'
/**
 * Used both inside the character class of STEP and, letter by letter, to tell the direction of a
 * step.
 */
const FEWER = '少减'
const STEP = `[再又多加补添${FEWER}]`
/** "少扫了一条": one more. */
const MISREAD = '[扫录打算记报数写点输]'
const SAID = new RegExp(`(${STEP}${MISREAD}?)[^，,。\\d]{0,4}?(${NUMBER})${UNIT}[^，,。]{0,4}$`)
const INSTEAD = new RegExp(
  `^${WRONG}((?:${STEP}+${MISREAD}?)?)[来要拿到]?了?(${NUMBER})${UNIT}吧?$`,
)

/**
 * Both are signed: above zero for more pieces, below for fewer.
 */
interface Steps {
  readonly before: number
  /** Nothing where nobody said whether it is a step, too. */
  readonly now: number | undefined
}

function readSteps(text: string, before = ''): Steps | undefined {
  const [, first, pieces] = SAID.exec(before) ?? []
  const [, second, others] = INSTEAD.exec(text) ?? []
  if (!first || !others) return undefined
  const count = (step: string, said: string | undefined) => {
    const isFewer = [...step].some((each) => FEWER.includes(each))
    const isMisread = new RegExp(MISREAD).test(step)
    // A misreading turns the direction round: "再来两件" is +2 and "减两件" is -2, but "少扫了两件" is +2 and
    // "多扫了两件" is -2.
    return (readNumber(said) ?? 0) * (isFewer === isMisread ? 1 : -1)
  }
  return { before: count(first, pieces), now: second ? count(second, others) : undefined }
}

/** "便宜二十", then "不是二十，便宜三十" */
const OFF = `(?:便宜|优惠|少收)[她他]?了?${AMOUNT}吧?`
const OFF_ALL = new RegExp(`^[就给她他]*${OFF}$`)
const OFF_INSTEAD = new RegExp(
  `^(?:${WRONG}|[哦哎啊]*不是${AMOUNT}[，,])[，,]?(?:应该|是)*(?=${OFF}$)`,
)

/**
 * "便宜二十", then "不是二十，便宜三十", becomes "改成便宜三十". The sentence before must be a discount and nothing
 * else.
 */
export function changeDiscount(text: string, page: Page, before = ''): string {
  return OFF_ALL.test(before) && !isExchange(page) ? text.replace(OFF_INSTEAD, '改成') : text
}

export function changeStep(text: string, page: Page, before?: string): string | undefined {
  const steps = readSteps(text, before)
  if (steps?.now === undefined || isExchange(page) || isStocktake(page)) return undefined
  // The first step counts as made, so just the difference is told: +2 corrected to +3 gives
  // "再加1件", +2 corrected to +1 gives "少1件".
  const more = steps.now - steps.before
  return more === 0 ? '就这些' : `${more > 0 ? '再加' : '少'}${Math.abs(more)}件`
}

/** "再来两件", then "说错了，三件": three more, or three in all. */
export function isStepOrSum(text: string, before?: string): boolean {
  // The case that `changeStep` leaves undecided: there was a step before, and the correction has a
  // count but no word of adding or taking away.
  const steps = readSteps(text, before)
  return steps !== undefined && steps.now === undefined
}

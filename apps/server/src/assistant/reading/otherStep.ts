/** "再来两件", then "不对，再来三件": the second holds instead of the first. */

import { isExchange, isStocktake, type Page } from './page'
import { NUMBER, readNumber, UNIT } from './spokenNumbers'

/**
 * Must hold no capturing group, since INSTEAD's groups behind it are read by position.
 */
const WRONG =
  '[哦哎啊呀诶唉，,]*(?:(?:不对|不是|不|[说记数看弄搞算写点]?错了)[啊呀，,]*)+(?:应该|是|要)*'
/**
 * Used twice: inside STEP, and character by character to give a count its minus sign.
 */
const FEWER = '少减'
const STEP = `[再又多加补添${FEWER}]`
const SAID = new RegExp(`(${STEP})[^，,。\\d]{0,4}?(${NUMBER})${UNIT}[^，,。]{0,4}$`)
/**
 * Anchored at both ends, so a sentence that says more than the correction doesn't match.
 */
const INSTEAD = new RegExp(`^${WRONG}(${STEP}*)了?[来要拿]?(${NUMBER})${UNIT}吧?$`)

interface Steps {
  readonly before: number
  /** Nothing where nobody said whether it is a step, too. */
  readonly now: number | undefined
}

function readSteps(text: string, before = ''): Steps | undefined {
  const [, first, pieces] = SAID.exec(before) ?? []
  const [, second, others] = INSTEAD.exec(text) ?? []
  if (!first || !others) return undefined
  const count = (step: string, said: string | undefined) =>
    (readNumber(said) ?? 0) * ([...step].some((each) => FEWER.includes(each)) ? -1 : 1)
  // An empty step leaves "now" undefined, though a number was said.
  return { before: count(first, pieces), now: second ? count(second, others) : undefined }
}

export function changeStep(text: string, page: Page, before?: string): string | undefined {
  const steps = readSteps(text, before)
  if (steps?.now === undefined || isExchange(page) || isStocktake(page)) return undefined
  // Takes the first step as done and says only the difference: 2 then 3 gives "再加1件", -2 then -3
  // gives "少1件".
  const more = steps.now - steps.before
  return more === 0 ? '就这些' : `${more > 0 ? '再加' : '少'}${Math.abs(more)}件`
}

/** "再来两件", then "说错了，三件": three more, or three in all. */
export function isStepOrSum(text: string, before?: string): boolean {
  const steps = readSteps(text, before)
  return steps !== undefined && steps.now === undefined
}

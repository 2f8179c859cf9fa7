/** "昨天卖了两件灰色M": what happened another time or stands elsewhere is told, and doesn't come on this list. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { isForm, isPurchase, isReturn, isSlip, isStocktake, isTransfer, type Page } from '../page'
import { splitClauses, textOf } from '../parts/clauses'
import { isDeed } from '../parts/state'
import type { SpokenWord } from '../words/vocabulary'
import { readOutcome } from './outcome'

const DONE = '[^的]*(?:[卖买拿送进退订调发换带走]|到)[掉走出]?[了过]'
const BEFORE_TODAY = new RegExp(
  `(?:[昨前]天|昨晚|前几天|上(?:周|星期|个月))${DONE}|(?:早上|[上中下]午|刚才).*卖[了掉出]`,
)
const ELSEWHERE =
  /(?:已经|店里|仓库里?|库房里?|家里|橱窗里?|架子?上|[他她]们|那边)[都也还就]*有[^点]/
/** "昨天收了两百", and "昨天打九折"; but "昨天说好八十" holds. */
const OTHER_DAY =
  /(?:[昨前]天|昨晚|前几天)(?![^，]*[的说讲谈定订好])[^，]*(?:[卖收付给][了过]?|折|便宜|优惠|减)|^本来说/
/** It may be wanted one day, or isn't any more. */
const NO_WISH =
  /本来就?[想要打]|[她他]们?[再先想]*看看.|^先看看吧?$|^[哎唉]?算了(?:不.{1,2}了?)?$|开玩笑|考虑/

/** "他要是不要衬衫就算了": what may never happen is no order yet. */
const CONDITION = /如果|假如|要是|万一|[要买拿不有能行够件条个双套][^，]*的话/

/** "雾蓝的L也行，就拿白的": in which size, and whether both, nobody said. */
const ALSO_FINE = /也(?:行|可以|成)[啊吧的]?，?(?:还是|就)[拿要换]/

/** Something would change that is only spoken of. */
export function isToldOnly(
  words: readonly SpokenWord[],
  steps: readonly ScreenAgentStep[],
  page: Page,
): boolean {
  const clauses = splitClauses(words.filter(({ kind }) => kind !== 'field'))
  if (steps.length > 0 && clauses.some((clause) => CONDITION.test(textOf(clause)))) return true
  if (steps.length > 0 && ALSO_FINE.test(clauses.map(textOf).join('，'))) return true
  if (isForm(page) || isSlip(page) || isStocktake(page)) return false
  const isBegun = (page.context.productLines ?? []).length > 0
  // "XL昨天卖掉了", of goods that leave: it can't be sent any more.
  const isLeaving = isReturn(page) || isTransfer(page)
  const isOfOtherDay = clauses
    .map(textOf)
    .some((text) => OTHER_DAY.test(text) && !(isLeaving && /[卖买][掉完光走]了$/.test(text)))
  if (isBegun && steps.length > 0 && isOfOtherDay) return true
  // "算了，一件黑一件墨绿"
  const last = clauses.at(-1) ?? []
  const meant = clauses.filter((clause) => clause === last || !/^[哎唉]?算了$/.test(textOf(clause)))
  const isMore = readOutcome(steps, page).some(({ before, after }) => after > before)
  return isMore && meant.some((clause) => isTold(clause, page))
}

function isTold(clause: readonly SpokenWord[], page: Page): boolean {
  const text = textOf(clause)
  const isElsewhereSold = isPurchase(page) || isReturn(page) || isTransfer(page)
  const isSold = clause.some((word) => isDeed(word, 'sell') && /[了掉]$/.test(word.text))
  if (isSold && isElsewhereSold) return true
  // A list that is still empty may be written the day after.
  const isBegun = (page.context.productLines ?? []).length > 0
  return isBegun && [BEFORE_TODAY, ELSEWHERE, NO_WISH].some((told) => told.test(text))
}

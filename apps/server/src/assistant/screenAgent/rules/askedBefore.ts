/** "各两件", said after a question, completes the wish that the question was about. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { parseStoredJson } from '@corvane/shared/records'
import { z } from 'zod'
import type { ChatTurn } from '../../model'
import { LONGEST_SENTENCE } from '../splitWishes'
import { NUMBER, readNumber, UNIT } from '../spokenNumbers'
import { readNamedProduct } from './namedProduct'

/** As the device keeps what the assistant has asked: never about more than a sentence. */
const askedSchema = z.object({
  screenAgentPendingGroups: z
    .array(z.object({ sourceText: z.string().max(LONGEST_SENTENCE), question: z.string() }))
    .min(1),
})

/** "各两件" and "合计两件" answer it. */
export function askWhetherEach(quantity: number): string {
  return `每个规格${quantity}件，还是合计${quantity}件？`
}

const EACH = /^(?:每个规格|每个|每样|各|都是?)/
const COUNT_OR_PRICE = new RegExp(`^(${NUMBER})?([件元块])钱?$`)
const COUNT = new RegExp(`(${NUMBER})(?=${UNIT}?$)`)

/** The sentence as it would have been without the question. */
export function completeAnswer(
  text: string,
  page: ScreenAgentPageSnapshot,
  history: readonly ChatTurn[] = [],
): string {
  const asked = findQuestion(history)
  if (!asked) return text
  const { question, sourceText } = asked
  if (question.startsWith('每个规格') && EACH.test(text)) return sourceText.replace(COUNT, '各$1')
  const [, number = '', unit = ''] = COUNT_OR_PRICE.exec(text) ?? []
  const isSameNumber = number === '' || question.startsWith(`${readNumber(number)}件`)
  if (unit && question.endsWith('元？') && isSameNumber) return sourceText + unit
  const isProduct = /^(?:全部|所有商品)$/.test(text) || readNamedProduct(text, page)?.rest === ''
  return question.endsWith('哪款商品？') && isProduct ? text + sourceText : text
}

/** The last, of those that the user answers now. */
function findQuestion(history: readonly ChatTurn[]) {
  const lastSaid = history.map(({ role }) => role).lastIndexOf('user')
  const answers = history.slice(lastSaid + 1).map(({ text }) => {
    return askedSchema.safeParse(parseStoredJson(text)).data?.screenAgentPendingGroups
  })
  return answers.flatMap((groups) => groups ?? []).at(-1)
}

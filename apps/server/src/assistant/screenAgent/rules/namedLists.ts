/** Which list is meant, on a screen that has them: by the verb of its document, or by the one that was shown before. */

import type {
  ScreenAgentCollectionRef,
  ScreenAgentPageSnapshot,
  ScreenAgentStep,
} from '@corvane/shared/ai'
import { FIGURE, UNIT } from '../spokenNumbers'

const COUNT = `${FIGURE}${UNIT}`

/** Ahead of the goods, and between them and their number. */
const VERBS: readonly (readonly [ScreenAgentCollectionRef, RegExp, string])[] = [
  ['salesExchangeReturn', /^退(?:回|货)?的?(?:商品)?/, '退[了掉]?'],
  // "换成红色" changes a line.
  ['salesExchangeOut', /^换(?!成|个)(?:出|货)?的?(?:商品)?/, '换[了出]?'],
  ['purchaseReturn', /^退(?:回|货)?/, '[退坏][了掉]?'],
  ['inventoryCheck', /^盘点?/, '(?:盘[了到点]?|实际|实盘|一共|[还只]?剩下?|有|是)+'],
  ['inventoryTransfer', /^调(?:拨|出)?/, '调[了出走]?'],
]

/** The rest of the words, and the screen as if that list were shown. */
export function readNamedList(
  text: string,
  page: ScreenAgentPageSnapshot,
): { readonly text: string; readonly page: ScreenAgentPageSnapshot } | undefined {
  for (const [collectionRef, verb, between] of VERBS) {
    const ahead = text.replace(verb, '')
    const rest =
      ahead === text
        ? text.replace(new RegExp(`^(.+?)${between}(?=${COUNT})`), '$1')
        : // "退的打九折": all that comes back.
          ahead.replace(/^(?=打|便宜|减|降|贵|涨|改成)/, '全部')
    const shown = rest && rest !== text && showList(collectionRef, page)
    if (shown) return { text: rest, page: shown }
  }
  return undefined
}

/** What is said next is about the list that the step before has opened. */
export function pageAfter(
  step: ScreenAgentStep,
  page: ScreenAgentPageSnapshot,
): ScreenAgentPageSnapshot {
  if (step.op !== 'tap') return page
  const [collectionRef] =
    VERBS.find(([ref]) => step.targetRef === `collections/${ref}/activate`) ?? []
  return (collectionRef && showList(collectionRef, page)) || page
}

function showList(
  collectionRef: ScreenAgentCollectionRef,
  page: ScreenAgentPageSnapshot,
): ScreenAgentPageSnapshot | undefined {
  const { context } = page
  if (!('activeCollectionRef' in context)) return undefined
  if (context.activeCollectionRef === collectionRef) return page
  return 'customerId' in context &&
    (collectionRef === 'salesExchangeReturn' || collectionRef === 'salesExchangeOut')
    ? { ...page, context: { ...context, activeCollectionRef: collectionRef } }
    : undefined
}

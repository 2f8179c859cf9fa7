/** Which list is meant, on a screen that has them: by the verb of its document, or by the one that was shown before. */

import type {
  ScreenAgentCollectionRef,
  ScreenAgentPageSnapshot,
  ScreenAgentStep,
} from '@corvane/shared/ai'

const VERBS: readonly (readonly [ScreenAgentCollectionRef, RegExp])[] = [
  ['salesExchangeReturn', /^退(?:回|货)?的?(?:商品)?/],
  ['salesExchangeOut', /^换(?:出|货)?的?(?:商品)?/],
  ['purchaseReturn', /^退(?:回|货)?/],
  ['inventoryCheck', /^盘点?/],
  ['inventoryTransfer', /^调(?:拨|出)?/],
]

/** The rest of the words, and the screen as if that list were shown. */
export function readNamedList(
  text: string,
  page: ScreenAgentPageSnapshot,
): { readonly text: string; readonly page: ScreenAgentPageSnapshot } | undefined {
  for (const [collectionRef, verb] of VERBS) {
    const rest = text.replace(verb, '')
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

/** Which list is meant, on a screen that has them: by the verb of its document, or by the one that was shown before. */

import type {
  ScreenAgentCollectionRef,
  ScreenAgentPageSnapshot,
  ScreenAgentStep,
} from '@corvane/shared/ai'
import { readBuyer } from '../spokenBuyer'
import { FIGURE, UNIT } from '../spokenNumbers'

const COUNT = `${FIGURE}${UNIT}`

/** Ahead of the goods, and between them and their number. */
const VERBS: readonly (readonly [ScreenAgentCollectionRef, RegExp, string])[] = [
  ['salesExchangeReturn', /^退(?:回|货)?的?(?:商品)?/, '退[了掉]?'],
  // "换成红色" changes a line.
  ['salesExchangeOut', /^换(?!成|个)(?:出|货)?的?(?:商品)?/, '换[了出]?'],
  ['purchaseReturn', /^退(?:回|货)?/, '退[了掉]?'],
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
        ? text.replace(new RegExp(`^(.+?)${between}(?=${COUNT}(?:${FIGURE}(?:块钱?|元)?)?$)`), '$1')
        : // "退的打九折": all that comes back.
          ahead.replace(/^(?=打|便宜|减|降|贵|涨|改成)/, '全部')
    const shown = rest && rest !== text && showList(collectionRef, page)
    if (shown) return { text: rest, page: shown }
  }
  return undefined
}

/** "退2001两件换2002一件", "调2001三件到东门店": two wishes in one breath. Who gets the goods comes first. */
export function splitByList(
  text: string,
  { context, toolNames }: ScreenAgentPageSnapshot,
): readonly string[] {
  if ('customerId' in context) {
    // "2001换成2002"
    const [, back, out, rest = ''] = /^([a-z]*\d{3,})换成?([a-z]*\d{3,})(.*)$/i.exec(text) ?? []
    if (back && out) return [`退${back}${rest}`, `换${out}${rest}`]
    return text.split(new RegExp(`(?<=${UNIT}|^(?:客户|顾客).+)(?=[退换][a-z\\d])`, 'i'))
  }
  if (toolNames.includes('addSalesProduct')) {
    // "王姐要两件2001"
    const { name, rest } = readBuyer(text)
    return name && rest ? [`客户${name}`, rest] : [text]
  }
  const verb = 'supplierId' in context ? '退给' : 'targetShopId' in context ? '调到' : undefined
  const [, goods, partner] = new RegExp(`^(.+${COUNT})(?:退?给|调?到|去)(.+)$`).exec(text) ?? []
  const [, shop, sent] = /^(?:给|到)(.+?店)(.+)$/.exec(text) ?? []
  const [to, what] = partner ? [partner, goods] : [shop, sent]
  return verb && to && what ? [verb + to, what] : [text]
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

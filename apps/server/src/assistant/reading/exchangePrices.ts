/** "退的那件算一百五", and "两边都按八十": which list of an exchange has the price, put in words that name it. */

import { AMOUNT, END } from './amounts'
import { isExchange, type Page } from './page'
import { countPieces } from './plans/held'
import { UNIT } from './spokenNumbers'

/**
 * Rewrites a price said for one or both lists of an exchange so that it names the list, and leaves
 * text for other pages alone. 两边都按八十 becomes 退的都按八十，拿的都按八十. The step for both runs first, then
 * each list is tried by itself.
 */
const BACK = '(?:退|拿|送|还)(?:回来?|掉)了?的|退的'
const OUT = '(?:新)?(?:拿|换|挑|买|要)(?:走|去|出去)?的|新的'
const LISTS = { salesExchangeReturn: [BACK, '退'], salesExchangeOut: [OUT, '拿'] } as const
const START = '(?<=^|[，。,；;！!])'
const PRICE = `(?:[按算是收]|一律)+(${AMOUNT})[算收卖给]?的?${END}`

const OF_BOTH = new RegExp(
  `${START}(?:(?:${BACK})[和跟、]?(?:${OUT})|(?:${OUT})[和跟、]?(?:${BACK})|两[边头])(?:也|全|都|各)*${PRICE}`,
)

export function namePricedList(text: string, page: Page): string {
  if (!isExchange(page)) return text
  const both = text.replace(OF_BOTH, '退的都按$1，拿的都按$1')
  return Object.entries(LISTS).reduce((said, [list, [names, verb]]) => {
    const lines = page.context.productLines?.filter(({ collectionRef }) => collectionRef === list)
    // With two pieces on a list, 那件 could be either, so the words stay as said.
    const isOne = countPieces(lines ?? []) === 1
    const one = new RegExp(`${START}(?:${names})(?:[这那]${UNIT})?(?:也|就|还)*${PRICE}`)
    return isOne ? said.replace(one, `${verb}的都按$1`) : said
  }, both)
}

/** "退的那件算一百五", and "两边都按八十": which list of an exchange has the price, put in words that name it. */

import { isExchange, type Page, showList } from '../page'
import { amountOf, countPieces } from '../plans/held'
import { linesOf } from '../plans/lines'
import { isLikelyPrice } from '../settled/knownAmount'
import { AMOUNT, END, readYuan } from '../words/amounts'
import { NUMBER, readNumber, UNIT } from '../words/spokenNumbers'
import { BEGIN, END as DONE } from './exchange'

/**
 * BACK and OUT are bare alternations without a group around them, so each use has to wrap them in
 * one. The same goes for the two of that name in exchangedPieces.ts.
 */
const BACK = '(?:退|拿|送|还)(?:回来?|掉)了?的|退的|旧的'
const OUT = '(?:新|给[她他])?(?:拿|换|挑|买|要)(?:走|出?去?)的|换[出走](?=[那这])|新的|给[她他]的'
/**
 * Each list goes with the words that name it and the verb under which its price is told. The keys
 * are compared with the collectionRef of the product lines.
 */
const LISTS = { salesExchangeReturn: [BACK, '退'], salesExchangeOut: [OUT, '拿'] } as const
const START = '(?<=^|[，。,；;！!])'
/**
 * Group 1 is a word such as 按 or 算 that marks a price, group 2 the amount. OF_BOTH relies on this
 * with $2, and so does the callback that reads both.
 */
const PRICE = `([按算是收]|一律)*(${AMOUNT})[算收卖给退]?的?${END}`

const OF_BOTH = new RegExp(
  `${START}(?:(?:${BACK})[和跟、]?(?:${OUT})|(?:${OUT})[和跟、]?(?:${BACK})|两[边头])(?:也|全|都|各)*${PRICE}`,
)
/** "新外套也按二百八" */
const NEW = new RegExp(
  `${START}新(?![的拿换款])(?=[^，。,；;！!\\d]{1,6}?[按算收]+${AMOUNT}${END})`,
)
/** "当时八十买的", and "旧的那件九十买的" */
const BOUGHT = new RegExp(
  `${START}(?:(?:${BACK})(?:[这那]${UNIT})?|(?=[当那上]))(?:当[时初]|那时候?|上[次回周])?(?:是|花了?|[买卖](?=\\d|.*按))*(${AMOUNT})(?:[买卖拿]的|(?=[，,]))(?:[，,]就?[按照]\\1退)?${END}`,
)
/** "都是一百五买的，这件也按一百五": what was bought came back, and this one is taken. */
const ALL_BOUGHT = new RegExp(
  `^都是(${AMOUNT})[买卖拿]的(?:[，,](?:这|新的?那?)${UNIT}也[按算是收]+(${AMOUNT}))?$`,
)

/** "换藏青M，也收八十": the price of what is taken */
const ALSO = new RegExp(`(?<=[换拿挑][^，。,；;！!]+[，,])也[按算收卖给]+(?=${AMOUNT}${END})`)

export function namePricedList(text: string, page: Page): string {
  if (!isExchange(page)) return text
  // "都是一百五买的，这件也按一百五" speaks of both lists in one sentence. It is answered here as a whole, before
  // the rules for single clauses could take it apart.
  const [, paid, asked] = ALL_BOUGHT.exec(text) ?? []
  if (paid) return `退的都按${paid}${asked ? `，拿的都按${asked}` : ''}`
  const both = text
    .replace(OF_BOTH, '退的都按$2，拿的都按$2')
    .replace(NEW, '拿的')
    .replace(ALSO, '卖')
  // The lists are handled in turn, and the second works on the text the first has left, so one
  // sentence can price both.
  return Object.entries(LISTS).reduce((said, [list, [names, verb]]) => {
    const lines = page.context.productLines?.filter(({ collectionRef }) => collectionRef === list)
    // Only a list with exactly one piece is priced here. Its amount is then also the price of that
    // piece, which the two steps below depend on.
    if (countPieces(lines ?? []) !== 1) return said
    const known = amountOf(lines ?? [])
    const one = new RegExp(`${START}(?:${names})(?:[这那]${UNIT})?(?:也|就|还)*${PRICE}`)
    // Only what comes back can have been bought before, so "旧的那件九十买的" is read as "退的按九十" for that
    // list alone.
    const told = verb === '退' ? said.replace(BOUGHT, '退的按$1') : said
    const lower = new RegExp(
      `${START}(?:${names})(?:[这那]${UNIT})?(?:再|就|给|[她他您]|客人)*(?:便宜|减|优惠|降)了?(${AMOUNT})${END}`,
    )
    const lowered = told.replace(lower, (clause, less: string) => {
      // With 150 known, "拿的便宜二十" gives 130. A reduction that can't be read counts as the whole
      // price, which makes 0 and leaves the clause as it was.
      const price = known - (readYuan(less) ?? known)
      return price > 0 ? `${verb}的都按${price}` : clause
    })
    // An amount with a marking word is taken at once; a bare one must also be likely beside the
    // known price.
    return lowered.replace(one, (clause, isClear?: string, price?: string) => {
      // "退的二十" may be what is left between both.
      const isPrice = isClear || isLikelyPrice(readYuan(price) ?? 0, known)
      return isPrice ? `${verb}的都按${price}` : clause
    })
  }, both)
}

const WAIVED = new RegExp(
  `${BEGIN}(?:差价?|差额|该?补|[那还就剩多要])*的?(${NUMBER})(?:块钱?|元)?(?:差价)?[，,]?(?:就|也|都|[她他])*(?:不用?[补收给付要]|别[补收给付]|免|算|抹)(?:了|掉|不收|吧)*$`,
)
const LESS = new RegExp(
  `${BEGIN}(?:该?补的?(?:${NUMBER}(?:块钱?|元)?)?)?(?:就|再|给[她他])*(?:少[收补]|[抹免]掉?|优惠)(${NUMBER})(?:块钱?|元)?${DONE}`,
)
/** "十块不收了", where she would have to add as much, and "少收两块" */
export function waive(text: string, page: Page): string | undefined {
  const [, yuan] = WAIVED.exec(text) ?? []
  // The amounts come in the order of the array, what is taken first, so out - back is what the
  // customer has to add.
  const [out = 0, back = 0] = (['salesExchangeOut', 'salesExchangeReturn'] as const).map((list) =>
    amountOf(linesOf(showList(page, list))),
  )
  const less = readNumber(LESS.exec(text)?.[1])
  // With 180 taken and 150 returned, "少收两块" leaves "收28块". The reduction must be smaller than the
  // difference, so this never applies when nothing is to be added.
  if (less && less < out - back) return `收${out - back - less}块`
  // The sum waived must be the whole difference; another number would not mean that it is dropped.
  return yuan && out - back === readNumber(yuan) ? '差价免了' : undefined
}

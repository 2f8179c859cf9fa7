/** Pieces that are called by what they are: "两个包一共一百六", "T恤一件四十" and "裤子换大一码". */

import type { Page } from '../page'
import { countPieces } from '../plans/held'
import { findProduct, linesOf, readLabel } from '../plans/lines'
import { findPiles, pilesOf } from '../plans/piles'
import { AMOUNT, END } from '../words/amounts'
import { sizeBeside } from '../words/specs'
import { NUMBER, readNumber, UNIT } from '../words/spokenNumbers'

/**
 * Rewrites sentences that call goods by a plain name so that they carry a clear count, price or
 * pile, and checks each reading against the lines on the page. A function matches its own pattern,
 * looks the name up with findProduct or findPiles, and compares the spoken number with the pieces
 * that stand there. Where that does not hold most of them return undefined; priceNew and
 * sizeEachNext may hand back the text itself. CALLED_PIECES gathers them in a fixed order.
 */
const COUNT = `(${NUMBER})(${UNIT})`
/**
 * Lazy, so that an optional 的 or a verb behind the name is not swallowed by it. It captures, as do
 * both halves of COUNT, so the positions in the destructured matches depend on these groups.
 */
const NAME = '([^，,。\\d]{1,6}?)'
const TOGETHER = '(?:一共|总共|加起来|合计|打包|一起|[算收给卖按])'

/** "两个包一共一百六", where nothing else stands */
const SUM = new RegExp(`^[这那]?${COUNT}${NAME}(?=${TOGETHER}*${AMOUNT}${END})`)
/**
 * 两个包一共一百六 becomes 两个一共一百六, provided the bags are all the lines there are and come to exactly two
 * pieces.
 */
function priceTogether(text: string, page: Page): string | undefined {
  const [said, count, unit, name = ''] = SUM.exec(text) ?? []
  const lines = said ? findProduct({ kind: 'product', name }, page) : []
  const pieces = lines.length === linesOf(page).length ? countPieces(lines) : 0
  // "一件T恤四十" may be one more.
  return said && pieces > 1 && pieces === readNumber(count)
    ? text.replace(said, `${count}${unit}`)
    : undefined
}

/** "26068雾蓝M来三件，三件一百零五", where nothing stands yet */
const NEW_SUM = new RegExp(`(?<=^[^，,。]*(${NUMBER}${UNIT})[，,])\\1(?=${AMOUNT}${END})`)
/**
 * The second 三件 repeats the first and would look like another count. Replaced, the end reads
 * 一共一百零五, a price for the three together.
 */
function priceNew(text: string, page: Page): string | undefined {
  return linesOf(page).length === 0 ? text.replace(NEW_SUM, '一共') : undefined
}

/** "两件毛衣各便宜二十", where nothing else stands */
const EACH = new RegExp(
  `^(?:[留剩]下的?)?${COUNT}([^，,。\\d]{0,6}?)各[收算按卖]?(?=(?:便宜|优惠|[减降少让])?了?${AMOUNT}${END})`,
)
/**
 * With exactly two pieces on the page, all of them sweaters, 两件毛衣各便宜二十 becomes 全部每件便宜二十. Without a
 * name all lines count.
 */
function priceAll(text: string, page: Page): string | undefined {
  const [said, count, , name = ''] = EACH.exec(text) ?? []
  const lines = name ? findProduct({ kind: 'product', name }, page) : linesOf(page)
  const isAll = lines.length === linesOf(page).length && countPieces(lines) === readNumber(count)
  return said && isAll ? text.replace(said, '全部每件') : undefined
}

/** "裙子打八折，其他不打折" */
const OTHERS_WHOLE = new RegExp(
  `^${NAME}的?(打?[^，,。]{1,3}折)[，,](?:其[他它余]|别)的?[都就]*(?:不打折?|原价)$`,
)
/**
 * Says the second half line by line: beside the skirts each other line gets its number with 原价. If
 * the name finds nothing, the sentence is left to others.
 */
function keepPrices(text: string, page: Page): string | undefined {
  const [, name = '', discount] = OTHERS_WHOLE.exec(text) ?? []
  const lines = name ? findProduct({ kind: 'product', name }, page) : []
  const others = linesOf(page).filter((line) => !lines.includes(line))
  const kept = others.map((line) => `${readLabel(line).number}原价`)
  return lines.length > 0 ? [`${name}${discount}`, ...kept].join('，') : undefined
}

/** "T恤一件四十", of two that stand there */
const PRICE_OF_ONE = new RegExp(`^${NAME}的?[一1](${UNIT})(?=[只就算卖按收要]*${AMOUNT}${END})`)
/**
 * T恤一件四十 becomes T恤每件四十, so that 一件 is a price for each and not a count. Two matching lines would
 * leave open which is meant, so both stay untouched.
 */
function priceEach(text: string, page: Page): string | undefined {
  const [said, name = '', unit] = PRICE_OF_ONE.exec(text) ?? []
  const [line, another] = said ? findProduct({ kind: 'product', name }, page) : []
  return said && line && !another ? text.replace(said, `${name}每${unit}`) : undefined
}

/** "裤子换大一码", "两条裤子都换大一号" and "再来一条裤子，大一码": each by its own size */
const MORE = `[再又多][^，,。\\d]{0,2}一?${UNIT}`
const NEXT_SIZE = new RegExp(
  `^(?<ahead>${MORE})?(?:(?<count>${NUMBER})${UNIT})?(?<name>[^，,。\\d]{1,6}?)的?(?<behind>${MORE})?(?<all>都|全都)?[换改要拿]*[，,]?[换要拿]?(?<way>[大小])(?<steps>[一两])个?[号码]的?吧?$`,
)
function sizeNext(text: string, page: Page): string | undefined {
  const { ahead, behind, count, name = '', all, way, steps } = NEXT_SIZE.exec(text)?.groups ?? {}
  const more = ahead ?? behind
  const piles = name ? findPiles(name, pilesOf(page), page) : []
  const pieces = countPieces(piles)
  // A spoken count must equal the pieces found. Without one, 都 has to be said, or there must be
  // just a single piece.
  const isClear = count ? readNumber(count) === pieces : all !== undefined || pieces === 1
  // Two piles of the same line, such as its M and its L, leave open which one should move.
  const isOneOfEach = new Set(piles.map(({ line }) => line)).size === piles.length
  const step = way === '大' ? 1 : -1
  const others = piles.flatMap(({ called, color, number, size }) => {
    const [next = ''] = sizeBeside(size, step)
    // For 两 the neighbour is asked for again, starting from the size that the first step gave.
    const [other] = steps === '一' ? [next] : sizeBeside(next, step)
    return other ? [more ? `${more}${number}${color}${other}` : `${called}换成${other}`] : []
  })
  // If one pile has no further size in that direction it drops out of `others`, the lengths differ
  // and the whole sentence is refused, so no pile is changed without the rest.
  const isWhole = isClear && isOneOfEach && others.length === piles.length && others.length > 0
  return isWhole ? others.join('，') : undefined
}

/** "要两件，另一件M", where one stands */
const ONE_MORE = new RegExp(
  `^[^，,。\\d再又]{0,6}?(?:一共)?[要拿来]${COUNT}[，,](?:另|还有)外?的?一${UNIT}[要拿是]?`,
)
/**
 * With one piece on the page, 要两件，另一件M passes because two is one more than that, and becomes
 * 再来一件M.
 */
function takeOneMore(text: string, page: Page): string | undefined {
  const [said, count, unit] = ONE_MORE.exec(text) ?? []
  const isOneMore = readNumber(count) === countPieces(linesOf(page)) + 1
  return said && isOneMore ? text.replace(said, `再来一${unit}`) : undefined
}

/** "裤子小一码，T恤大一码" */
function sizeEachNext(text: string, page: Page): string | undefined {
  const clauses = text.split(/[，,]/).map((clause) => sizeNext(clause, page) ?? clause)
  // The whole text goes first because a comma may stand inside one request, as in 再来一条裤子，大一码.
  // Otherwise each clause is tried alone, and those that don't fit stay as they are.
  return sizeNext(text, page) ?? clauses.join('，')
}

export const CALLED_PIECES = [
  priceTogether,
  priceNew,
  priceAll,
  keepPrices,
  priceEach,
  sizeEachNext,
  takeOneMore,
]

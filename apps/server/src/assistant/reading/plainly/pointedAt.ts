/** Goods that are called by how they stand on the list, and not by their name: "贵的那件", and "刚扫的". */

import type { Page } from '../page'
import { countPieces } from '../plans/held'
import { isOneCell, linesOf, readLabel } from '../plans/lines'
import { type Pile, pilesOf, sumOf } from '../plans/piles'
import { compareSizes } from '../words/specs'
import { NUMBER, PIECES, readNumber, UNIT } from '../words/spokenNumbers'

/** "前面那件不要了", of two goods */
const EARLIER = new RegExp(`^(?:最?前面|先前|上面)那?(?=${UNIT}(?:不要|[去拿删]掉|算了|退))`)
function nameEarlier(text: string, page: Page): string | undefined {
  // Two goods with two pieces between them; with more pieces "前面那件" could be one of several.
  // Otherwise the text goes on unchanged to the replacements for 款 below.
  const isOfTwo = linesOf(page).length === 2 && countPieces(linesOf(page)) === 2
  const said = isOfTwo ? text.replace(EARLIER, '第一') : text
  const { length } = linesOf(page)
  // "中间那款不退", of three
  if (length === 3) return said.replace(/中间的?那[款个]/g, '第二款')
  // 款 means the product and not a piece, so here the pieces needn't be counted.
  return length === 2
    ? said.replace(/前面的?那款/g, '第一款').replace(/后面的?那款/g, '第二款')
    : said
}

/** "再加一件焦糖L", then "前面那件改S": the one that stood there before; of others nobody knows which is meant. */
const OF_TWO = new RegExp(
  `^(?:(最?前面|先前|之前|原来|原先|上面|[第头]一(?=[${PIECES}]))|后面|(?:新|刚|后)?加|第二(?=[${PIECES}]))的?[那这]?[${PIECES}]`,
)
/**
 * Once the piece has its name, 要 before a size would read like a wish for another one; 换成 makes it
 * a change of this piece.
 */
const SIZE_WANTED = /[要拿](?=(?:[\dX]*[SML]|\d\d)码?的?$)/i
/**
 * Works out which pile the sentence before has added, by the colour and size it named. "后面那件" is
 * that pile, and "前面那件" the one beside it.
 */
function nameAddedOrNot(text: string, page: Page, before: string): string | undefined {
  const [said, earlier] = OF_TWO.exec(text) ?? []
  const piles = said ? pilesOf(page) : []
  if (!said || piles.length < 2) return undefined
  const colored = piles.filter(({ color }) => before.includes(color.replace(/色$/, '')))
  const told = colored.length > 0 ? colored : piles
  // The size is asked just where the colour leaves several, so a sentence that named no size can
  // still settle on one pile.
  const sized = told.length > 1 ? told.filter(({ size }) => before.includes(size)) : told
  const added = /[再又也加添补带配]/.test(before) && sized.length === 1 ? sized : []
  const isOfTwo = added.length > 0 && piles.length === 2
  // The earlier one is clear if exactly two piles stand there and one is known to be added; then
  // the other is left over.
  const [pile] = earlier ? piles.filter((each) => isOfTwo && !added.includes(each)) : added
  const isClear = pile?.quantity === 1 && pile.color
  // Where it isn't clear, 前面, 原来 or 之前 becomes 先前, and the piece stays without a name.
  return isClear
    ? text.replace(said, pile.called).replace(SIZE_WANTED, '换成')
    : text.replace(/^(?:前面|原来|之前)的?那/, '先前那')
}

/** "白的那条换成灰色", then "另一条换成白的", of two pieces */
const OTHER_OF_TWO = new RegExp(`^另外?的?[一那]?[${PIECES}](?=[换改]|不要)`)
/**
 * The other piece is the one whose colour wasn't mentioned before. If both colours were, or
 * neither, nobody is named; a pile without a colour counts as not mentioned.
 */
function nameOther(text: string, page: Page, before: string): string | undefined {
  const piles = OTHER_OF_TWO.test(text) ? pilesOf(page) : []
  const isNamed = ({ color }: Pile) => color !== '' && before.includes(color.replace(/色$/, ''))
  const [pile, another] = piles.filter((each) => !isNamed(each))
  const isClear = piles.length === 2 && sumOf(piles) === 2 && pile && !another
  return isClear ? text.replace(OTHER_OF_TWO, pile.called) : undefined
}

/** "刚扫的删了", and "这款先不退", where only one colour and size stands */
const SCANNED =
  /刚[才刚]?[扫录打点记]的(?:那[件条个行款])?|^剩下?的?那[件条个款]|^[这那][款个](?=[先就都也]*(?:不|[删去撤划]))/
function nameScanned(text: string, page: Page): string | undefined {
  // With one colour and size on the page, 上面的 can mean nothing else.
  return isOneCell(page) ? text.replace(SCANNED, '上面的') : undefined
}

/** "统统删掉", where only one product stands there, and nothing was said yet */
const ALL_GONE = /^(?:都|全部?|统统|通通|这些)+(?:先|就)?(?:[删去撤拿划]掉?|不[要退调发进])了?$/
function refuseAll(text: string, page: Page, before: string): string | undefined {
  const [line, another] = linesOf(page)
  // Once something has been said, 都 may refer to that and not to the page, so `before` must be
  // empty.
  const { number } = line && !another && before === '' ? readLabel(line) : {}
  return number ? text.replace(ALL_GONE, `${number}不要了`) : undefined
}

/** "贵的那件留着卖", of two prices */
const BY_PRICE = new RegExp(
  `(?:[更最]?(?:(贵)|便宜)一?点?的?那[${PIECES}款]|[更最]?(?:(贵)|便宜)一?点?的(?=[不留再])|最(?:(贵)|便宜)的)`,
)
function nameByPrice(text: string, page: Page): string | undefined {
  // BY_PRICE has three places for 贵, one for each way to say it. If none was captured, 便宜 was said
  // and the lowest price is looked for.
  const [said, ...dear] = BY_PRICE.exec(text) ?? []
  const prices = linesOf(page).map(({ unitPrice = 0 }) => unitPrice)
  const price = dear.some(Boolean) ? Math.max(...prices) : Math.min(...prices)
  // Two goods at the same highest or lowest price leave it open, and nothing is replaced.
  const [line, another] = said ? linesOf(page).filter(({ unitPrice }) => unitPrice === price) : []
  const { number } = line && !another && prices.length > 1 ? readLabel(line) : {}
  return said && number ? text.replace(said, number) : undefined
}

/** "中间那个码不退了", and "最大的码只退一条", of the only goods that stand there; "再来一件最大码" may be larger */
const BY_SIZE = /^(?!.*[再又加添多也还换])(?:(中间|当中)的?|最([大小])的?)(?:那个)?(?:尺?码|号)/
function nameBySize(text: string, page: Page): string | undefined {
  const [said, middle, most] = BY_SIZE.exec(text) ?? []
  if (!said || linesOf(page).length !== 1) return undefined
  const sizes = [...new Set(pilesOf(page).map(({ size }) => size))].sort(compareSizes)
  const last = sizes.length - 1
  // The middle exists for an odd number of sizes: of M, L and XL `last` is 2 and index 1 gives L,
  // but of four it is 1.5, which finds nothing. "最大的码" gives XL.
  const size = last > 0 ? sizes[middle ? last / 2 : most === '大' ? last : 0] : undefined
  return size && text.replace(said, `${size}码`)
}

/** "31那款退四件" */
function nameByEnd(text: string, page: Page): string {
  // The lookbehind keeps the last two digits of a longer number from being taken for an ending.
  // Unless exactly one number ends that way, the words stay as they were.
  return text.replace(/(?<!\d)(\d\d)(?:号|的)?那[款个]/, (said, end) => {
    const [line, another] = linesOf(page).filter((each) => readLabel(each).number.endsWith(end))
    return line && !another ? readLabel(line).number : said
  })
}

/** "进价118的先不进了" and "74的那款一共五件" */
const AT_PRICE = new RegExp(
  `^(?:进价(${NUMBER})(?:块钱?|元)?(?:的那[款个件条]|的|那[款个件条])|(${NUMBER})(?:块钱?|元)?的?那[款个])(?![改降涨\\d])`,
)
/**
 * "进价118的先不进了" gets the product's number in place of "进价118的", if a single line costs 118.
 */
function nameAtPrice(text: string, page: Page): string | undefined {
  const [said, cost, price] = AT_PRICE.exec(text) ?? []
  const isAtPrice = ({ unitPrice }: { readonly unitPrice?: number | undefined }) =>
    unitPrice === readNumber(cost ?? price)
  const [line, another] = said ? linesOf(page).filter(isAtPrice) : []
  return said && line && !another ? text.replace(said, readLabel(line).number) : undefined
}

/**
 * The price goes before the ending: "74的那款" fits both patterns, and once `nameAtPrice` has put the
 * number in, `nameByEnd` no longer sees those words.
 */
export const POINTED_AT = [
  nameAtPrice,
  nameEarlier,
  nameAddedOrNot,
  nameOther,
  nameScanned,
  refuseAll,
  nameByPrice,
  nameBySize,
  nameByEnd,
]

/** What is said once of several goods that stand there, as if it had been said of each. */

import { isExchange, isStocktake, type Page } from '../page'
import { countPieces } from '../plans/held'
import { findProduct, linesOf, readLabel } from '../plans/lines'
import { pilesOf } from '../plans/piles'
import { AMOUNT } from '../words/amounts'
import { NUMBER, readNumber, UNIT } from '../words/spokenNumbers'

/** "两条裙子换L", and "裙子都要M" */
const SWAPPED = new RegExp(
  `^(?:(${NUMBER})(?:${UNIT}|[款种样]))?([^，,。\\d都]{1,6}?)(都|全都|全部)?((?:[换改]成?|[要拿])(?:[\\dX]*[SML]|\\d\\d)码?的?)(?=$|[，,])`,
  'i',
)
/**
 * Of two skirts, 26013 and 26046, "两条裙子换L" becomes "26013换L，26046换L"; what follows the comma stays
 * as it was said.
 */
function swapEachNamed(text: string, page: Page): string | undefined {
  const [said, count, name = '', all, swap = ''] = SWAPPED.exec(text) ?? []
  const lines = said ? findProduct({ kind: 'product', name }, page) : []
  // Without 都 the count has to match the pieces on the lines found: of three skirts, "两条" leaves
  // open which two are meant.
  const isOfAll = all !== undefined || readNumber(count) === countPieces(lines)
  const numbers = lines.map((line) => readLabel(line).number)
  // A line without a number can't be named in the new sentence, so a single one leaves the whole
  // text as it is.
  if (!said || lines.length < 2 || !isOfAll || numbers.includes('')) return undefined
  // "要L" and "拿L" turn into "换L", while "换成L" keeps its own verb.
  const each = numbers.map((number) => `${number}${swap.replace(/^[要拿]/, '换')}`)
  return text.replace(said, each.join('，'))
}

/** "藏青和灰的都不要", on different lines */
const REFUSED = /^([^，,。\d]{1,3}?)的?[和跟、]([^，,。\d]{1,3}?)的?[都全]*不要了?/
function refuseEach(text: string, page: Page): string | undefined {
  const [said, ...names] = REFUSED.exec(text) ?? []
  const colors = linesOf(page).flatMap(({ cells = [] }) => cells.map((cell) => cell.axis1Value))
  // "灰" and "灰色" both find a colour that starts with 灰, but "灰" doesn't find 深灰.
  const isColor = (name: string) =>
    colors.some((color) => color.startsWith(name.replace(/色$/, '')))
  // Without a match `names` is empty and `every` holds, so `said` has to be checked as well.
  if (!said || linesOf(page).length < 2 || !names.every(isColor)) return undefined
  return text.replace(said, names.map((name) => `${name}的不要了`).join('，'))
}

/** "这两条裙子都不要", where there are two */
const ALL_REFUSED = new RegExp(
  `^[这那]?(${NUMBER})${UNIT}([^，,。\\d都]{0,6}?)[都全]+不[要买拿]了?(?=$|[，,])`,
)
function refuseAllNamed(text: string, page: Page): string | undefined {
  const [said, count, name] = ALL_REFUSED.exec(text) ?? []
  // "这两条都不要" names no goods, and then every line on the page is meant.
  const lines = name ? findProduct({ kind: 'product', name }, page) : linesOf(page)
  const numbers = lines.map((line) => readLabel(line).number)
  const isAll = readNumber(count) === countPieces(lines) && lines.length > 1
  if (!said || !isAll || numbers.includes('')) return undefined
  return text.replace(said, numbers.map((number) => `${number}不要了`).join('，'))
}

/** "毛衣都退三件", of two that stand there */
const EACH_COUNTED = new RegExp(
  `^([^，,。\\d都]{1,6}?)(?:都|全都|各)(?:[要拿来退调发送进]|[加减改补]到|改成?)?(${NUMBER}${UNIT})$`,
)
function countEachNamed(text: string, page: Page): string | undefined {
  const [, name = '', count] = EACH_COUNTED.exec(text) ?? []
  // "两样都要两件"
  const isOfAll = readNumber(/^([两三四])[样款种]$/.exec(name)?.[1]) === linesOf(page).length
  // "两样" is a count of lines, not a name, and is looked up as a name only where the page has
  // another number of lines.
  const lines = isOfAll ? linesOf(page) : name ? findProduct({ kind: 'product', name }, page) : []
  const numbers = lines.map((line) => readLabel(line).number)
  // With two colours or sizes on a line, "改成三件" wouldn't tell which of them is to be three.
  const isPlain = lines.length > 1 && lines.every(({ cells = [] }) => cells.length < 2)
  if (!isPlain || numbers.includes('')) return undefined
  // The verb is dropped: "退三件" and "加到三件" both give the count that shall stand there. A bare "加三件"
  // doesn't match, as it adds to what is there.
  return numbers.map((number) => `${number}改成${count}`).join('，')
}

/** "毛衣每件便宜九块", and "裙子都打八折", of two that stand there */
const EACH_PRICED = new RegExp(
  `^(?:(${NUMBER})${UNIT})?([^，,。\\d都每各]{1,6}?)(?:都|全都|全部|各|每${UNIT})+((?:便宜|优惠|减|少收|让)了?${AMOUNT}|打?[^，,。]{1,3}折)$`,
)
function priceEachNamed(text: string, page: Page): string | undefined {
  const [, count, name, price = ''] = EACH_PRICED.exec(text) ?? []
  const lines = name ? findProduct({ kind: 'product', name }, page) : []
  const numbers = lines.map((line) => readLabel(line).number)
  // The count may be missing here, because the pattern already asks for 都, 各 or 每件.
  const isAll = count === undefined || readNumber(count) === countPieces(lines)
  if (lines.length < 2 || !isAll || numbers.includes('')) return undefined
  // An amount gets "每件" so that it holds for each piece; "打八折" comes out the same either way and
  // goes without.
  return numbers
    .map((number) => `${number}${price.endsWith('折') ? '' : '每件'}${price}`)
    .join('，')
}

/** "全部退一半" */
const HALVED = /^(?:全部?|都|统统|各|每[款种样])+(?:只|先|就)?[要拿退调发送]?一半$/
function halveAll(text: string, page: Page): string | undefined {
  const piles = HALVED.test(text) ? pilesOf(page) : []
  // One odd pile, say of three, leaves the whole sentence alone instead of rounding or halving
  // just the others.
  const isEven = piles.every(({ quantity, number }) => quantity % 2 === 0 && number !== '')
  if (piles.length === 0 || !isEven) return undefined
  // Piles of four and two become "改成2件" and "改成1件": the half that goes is as large as the half
  // that stays.
  return piles.map(({ called, quantity }) => `${called}改成${quantity / 2}件`).join('，')
}

/**
 * The first reading that fits is the answer, and the later ones don't see its result. Exchanges
 * and stocktakes pass through unchanged.
 */
export function nameEach(text: string, page: Page): string {
  if (isExchange(page) || isStocktake(page)) return text
  return (
    swapEachNamed(text, page) ??
    refuseEach(text, page) ??
    refuseAllNamed(text, page) ??
    countEachNamed(text, page) ??
    priceEachNamed(text, page) ??
    halveAll(text, page) ??
    text
  )
}

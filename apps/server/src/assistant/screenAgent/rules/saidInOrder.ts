/** People say "再来三件红色的" of the goods before: puts a wish into the order in which goods are read. */

import { readSpokenGoods, type SpokenGoods } from '../spokenGoods'
import { FIGURE, NUMBER, UNIT } from '../spokenNumbers'
import { countSpecs, readSpecs, type SpecPage } from '../spokenSpecs'

const COUNT = `(?:各|每样|每个)?${NUMBER}${UNIT}`
/**
 * 卖 goes only where a count follows somewhere behind it, and 进 or 补货 only right before a count; 加,
 * 来, 要 and 拿 go in any case.
 */
const MORE = new RegExp(
  `^(?:再?[加来]|添加|要|拿|卖了?(?=.*${COUNT}))|(?:再?[加来进]|要|拿|补货?)(?=${COUNT})`,
)
const COUNTED = new RegExp(`^(.*?)(${COUNT})(.*)$`)
/**
 * In "两件八十" the words behind the count end like an amount, so they aren't taken for goods.
 */
const ENDS_IN_PRICE = /[一二两三四五六七八九十百]$|(?:块钱?|元)$/
/** "红色两件黑色三件" is said without a pause. */
const NEXT_COUNT = new RegExp(
  `(?<=${UNIT})(?=(?:(?:(?!色)[\\u4e00-\\u9fff]){1,3}色|\\d?X*[SML]码?)+(?:改成|改为|要)${COUNT})`,
  'i',
)

/** "2001两件八折" */
const COUNTED_AT_DISCOUNT = new RegExp(`^(.+?${UNIT})(打?${FIGURE}折)$`)

export function splitCounts(wish: string): readonly string[] {
  // "2001两件八折" becomes "2001两件" and "2001八折", so that the discount still says whose it is. Without
  // an item number the wish is cut before the next counted colour or size: "红色改成两件黑色改成三件" gives
  // two.
  const [, counted = '', discount = ''] = COUNTED_AT_DISCOUNT.exec(wish) ?? []
  const { productCode } = readSpokenGoods(counted) ?? {}
  return productCode ? [counted, productCode + discount] : wish.split(NEXT_COUNT)
}

export function putInOrder(wish: string, page: SpecPage, earlier: readonly string[]): string {
  const text = wish.replace(MORE, '')
  const [, before = '', count = '', behind = ''] = COUNTED.exec(text) ?? []
  if (!count) return text
  // "两件2001" turns into "2001 两件", because the readers of goods expect the count behind.
  const isGoodsBehind =
    before === '' && !ENDS_IN_PRICE.test(behind) && readSpokenGoods(behind) !== undefined
  const isCountedFirst = isGoodsBehind || isSpecs(behind, page)
  const ordered = isCountedFirst ? `${before}${behind} ${count}` : text
  const isMore = text !== wish && before === '' && !isGoodsBehind
  const isContinued = isMore || isSpecs(before + behind, page)
  // The latest earlier wish that reads as goods is the one meant; wishes that don't are passed
  // over. With none at all, the wish goes on without goods.
  const goods = isContinued ? earlier.map(readSpokenGoods).filter(isNamed).at(-1) : undefined
  if (!goods) return ordered
  const { productCode = goods.productName, cells } = goods
  // "酒红M两件L三件": the large ones are red, too.
  const isSizeOnly = readSpecs(before + behind, page)?.axis1.length === 0
  // A bare "再来两件" names no size either, so it must not take over a colour.
  const color = isSizeOnly && before + behind !== '' ? cells[0]?.axis1Value : undefined
  return [productCode, color ?? '', ordered].join(' ')
}

/** Whether a wish names colours or sizes and no goods. */
export function isSpecs(text: string, page: SpecPage): boolean {
  // A reading may come back with nothing named in it, hence the count.
  const specs = readSpecs(text, page)
  return specs !== undefined && countSpecs(specs) > 0
}

function isNamed(goods: SpokenGoods | undefined): goods is SpokenGoods {
  return goods !== undefined
}

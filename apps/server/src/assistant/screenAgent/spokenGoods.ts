/** "T1003红色M两件八十": reads the goods, their colours and sizes, how many, and at what price. */

import { normalizeSpokenDigitSequences } from '@corvane/shared/recognition'
import {
  readPrice,
  type SpokenCount,
  type SpokenPrices,
  takeCounts,
  takeNamedPrices,
} from './spokenNumbers'

export interface SpokenGoods extends Partial<Pick<SpokenCount, 'quantity' | 'unit'>> {
  readonly productCode?: string
  readonly productName?: string
  readonly cells: readonly SpokenCell[]
  /** "各两件": of each colour and size. */
  readonly isEach: boolean
  readonly prices: SpokenPrices
}

export interface SpokenCell {
  readonly axis1Value?: string
  readonly axis2Value?: string
  /** Where each was counted for itself: "红色两件黑色三件". */
  readonly quantity?: number
}

type Identity = Pick<SpokenGoods, 'productCode' | 'productName' | 'cells'>

const ITEM_NUMBER = /^[a-z]{0,4}-?\d[\da-z]*(?:-\d+)*/i
const READ_OUT = /^[a-z]{0,4}\d{2}/i
const SIZE = /\d?XL|X{1,3}L|[SML]|均码|\d{2,3}码/gi
const ONE_CHARACTER_COLORS = /^[红黑白蓝绿黄灰紫粉棕咖橙杏米]+$/
/** In 连衣裙红色 the name ends before the colour, and 酒红 is one. */
const COLOR = '(?:[深浅酒藏天宝军墨玫湖荧]?[红黑白蓝绿黄灰紫粉棕咖橙杏米青]色?|[\\u4e00-\\u9fff]色)'
const NAMED_GOODS = new RegExp(
  `^((?:[a-z]{1,4}(?=[\\u4e00-\\u9fff])|[\\u4e00-\\u9fff]){2,}?)((?:${COLOR}|[、和\\s])*(?:\\d?X*[SML]|均码|[、和\\s])*码?)$`,
  'i',
)
/** K400连衣裙 is a number with its name, K400焦糖 one in a colour. */
const GARMENT =
  /^\s*((?:[\u4e00-\u9fff]{1,2}色)?)([\u4e00-\u9fff]*(?:[裙衣裤衫恤袄服褂帽鞋靴袜巾装]|外套|套装|背心|马甲))/
const SPECS_ALONE = new RegExp(`^(?:${COLOR}|\\d?X*[SML]|均码|[、和\\s])+$`, 'i')
/** Something is still said beside the colours. */
const NO_COLOR = /[\d十百千元块件加减改换删去要来是给共]/

const MORE = /^(?:再?加|再?来|添加|要|拿)/
const BOUGHT = /^(?:今天|现在)?(?:进货?(?!价)|买|到货)了?/
export const NEW_GOODS = /^(?:新建|新增|新款|新品)(?:商品)?/

/** "今天进货K500十件" speaks of K500. */
export function withoutOccasion(text: string): string {
  return text.replace(BOUGHT, '').replace(NEW_GOODS, '')
}

export function readSpokenGoods(text: string): SpokenGoods | undefined {
  const { prices: named, rest } = takeNamedPrices(text)
  const { counts, tail } = takeCounts(rest)
  const [count, ...others] = counts
  // "两件2001"
  const isBehind = !count?.said && others.length === 0
  const price = isBehind ? undefined : readPrice(tail)
  if (!isBehind && tail && price === undefined) return undefined
  const goods = isBehind ? tail : (count?.said ?? '')
  // "两件八十" names a price, and no goods.
  const isPriceOnly =
    readPrice(goods) !== undefined && !(count && isBehind ? /^\d{4,}$/ : /^\d+$/).test(goods)
  const identity = isPriceOnly ? undefined : readIdentity(goods)
  if (!identity) return undefined
  const prices = { ...(price !== undefined && { price }), ...named }
  if (!count) return { ...identity, isEach: false, prices }
  const { quantity, unit, isEach } = count
  if (others.length === 0) return { ...identity, quantity, unit, isEach, prices }
  const cells: SpokenCell[] = []
  for (const each of counts) {
    const said = each === count ? identity.cells : readCells(each.said)
    const [first, another] = said ?? []
    if (!said || !first || (another && !each.isEach)) return undefined
    // "红色M两件L三件": the large ones are red, too.
    const color = first.axis1Value ? undefined : cells.at(-1)?.axis1Value
    const shared = { ...(color && { axis1Value: color }), quantity: each.quantity }
    cells.push(...said.map((cell) => ({ ...cell, ...shared })))
  }
  return { ...identity, cells, unit, isEach: true, prices }
}

/** "五件", "进价三十", "黑色三件": said after a pause, they belong to the goods before. */
export function joinToGoods(before: string, said: string): string | undefined {
  const text = said.replace(MORE, '')
  const named = withoutOccasion(before)
    .replace(MORE, '')
    .replace(/^第.+?行是/, '')
  const goods = /[改换]/.test(before) ? undefined : readSpokenGoods(named)
  const belongs = goods && text !== '' && continues(goods, text) && readSpokenGoods(named + text)
  return belongs ? before + text : undefined
}

function continues({ productCode, quantity, isEach, cells }: SpokenGoods, text: string): boolean {
  const { rest } = takeNamedPrices(text)
  const { counts, tail } = takeCounts(rest)
  const [count, another] = counts
  const isCounted = quantity !== undefined || isEach
  // "红色售价八十" isn't one more colour.
  if (tail === text && SPECS_ALONE.test(tail)) return !isCounted && cells.length > 0
  // "305" may be the next item.
  const isPrice = tail === '' || (readPrice(tail) !== undefined && /\D/.test(tail))
  if (!isPrice || another) return false
  if (count?.said) return cells.length > 0 && isCounted && SPECS_ALONE.test(count.said)
  if (count) return !isCounted && productCode !== undefined
  return isCounted || (tail === '' && productCode !== undefined)
}

function readIdentity(said: string): Identity | undefined {
  const digits = normalizeSpokenDigitSequences(said)
  const head = READ_OUT.test(digits) ? digits : said
  const code = ITEM_NUMBER.exec(head)?.[0]
  if (code) {
    // "2001M" is the number 2001 in size M.
    const itemNumber = code.replace(/(?<=\d)(?:X*[SML])+$/i, '')
    const rest = head.slice(itemNumber.length)
    const [whole = '', color = '', garment = ''] = GARMENT.exec(rest) ?? []
    const cells = readCells(`${color} ${rest.slice(whole.length)}`)
    return cells && { productCode: itemNumber.toUpperCase() + garment, cells }
  }
  const [, productName, specs = ''] = NAMED_GOODS.exec(head) ?? []
  const cells = readCells(specs)
  return productName && cells ? { productName, cells } : undefined
}

function readCells(text: string): readonly SpokenCell[] | undefined {
  const sizes = text.match(SIZE) ?? []
  const colors = readColors(text.replace(SIZE, ' ').replace(/[码号的、和]/g, ' '))
  if (colors.some((color) => NO_COLOR.test(color))) return undefined
  if (colors.length === 0) return sizes.map((size) => ({ axis2Value: size.toUpperCase() }))
  if (sizes.length === 0) return colors.map((axis1Value) => ({ axis1Value }))
  return colors.flatMap((axis1Value) =>
    sizes.map((size) => ({ axis1Value, axis2Value: size.toUpperCase() })),
  )
}

function readColors(text: string): readonly string[] {
  return text
    .split(/\s+|(?<=色)/)
    .flatMap((word) => (ONE_CHARACTER_COLORS.test(word) ? [...word] : word.trim()))
    .filter((word) => word !== '')
}

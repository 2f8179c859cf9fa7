/** "T1003红色M两件八十": reads the goods, their colours and sizes, how many, and at what price. */

import { PIECE_PRICE_SCALE } from '@corvane/shared/catalog'
import { safeDivide } from '@corvane/shared/money'
import {
  FIGURE,
  NUMBER,
  PACKS,
  PIECES,
  readNumber,
  readPrice,
  type SpokenCount,
  type SpokenPrices,
  takeCounts,
  takeNamedPrices,
  UNIT,
  writeItemNumber,
} from './spokenNumbers'
import { readKnownCells } from './spokenSpecs'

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
/** T恤 is one: letters of a name stand ahead of its characters. Nobody says longer ones. */
const NAME = /^(?:[a-z]{1,4}(?=[\u4e00-\u9fff])|[\u4e00-\u9fff]){2,20}/i
/** 红色M码连衣裙 is a dress in red and M; but S2001 is an item number. */
const SPECS_AHEAD =
  /^((?:(?:(?!色)[\u4e00-\u9fff]){1,2}色|\d?X*[SML]码?)+)(?:的|(?<=[色码])|(?=[\u4e00-\u9fff]))\s*(.{2,})$/i
/** Said of goods, no part of their names: nobody wants a new product that is called 袜子不要了. */
const NO_NAME =
  /^[再退]|[和跟](?:[老小]|.{1,3}[姐哥总姨叔嫂婶]$)|[赊欠]|其[余他它]|剩下|不要|不对|错|[次样赠]品|运费|删|去掉|取消|改|换|便宜|折|价|[十百千\d一二两三四五六七八九][块元毛]|多少|怎么|到|要|给|卖|买|第.+行|[这那]个|刚才|[同一]样|每|[退送少多剩减坏了全都也负零一二两三四五六七八九十百千]$|[\d一二两三四五六七八九十]点$/
/** 两千零一号 and T一千零三 may be any number that was not understood. */
const NUMERALS = /^[a-z]*[零一二两三四五六七八九十百千万]+号?$/i
const PHONE = /^1[3-9]\d{9}$/
/** K400连衣裙 is a number with its name, K400焦糖 one in a colour. */
const GARMENT =
  /^\s*((?:[\u4e00-\u9fff]{1,2}色)?)([\u4e00-\u9fff]*(?:[裙衣裤衫恤袄服褂帽鞋靴袜巾装]|外套|套装|背心|马甲))/
const MORE = /^(?:再?加|再?来|添加|要|拿(?!货))/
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
  const price = isBehind ? undefined : readPieceAt(tail, counts)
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

export const IN_ALL = /^(?:[总一]?共计?|合计|总价)/
const TOTAL = new RegExp(`^(${FIGURE})(?:块钱?|元)?$`)

/** "一共一万二" */
function readTotal(said: string): number | undefined {
  const amount = said.replace(IN_ALL, '')
  return amount === said ? undefined : (readPrice(amount) ?? readNumber(TOTAL.exec(amount)?.[1]))
}

/** "十件一共三百" are thirty for one. Of each colour nobody has said how many there are. */
function readPieceAt(said: string, counts: readonly SpokenCount[]): number | undefined {
  const total = readTotal(said)
  if (total === undefined) return readPrice(said)
  const pieces = counts.reduce((sum, { quantity }) => sum + quantity, 0)
  const isKnown = pieces > 0 && !counts.some(({ isEach }) => isEach)
  return isKnown ? safeDivide(total, pieces, PIECE_PRICE_SCALE) : undefined
}

const EACH_AT = new RegExp(`^[一每]${UNIT}(?=${FIGURE}(?:块钱?|元)?$)`)
const PACKED = new RegExp(`(${NUMBER})([${PACKS}])$`)

/** "K999两盒，一盒十二件": nobody else knows how many a box of new goods holds. */
function countPacked(before: string, said: string): string | undefined {
  const [whole = '', packs, pack] = PACKED.exec(before) ?? []
  const held = new RegExp(`^(?:一|每)${pack}(?:装|是|有)?(${FIGURE})([${PIECES}])$`).exec(said)
  const pieces = (readNumber(packs) ?? 0) * (readNumber(held?.[1]) ?? 0)
  return pieces > 0 ? `${before.slice(0, -whole.length)} ${pieces}${held?.[2]}` : undefined
}

/** "袜子退两双" */
const GIVEN_BACK = new RegExp(`(?<=.)退了?(?=${NUMBER}${UNIT}$)`)

/** "五件", "进价三十", "黑色三件": said after a pause, they belong to the goods before. */
export function joinToGoods(before: string, said: string): string | undefined {
  const counted = countPacked(before, said)
  if (counted) return counted
  // "2001十件，一件三十"
  const text = said.replace(MORE, '').replace(EACH_AT, '单价')
  const named = withoutOccasion(before)
    .replace(MORE, '')
    .replace(/^(?:第.+?行是|[退换盘调][回货出]?)/, '')
    .replace(GIVEN_BACK, '')
  const goods = /改|.换/.test(before) ? undefined : readSpokenGoods(named)
  const belongs =
    goods && text !== '' && continues(goods, text) && readSpokenGoods(`${named} ${text}`)
  // Whether more was said or a number matters where goods are counted.
  return belongs ? `${before} ${said.replace(EACH_AT, '单价')}` : undefined
}

function continues(
  { productCode, productName = '', quantity, isEach, cells }: SpokenGoods,
  text: string,
): boolean {
  const { rest } = takeNamedPrices(text)
  const { counts, tail } = takeCounts(rest)
  const [count, another] = counts
  if (isSpecsAlone(productName)) return false
  // "88两双，88卖九块" names the goods again.
  if (productCode && text.replace(productCode, '') !== text && !/^\d+(?:[块元]|$)/.test(text))
    return false
  const isCounted = quantity !== undefined || isEach
  // "付现金" could be a name, too.
  const areGoods = productCode !== undefined || isGarment(productName)
  // "红色售价八十" isn't one more colour.
  if (tail === text && isSpecsAlone(tail)) return !isCounted && (cells.length > 0 || areGoods)
  // "305" may be the next item, 99 is none.
  const price = readTotal(tail) ?? readPrice(tail)
  const isPrice = tail === '' || (price !== undefined && !/^\d{3,}$/.test(tail))
  if (!isPrice || another) return false
  if (count?.said) {
    return cells.length > 0 && (isCounted || count.isEach) && isSpecsAlone(count.said)
  }
  if (count) return !isCounted && areGoods
  return isCounted || (tail === '' && productCode !== undefined)
}

export function isGarment(name: string): boolean {
  return GARMENT.test(name)
}

/** "付现金" could be the name of goods, and 30 a price, where neither was counted. */
export function isAnyWord({ productCode = '', productName, unit, cells }: SpokenGoods): boolean {
  return !unit && cells.length === 0 && (productName !== undefined || /^\d{1,2}$/.test(productCode))
}

function readIdentity(text: string): Identity | undefined {
  const said = putSpecsBehind(text)
  const head = writeItemNumber(said)
  const code = ITEM_NUMBER.exec(head)?.[0]
  if (!code) return readNamed(said)
  if (PHONE.test(code)) return undefined
  // "2001M" is the number 2001 in size M.
  const itemNumber = code.replace(/(?<=\d)(?:X*[SML])+$/i, '')
  const rest = head.slice(itemNumber.length)
  const [whole = '', color = '', garment = ''] = GARMENT.exec(rest) ?? []
  const cells = readCells(`${color} ${rest.slice(whole.length)}`)
  // "290的外套" names a price.
  return cells && !NO_NAME.test(garment) && !garment.startsWith('的')
    ? { productCode: itemNumber.toUpperCase() + garment, cells }
    : undefined
}

function putSpecsBehind(said: string): string {
  const [, specs = '', goods = ''] = SPECS_AHEAD.exec(said) ?? []
  return isSpecsAlone(specs) && !isSpecsAlone(goods) ? `${goods} ${specs}` : said
}

/** The name ends where nothing but colours and sizes follows. */
function readNamed(said: string): Identity | undefined {
  const [longest = ''] = NAME.exec(said) ?? []
  for (let end = 2; end <= longest.length; end += 1) {
    const cells = readCells(said.slice(end))
    if (!cells) continue
    const name = said.slice(0, end)
    if (NUMERALS.test(name) || NO_NAME.test(name)) return undefined
    return { productName: name, cells }
  }
  return undefined
}

function readCells(text: string): readonly SpokenCell[] | undefined {
  return readKnownCells(text)
}

function isSpecsAlone(text: string): boolean {
  return (readCells(text) ?? []).length > 0
}

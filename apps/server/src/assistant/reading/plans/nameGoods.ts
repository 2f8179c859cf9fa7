/** Which goods of the shop are meant by a name or a short number, before new ones are made that nobody wanted. */

import { isSameSpecValue } from '@corvane/shared/recognition'
import type { Page } from '../page'
import { hasEvery, isEvery } from '../parts/every'
import type { Goods, GoodsPart, Group, NamedGoods } from '../parts/parts'
import { isCalled, type ProductWords } from '../words/words'
import { hasTool } from './answer'
import { isBought } from './change'
import { findShade } from './held'
import { kindOf, nameOf, readLabel } from './lines'

/** "T恤" and "160" alone are no new goods. A text asks. */
export function nameGoods(
  part: GoodsPart,
  page: Page,
  products: readonly ProductWords[],
): GoodsPart | string {
  const { of, isNew } = part
  if (of?.kind !== 'product' || isNew) return part
  const { number, name = '' } = of
  const isShort = /^\d{1,3}$/.test(number ?? '')
  if (number && !isShort) return part
  const said = nameOf(of)
  const fitting = products.filter((known) => isFitting(of, known))
  const isPurchase = hasTool(page, 'addProduct')
  const isSale = hasTool(page, 'addSalesProduct')
  const [whole, another] = fitting.filter((known) => known.name === name.toUpperCase())
  if (whole && !another && !number) return isPurchase ? nameAs(whole, part) : part
  const isOpen = part.groups.some(hasEvery)
  const isWritten = !isOpen && fitting.some((known) => nameOf(known).includes(said))
  const [only, other] = narrow(fitting, part, page)
  // One alone is found by its name, as long as that is written so; a purchase would take it for a new one.
  if (only && !other && (fitting.length > 1 || !isWritten || (isPurchase && !number)))
    return nameAs(only, part)
  const offered = fitting.slice(0, 3).map(nameOf).join('、')
  const question = `“${said}”是哪款？请说货号，如${offered}`
  if (!isPurchase && !isSale) return fitting.length > 0 && !isWritten ? question : part
  // With its price "围巾一条五十" is clear.
  if (fitting.length === 0 && isPriced(part)) return part
  if (fitting.length === 0) return `没有找到“${said}”，请说货号；新商品请说“新款${said}”`
  // Where goods are sold, the device offers those that it finds; a purchase would take the name for a new one.
  const isWord = number !== undefined || /[\u4e00-\u9fff]{2}/.test(name)
  return isSale && isWord && isWritten ? part : question
}

/** The product that a sentence names, where it is clear which. */
export function findMeant(
  of: Goods | undefined,
  products: readonly ProductWords[],
): ProductWords | undefined {
  if (of?.kind !== 'product') return undefined
  const { number, name = '' } = of
  if (number) return products.find((known) => known.number === number)
  const fitting = products.filter((known) => isFitting(of, known))
  const whole = fitting.filter((known) => known.name.toUpperCase() === name.toUpperCase())
  const [only, another] = whole.length > 0 ? whole : fitting
  return another ? undefined : only
}

function nameAs({ number }: ProductWords, part: GoodsPart): GoodsPart {
  return number ? { ...part, of: { kind: 'product', number } } : part
}

/** Of several, those that come in the colours and sizes that were said, and then the one at that price. */
function narrow(
  fitting: readonly ProductWords[],
  { groups }: GoodsPart,
  page: Page,
): readonly ProductWords[] {
  const specs = groups.flatMap((group) => group.specs)
  const [colors, sizes] = [
    specs.flatMap((spec) => spec.colors),
    specs.flatMap((spec) => spec.sizes),
  ]
  const coming = fitting.filter((known) => {
    const isColored = colors.every((color) => comesIn(color, known.colors, 'color'))
    return isColored && sizes.every((size) => comesIn(size, known.sizes, 'size'))
  })
  const prices = groups.flatMap(({ prices: { price } }) =>
    price?.kind === 'set' ? price.value : [],
  )
  const atPrice = coming.filter((known) => {
    return prices.includes((isBought(page) ? known.cost : known.price) ?? Number.NaN)
  })
  return atPrice.length === 1 ? atPrice : ofKind(coming, groups, page)
}

/** What is counted so */
const KINDS: Readonly<Record<string, string>> = { 件: '衣', 条: '裤裙', 双: '鞋靴袜' }

/** "再来条格纹的" is no shirt, and "再拿个格纹的", beside a bag, another bag. */
function ofKind(
  fitting: readonly ProductWords[],
  groups: readonly Group[],
  page: Page,
): readonly ProductWords[] {
  const kinds = groups.map(({ count }) => KINDS[count?.unit ?? ''] ?? '').join('')
  const isOf = (several: string) => (known: ProductWords) =>
    several.includes(kindOf(known.name) ?? '-')
  const counted = kinds ? fitting.filter(isOf(kinds)) : fitting
  const standing = (page.context.productLines ?? []).map(
    (line) => kindOf(readLabel(line).name) ?? '',
  )
  const beside = counted.filter(isOf(standing.join('')))
  if (beside.length === 1) return beside
  return counted.length > 0 ? counted : fitting
}

function comesIn(
  said: string,
  values: readonly string[] | undefined,
  axis: 'color' | 'size',
): boolean {
  const own = values ?? []
  const meant = axis === 'color' ? findShade(said, own) : said
  return isEvery(said) || own.some((value) => isSameSpecValue(meant, value, axis))
}

function isPriced({ groups }: GoodsPart): boolean {
  return groups.some(({ prices, total }) => total !== undefined || Object.keys(prices).length > 0)
}

function isFitting({ number, name = '' }: NamedGoods, known: ProductWords): boolean {
  if (number) return known.number.includes(number)
  const title = known.name.toUpperCase()
  return isCalled(title, name)
}

/** Which goods of the shop are meant by a name or a short number, before new ones are made that nobody wanted. */

import type { Page } from '../page'
import type { GoodsPart, NamedGoods } from '../parts'
import type { ProductWords } from '../words'
import { hasTool } from './answer'
import { nameOf } from './lines'

/** "T恤" and "160" alone are no new goods. A text asks. */
export function nameGoods(
  part: GoodsPart,
  page: Page,
  products: readonly ProductWords[],
): GoodsPart | string {
  const { of, isNew } = part
  const isBought = hasTool(page, 'addProduct')
  if (of?.kind !== 'product' || isNew || !(isBought || hasTool(page, 'addSalesProduct')))
    return part
  const { number, name = '' } = of
  const isShort = /^\d{1,3}$/.test(number ?? '')
  if (number && !isShort) return part
  const fitting = products.filter((known) => isFitting(of, known))
  const [whole, another] = fitting.filter((known) => known.name === name.toUpperCase())
  if (whole && !another && !number) {
    return isBought && whole.number
      ? { ...part, of: { kind: 'product', number: whole.number } }
      : part
  }
  const said = nameOf(of)
  // With its price "围巾一条五十" is clear.
  if (fitting.length === 0 && isPriced(part)) return part
  if (fitting.length === 0) return `没有找到“${said}”，请说货号；新商品请说“新款${said}”`
  // Where goods are sold, the device offers those that it finds; a purchase would take the name for a new one.
  const isWord = number !== undefined || /[\u4e00-\u9fff]{2}/.test(name)
  if (!isBought && isWord && fitting.some((known) => nameOf(known).includes(said))) return part
  const offered = fitting.slice(0, 3).map(nameOf)
  return `“${said}”是哪款？请说货号，如${offered.join('、')}`
}

function isPriced({ groups }: GoodsPart): boolean {
  return groups.some(({ prices, total }) => total !== undefined || Object.keys(prices).length > 0)
}

/** "裤子" is every 阔腿裤. */
function isFitting({ number, name = '' }: NamedGoods, known: ProductWords): boolean {
  if (number) return known.number.includes(number)
  const title = known.name.toUpperCase()
  return (
    title.includes(name.toUpperCase()) || (/^.子$/.test(name) && title.includes(name.charAt(0)))
  )
}

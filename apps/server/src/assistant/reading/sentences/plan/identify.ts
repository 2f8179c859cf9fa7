/** Which of the shop's goods are meant, or the question. */

import { isCalled, type ProductWords } from '../../words/words'
import type { Goods, GoodsWish, GoodsWord } from '../wishes'
import { cellsOf, comesIn, type Line, nameLine } from './lines'
import { type Doubt, hasTool, type Screen } from './screen'

export interface Identity {
  readonly number: string
  readonly name: string
  /** Nothing for goods that the shop doesn't have, and for a name that several have: a sale lets the user choose. */
  readonly known?: ProductWords | undefined
}

export function identify(
  { number = '', name = '' }: GoodsWord,
  wish: GoodsWish,
  screen: Screen,
): Identity | Doubt {
  const { products } = screen.shop
  if (number !== '') {
    const known = products.find((product) => product.number === number)
    if (known && !isCalled(known, name)) {
      return { question: `${number}是${known.name}，不是${name}` }
    }
    const others = products.filter((each) => each !== known && each.number.includes(number))
    const isShort = /^\d{1,3}$/.test(number)
    if (!known && isShort && others.length > 0) return askWhich(others, wish)
    // 168 is a part of 26168, too: the name says which. Of a number alone a digit may be wrong, and the device asks.
    const isSure = name !== '' || others.length > 0
    return { number, name: known ? (isSure ? known.name : '') : name, known }
  }
  const called = products.filter((product) => isCalled(product, name))
  const isNew = hasTool(screen, 'addProduct')
  const cells = cellsOf(wish.groups.flatMap(({ specs }) => specs))
  // A purchase may bring other colours.
  const fitting = called.filter((product) => !isNew && comesIn(product, cells))
  const [known, another] = fitting.length === 1 ? fitting : called
  if (!known) return { number, name }
  if (!another) return { number: known.number, name: known.number ? '' : known.name, known }
  // A purchase would take the name for that of new goods, and others find whole names only.
  const isFound = name.length > 1 && called.every((each) => each.name.toUpperCase().includes(name))
  return isFound && !isNew
    ? { number, name }
    : askWhich(fitting.length > 0 ? fitting : called, wish)
}

/** With each colour and size that stands there, behind the name of the goods. */
export function askWhichCell({ cells = [], ...line }: Line, { of, from }: Place): Doubt {
  const words = cells.map(({ axis1Value = '', axis2Value = '' }) => axis1Value + axis2Value)
  const question = `${nameLine(line)}有多个规格，请说颜色和尺码`
  return { question, words, from: of?.to ?? from }
}

/** With each of the goods that may be meant in the place of the name that was said, or ahead of what was said without one. */
export function askWhich(meant: readonly (Line | ProductWords)[], { of, from }: Place): Doubt {
  const words = meant.map((each) => ('lineRef' in each ? nameLine(each) : each.number + each.name))
  return { question: '说的是哪款商品？', words, from: of?.from ?? from, to: of?.to ?? from }
}

interface Place {
  readonly of?: Goods | undefined
  readonly from: number
}

import { isCalled, type ProductWords } from '../../words/words'
import type { GoodsWish } from '../wishes'
import type { GoodsWord } from '../word'
import { askWhich } from './askWhich'
import { cellsOf, comesIn } from './lines'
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
    if (!known && isShort && others.length > 0) return askWhich(others, wish, screen)
    // 168 is a part of 26168, too: the name says which.
    return { number, name: known && others.length === 0 ? '' : (known?.name ?? name), known }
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
    : askWhich(fitting.length > 0 ? fitting : called, wish, screen)
}

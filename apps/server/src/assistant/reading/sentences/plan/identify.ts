import { isCalled, type ProductWords } from '../../words/words'
import type { GoodsWish } from '../wishes'
import type { GoodsWord } from '../word'
import { askWhich } from './askWhich'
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
  const meant = products.filter((product) => isCalled(product, name))
  const [known, another] = meant
  if (!another) return { number: known?.number ?? '', name: known?.number ? '' : name, known }
  // A purchase would take the name for that of new goods, and others find whole names only.
  const isFound = meant.every((product) => product.name.toUpperCase().includes(name))
  return isFound && !hasTool(screen, 'addProduct')
    ? { number, name }
    : askWhich(meant, wish, screen)
}

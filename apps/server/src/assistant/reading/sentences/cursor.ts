/** Walks over the words of a sentence. A form that fails gives its words back. */

import type { ProductWords } from '../words/words'
import { splitAtPauses } from './asides'
import { findKnown, isMeant } from './plan/lines'
import type { Screen } from './plan/screen'
import type { Deed, Heard, Spoken, Word } from './wishes'

export class Cursor {
  #at = 0
  readonly #words: readonly Spoken[]
  readonly screen: Screen

  constructor(words: readonly Spoken[], screen: Screen) {
    // What says nothing may have stood between two of them.
    const isPause = (word?: Spoken) => word?.kind === 'pause'
    this.#words = words.filter((word, at) => !isPause(word) || !isPause(words[at - 1]))
    this.screen = screen
  }

  isSize({ digits = '' }: Spoken<'number'>): boolean {
    return sizesOf(this.#words.slice(0, this.#at), this.screen).includes(digits)
  }

  /** Where nothing has a price, numbers are pieces or sizes: "S三M四L五". */
  isCount(number: Spoken<'number'>): boolean {
    return !this.screen.isPriced && !this.isSize(number)
  }

  get next(): Spoken | undefined {
    return this.#words[this.#at]
  }

  /** How far the sentence is read. Some words were put behind others. */
  get end(): number {
    return Math.max(...this.#words.slice(0, this.#at).map(({ to }) => to))
  }

  get last(): Spoken | undefined {
    return this.#words[this.#at - 1]
  }

  get isAtClause(): boolean {
    return /pause|partner/.test(this.last?.kind ?? 'pause')
  }

  get isAtEnd(): boolean {
    return !this.next || this.next.kind === 'pause'
  }

  get isAtStart(): boolean {
    return this.#words.slice(0, this.#at).every(({ kind }) => /pause|partner/.test(kind))
  }

  take<Kind extends Word['kind']>(kind: Kind, isMeant = (_word: Spoken<Kind>) => true) {
    const word = this.next
    const isOfKind = (one?: Spoken): one is Spoken<Kind> => one?.kind === kind
    if (!isOfKind(word) || !isMeant(word)) return undefined
    this.#at += 1
    return word
  }

  takeDeed<Name extends Deed>(...deeds: readonly Name[]): Name | undefined {
    return deeds.find((each) => this.take('deed', ({ deed }) => deed === each))
  }

  /** What was read from there on. */
  since(from: number): readonly Spoken[] {
    return this.#words.slice(0, this.#at).filter((word) => word.from >= from)
  }

  attempt<Found>(read: () => Found | false | undefined): Found | undefined {
    const at = this.#at
    const found = read()
    if (found !== undefined && found !== false) return found
    this.#at = at
    return undefined
  }

  restOfClause(): readonly Spoken[] {
    return splitAtPauses(this.#words.slice(this.#at))[0] ?? []
  }
}

/** In which the goods come that were named last, or those that stand there: "28一件" of shirts is their price. */
export function sizesOf(said: readonly Heard[], screen: Shown): readonly string[] {
  const { sizes } = screen.shop
  const known = goodsOf(said, screen)
  return known[0] ? known.flatMap((each) => each.sizes ?? sizes) : sizes
}

export type Shown = Pick<Screen, 'shop' | 'lines'>

export function goodsOf(said: readonly Heard[], { shop, lines }: Shown): readonly ProductWords[] {
  const named = said.filter((word) => word.kind === 'goods').at(-1)
  return named
    ? shop.products.filter((each) => isMeant(each, named))
    : lines.flatMap((line) => findKnown(line, shop) ?? [])
}

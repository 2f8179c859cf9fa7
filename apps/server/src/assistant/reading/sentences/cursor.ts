/** Walks over the words of a sentence. A form that fails gives its words back. */

import type { Deed, Spoken, Word } from './wishes'

export class Cursor {
  #at = 0
  readonly #words: readonly Spoken[]

  constructor(words: readonly Spoken[]) {
    this.#words = words
  }

  get next(): Spoken | undefined {
    return this.#words[this.#at]
  }

  get isAtClause(): boolean {
    const before = this.#words[this.#at - 1]
    return !before || before.kind === 'pause'
  }

  get isAtEnd(): boolean {
    return !this.next || this.next.kind === 'pause'
  }

  /** Of the sentence. */
  get isAtStart(): boolean {
    return this.#words.slice(0, this.#at).every(({ kind }) => kind === 'pause')
  }

  take<Kind extends Word['kind']>(
    kind: Kind,
    isMeant: (word: Spoken<Kind>) => boolean = () => true,
  ): Spoken<Kind> | undefined {
    const word = this.next
    if (!word || !isOf(word, kind) || !isMeant(word)) return undefined
    this.#at += 1
    return word
  }

  takeDeed<Name extends Deed>(...deeds: readonly Name[]): Name | undefined {
    const word = this.take('deed', ({ deed }) => deeds.some((each) => each === deed))
    return deeds.find((each) => each === word?.deed)
  }

  attempt<Found>(read: () => Found | false | undefined): Found | undefined {
    const at = this.#at
    const found = read()
    if (found !== undefined && found !== false) return found
    this.#at = at
    return undefined
  }

  /** What the first of these forms finds. */
  first<Found>(forms: readonly (() => Found | undefined)[]): Found | undefined {
    for (const form of forms) {
      const found = this.attempt(form)
      if (found) return found
    }
    return undefined
  }

  /** Up to the end of the clause. */
  restOfClause(): readonly Spoken[] {
    const rest = this.#words.slice(this.#at)
    const end = rest.findIndex(({ kind }) => kind === 'pause')
    return end < 0 ? rest : rest.slice(0, end)
  }
}

function isOf<Kind extends Word['kind']>(word: Spoken, kind: Kind): word is Spoken<Kind> {
  return word.kind === kind
}

/** Cuts a sentence into words with their places: each character belongs to exactly one of them. */

type AnyWord = { readonly kind: string }
type UnknownWord = { readonly kind: 'unknown' }

export type Token<Word extends AnyWord> = (Word | UnknownWord) & {
  readonly text: string
  readonly from: number
  readonly to: number
}

export interface Candidate<Word> {
  readonly word: Word
  readonly length: number
  readonly cost: number
  /** Where its digits could be parted in two ways, nobody knows which was meant. */
  readonly isFigure?: boolean
}

export type WordReader<Word> = (text: string, at: number) => readonly Candidate<Word>[]

/** What a word costs that is known for sure; guesses cost more, and what nobody knows the most. */
export const KNOWN = 10
const UNKNOWN = 100

type Cut<Word> = Omit<Candidate<Word | UnknownWord>, 'length'> & { readonly from: number }

/** Of all ways to cut, the one that leaves the least unknown, in the fewest words: 一共 is never 一 and 共. */
export function cutWords<Word extends AnyWord>(text: string, readers: readonly WordReader<Word>[]) {
  const cuts: (Cut<Word> | undefined)[] = []
  for (let at = 0; at < text.length; at += 1) {
    const soFar = cuts[at]?.cost ?? 0
    const unknown = { word: { kind: 'unknown' }, length: 1, cost: UNKNOWN } as const
    const candidates = [unknown, ...readers.flatMap((read) => read(text, at))]
    for (const { length, cost, ...rest } of candidates) {
      const cut = { ...rest, from: at, cost: soFar + cost }
      cuts[at + length] = chooseCut(cuts[at + length], cut)
    }
  }
  const tokens: Token<Word>[] = []
  for (let to = text.length; to > 0; to = tokens[0]?.from ?? 0) {
    const { word, from } = cuts[to] ?? { word: { kind: 'unknown' } as const, from: 0 }
    const [next] = tokens
    const isMore = word.kind === 'unknown' && next?.kind === 'unknown'
    const end = isMore ? next.to : to
    tokens.splice(0, isMore ? 1 : 0, { ...word, text: text.slice(from, end), from, to: end })
  }
  return tokens
}

/** "三十五十件" may be ten at 35 or fifty at 30. */
function chooseCut<Word>(known: Cut<Word> | undefined, cut: Cut<Word>): Cut<Word> {
  if (!known || cut.cost < known.cost) return cut
  const isUnclear =
    cut.cost === known.cost && cut.isFigure && known.isFigure && cut.from !== known.from
  return isUnclear ? { ...known, word: { kind: 'unknown' } } : known
}

/** What people say, by the word that it is: "{欠|赊}账" is 欠账 and 赊账. */
export type WordTable<Word> = readonly (readonly [word: Word, said: string])[]

export function readTable<Word>(table: WordTable<Word>): WordReader<Word> {
  const byStart = new Map<string, (readonly [word: Word, parts: readonly string[]])[]>()
  for (const [word, said] of table)
    for (const each of said.split(/\s+/))
      for (const start of new Set(each.split(/[{|}]/).map((choice) => choice.charAt(0))))
        byStart.set(start, [...(byStart.get(start) ?? []), [word, each.split(/[{}]/)]])
  return (text, at) =>
    (byStart.get(text.charAt(at)) ?? []).flatMap(([word, parts]) =>
      endsOf(parts, text, at).map((end) => ({ word, length: end - at, cost: KNOWN })),
    )
}

/** Where a word may end. Some can be said in thousands of ways: spelling them out would hold up the server. */
function endsOf([choices, ...more]: readonly string[], text: string, at: number): number[] {
  const said = choices?.split('|').filter((choice) => text.startsWith(choice, at))
  return said?.flatMap((choice) => endsOf(more, text, at + choice.length)) ?? [at]
}

export function readList<Word>(
  words: readonly (readonly [said: string, word: Word])[],
  cost = KNOWN,
): WordReader<Word> {
  // The first of the same words holds.
  const byText = new Map(words.map(([said, word]) => [said.toUpperCase(), word] as const).reverse())
  const lengths = [...new Set(words.map(([said]) => said.length))].filter(Boolean)
  return (text, at) =>
    lengths.flatMap((length) => {
      const said = text.slice(at, at + length).toUpperCase()
      const word = byText.get(said)
      return word ? [{ word, length: said.length, cost }] : []
    })
}

/** A word with a form of its own: the pattern is sticky, and its groups say what the word holds. */
export function readPattern<Word>(
  pattern: RegExp | string,
  cost: number,
  read: (found: RegExpExecArray) => Word | undefined,
): WordReader<Word> {
  const { source, flags } = new RegExp(pattern)
  const sticky = new RegExp(source, `${flags}y`)
  return (text, at) => {
    sticky.lastIndex = at
    const found = sticky.exec(text)
    const word = found && found[0] !== '' ? read(found) : undefined
    return found && word ? [{ word, length: found[0].length, cost }] : []
  }
}

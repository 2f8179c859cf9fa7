/** How far the reading of a sentence has come, and what the words before mean for the next. */

import type { Page } from '../page'
import type { Deed, Saying, SpokenWord } from '../words/vocabulary'
import type { GoodsPart, Group, Part } from './parts'

export type Kind = SpokenWord['kind']
export type WordOf<Of extends Kind = Kind> = {
  [Each in Of]: Extract<SpokenWord, { readonly kind: Each }> & { readonly kind: Each }
}[Of]

/** What a word does. */
export type Take<Of extends Kind> = (word: WordOf<Of>, state: State) => void

export interface State {
  readonly page: Page
  readonly words: readonly SpokenWord[]
  /** Where the word is that is being read. */
  at: number
  readonly parts: Part[]
  readonly leftovers: SpokenWord[][]
  clause: number
  /** Those that colours, counts and prices belong to. */
  goods: GoodsPart | undefined
  list: GoodsPart['list']
  /** Said in this clause, and in need of another word: 各 of a count, 进价 of an amount. */
  readonly waiting: Map<Kind, SpokenWord>
  /** What is to be done with the goods that are named next, or were named just before. */
  deed: WordOf<'deed'> | undefined
  /** "不对": the next count replaces the last. */
  isCorrecting: boolean
  /** "不对，是M码": the size that comes replaces that of the sentence before. */
  isSwapping: boolean
  /** Colours that come now are no more of those before. */
  isNextGroup: boolean
  /** Counted before its colour was named. */
  countedFirst: Group | undefined
  /** "加" was said in this clause, and of nothing yet. */
  isAdding: boolean
  /** "赠送" was said in this clause. */
  isGivingAway: boolean
  /** "就", before anything was said that it could be about. */
  saying: Saying | undefined
  /** "对" was said, and then perhaps what stands there. */
  isConfirming: boolean
  readonly takenBack: Set<number>
  /** Clauses that only say what another means. */
  readonly understood: Set<number>
}

export function beginReading(words: readonly SpokenWord[], page: Page): State {
  return {
    page,
    words,
    at: 0,
    parts: [],
    leftovers: [[]],
    clause: 0,
    goods: undefined,
    list: undefined,
    waiting: new Map(),
    deed: undefined,
    isCorrecting: false,
    isSwapping: false,
    isNextGroup: false,
    countedFirst: undefined,
    isAdding: false,
    isGivingAway: false,
    saying: undefined,
    isConfirming: false,
    takenBack: new Set(),
    understood: new Set(),
  }
}

type Position = Pick<State, 'words' | 'at'>

export function clauseBefore({ words, at }: Position): readonly SpokenWord[] {
  const before = words.slice(0, at)
  return before.slice(before.map(({ kind }) => kind).lastIndexOf('pause') + 1)
}

export function clauseBehind({ words, at }: Position): readonly SpokenWord[] {
  const behind = words.slice(at + 1)
  const end = behind.findIndex(({ kind }) => kind === 'pause')
  return end < 0 ? behind : behind.slice(0, end)
}

export function isSaid({ kind }: SpokenWord): boolean {
  return kind !== 'filler'
}

export function wordBehind(state: State): SpokenWord | undefined {
  return clauseBehind(state).find(isSaid)
}

/** In the same clause. */
export function wordBefore(state: State): SpokenWord | undefined {
  return clauseBefore(state).filter(isSaid).at(-1)
}

export function isDeed(word: SpokenWord | undefined, ...deeds: readonly Deed[]): boolean {
  return word?.kind === 'deed' && deeds.includes(word.deed)
}

/** Colours and counts ahead of them are theirs, and not those of the goods before. */
export function namesGoods(clause: readonly SpokenWord[]): boolean {
  return clause.some(
    (word) =>
      word.kind === 'product' || word.kind === 'place' || (word.kind === 'all' && !word.isOfThese),
  )
}

export function leaveOver(word: SpokenWord, state: State): void {
  state.leftovers.at(-1)?.push(word)
}

export function wait(word: SpokenWord, state: State): void {
  state.waiting.set(word.kind, word)
}

export function take<Of extends Kind>(state: State, kind: Of): WordOf<Of> | undefined {
  const word = state.waiting.get(kind)
  state.waiting.delete(kind)
  return word && isOf(word, kind) ? word : undefined
}

export function isOf<Of extends Kind>(word: SpokenWord, kind: Of): word is WordOf<Of> {
  return word.kind === kind
}

type NewPart =
  Exclude<Part, GoodsPart> extends infer Each
    ? Each extends Part
      ? Omit<Each, 'clauses'>
      : never
    : never

export function addPart(state: State, part: NewPart): void {
  // "客户换成李四"
  if (isDeed(state.deed, 'set')) state.deed = undefined
  state.parts.push({ ...part, clauses: new Set([state.clause]) })
}

/** Of this clause, and still without a name. */
export function isOpen(goods: GoodsPart | undefined, { clause }: State): goods is GoodsPart {
  return goods !== undefined && goods.of === undefined && goods.clauses.has(clause)
}

/** For goods that are named now: with the colours and counts that were said ahead of their name. */
export function openGoods(state: State): GoodsPart {
  if (isOpen(state.goods, state)) return state.goods
  const goods: GoodsPart = {
    kind: 'goods',
    clauses: new Set([state.clause]),
    groups: [],
    list: state.list,
  }
  state.parts.push(goods)
  state.goods = goods
  return goods
}

export function goodsNow(state: State): GoodsPart {
  const goods = state.goods ?? openGoods(state)
  goods.clauses.add(state.clause)
  return goods
}

/** The kinds of words that the grammar knows. Whatever is none of them is `unknown`, and then nothing is done. */

import type { SpecWord } from '../words/specs'
import type { Token } from '../words/tokens'

export type Word =
  /** Ends a clause. */
  | { readonly kind: 'pause' }
  /** Joins colours and sizes: "M、L和XL". */
  | { readonly kind: 'and' }
  /** Says nothing: 的, 了, 请. */
  | { readonly kind: 'particle' }
  | GoodsWord
  /** "第二行"; -1 is the last. */
  | { readonly kind: 'place'; readonly place: number }
  | SpecWord
  | CountWord
  /** A price, a size or a count: its place in the form says which. */
  | { readonly kind: 'number'; readonly value: number; readonly digits?: string | undefined }
  | { readonly kind: 'yuan'; readonly value: number }
  /** "八折" is -20. */
  | { readonly kind: 'percent'; readonly value: number }
  /** 单价 is always that of one; 价 may be anything. */
  | { readonly kind: 'role'; readonly role: PriceRole; readonly isOfOne?: boolean }
  | { readonly kind: 'deed'; readonly deed: Deed }
  /** "各两件"; "每个码" names what there is one of each, "其余码" not those said, and "三个颜色" how many. */
  | {
      readonly kind: 'each'
      readonly axis?: 'colors' | 'sizes'
      readonly number?: number | undefined
      readonly isRest?: boolean
    }
  /** 这款 and 这件: the goods that stand there, or one of them. */
  | { readonly kind: 'this'; readonly isOne?: boolean }
  | Mark
  | PartnerWord
  /** What the screen itself calls its fields and buttons; 抹零 is one of each. */
  | {
      readonly kind: 'control'
      readonly field?: string | undefined
      readonly button?: string | undefined
    }
  /** "备注周五来取", whatever it says. */
  | { readonly kind: 'value'; readonly targetRef: string; readonly value: string }

/** Says all by itself. */
type Mark = { [Kind in MarkKind]: { readonly kind: Kind } }[MarkKind]
type MarkKind =
  | 'is'
  | 'enough'
  | 'pieces'
  | 'per'
  | 'all'
  | 'rest'
  | 'total'
  | 'correction'
  | 'credit'
  | 'cue'
  | 'new'
  | 'gift'

export interface GoodsWord {
  readonly kind: 'goods'
  readonly number?: string | undefined
  readonly name?: string | undefined
}

export interface CountWord {
  readonly kind: 'count'
  readonly quantity: number
  /** Nothing where a number was said: then it is the one that is shown. */
  readonly unit?: string | undefined
  /** "两盒零三双": three are no full box. */
  readonly loose?: { readonly quantity: number; readonly unit: string }
  /** "八十一件" may be eighty yuan for one. */
  readonly yuan?: number | undefined
}

export interface PartnerWord {
  readonly kind: 'partner'
  readonly name?: string
  readonly phone?: string
}

export type PriceRole = 'price' | 'cost' | 'retail'

export type Deed =
  | 'add'
  /** More pieces, or more yuan: "加两件", "加两块". */
  | 'more'
  | 'less'
  | 'set'
  | 'remove'
  | 'swap'
  /** To the shop, and out of it, where a customer exchanges goods. */
  | 'back'
  | 'out'
  /** Whatever stands there. */
  | 'clear'
  | 'restore'
  | 'fill'

/** With its place in the sentence. */
export type Spoken<Kind extends Word['kind'] = Word['kind']> = Extract<
  Token<Word>,
  { readonly kind: Kind }
>

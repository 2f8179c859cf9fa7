/** The words that the grammar knows, and the wishes that its forms make of them, in the order in which they were said. */

import type { ScreenAgentCollectionRef } from '@corvane/shared/ai'
import type { SpecWord } from '../words/specs'
import type { Token } from '../words/tokens'

export type Wish =
  | GoodsWish
  | ChangeWish
  | (PartnerWord & Placed)
  | (Placed & {
      readonly kind: 'value'
      readonly targetRef: string
      readonly value: string | number
      /** "再付五十", after a hundred */
      readonly isMore?: boolean
      /** "库存各五件" */
      readonly isEach?: boolean
      /** "收一百六" of goods for 178: a part of the money, or the price? Of 付 and 实收 nobody asks. */
      readonly received?: (Spoken & { readonly isExact: boolean }) | undefined
    })
  | (Placed & { readonly kind: 'tap'; readonly targetRef: string })

type Placed = { readonly from: number }

/** Of what is left to pay: how much that is, the goods say. */
export const HALF = '50%'

/** "两件26011黑色L", "26011黑色M两件，灰色L一件，八十" */
export interface GoodsWish extends Placed {
  readonly kind: 'goods'
  readonly verb?: { readonly from: number; readonly to: number; readonly isSwap: boolean }
  readonly deed?: 'add' | More | Way | undefined
  /** Nothing: the goods that were spoken of before. */
  readonly of?: Goods | undefined
  /** Colours and sizes that hold on, from the goods before. */
  readonly before?: Specs | undefined
  /** What goods on the screen become ahead of it: "换酒红，再来件XL". */
  readonly changed?: Specs | undefined
  readonly isNew: boolean
  /** Of all colours and sizes together. */
  readonly sum?: Spoken<'count'> | undefined
  /** "红色，黑色，各三件" */
  readonly each?: { readonly each: Spoken<'each'>; readonly count: Spoken<'count'> } | undefined
  readonly groups: readonly Group[]
  /** Of all of them. */
  readonly prices: readonly Price[]
  /** "打九折" */
  readonly off?: PriceChange | undefined
}

export function isCounted(said: Pick<GoodsWish, 'sum' | 'each' | 'groups'>): boolean {
  return Boolean(said.sum || said.each) || said.groups.some(({ count }) => count)
}

export function pricesOf({ prices, groups }: Pick<GoodsWish, 'prices' | 'groups'>) {
  return [...prices, ...groups.flatMap((group) => group.prices)]
}

export type Goods = Spoken<'goods'> | Spoken<'place'>

/** Colours and sizes that were said together, with their count. */
export interface Group {
  readonly specs: readonly Specs[]
  readonly count?: Spoken<'count'> | undefined
  readonly each?: Spoken<'each'> | undefined
  /** "黑色M再加一件", "黑色M退一件" */
  readonly deed?: More | 'back' | undefined
  readonly isApart: boolean
  readonly prices: readonly Price[]
}

export interface Specs {
  /** What was said first holds on; nothing where both do. */
  readonly first?: Axis | undefined
  readonly colors: readonly string[]
  readonly sizes: readonly string[]
}

export type Axis = 'colors' | 'sizes'

export interface Price {
  readonly role: PriceRole
  readonly yuan: number
  /** "每件八十", "一共八十"; otherwise what the goods usually cost must say it. */
  readonly of?: 'each' | 'all' | undefined
  /** In a clause of its own it may be that of all goods before it; "都八十" says so. */
  readonly isApart?: boolean
  readonly isOfEvery?: boolean
  /** "一盒八十" */
  readonly unit?: string | undefined
  /** Nobody said that it is money. */
  readonly isFigure: boolean
  readonly from: number
  readonly to: number
}

export interface ChangeWish extends Placed {
  readonly kind: 'change'
  /** None: the only ones there are. */
  readonly of: readonly Goods[]
  readonly isAll: boolean
  /** "全部八折，袜子不打折" */
  readonly except?: readonly Goods[]
  /** "那件不要了", where two may stand there */
  readonly isOne?: boolean
  readonly specs: readonly Specs[]
  readonly change: Change
  readonly verb?: Spoken<'deed'> | undefined
}

export type Change =
  | { readonly kind: 'remove' | 'restore' | 'fill' }
  | { readonly kind: 'set' | 'more' | 'less'; readonly count: CountWord; readonly isEach: boolean }
  | PriceChange
  | Swap
  /** What a row of a slip really is. */
  | { readonly kind: 'match'; readonly goods: GoodsWord; readonly count?: CountWord | undefined }

/** "黑色L换成杏色L", "一件换成L" */
export interface Swap {
  readonly kind: 'swap'
  readonly to: Specs
  readonly count?: CountWord | undefined
  /** "其中两件L，一件XL" */
  readonly more?: Swap | undefined
}

export interface PriceChange {
  readonly kind: 'price'
  readonly how: 'set' | 'delta' | 'percent'
  readonly value: number
  readonly role: PriceRole
  readonly isEach?: boolean
  /** "每双便宜五毛", of goods that come in boxes */
  readonly unit?: string | undefined
  /** As it was said, where it may be that of one or of all. */
  readonly said?: Price | undefined
}

export type Word =
  /** These say all by themselves. A pause ends a clause, and 和 joins colours and sizes. */
  | Mark<'pause' | 'and' | 'is' | 'enough' | 'pieces' | 'per' | 'all' | 'total'>
  | Mark<'correction' | 'cue' | 'new' | 'gift' | 'same'>
  /** "不退钱" is of money that goes that way. */
  | (Mark<'credit'> & { readonly field?: string })
  /** 其余 is what is left, and 其中 a part. */
  | (Mark<'rest'> & { readonly isPart?: boolean })
  /** 的, 了 and 请 say nothing, and "柜子里" and "有线头" are of some pieces. */
  | (Mark<'particle'> & Partial<Record<'isPlace' | 'isFlaw' | 'isOfLastTime', boolean>>)
  | GoodsWord
  /** "第二行"; -1 is the last. */
  | { readonly kind: 'place'; readonly place: number }
  | SpecWord
  | CountWord
  /** A price, a size or a count: its place in the form says which. */
  | { readonly kind: 'number'; readonly value: number; readonly digits?: string | undefined }
  /** "八折" is -20. */
  | (Mark<'yuan' | 'percent'> & { readonly value: number })
  /** 单价 is always that of one; 价 may be anything. */
  | { readonly kind: 'role'; readonly role: PriceRole; readonly isOfOne?: boolean }
  | {
      readonly kind: 'deed'
      readonly deed: Deed
      /** "再便宜五块" is taken off what was taken off before. */
      readonly isAgain?: boolean
      /** "换L" is in the place of what came back. */
      readonly isSwap?: boolean
      /** Of an exchange "不换了" is about the goods that were handed out. */
      readonly list?: ScreenAgentCollectionRef
    }
  /** "各两件"; "每个码" names what there is one of each, "其余码" not those said, and "三个颜色" how many. */
  | {
      readonly kind: 'each'
      /** Both: "每个颜色每个码" */
      readonly axes: readonly Axis[]
      readonly number?: number | undefined
      readonly isRest?: boolean
      /** "四个颜色M码八件" may be two of each. */
      readonly isOfOne?: boolean
    }
  /** 这款 and 这件: the goods that stand there, or one of them. */
  | { readonly kind: 'this'; readonly isOne?: boolean }
  | PartnerWord
  /** What the screen itself calls its fields and buttons; 抹零 is one of each. */
  | {
      readonly kind: 'control'
      readonly field?: string | undefined
      readonly button?: string | undefined
      /** "转了一千": how it was paid, unless another way was said. */
      readonly method?: string | undefined
    }
  /** "备注周五来取", whatever it says, and "零头九块不要了" */
  | Omit<Extract<Wish, { readonly kind: 'value' }>, 'from'>

type Mark<Kind extends string> = Kind extends string ? { readonly kind: Kind } : never

export interface GoodsWord {
  readonly kind: 'goods'
  readonly number?: string | undefined
  readonly name?: string | undefined
  /** "两件衬衫，26012白色": the two may be these and others. */
  readonly isApart?: boolean
}

export interface CountWord {
  readonly kind: 'count'
  readonly quantity: number
  /** Nothing where a number was said: then it is the one that is shown. */
  readonly unit?: string | undefined
  /** "八十一件" may be eighty yuan for one. */
  readonly yuan?: number | undefined
}

type PartnerWord = Mark<'partner'> & {
  readonly name?: string
  readonly phone?: string
  /** All who are called as it sounds. */
  readonly alike?: readonly string[]
}

export type PriceRole = 'price' | 'cost' | 'retail'

/** To the shop, and out of it, where a customer exchanges goods. */
type Way = 'back' | 'out'
/** 也要 and 还有 are `also`: more, where others stand there, or all that there are. */
type More = 'more' | 'also'
export type Deed = Way | More | 'add' | 'less' | 'set' | 'remove' | 'swap' | 'restore' | 'fill'

export type Heard = Token<Word>

export type Spoken<Kind extends Word['kind'] = Word['kind']> = Extract<Heard, Mark<Kind>>

/** What a sentence consists of: goods, partners, payments, and the words that belong to none of them. */

import type { ScreenAgentCollectionRef } from '@corvane/shared/ai'
import type { PaymentMethod } from '@corvane/shared/ledger'
import type { DifferenceSide, PriceRole, Saying, SpokenWord, Whom } from '../words/vocabulary'

export type Part =
  | GoodsPart
  | (Placed & { readonly kind: 'partner'; name?: string; phone?: string; whom: Whom })
  | (Placed & { readonly kind: 'shop'; readonly name: string; role: 'source' | 'target' })
  | (Placed & { readonly kind: 'method'; readonly method: PaymentMethod })
  | (Placed & {
      readonly kind: 'settles'
      readonly what: 'paid' | 'discount' | 'total'
      yuan: number
      /** "还欠五十": told by what is left to pay. */
      readonly isByDebt?: boolean
    })
  | (Placed & {
      readonly kind: 'difference'
      readonly side: DifferenceSide
      readonly yuan: number
    })
  | (Placed & { readonly kind: 'reckoned'; readonly control: 'payInFull' | 'roundOff' })
  | (Placed & { readonly kind: 'field'; readonly field: string; readonly value: string })
  | (Placed & { readonly kind: 'button'; readonly targetRef: string })
  | (Placed & { readonly kind: 'clear'; readonly list: GoodsPart['list'] })
  | (Placed & { readonly kind: 'save'; readonly targetRef?: string | undefined })

interface Placed {
  /** That have words in it. */
  readonly clauses: Set<number>
}

export interface GoodsPart extends Placed {
  readonly kind: 'goods'
  /** Nothing: those of the sentence before. */
  of?: Goods | undefined
  list?: ScreenAgentCollectionRef | undefined
  isNew?: boolean
  isNewLine?: boolean
  /** "每色S一M二": the sizes are counted for each of the colours. */
  isOfEachColor?: boolean
  readonly groups: Group[]
  /** "退的是红的": said, and not only meant by what is taken instead. */
  isGivenBack?: boolean
  /** What a row of a slip really is. */
  match?: NamedGoods
  /** Given back for these, of which less was said. */
  insteadOf?: GoodsPart
  packs?: { readonly unitName: string; readonly ratio: number }
  countedBy?: string
  specMode?: 'single' | 'multi'
}

export interface NamedGoods {
  readonly kind: 'product'
  readonly number?: string | undefined
  readonly name?: string | undefined
  readonly isGarment?: boolean | undefined
}

export type Goods =
  | NamedGoods
  | { readonly kind: 'place'; readonly places: readonly Place[] }
  | { readonly kind: 'all' }

/** Of a line, and how it was said: "第九行". */
export interface Place {
  readonly place: number
  readonly text: string
}

/** Colours and sizes that were said together, with what was said of them. */
export interface Group {
  deed: 'add' | 'more' | 'less' | 'set' | 'only' | 'remove' | 'restore' | 'fill'
  readonly specs: Specs[]
  /** "白色改成米白" */
  to?: Specs | undefined
  count?: { readonly quantity: number; readonly unit: string } | undefined
  /** "五件26020，灰色M三件，其余L": five in all. */
  isAhead?: boolean
  isEach?: boolean
  /** "颜色要豆绿": said of the goods that were spoken of last, and not of all that stand there. */
  isOfLast?: boolean
  says?: Saying | undefined
  /** The colour or size that these are like. */
  like?: string | undefined
  /** "一共三件", of whatever there is */
  isSum?: boolean
  /** "加白色": goods are to come in it, however many there are. */
  isAdded?: boolean
  /** Neither pieces nor yuan were said: "改成八十". */
  figure?: number
  readonly prices: Partial<Record<PriceRole, PriceChange>>
  /** For all of the goods together. */
  total?: number
}

export interface Specs {
  /** What was said first. */
  readonly first: 'colors' | 'sizes'
  readonly colors: string[]
  readonly sizes: string[]
}

export type SpecList = 'colors' | 'sizes'

export type PriceChange =
  | {
      readonly kind: 'set' | 'delta' | 'percent'
      readonly value: number
      /** "一盒八十"; else that in which the goods are counted. */
      readonly unit?: string | undefined
      /** "十件六百五": nobody said whether each or all. */
      readonly mayBeTotal?: boolean
    }
  | { readonly kind: 'markup'; readonly unit?: undefined }

export interface Reading {
  readonly words: readonly SpokenWord[]
  readonly parts: readonly Part[]
  /** Of each clause, the words that belong to nothing. */
  readonly leftovers: readonly (readonly SpokenWord[])[]
  /** Clauses of which nobody knows whether they still hold. */
  readonly takenBack: ReadonlySet<number>
  readonly isConfirming: boolean
}

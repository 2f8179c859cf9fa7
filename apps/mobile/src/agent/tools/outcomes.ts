/** What a command of the agent has done or has to ask, before it is put into words for the user. */

import type {
  DecisionDisplayMeta,
  NormalizedMatrixEntry,
  ScreenAgentToolName,
} from '@corvane/shared/ai'
import type { DealSpecState } from '@corvane/shared/catalog'
import type { SpokenMatrixQuestion } from '@corvane/shared/recognition'
import type { CartItem } from '../../cart/line'
import type { FoundPartner } from '../../queries/partners/search'
import type { ProductSelection, ToolParams } from './results'

export type ToolCommandOutcome =
  | { readonly ok: true; readonly effect: ToolEffect }
  | { readonly ok: false; readonly error: string }
  | { readonly ok: false; readonly decision: ToolDecision }

/** Nothing was changed: it can't be done, or the user has to choose first. */
export type ToolRefusal = Extract<ToolCommandOutcome, { readonly ok: false }>

export type ToolEffect =
  | { readonly kind: 'customerSelected'; readonly customer: CustomerCandidate }
  | { readonly kind: 'walkInSelected' }
  | { readonly kind: 'customerCreateRequested'; readonly intent: CustomerIntent }
  | { readonly kind: 'supplierSelected'; readonly supplier: FoundPartner }
  | ProductAdded
  | LineConfigured
  | DraftConfigured

export interface LineConfigured {
  readonly kind: 'lineSpecsConfigured'
  /** As it is now. */
  readonly item: CartItem
  /** What has changed of its colours, sizes and quantities: nothing where only its prices or packs have. */
  readonly specs: 'changed' | 'kept' | 'alreadySo'
  /** A price was worked out though the shop has never said how it does that. */
  readonly usedDefaultMarkup?: boolean | undefined
}

export interface DraftConfigured {
  readonly kind: 'draftSpecsConfigured'
  readonly state: DealSpecState
  readonly specs: 'changed' | 'kept'
  readonly usedDefaultMarkup: boolean
}

export interface ProductAdded {
  readonly kind: 'productAdded'
  readonly productCode: string
  /** The place of its line. */
  readonly index: number
  /** The pieces of the line, where goods that the catalogue doesn't split were counted by colour and size. */
  readonly registrationQuantity?: number | undefined
  /** The line is there, and the user has to say how many of which colour and size. */
  readonly awaitsSpecs?: boolean | undefined
  /** The cells of a product that is bought for the first time; none where it has no colours and sizes. */
  readonly newProductCells?: readonly NormalizedMatrixEntry[] | undefined
  readonly telemetry?: ToolParams | undefined
}

export type ToolDecision =
  | { readonly kind: 'supplier'; readonly candidates: readonly FoundPartner[] }
  | {
      readonly kind: 'customer'
      readonly candidates: readonly CustomerCandidate[]
      readonly canCreate: boolean
    }
  | {
      readonly kind: 'product'
      readonly identity: string
      readonly candidates: readonly ProductCandidate[]
      readonly canCreate: boolean
    }
  | {
      readonly kind: 'spec'
      readonly plan: SpokenMatrixQuestion
      readonly selection: ProductSelection | undefined
    }
  | { readonly kind: 'line'; readonly candidates: readonly LineCandidate[] }

export interface CustomerCandidate {
  readonly id: string
  readonly name: string
  readonly phone?: string | undefined
}

export interface CustomerIntent {
  readonly name?: string | undefined
  readonly phone?: string | undefined
}

export interface ProductCandidate extends Pick<CartItem, 'imageUrl' | 'imageMediaRef'> {
  readonly productBusinessId: string
  readonly productCode: string
  readonly displayMeta?: DecisionDisplayMeta | undefined
  readonly inCart: boolean
}

export interface LineCandidate extends Pick<CartItem, 'imageUrl'> {
  readonly lineRef: string
  readonly productBusinessId: string
  readonly productCode: string
  /** Counted from 1, as the user does. */
  readonly lineIndex: number
}

/** How the tools that add products speak of them. */
export interface ProductPresentation {
  readonly choiceTitle: string
  readonly newOption: (identity: string) => {
    readonly id: string
    readonly label: string
    readonly subtitle?: string | undefined
  }
  readonly describeAdded: (effect: ProductAdded) => string
}

export interface ToolInvocation {
  readonly toolName: ScreenAgentToolName
  readonly baseParams: ToolParams
}

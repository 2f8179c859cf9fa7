/** What a tool of the screen agent answers, and what it is told when the user has chosen for it. */

import type { DecisionOption, ScreenAgentToolName } from '@corvane/shared/ai'

export type ScreenAgentToolResult =
  | { readonly ok: true; readonly flashLabel?: string | undefined }
  | { readonly ok: false; readonly error: string }
  | { readonly ok: false; readonly needsLocalDecision: LocalDecision }

/** A code that has a text for the user, or the text itself. */
export function refuse(error: string) {
  return { ok: false, error } as const
}

export const INVALID_PARAMS = refuse('invalid_params')

/** A tool can't go on without the user's choice; with it, it is invoked anew. */
export interface LocalDecision {
  readonly title: string
  readonly toolName: ScreenAgentToolName
  readonly baseParams: ToolParams
  readonly options: readonly LocalDecisionOption[]
  readonly requiresConfirmation?: true
}

export interface LocalDecisionOption
  extends Pick<DecisionOption, 'id' | 'label' | 'displayMeta' | 'imageUrl' | 'imageMediaRef'> {
  readonly subtitle?: string | undefined
  /** Laid over the parameters of the first invocation. */
  readonly resolvedParams: ToolParams
  readonly entityType?: 'supplier' | 'product' | undefined
  readonly resolvedKey?: 'supplierId' | 'productBusinessId' | 'lineRef' | undefined
  readonly continuation?: ToolContinuation | undefined
}

export type ToolParams = Readonly<Record<string, unknown>>

export type CustomerSelection =
  | { readonly kind: 'existing'; readonly id: string }
  | { readonly kind: 'new' }
  | { readonly kind: 'walkIn' }

export interface SupplierSelection {
  readonly id: string
}

export interface ShopSelection {
  readonly id: string
}

/** Quantities change only once the user has seen them. */
export interface StockPlanSelection {
  /** Which of several lines of the same goods take the stock. */
  readonly receivers: readonly string[]
  /** The plan that was agreed to; another one is asked about anew. */
  readonly agreed?: string | undefined
}

export interface ProductSelection {
  readonly product?:
    | { readonly kind: 'existing'; readonly id: string }
    | { readonly kind: 'new' }
    | undefined
  readonly line?: { readonly id: string } | undefined
  /** Colours and sizes that were chosen before, in their order. */
  readonly matrixSelections?: readonly MatrixSelection[] | undefined
}

export interface MatrixSelection {
  readonly entryIndex: number
  readonly axis: 'axis1' | 'axis2'
  readonly id: string
}

interface Selections {
  readonly customer: CustomerSelection
  readonly supplier: SupplierSelection
  readonly product: ProductSelection
  readonly shop: ShopSelection
  readonly stockPlan: StockPlanSelection
}

interface Chosen<Kind extends keyof Selections> {
  readonly kind: Kind
  readonly selection: Selections[Kind]
}

export type ToolContinuation = { [Kind in keyof Selections]: Chosen<Kind> }[keyof Selections]

export interface ToolExecution {
  /** Asked again after every wait: the user may have stopped the run or left the screen. */
  readonly canCommit: () => boolean
  readonly continuation?: ToolContinuation | undefined
}

export interface CommandExecution<Selection> {
  readonly canCommit: () => boolean
  readonly selection?: Selection | undefined
}

export type ProductExecution = CommandExecution<ProductSelection>

export const customerExecution = commandExecutionFor('customer')
export const supplierExecution = commandExecutionFor('supplier')
export const productExecution = commandExecutionFor('product')
export const shopExecution = commandExecutionFor('shop')
export const stockPlanExecution = commandExecutionFor('stockPlan')

/** A command gets a choice only of its own kind. */
function commandExecutionFor<Kind extends keyof Selections>(kind: Kind) {
  const isOwn = (chosen: ToolContinuation | undefined): chosen is ToolContinuation & Chosen<Kind> =>
    chosen?.kind === kind
  return (execution?: ToolExecution): CommandExecution<Selections[Kind]> | undefined => {
    if (!execution) return undefined
    const { canCommit, continuation } = execution
    return { canCommit, selection: isOwn(continuation) ? continuation.selection : undefined }
  }
}

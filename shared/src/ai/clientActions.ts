/** What the assistant on the server sends the device to act on: a card to show or a screen to open. */

import { isPlainRecord, type PlainRecord } from '../records/keyCase'

export interface AiCardAction {
  readonly kind: 'card'
  readonly cardType: string
  /** A reply names the card by it. */
  readonly cardId: string
  readonly title: string
  /** A blocking card wants its answer before the conversation goes on. */
  readonly interactionMode: 'blocking' | 'non_blocking'
  /** As it arrived: read it with `coerceAnalyticsCardPayload`. */
  readonly payload: PlainRecord
}

export interface AiNavigateAction {
  readonly kind: 'navigate'
  readonly screen: string
  readonly params: PlainRecord
}

export type AiClientAction = AiCardAction | AiNavigateAction

/** A card as the server's workflows produce it, the fields of its payload beside these. */
export interface WorkflowCardOutput {
  readonly action: 'card'
  readonly cardType: string
  readonly cardId: string
  readonly title: string
  readonly interactionMode?: 'blocking' | 'non_blocking' | undefined
}

export type SalesResolvePipelineResult =
  | { readonly kind: 'card'; readonly output: WorkflowCardOutput }
  | { readonly kind: 'navigate'; readonly params: PlainRecord }

const CARD_FIELDS = ['action', 'cardType', 'cardId', 'title', 'interactionMode']

/** Fields whose names begin with "_" are the server's own and stay there. */
export function workflowCardOutputToClientAction(output: unknown): AiCardAction | undefined {
  if (!isPlainRecord(output) || output.action !== 'card') return undefined
  const { cardType, cardId, title, interactionMode } = output
  if (typeof cardType !== 'string' || typeof cardId !== 'string' || typeof title !== 'string') {
    return undefined
  }
  const content = Object.entries(output).filter(
    ([field]) => !CARD_FIELDS.includes(field) && !field.startsWith('_'),
  )
  return {
    kind: 'card',
    cardType,
    cardId,
    title,
    interactionMode: interactionMode === 'non_blocking' ? 'non_blocking' : 'blocking',
    payload: Object.fromEntries(content),
  }
}

export function buildSalesNavigateAction(params: PlainRecord, screen = 'Sales'): AiNavigateAction {
  return { kind: 'navigate', screen, params }
}

export function salesResolvePipelineResultToClientAction(
  result: SalesResolvePipelineResult,
  screen?: string,
): AiClientAction | undefined {
  return result.kind === 'card'
    ? workflowCardOutputToClientAction(result.output)
    : buildSalesNavigateAction(result.params, screen)
}

/** What the answer to a quick sale is: a question, or the sale itself. */

import type { AiCardAction, AiNavigateAction } from '@corvane/shared/ai'

/**
 * Narrows unknown actions to the two kinds that a quick sale acts on, by comparing their marking
 * fields. Nothing else in them is checked, so the params of a sale still have to be validated by
 * whoever reads them.
 */
type DecisionCard = AiCardAction & { readonly cardType: 'decision' }
type SalesNavigateAction = AiNavigateAction & { readonly screen: 'Sales' }

export function isQuickSaleDecisionCard(action: unknown): action is DecisionCard {
  return hasFields(action, { kind: 'card', cardType: 'decision' })
}

export function isQuickSaleSalesNavigateAction(action: unknown): action is SalesNavigateAction {
  return hasFields(action, { kind: 'navigate', screen: 'Sales' })
}

function hasFields(value: unknown, fields: Readonly<Record<string, string>>): boolean {
  // Reflect.get throws on anything but an object, and typeof null is 'object', too.
  if (typeof value !== 'object' || value === null) return false
  return Object.entries(fields).every(([name, text]) => Reflect.get(value, name) === text)
}

/** What a rule of the assistant answers, and what all of them need to say it. */

import type {
  ScreenAgentPageSnapshot,
  ScreenAgentStep,
  ScreenAgentToolName,
} from '@corvane/shared/ai'
import { readNumber } from '../spokenGoods'

export type Answer = { readonly step: ScreenAgentStep } | { readonly question: string }

/** Undefined: the words mean something else, or this screen can't do it. `earlier` was said before them in one breath. */
export type Rule = (
  text: string,
  page: ScreenAgentPageSnapshot,
  earlier: readonly string[],
) => Answer | undefined

export function invoke(
  toolName: ScreenAgentToolName,
  args: Readonly<Record<string, unknown>>,
): Answer {
  return { step: { op: 'invoke', toolName, args: { ...args } } }
}

export function lineAt(ordinal: string, { context }: ScreenAgentPageSnapshot): string | undefined {
  return context.productLines?.[(readNumber(ordinal) ?? 0) - 1]?.lineRef
}

export function collectionOf({ context }: ScreenAgentPageSnapshot, toolName: ScreenAgentToolName) {
  const hasLists = toolName === 'changeDealPrices' || toolName === 'addExistingProduct'
  return hasLists && 'activeCollectionRef' in context
    ? { collectionRef: context.activeCollectionRef }
    : {}
}

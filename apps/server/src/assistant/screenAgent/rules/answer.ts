/** What a rule of the assistant answers, and what all of them need to say it. */

import {
  type ScreenAgentPageSnapshot,
  type ScreenAgentStep,
  type ScreenAgentToolName,
  screenAgentToolUsesCollection,
} from '@corvane/shared/ai'
import { readNumber } from '../spokenNumbers'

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

/** What nobody said is left out. */
export function given(name: string, value: number | undefined): Readonly<Record<string, number>> {
  return value === undefined ? {} : { [name]: value }
}

export type ProductLine = NonNullable<ScreenAgentPageSnapshot['context']['productLines']>[number]

/** Those of the list that is shown, where a screen has several. */
export function linesOf({ context }: ScreenAgentPageSnapshot): readonly ProductLine[] {
  const { productLines = [] } = context
  return 'activeCollectionRef' in context
    ? productLines.filter(({ collectionRef }) => collectionRef === context.activeCollectionRef)
    : productLines
}

export function lineAt(ordinal: string, page: ScreenAgentPageSnapshot): string | undefined {
  const lines = linesOf(page)
  const number = readNumber(ordinal) ?? 0
  // Where the page leaves some out, each of the others says which place it has before the user's eyes.
  const places = lines.map(({ label }) => /^第(\d+)行/.exec(label ?? '')?.[1])
  const index = places.every(Boolean) ? places.indexOf(String(number)) : number - 1
  return lines[index]?.lineRef
}

export function collectionOf({ context }: ScreenAgentPageSnapshot, toolName: ScreenAgentToolName) {
  return screenAgentToolUsesCollection(toolName) && 'activeCollectionRef' in context
    ? { collectionRef: context.activeCollectionRef }
    : {}
}

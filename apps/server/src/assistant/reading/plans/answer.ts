/** What a part of a sentence comes to, and what all plans need to say it. */

import {
  type ScreenAgentStep,
  type ScreenAgentToolName,
  screenAgentToolUsesCollection,
} from '@corvane/shared/ai'
import { activeList, type Page } from '../page'

export type Answer = { readonly step: ScreenAgentStep } | { readonly question: string }

export function invoke(
  toolName: ScreenAgentToolName,
  args: Readonly<Record<string, unknown>>,
): Answer {
  return { step: { op: 'invoke', toolName, args: { ...args } } }
}

/** With the list that it works on, where the screen has lists. */
export function invokeOnList(
  page: Page,
  toolName: ScreenAgentToolName,
  args: Readonly<Record<string, unknown>>,
): Answer {
  const collectionRef = activeList(page)
  const isOfList = collectionRef && screenAgentToolUsesCollection(toolName)
  return invoke(toolName, { ...(isOfList && { collectionRef }), ...args })
}

export function ask(question: string): Answer {
  return { question }
}

/** What nobody said is left out. */
export function given<Value>(
  name: string,
  value: Value | undefined,
): Readonly<Record<string, Value>> {
  return value === undefined ? {} : { [name]: value }
}

export function hasTool({ toolNames }: Page, toolName: ScreenAgentToolName): boolean {
  return toolNames.includes(toolName)
}

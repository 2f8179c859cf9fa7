/** The screen that a sentence was said to, and how its plan is written. */

import type {
  ScreenAgentCollectionRef,
  ScreenAgentPageSnapshot,
  ScreenAgentScreenId,
  ScreenAgentStep,
  ScreenAgentToolName,
} from '@corvane/shared/ai'
import type { ShopWords } from '../../words/words'

export interface Screen {
  readonly screenId: ScreenAgentScreenId
  readonly page: ScreenAgentPageSnapshot
  readonly shop: ShopWords
  readonly text: string
}

/** What is unclear. The sentence again, with one of these words from there on, has only one meaning left. */
export interface Doubt {
  readonly question: string
  readonly words?: readonly string[]
  readonly from?: number
  /** Up to where they take the place of what was said. */
  readonly to?: number
}

export type Answer = readonly ScreenAgentStep[] | Doubt

export function isDoubt(answer: object): answer is Doubt {
  return 'question' in answer
}

/** All steps, or the first doubt. */
export function planEach<Item>(items: readonly Item[], plan: (item: Item) => Answer): Answer {
  const steps: ScreenAgentStep[] = []
  for (const item of items) {
    const answer = plan(item)
    if (isDoubt(answer)) return answer
    steps.push(...answer)
  }
  return steps
}

export function findControl({ page }: Pick<Screen, 'page'>, end: string) {
  return page.operables.find(({ targetRef }) => targetRef.endsWith(end))
}

export function hasTool({ page }: Screen, toolName: ScreenAgentToolName): boolean {
  return page.toolNames.includes(toolName)
}

/** The shop pays for what stands there. */
export function isBought({ screenId }: Pick<Screen, 'screenId'>): boolean {
  return screenId === 'purchase' || screenId === 'purchaseReturn'
}

/** Counts and transfers know pieces only. */
export function isPriced({ screenId }: Pick<Screen, 'screenId'>): boolean {
  return screenId !== 'inventoryCheck' && screenId !== 'inventoryTransfer'
}

export function invoke(toolName: ScreenAgentToolName, args: object): ScreenAgentStep {
  const given = Object.entries(args).filter(([, value]) => value !== undefined)
  return { op: 'invoke', toolName, args: Object.fromEntries(given) }
}

/** The list on which goods are put; sales and purchases have but one. */
export function activeList({ page: { context } }: Screen): ScreenAgentCollectionRef | undefined {
  return 'activeCollectionRef' in context ? context.activeCollectionRef : undefined
}

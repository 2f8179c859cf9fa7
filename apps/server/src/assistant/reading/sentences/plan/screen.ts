/** The screen that a sentence was said to, and how its plan is written. */

import type { ScreenAgentStep, ScreenAgentToolName } from '@corvane/shared/ai'
import type { ScreenWish } from '../../../model'
import type { ShopWords } from '../../words/words'
import type { Heard, Word } from '../wishes'

export type Line = NonNullable<ScreenWish['snapshot']['context']['productLines']>[number]

export interface Screen extends Pick<ScreenWish, 'screenId'> {
  readonly page: ScreenWish['snapshot']
  /** What stands there, of all lists. */
  readonly lines: readonly Line[]
  /** On which goods are put; sales and purchases have but one. */
  readonly list: Line['collectionRef']
  /** The shop pays for what stands there. */
  readonly isBought: boolean
  readonly isForm: boolean
  /** Counts and transfers know pieces only. */
  readonly isPriced: boolean
  readonly shop: ShopWords
  readonly words: readonly Heard[]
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

export function planEach<Item>(items: readonly Item[], plan: (item: Item) => Answer): Answer {
  const answers = items.map(plan)
  return answers.find(isDoubt) ?? answers.flatMap((answer) => (isDoubt(answer) ? [] : answer))
}

export function textOf({ words }: Screen, start = 0, end = Number.POSITIVE_INFINITY) {
  const said = words.filter(({ from, to }) => from >= start && to <= end)
  return said.map(({ text }) => text).join('')
}

export function hasWord({ words }: Screen, kind: Word['kind']): boolean {
  return words.some((word) => word.kind === kind)
}

/** "有线头": of one piece, and not of others. */
export function hasFlaw({ words }: Screen): boolean {
  return words.some((word) => word.kind === 'particle' && word.isFlaw)
}

export function findControl({ page }: Pick<Screen, 'page'>, end: string) {
  return page.operables.find(({ targetRef }) => targetRef.endsWith(end))
}

export function hasTool({ page }: Screen, toolName: ScreenAgentToolName): boolean {
  return page.toolNames.includes(toolName)
}

export function setValue(targetRef: string, value: string | number): ScreenAgentStep {
  return { op: 'setValue', targetRef, value }
}

export function invoke(toolName: ScreenAgentToolName, args: object): ScreenAgentStep {
  const given = Object.entries(args).filter(([, value]) => value !== undefined)
  return { op: 'invoke', toolName, args: Object.fromEntries(given) }
}

/** What a rule of the assistant answers, and what all of them need to say it. */

import {
  type ScreenAgentPageSnapshot,
  type ScreenAgentStep,
  type ScreenAgentToolName,
  screenAgentToolUsesCollection,
} from '@corvane/shared/ai'
import { FIGURE, readNumber } from '../spokenNumbers'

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

const LAST_LINE = /最后[一那这]?[行个款]/
/** "第一个改成五件" */
const ORDINAL = new RegExp(
  `第(${FIGURE})[个款](?:商品)?(?=的?(?:数量|价)|[改卖删去不加减便贵打降涨])`,
  'g',
)

/** Lines are called by their place in other ways, too. */
export function callLinesByPlace(text: string, page: ScreenAgentPageSnapshot): string {
  const lines = linesOf(page)
  const place = placeOf(lines.at(-1)) ?? lines.length
  return text.replace(LAST_LINE, `第${place}行`).replace(ORDINAL, '第$1行')
}

/** Where the page leaves some out, each of the others says it. */
export function placeOf(line: ProductLine | undefined): string | undefined {
  return /^第(\d+)行/.exec(line?.label ?? '')?.[1]
}

export function lineAt(ordinal: string, page: ScreenAgentPageSnapshot): string | undefined {
  const lines = linesOf(page)
  const number = readNumber(ordinal) ?? 0
  // Where the page leaves some out, each of the others says which place it has before the user's eyes.
  const places = lines.map(placeOf)
  const index = places.every(Boolean) ? places.indexOf(String(number)) : number - 1
  return lines[index]?.lineRef
}

export function collectionOf({ context }: ScreenAgentPageSnapshot, toolName: ScreenAgentToolName) {
  return screenAgentToolUsesCollection(toolName) && 'activeCollectionRef' in context
    ? { collectionRef: context.activeCollectionRef }
    : {}
}

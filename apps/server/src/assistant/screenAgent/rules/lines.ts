/** One line of the list, called by its place. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { readNumber } from '../spokenGoods'
import { type Answer, lineAt } from './answer'

/** "第一行改成五件", "删掉第三行" */
export function changeLine(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const removed = /^(?:删掉|删除|去掉|不要)第(.+?)行$/.exec(text)?.[1]
  const [, changed, said] =
    /^第(.+?)行(?:数量)?(?:改成|改为|改|要)(.+?)[件个条双套]?$/.exec(text) ?? []
  const ordinal = removed ?? changed
  if (!ordinal) return undefined
  const lineRef = lineAt(ordinal, page)
  if (!lineRef) return { question: `没有第${ordinal}行` }
  const part = removed ? '/delete' : '/qty'
  const control = page.operables.find(
    (operable) => operable.lineRef === lineRef && operable.targetRef.endsWith(part),
  )
  if (removed) return control && { step: { op: 'tap', targetRef: control.targetRef } }
  const value = readNumber(said)
  if (value === undefined) return undefined
  return control
    ? { step: { op: 'setValue', targetRef: control.targetRef, value } }
    : { question: `每个规格${value}件，还是合计${value}件？` }
}

/** Quantities that come from the books: of a stocktake's beginning, or of the shop that sends goods. */

import type { ScreenAgentPageSnapshot, ScreenAgentToolName } from '@corvane/shared/ai'
import { type Answer, collectionOf, invoke, lineAt } from './answer'

/** "第二行恢复账面" */
export function restoreBook(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const said =
    /^(?:把)?(?:第(.+?)行|全部|都)?(?:都|的?数量)?恢复(?:成|到|为)?账面(?:数量|数|库存)?$/.exec(
      text,
    )
  return said ? forLines('restoreInventoryCheckBookQuantities', said[1], page) : undefined
}

/** "按库存填数量" */
export function fillFromStock(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const said = /^(?:第(.+?)行|全部|都)?都?按(?:调出店)?库存(?:填|调)(?:写|拨)?(?:数量)?$/.exec(text)
  return said ? forLines('fillTransferQuantitiesFromStock', said[1], page) : undefined
}

function forLines(
  toolName: ScreenAgentToolName,
  ordinal: string | undefined,
  page: ScreenAgentPageSnapshot,
): Answer | undefined {
  if (!page.toolNames.includes(toolName)) return undefined
  const lineRef = ordinal && lineAt(ordinal, page)
  if (ordinal && !lineRef) return { question: `没有第${ordinal}行` }
  const target = lineRef ? { scope: 'lines', lineRefs: [lineRef] } : { scope: 'all' }
  return invoke(toolName, { ...collectionOf(page, toolName), target })
}

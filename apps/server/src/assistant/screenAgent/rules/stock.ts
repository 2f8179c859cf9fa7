/** Quantities that come from the books: of a stocktake's beginning, or of the shop that sends goods. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { cellsOf, countSpecs, readSpecs } from '../spokenSpecs'
import { type Answer, collectionOf, invoke, lineAt, type Rule } from './answer'
import { addGoods } from './goods'
import { readNamedProduct } from './namedProduct'

/**
 * The lazy group leaves out 都 and 数量: "第二行数量恢复账面" yields "第二行".
 */
const RESTORED = /^(.*?)(?:都|的?数量)?(?:恢复(?:成|到|为)?|按)账面(?:数量|数|库存)?$/
const FILLED = /^(.*?)都?(?:按(?:调出店)?库存(?:填|调)?(?:写|拨)?(?:数量)?|调走)$/

/** "另起一行2001三件": counted in another place, and not instead of what was counted before. */
export const countOnNewLine: Rule = (text, page, earlier) => {
  // The goods may stand on either side of the phrase. Without any words besides it, there is
  // nothing to count and the rule passes.
  const [, before = '', behind = ''] = /^(.*?)(?:另起|新起|新开|新加)一行(.*)$/.exec(text) ?? []
  const isCount = page.toolNames.includes('restoreInventoryCheckBookQuantities')
  if (!isCount || before + behind === '') return undefined
  const answer = addGoods(before + behind, page, earlier)
  // The arguments are those of ordinary adding, with the new line forced; a question from there is
  // handed on as it is.
  return answer && 'step' in answer && answer.step.op === 'invoke'
    ? invoke('addExistingProduct', { ...answer.step.args, forceNewLine: true })
    : answer
}

/** "第二行恢复账面", "26246酒红M恢复账面" */
export function restoreBook(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const toolName = 'restoreInventoryCheckBookQuantities'
  const said = RESTORED.exec(text)?.[1]
  // An empty match is valid and means all lines, so it is compared with undefined and not tested
  // for truth.
  if (said === undefined || !page.toolNames.includes(toolName)) return undefined
  const meant = readLines(said, page)
  if ('question' in meant) return meant
  const specs = readSpecs(meant.rest, page)
  // Words that are no colours or sizes make the rule pass. With none said, no cells are sent;
  // "26246酒红M恢复账面" sends those of 酒红 in M.
  if (!specs) return undefined
  const cells = countSpecs(specs) > 0 && { cells: cellsOf(specs) }
  return invoke(toolName, { ...collectionOf(page, toolName), target: meant.target, ...cells })
}

/** "按库存填数量", "全部调走" */
export function fillFromStock(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const toolName = 'fillTransferQuantitiesFromStock'
  const said = FILLED.exec(text)?.[1]
  if (said === undefined || !page.toolNames.includes(toolName)) return undefined
  // "2001全部调走" still has 全部 behind the number; without this cut it would be searched for as part
  // of the goods.
  const meant = readLines(said.replace(/全部$/, ''), page)
  if ('question' in meant) return meant
  const { target, rest } = meant
  // The call carries lines and no cells, so a colour or size can't be honoured and is asked about
  // instead of dropped.
  return rest === ''
    ? invoke(toolName, { ...collectionOf(page, toolName), target })
    : { question: '按库存填写的是整款商品，请只说货号' }
}

/**
 * Callers tell the two apart by the presence of question, so the first kind must never carry that
 * key.
 */
type MeantLines =
  | { readonly target: object /** What is said of them besides. */; readonly rest: string }
  | { readonly question: string }

/** All lines where none is named. */
function readLines(text: string, page: ScreenAgentPageSnapshot): MeantLines {
  if (/^(?:全部|所有商品|都)?$/.test(text)) return { target: { scope: 'all' }, rest: '' }
  // The whole prefix is cut off by its length: "第二行的红色" leaves "红色" as the rest.
  const [place, ordinal = ''] = /^第(.+?)行的?/.exec(text) ?? []
  if (place) {
    const lineRef = lineAt(ordinal, page)
    return lineRef ? only(lineRef, text.slice(place.length)) : { question: `没有第${ordinal}行` }
  }
  const { lines = [], rest = '' } = readNamedProduct(text, page) ?? {}
  // One match is enough to act on; with a second the user has to name the row, as either could be
  // meant.
  const [line, another] = lines
  if (!line) return { question: `列表中没有“${text}”` }
  return another ? { question: `有多行“${text}”，请说第几行` } : only(line.lineRef, rest)
}

function only(lineRef: string, rest: string): MeantLines {
  return { target: { scope: 'lines', lineRefs: [lineRef] }, rest }
}

/** Lines of the list, called by their place, and the list as a whole. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { FIGURE, PACKS, readNumber, UNIT } from '../spokenNumbers'
import { cellsOf, countSpecs, readSpecs } from '../spokenSpecs'
import { type Answer, collectionOf, invoke, lineAt, linesOf } from './answer'
import { askWhetherEach } from './askedBefore'
import { readNamedList } from './namedLists'
import { type NamedProduct, readNamedProduct } from './namedProduct'
import { askWhetherPrice } from './prices'

const REMOVED = /^(?:(?:删掉|删除|去掉|不要)(.+)|(.+?)(?:不要|删掉|删除|去掉|删)了?)$/
const EACH = '(每个规格|每个|各)?'
const CHANGED = new RegExp(
  `^(?:第(.+?)行|全部|所有商品)(?:的?数量)?都?${EACH}(?:改成|改为|改|要|是|有)?${EACH}(${FIGURE})(${UNIT}?)$`,
)
const IN_ALL = new RegExp(`^(?:一共|合计|总共)(?:${FIGURE}${UNIT})?$`)
const ADDED = new RegExp(`^第(.+?)行(.*?)再?(?:加|多)(各)?(${FIGURE})(${UNIT})$`)

/** "第一行改成五件", "全部改成两件", "删掉第三行" */
export function changeLine(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  // The other answer to "每个规格五件，还是合计五件？": nobody but the user knows how they divide.
  if (IN_ALL.test(text)) return { question: '请说每个颜色尺码各几件' }
  const [, behind = '', removed = behind] = REMOVED.exec(text) ?? []
  const places = /^第(.+)行$/.exec(removed)?.[1]
  if (places) return removeLines(places, page)
  const product = readNamedProduct(removed, page)
  if (product?.rest === '' && product.lines.length > 0) return removeProduct(product, page)
  const [, ordinal, eachBefore, eachBehind, said, unit] = CHANGED.exec(text) ?? []
  const quantity = readNumber(said)
  // "全部改成八十" may well be a price.
  const isCounted = ordinal || unit || text.includes('数量')
  if (quantity === undefined || !isCounted) return undefined
  const lineRef = ordinal && lineAt(ordinal, page)
  if (ordinal && !lineRef) return { question: `没有第${ordinal}行` }
  const unclear = unit || text.includes('数量') ? undefined : askWhetherPrice(quantity, page)
  if (unclear) return unclear
  const isEach = Boolean(eachBefore ?? eachBehind)
  const meant = linesOf(page).filter((line) => !lineRef || line.lineRef === lineRef)
  const isSplit = meant.some(({ specMode }) => specMode === 'multi')
  const question = askWhetherEach(quantity)
  if (isSplit && !isEach) return { question }
  if (page.toolNames.includes('setLineQuantities')) {
    return invoke('setLineQuantities', {
      ...collectionOf(page, 'setLineQuantities'),
      target: lineRef ? { scope: 'lines', lineRefs: [lineRef] } : { scope: 'all' },
      quantityPlan: {
        kind: lineRef && !isEach ? 'set_single' : 'set_all',
        quantity,
        ...(unit && { unit: PACKS.includes(unit) ? 'pack' : 'piece' }),
      },
    })
  }
  // The field of a line counts in the unit that is shown, which need not be the one that was said.
  const isOtherUnit = unit && page.toolNames.includes('configureProductLine')
  if (!lineRef || isOtherUnit) return undefined
  const control = findLineControl(lineRef, '/qty', page)
  return control
    ? { step: { op: 'setValue', targetRef: control.targetRef, value: quantity } }
    : { question }
}

/** "第二行加三件", "第二行红色M加三件" */
export function addToLine(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const [, ordinal = '', named = '', isEach, said, unit] = ADDED.exec(text) ?? []
  const quantity = readNumber(said)
  const specs = readSpecs(named, page)
  if (quantity === undefined || !specs) return undefined
  const line = linesOf(page).find(({ lineRef }) => lineRef === lineAt(ordinal, page))
  if (!line) return { question: `没有第${ordinal}行` }
  const { lineRef, specMode, collectionRef } = line
  // What is said in a stocktake replaces what was counted.
  if (collectionRef === 'inventoryCheck') return { question: '盘点请直接说一共有几件' }
  const cells = countSpecs(specs) > 0 ? cellsOf(specs) : []
  if (specMode === 'multi' && cells.length === 0) {
    return { question: `第${ordinal}行有多个规格，请说规格` }
  }
  if (cells.length > 1 && !isEach) return { question: askWhetherEach(quantity) }
  const counted =
    cells.length > 0
      ? { matrixQuantities: cells.map((cell) => ({ ...cell, quantity })) }
      : { quantity }
  const goods = { lineRef, ...counted, unit }
  const tool = (['addSalesProduct', 'addProduct'] as const).find((name) =>
    page.toolNames.includes(name),
  )
  const split = cells.length > 0 && { specMode: 'multi' }
  if (tool) return invoke(tool, { attach: 'line', ...split, ...goods })
  return page.toolNames.includes('addExistingProduct')
    ? invoke('addExistingProduct', { ...collectionOf(page, 'addExistingProduct'), ...goods })
    : undefined
}

/** "清空", "清空换出" */
export function clearList(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const [isMeant, list] =
    /^(?:清空|全部(?:删掉|删除|不要|删)了?)(?:列表|商品)?(退[回货]|换[出货])?(?:列表|商品)?$/.exec(
      text,
    ) ?? []
  const button = page.operables.find(({ targetRef }) => targetRef === 'toolbar/clearCart')
  if (isMeant && button) return { step: { op: 'tap', targetRef: button.targetRef } }
  if (!isMeant || !page.toolNames.includes('clearCollection')) return undefined
  const meant = list ? readNamedList(`${list}清空`, page)?.page : page
  return meant && invoke('clearCollection', collectionOf(meant, 'clearCollection'))
}

function removeProduct({ name, lines }: NamedProduct, page: ScreenAgentPageSnapshot) {
  const [line, another] = lines
  if (another) return { question: `有多行${name}，请说删掉第几行` }
  return line && removeRefs([line.lineRef], page)
}

/** "一行和第二": the places between the first 第 and the last 行. */
function removeLines(said: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const ordinals = said.split(/行?[和、]第?/)
  const missing = ordinals.find((ordinal) => !lineAt(ordinal, page))
  if (missing) return { question: `没有第${missing}行` }
  return removeRefs(
    ordinals.flatMap((ordinal) => lineAt(ordinal, page) ?? []),
    page,
  )
}

function removeRefs(
  lineRefs: readonly string[],
  page: ScreenAgentPageSnapshot,
): Answer | undefined {
  if (page.toolNames.includes('removeLines')) {
    return invoke('removeLines', { ...collectionOf(page, 'removeLines'), lineRefs })
  }
  const [lineRef, another] = lineRefs
  if (another) return { question: '请一行一行地删' }
  const control = lineRef && findLineControl(lineRef, '/delete', page)
  return control ? { step: { op: 'tap', targetRef: control.targetRef } } : undefined
}

export function findLineControl(
  lineRef: string | undefined,
  part: string,
  { operables }: ScreenAgentPageSnapshot,
) {
  return operables.find(
    (operable) =>
      lineRef !== undefined && operable.lineRef === lineRef && operable.targetRef.endsWith(part),
  )
}

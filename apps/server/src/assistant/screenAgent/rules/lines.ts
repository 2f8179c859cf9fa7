/** Lines of the list, called by their place, and the list as a whole. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { readNumber } from '../spokenNumbers'
import { type Answer, collectionOf, invoke, lineAt, linesOf } from './answer'
import { type NamedProduct, readNamedProduct } from './namedProduct'

const PACK = '盒包箱手打袋捆扎'
const UNIT = `件个条双套只${PACK}`
const REMOVED = /^(?:把)?(?:删掉|删除|去掉|不要)第(.+?)行$/
const EACH = '(每个规格|每个|各)?'
const REMOVED_BY_NAME = /^(?:把)?(?:(?:删掉|删除|去掉|不要)(.+)|(.+?)(?:不要|删掉|去掉)了?)$/
const CHANGED = new RegExp(
  `^(?:第(.+?)行|全部|所有商品)(?:的?数量)?都?${EACH}(?:改成|改为|改|要)${EACH}(.+?)([${UNIT}]?)$`,
)
const ADDED = new RegExp(`^第(.+?)行再?(?:加|多)(.+?)([${UNIT}])$`)

/** "第一行改成五件", "全部改成两件", "删掉第三行" */
export function changeLine(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  // The other answer to "每个规格五件，还是合计五件？": nobody but the user knows how they divide.
  if (/^(?:一共|合计|总共)/.test(text)) return { question: '请说每个颜色尺码各几件' }
  const removed = REMOVED.exec(text)?.[1]
  if (removed) return removeLine(removed, page)
  const named = REMOVED_BY_NAME.exec(text)
  const product = named && readNamedProduct(named[1] ?? named[2] ?? '', page)
  if (product?.rest === '' && product.lines.length > 0) return removeProduct(product, page)
  const [, ordinal, eachBefore, eachBehind, said, unit] = CHANGED.exec(text) ?? []
  const quantity = readNumber(said)
  // "全部改成八十" may well be a price.
  const isCounted = ordinal || unit || text.includes('数量')
  if (quantity === undefined || !isCounted) return undefined
  const lineRef = ordinal && lineAt(ordinal, page)
  if (ordinal && !lineRef) return { question: `没有第${ordinal}行` }
  const isEach = Boolean(eachBefore ?? eachBehind)
  const meant = linesOf(page).filter((line) => !lineRef || line.lineRef === lineRef)
  const isSplit = meant.some(({ specMode }) => specMode === 'multi')
  const question = `每个规格${quantity}件，还是合计${quantity}件？`
  if (isSplit && !isEach) return { question }
  if (page.toolNames.includes('setLineQuantities')) {
    return invoke('setLineQuantities', {
      ...collectionOf(page, 'setLineQuantities'),
      target: lineRef ? { scope: 'lines', lineRefs: [lineRef] } : { scope: 'all' },
      quantityPlan: {
        kind: lineRef && !isEach ? 'set_single' : 'set_all',
        quantity,
        ...(unit && { unit: PACK.includes(unit) ? 'pack' : 'piece' }),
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

/** "第二行加三件" */
export function addToLine(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const [, ordinal = '', said, unit] = ADDED.exec(text) ?? []
  const quantity = readNumber(said)
  const line = linesOf(page).find(({ lineRef }) => lineRef === lineAt(ordinal, page))
  if (quantity === undefined) return undefined
  if (!line) return { question: `没有第${ordinal}行` }
  const { lineRef, specMode, collectionRef } = line
  if (specMode === 'multi') return { question: `第${ordinal}行分颜色尺码，请说货号和规格` }
  // What is said in a stocktake replaces what was counted.
  if (collectionRef === 'inventoryCheck') return { question: '盘点请直接说一共有几件' }
  const goods = { lineRef, quantity, unit }
  const tool = (['addSalesProduct', 'addProduct'] as const).find((name) =>
    page.toolNames.includes(name),
  )
  if (tool) return invoke(tool, { attach: 'line', ...goods })
  return page.toolNames.includes('addExistingProduct')
    ? invoke('addExistingProduct', { ...collectionOf(page, 'addExistingProduct'), ...goods })
    : undefined
}

/** "清空" */
export function clearList(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const isMeant = /^(?:清空|全部(?:删掉|删除|不要))(?:列表|商品)?$/.test(text)
  return isMeant && page.toolNames.includes('clearCollection')
    ? invoke('clearCollection', collectionOf(page, 'clearCollection'))
    : undefined
}

function removeProduct({ name, lines }: NamedProduct, page: ScreenAgentPageSnapshot) {
  const [line, another] = lines
  if (another) return { question: `有多行${name}，请说删掉第几行` }
  return line && removeRef(line.lineRef, page)
}

function removeLine(ordinal: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const lineRef = lineAt(ordinal, page)
  return lineRef ? removeRef(lineRef, page) : { question: `没有第${ordinal}行` }
}

function removeRef(lineRef: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  if (page.toolNames.includes('removeLines')) {
    return invoke('removeLines', { ...collectionOf(page, 'removeLines'), lineRefs: [lineRef] })
  }
  const control = findLineControl(lineRef, '/delete', page)
  return control && { step: { op: 'tap', targetRef: control.targetRef } }
}

function findLineControl(lineRef: string, part: string, { operables }: ScreenAgentPageSnapshot) {
  return operables.find(
    (operable) => operable.lineRef === lineRef && operable.targetRef.endsWith(part),
  )
}

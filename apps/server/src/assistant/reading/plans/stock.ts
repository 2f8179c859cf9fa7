/** Quantities that come from the books: of a stocktake's beginning, or of the shop that sends goods. */

import { cellsOf } from '../cells'
import type { Page } from '../page'
import type { Group } from '../parts/parts'
import { type Answer, ask, invokeOnList } from './answer'
import { withCounts } from './counted'
import { heldCells } from './held'
import type { ProductLine } from './lines'

/** "第二行恢复账面", "按库存填数量" */
export function countByBooks(
  { deed, specs }: Group,
  lines: readonly ProductLine[] | undefined,
  page: Page,
): Answer {
  const target = lines
    ? { scope: 'lines', lineRefs: lines.map(({ lineRef }) => lineRef) }
    : { scope: 'all' }
  const cells = cellsOf(specs)
  if (deed === 'restore') {
    // "墨绿的不盘了": in each of its sizes
    const held = (lines ?? []).flatMap((line) => heldCells(withCounts(line, page), specs))
    const all = held.map(({ axis1Value, axis2Value }) => ({ axis1Value, axis2Value }))
    const named = cells.length > 0 && { cells: all.length > 0 ? all : cells }
    return invokeOnList(page, 'restoreInventoryCheckBookQuantities', { target, ...named })
  }
  if (cells.length > 0) return ask('按库存填写的是整款商品，请只说货号')
  return invokeOnList(page, 'fillTransferQuantitiesFromStock', { target })
}

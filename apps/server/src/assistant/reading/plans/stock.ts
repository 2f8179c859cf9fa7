/** Quantities that come from the books: of a stocktake's beginning, or of the shop that sends goods. */

import { cellsOf } from '../cells'
import type { Page } from '../page'
import type { Group } from '../parts'
import { type Answer, ask, invokeOnList } from './answer'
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
    const named = cells.length > 0 && { cells }
    return invokeOnList(page, 'restoreInventoryCheckBookQuantities', { target, ...named })
  }
  if (cells.length > 0) return ask('按库存填写的是整款商品，请只说货号')
  return invokeOnList(page, 'fillTransferQuantitiesFromStock', { target })
}

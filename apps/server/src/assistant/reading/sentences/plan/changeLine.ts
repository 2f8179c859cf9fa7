/** What is changed of one line. */

import type { ChangeWish, Goods } from '../wishes'
import { askWhichCell } from './askWhich'
import { changeCount, removeFrom, swapCells } from './changeCounts'
import { changePrice } from './changePrice'
import { nameCell } from './configure'
import { findCells, type Line } from './lines'
import { type Answer, invoke, type Screen } from './screen'

interface LineChange extends Pick<ChangeWish, 'change' | 'specs' | 'from'> {
  readonly of?: Goods | undefined
}

export function changeLine(
  line: Line,
  { change, specs, of, from }: LineChange,
  screen: Screen,
): Answer {
  const { lineRef, collectionRef } = line
  const range = { collectionRef, target: { scope: 'lines', lineRefs: [lineRef] } }
  const cells = specs.length > 0 ? findCells(line, specs).map(nameCell) : undefined
  switch (change.kind) {
    case 'remove': {
      // On a stocktake, what isn't counted is as it is in the books.
      const isUncounted = screen.screenId === 'inventoryCheck' && specs.length > 0
      return isUncounted
        ? changeLine(line, { change: { kind: 'restore' }, specs, from }, screen)
        : removeFrom(line, specs, screen)
    }
    case 'restore':
      return [invoke('restoreInventoryCheckBookQuantities', { ...range, cells })]
    case 'fill':
      return [invoke('fillTransferQuantitiesFromStock', range)]
    case 'match': {
      const { goods, count } = change
      const productCode = goods.number ?? goods.name
      return [invoke('rematchOcrProduct', { lineRef, productCode, quantity: count?.quantity })]
    }
    case 'price':
      return changePrice(line, change, specs, screen)
    case 'swap':
      return swapCells(line, specs, change, screen)
    default:
      return changeCount(line, change, specs, screen) ?? askWhichCell(line, { of, from }, screen)
  }
}

/** What is changed of one line. */

import type { ChangeWish, Goods } from '../wishes'
import { askWhichCell } from './askWhich'
import { changeCount, removeFrom, swapCells } from './changeCounts'
import { changePrice } from './changePrice'
import { restoreBooks } from './configure'
import { findCells, type Line } from './lines'
import { type Answer, invoke, type Screen } from './screen'

type LineChange = Pick<ChangeWish, 'change' | 'specs' | 'from'> &
  Partial<Pick<ChangeWish, 'isAll'>> & { readonly of?: Goods | undefined }

export function changeLine(
  line: Line,
  { change, specs, of, from, isAll = false }: LineChange,
  screen: Screen,
): Answer {
  const { lineRef, collectionRef } = line
  const range = { collectionRef, target: { scope: 'lines', lineRefs: [lineRef] } }
  switch (change.kind) {
    case 'remove':
      return removeFrom(line, specs, screen)
    case 'restore':
      return [restoreBooks(line, specs.length > 0 ? findCells(line, specs) : undefined)]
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
      return swapCells(line, { specs, isAll }, change, screen)
    default:
      return changeCount(line, change, specs, screen) ?? askWhichCell(line, { of, from }, screen)
  }
}

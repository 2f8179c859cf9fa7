/** "豆绿L三件，藏青L也退三件", where three green ones stand: only the others come. */

import type { Page } from '../page'
import type { Part } from '../parts/parts'
import { heldCells } from './held'
import { findProduct, linesOf } from './lines'

export function keepToldAgain(part: Part, page: Page): Part {
  if (part.kind !== 'goods' || part.groups.length < 2) return part
  const { of, groups } = part
  const lines = of?.kind === 'product' ? findProduct(of, page) : linesOf(page)
  const isPlain = groups.every(({ deed, count, specs, isAdded, isEach }) => {
    return deed === 'add' && count && specs.length > 0 && !isAdded && !isEach
  })
  // The cells are gathered over all lines that fit, so a colour and size found on two lines counts
  // as unclear.
  const held = groups.map(({ specs }) => lines.flatMap((line) => heldCells(line, specs)))
  const isSame = held.map(([cell, another], at) => {
    return !another && cell?.quantity === groups[at]?.count?.quantity
  })
  // Each group either repeats exactly what stands there or isn't there at all. Green L said as
  // three where two stand is neither, and the part stays as it was.
  const isClear =
    isSame.includes(true) && held.every(({ length }, at) => isSame[at] || length === 0)
  // At least one group has to be new; if all are repeated, nothing is marked.
  if (!isPlain || !isClear || !isSame.includes(false)) return part
  return {
    ...part,
    groups: groups.map((group, at) => (isSame[at] ? { ...group, says: 'enough' } : group)),
  }
}

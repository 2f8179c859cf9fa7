/** What a line of the screen holds of the colours and sizes that were said. */

import { isSameSpecValue } from '@corvane/shared/recognition'
import { cellsOf } from '../cells'
import type { Specs } from '../parts'
import { type CellName, denominationOf } from '../pieces'
import type { ProductLine } from './lines'

type HeldCell = NonNullable<ProductLine['cells']>[number]

/** 黑 and 黑色 are one colour; a colour without a size means all sizes. */
export function heldCells(
  { cells = [] }: ProductLine,
  specs: readonly Specs[],
): readonly HeldCell[] {
  const said = cellsOf(specs)
  return cells.filter((cell) => said.length === 0 || said.some((name) => isOf(cell, name)))
}

function isOf({ axis1Value: color, axis2Value: size }: HeldCell, said: CellName): boolean {
  return (
    (said.axis1Value === undefined || isSameSpecValue(said.axis1Value, color, 'color')) &&
    (said.axis2Value === undefined || isSameSpecValue(said.axis2Value, size, 'size'))
  )
}

/** In the unit that was said. Undefined where nobody knows what a box holds. */
export function countInUnit(
  pieces: number | undefined,
  unit: string | undefined,
  packRatio?: number,
) {
  if (pieces === undefined || !unit || denominationOf(unit) === 'piece') return pieces
  return packRatio && pieces / packRatio
}

/** Undefined where the device doesn't tell. */
export function countHeld(line: ProductLine, specs: readonly Specs[]): number | undefined {
  if (specs.length === 0 || line.quantity === undefined) return line.quantity
  return heldCells(line, specs).reduce((sum, { quantity }) => sum + quantity, 0)
}

export function specsOf({ axis1Value, axis2Value }: CellName): Specs {
  return {
    first: 'colors',
    colors: axis1Value ? [axis1Value] : [],
    sizes: axis2Value ? [axis2Value] : [],
  }
}

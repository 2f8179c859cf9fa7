/** What a line of the screen holds of the colours and sizes that were said. */

import { safeSubtract, sumLineAmounts } from '@corvane/shared/money'
import { isSameSpecValue } from '@corvane/shared/recognition'
import { cellsOf } from '../cells'
import type { Page } from '../page'
import type { Specs } from '../parts/parts'
import { type CellName, denominationOf } from '../pieces'
import { linesOf, type ProductLine } from './lines'

type HeldCell = NonNullable<ProductLine['cells']>[number]

/** 黑 and 黑色 are one colour; a colour without a size means all sizes. */
export function heldCells(
  { cells = [] }: Pick<ProductLine, 'cells'>,
  specs: readonly Specs[],
): readonly HeldCell[] {
  const said = cellsOf(specs)
  if (said.length === 0) return cells
  const colors = [...new Set(cells.map(({ axis1Value }) => axis1Value))]
  const named = said.map(({ axis1Value, ...size }) => {
    return axis1Value === undefined ? size : { ...size, axis1Value: findShade(axis1Value, colors) }
  })
  return cells.filter((cell) => named.some((name) => isOf(cell, name)))
}

/** "红的", where only 酒红 stands there */
export function findShade(said: string, colors: readonly string[]): string {
  const isHeld = colors.some((color) => isSameSpecValue(said, color, 'color'))
  const plain = said.replace(/色$/, '')
  if (isHeld || plain.length !== 1) return said
  const [shade, another] = colors.filter((color) => color.replace(/色$/, '').endsWith(plain))
  return another ? said : (shade ?? said)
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

/** What the goods on these lines come to, in yuan. */
export function amountOf(lines: readonly ProductLine[]): number {
  return sumLineAmounts(lines.map(({ quantity = 0, unitPrice = 0 }) => ({ quantity, unitPrice })))
}

export function countPieces(lines: readonly Pick<ProductLine, 'quantity'>[]): number {
  return lines.reduce((sum, { quantity = 0 }) => sum + quantity, 0)
}

/** What the document comes to, with what was taken off it. */
export function readPayable(page: Page): number {
  return safeSubtract(amountOf(linesOf(page)), readControl('/discount', page))
}

/** Less can be asked for the whole document than its goods come to. */
export function hasTotal({ operables }: Page): boolean {
  return operables.some(({ targetRef }) => targetRef.endsWith('/total'))
}

/** Nothing stands in an empty field. */
export function readControl(targetRef: string, { operables }: Page): number {
  const control = operables.find((each) => each.targetRef.endsWith(targetRef))
  return typeof control?.value === 'number' ? control.value : 0
}

/** Something was taken off the whole document: what its goods come to is less than their prices. */
export function isLowered(page: Page): boolean {
  return readControl('/discount', page) > 0
}

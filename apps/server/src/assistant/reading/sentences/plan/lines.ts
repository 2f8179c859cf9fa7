/** The lines of the screen, and what stands on them. */

import type { ScreenAgentCollectionRef, ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { isSameSpecValue } from '@corvane/shared/recognition'
import { isCalled, type ProductWords, readProductCode, type ShopWords } from '../../words/words'
import type { Goods, GoodsWord, Specs } from '../wishes'

export type Line = NonNullable<ScreenAgentPageSnapshot['context']['productLines']>[number]

export interface Cell {
  readonly axis1Value?: string | undefined
  readonly axis2Value?: string | undefined
}

export interface CountedCell extends Cell {
  readonly quantity?: number | undefined
}

/** All of the list where no goods are named. */
export function findLines(
  goods: Goods | undefined,
  { context }: ScreenAgentPageSnapshot,
  list: ScreenAgentCollectionRef | undefined,
): readonly Line[] {
  const lines = (context.productLines ?? [])
    .filter(({ collectionRef }) => !list || collectionRef === list)
    .map((line) => withCounted(line, context))
  if (goods?.kind !== 'place') return lines.filter((line) => !goods || isMeant(line, goods))
  const { place } = goods
  // Of a slip some rows may be left out: there each says which place it has.
  const isNumbered = lines.some(({ label = '' }) => /^第\d+行/.test(label))
  if (isNumbered) return lines.filter(({ label = '' }) => label.startsWith(`第${place}行`))
  return place < 0 ? lines.slice(-1) : lines.slice(place - 1, place)
}

/** Of all colours and sizes in the books a stocktake says which were counted: only those stand there. */
function withCounted(line: Line, context: ScreenAgentPageSnapshot['context']): Line {
  const counts = 'counts' in context ? context.counts : undefined
  const counted = counts?.find(({ lineRef }) => lineRef === line.lineRef)
  const cells = counted?.cells?.flatMap(({ isCounted, actualQuantity: quantity, ...cell }) =>
    isCounted ? { ...cell, quantity } : [],
  )
  return { ...line, quantity: counted?.actualQuantity ?? line.quantity, ...(cells && { cells }) }
}

/** "26006气质格纹套头衫", without its place. */
export function nameLine({ label = '' }: Line, separator = ''): string {
  return label.replace(/^第\d+行\s*/, '').replace('/', separator)
}

/** New goods are often written in one: "T88短裤". */
export function readLabel(line: Line): ProductWords {
  const code = nameLine(line, '/').toUpperCase()
  return readProductCode(code.replace(/^([A-Z\d-]*\d[A-Z\d-]*)(?=[\u4e00-\u9fff])/, '$1/'))
}

/** As steps name them: by number, by name, or by both. */
export function findNamed(said: unknown, { products }: ShopWords): ProductWords | undefined {
  return products.find(({ number, name }) => [number + name, number || name].includes(`${said}`))
}

/** As the shop has it. Nothing for new goods. */
export function findKnown(line: Line, { products }: ShopWords): ProductWords | undefined {
  const { number } = readLabel(line)
  return products.find((product) => number !== '' && product.number === number)
}

function isMeant(line: Line, { number, name = '' }: GoodsWord): boolean {
  const known = readLabel(line)
  return number ? known.number === number : isCalled(known, name)
}

/** A slip has fields for what other screens have tools for. */
export function findField(
  { lineRef }: Line,
  part: 'price' | 'qty' | 'delete',
  { operables }: ScreenAgentPageSnapshot,
) {
  return operables.find((each) => each.lineRef === lineRef && each.targetRef.endsWith(`/${part}`))
}

export function cellsOf(specs: readonly Specs[]): readonly Cell[] {
  return specs.flatMap(({ colors, sizes }) =>
    (colors.length > 0 ? colors : [undefined]).flatMap((axis1Value) =>
      (sizes.length > 0 ? sizes : [undefined]).map((axis2Value) => ({ axis1Value, axis2Value })),
    ),
  )
}

/** As far as anybody has looked. */
export function comesIn({ colors, sizes }: ProductWords, cells: readonly Cell[]): boolean {
  const isOf = (name = '', names: readonly string[] = [name]) => name === '' || names.includes(name)
  return cells.every((cell) => isOf(cell.axis1Value, colors) && isOf(cell.axis2Value, sizes))
}

/** What the line has of these colours and sizes; of all, where none were said. */
export function heldCells({ cells = [] }: Line, specs: readonly Specs[]) {
  const said = cellsOf(specs)
  return cells.filter((cell) => said.length === 0 || said.some((each) => isIn(cell, each)))
}

/** How many there are of these colours and sizes, or of all. */
export function countHeld(line: Line, specs: readonly Specs[]): number | undefined {
  const cells = heldCells(line, specs)
  return cells.length > 0 ? cells.reduce((sum, { quantity }) => sum + quantity, 0) : line.quantity
}

export function countAll(lines: readonly Line[]): number {
  return lines.reduce((sum, { quantity = 0 }) => sum + quantity, 0)
}

/** "黑色L再加一件" is of the goods that have it, if any do. */
export function narrow(lines: readonly Line[], specs: readonly Specs[]): readonly Line[] {
  const held = lines.filter((line) => specs.length > 0 && heldCells(line, specs).length > 0)
  return held.length > 0 ? held : lines
}

/** "L" is the 酒红L of the line, where it has no other in that size. */
export function findCells(line: Line, specs: readonly Specs[]): readonly Cell[] {
  return cellsOf(specs).map((cell) => {
    const [held, another] = heldCells(line, specsOf(cell))
    return held && !another ? held : cell
  })
}

export function isIn(cell: Cell, said: Cell): boolean {
  const isSame = (axis: keyof Cell, kind: 'color' | 'size') =>
    said[axis] === undefined || isSameSpecValue(said[axis], cell[axis] ?? '', kind)
  return isSame('axis1Value', 'color') && isSame('axis2Value', 'size')
}

export function specsOf({ axis1Value, axis2Value }: Cell): readonly Specs[] {
  const colors = axis1Value ? [axis1Value] : []
  const sizes = axis2Value ? [axis2Value] : []
  return colors.length + sizes.length > 0 ? [{ colors, sizes }] : []
}

/** The only colour and the only size that stand there: "再来一件L" is of the same colour, and "L各八件" of each. */
export function specsInCommon({ cells = [] }: Line, isOfEach: boolean, to?: Specs): Specs {
  const valuesOf = (axis: keyof Cell, said: readonly string[] = []) => {
    const values = new Set(said.length > 0 ? said : cells.flatMap((cell) => cell[axis] ?? []))
    return isOfEach || values.size === 1 ? [...values] : []
  }
  return { colors: valuesOf('axis1Value', to?.colors), sizes: valuesOf('axis2Value', to?.sizes) }
}

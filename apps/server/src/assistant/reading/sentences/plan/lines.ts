/** Which goods are meant: lines of the screen, with what stands on them, and products of the shop. */

import { lineAmount, safeAdd } from '@corvane/shared/money'
import { isSameSpecValue } from '@corvane/shared/recognition'
import type { PlainRecord } from '@corvane/shared/records'
import type { Known, ProductWords, ShopWords } from '../../words/words'
import { isCalled, readProductCode } from '../../words/words'
import type { Goods, GoodsWish, GoodsWord, Group, Specs } from '../wishes'
import { type Doubt, hasTool, type Line, type Screen, textOf } from './screen'

export type Cell = Readonly<Partial<Record<'axis1Value' | 'axis2Value', string | undefined>>>

export type CountedCell = Cell & { readonly quantity?: number | undefined }

/** All of the list where no goods are named. */
export function findLines(screen: Screen, goods?: Goods, list?: string): readonly Line[] {
  const lines = screen.lines.filter(({ collectionRef }) => !list || collectionRef === list)
  if (!goods) return lines
  if (goods.kind === 'goods') return lines.filter((line) => isMeant(readLabel(line), goods))
  if (goods.place < 0) return lines.slice(-1)
  // Of a slip some rows may be left out: there each says which place it has.
  const placeOf = ({ label = '' }: Line) => /^第(\d+)行/.exec(label)?.[1]
  return lines.filter((line, index) => Number(placeOf(line) ?? index + 1) === goods.place)
}

/** Of all colours and sizes in the books a stocktake says which were counted: only those stand there. */
export function withCounted(line: Line, context: Screen['page']['context'], shop: ShopWords): Line {
  const counts = 'counts' in context ? context.counts : undefined
  const counted = counts?.find(({ lineRef }) => lineRef === line.lineRef)
  const cells = counted?.cells?.flatMap(({ isCounted, actualQuantity: quantity, ...cell }) =>
    isCounted ? { ...cell, quantity } : [],
  )
  const packRatio = line.packRatio ?? (counts && findKnown(line, shop)?.packRatio)
  const quantity = counted?.actualQuantity ?? line.quantity
  return { ...line, packRatio, quantity, ...(cells && { cells }) }
}

/** "26006气质格纹套头衫", without its place. */
export function nameLine({ label = '' }: Pick<Line, 'label'>, separator = ''): string {
  return label.replace(/^第\d+行\s*/, '').replace('/', separator)
}

/** New goods are often written in one: "T88短裤". */
export function readLabel(line: Pick<Line, 'label'>): ProductWords {
  const code = nameLine(line, '/').toUpperCase()
  return readProductCode(code.replace(/^([A-Z\d-]*\d[A-Z\d-]*?)(?=T恤|[\u4e00-\u9fff])/, '$1/'))
}

/** As steps name them: by number, by name, or by both. */
export function findNamed(said: unknown, { products }: ShopWords): Known {
  const isNamed = ({ number, name }: ProductWords) =>
    [number + name, number || name].includes(`${said}`)
  const [called, another] = products.filter((each) => isCalled(each, `${said}`))
  return products.find(isNamed) ?? (another ? undefined : called)
}

/** Nothing for goods that are new to the shop. */
export function findNumber(number: string | undefined, { products }: ShopWords): Known {
  return products.find((product) => number && product.number === number)
}

export function findKnown(line: Line, shop: ShopWords): Known {
  return findNumber(readLabel(line).number, shop)
}

export function isMeant(goods: Omit<GoodsWord, 'kind'>, { number, name = '' }: GoodsWord): boolean {
  return number ? goods.number === number : isCalled({ name: goods.name ?? '' }, name)
}

export function cellsOf(specs: readonly Specs[]): readonly Cell[] {
  return specs.flatMap(({ colors, sizes }) =>
    (colors.length > 0 ? colors : [undefined]).flatMap((axis1Value) =>
      (sizes.length > 0 ? sizes : [undefined]).map((axis2Value) => ({ axis1Value, axis2Value })),
    ),
  )
}

/** As far as anybody has looked. Where goods come in none, a sale may still register some. */
export function comesIn({ colors, sizes }: ProductWords, cells: readonly PlainRecord[]) {
  const isOf = (name: unknown, names: readonly unknown[] = []) =>
    !name || !names[0] || names.includes(name)
  return cells.every((cell) => isOf(cell.axis1Value, colors) && isOf(cell.axis2Value, sizes))
}

/** What the line has of these colours and sizes; of all, where none were said. */
export function heldCells({ cells = [] }: Line, specs: readonly Specs[]) {
  const said = cellsOf(specs)
  return cells.filter((cell) => said.length === 0 || said.some((each) => isIn(cell, each)))
}

export function countHeld(line: Line, specs: readonly Specs[]): number | undefined {
  return line.cells?.[0] ? countAll(heldCells(line, specs)) : line.quantity
}

export function countAll(counted: readonly Pick<CountedCell, 'quantity'>[]): number {
  return counted.reduce((sum, { quantity = 0 }) => sum + quantity, 0)
}

export function amountOf(lines: readonly Pick<Line, 'quantity' | 'unitPrice'>[]): number {
  return safeAdd(...lines.map(({ quantity = 0, unitPrice = 0 }) => lineAmount(unitPrice, quantity)))
}

/** "黑色L再加一件" is of the goods that have it, if any do. */
export function narrow(lines: readonly Line[], specs: readonly Specs[]): readonly Line[] {
  const held = lines.filter((line) => specs.length > 0 && heldCells(line, specs).length > 0)
  return held.length > 0 ? held : lines
}

/** 来, 卖 and 记 bring more of them. */
export function isWanted({ verb }: GoodsWish, screen: Screen): boolean {
  return /(?:[要拿]|给[她他])$/.test(textOf(screen, verb?.from, verb?.to))
}

export function isIn(cell: PlainRecord, said: PlainRecord): boolean {
  const isSame = (axis: keyof Cell, kind: 'color' | 'size') =>
    said[axis] === undefined || isSameSpecValue(`${said[axis]}`, `${cell[axis] ?? ''}`, kind)
  return isSame('axis1Value', 'color') && isSame('axis2Value', 'size')
}

export function specsOf({ axis1Value, axis2Value }: Cell): readonly Specs[] {
  const colors = axis1Value ? [axis1Value] : []
  const sizes = axis2Value ? [axis2Value] : []
  return colors.length + sizes.length > 0 ? [{ colors, sizes }] : []
}

/** What stands there, as if somebody had said it. */
export function groupsOf({ cells = [], quantity = 1 }: Line): readonly Group[] {
  const counted: readonly CountedCell[] = cells[0] ? cells : [{ quantity }]
  return counted.map((cell) => {
    const count = { kind: 'count', unit: '件', quantity: cell.quantity ?? 1, ...UNSAID } as const
    return { specs: specsOf(cell), count, deed: 'also', isApart: false, prices: [] }
  })
}

export const UNSAID = { text: '', from: 0, to: 0 }

/** The only colour and the only size that stand there: "再来一件L" is of the same colour, and "L各八件" of each. */
export function specsInCommon(line: Line, { of, deed, groups, changed: to }: GoodsWish) {
  const said = groups.flatMap(({ specs }) => specs)
  // "拿26011的L" may be of any colour.
  if (of && said[0] && deed !== 'more' && deed !== 'also') return undefined
  // "M、L各两件" are no more than two.
  const isOfEach = groups[0]?.each && cellsOf(said).length === 1
  // "鹅黄的再来一条", of which only M stands there; "M三件" may be of the colour that is counted now.
  const own = deed === 'more' ? heldCells(line, said) : []
  const cells = own.length > 0 ? own : (line.cells ?? [])
  const valuesOf = (axis: keyof Cell, after: readonly string[] = []) => {
    const values = new Set(after.length > 0 ? after : cells.flatMap((cell) => cell[axis] ?? []))
    return isOfEach || values.size === 1 ? [...values] : []
  }
  return { colors: valuesOf('axis1Value', to?.colors), sizes: valuesOf('axis2Value', to?.sizes) }
}

/** Known is nothing for goods that the shop doesn't have, and for a name that several have: a sale lets the user choose. */
export type Identity = Exclude<ReturnType<typeof identify>, Doubt>

export function identify({ number = '', name = '' }: GoodsWord, wish: GoodsWish, screen: Screen) {
  const { products } = screen.shop
  if (number !== '') {
    const known = findNumber(number, screen.shop)
    if (known && !isCalled(known, name))
      return { question: `${number}是${known.name}，不是${name}` }
    const others = products.filter((each) => each !== known && each.number.includes(number))
    if (!known && others[0] && /^\d{1,3}$/.test(number)) return askWhich(others, wish)
    // 168 is a part of 26168, too: the name says which. Of a number alone a digit may be wrong, and the device asks.
    return { number, name: known && (name || others[0]) ? known.name : name, known }
  }
  const called = products.filter((product) => isCalled(product, name))
  const isNew = hasTool(screen, 'addProduct')
  const cells = cellsOf(wish.groups.flatMap(({ specs }) => specs))
  // A purchase may bring other colours.
  const fitting = called.filter((each) => !isNew && comesIn(each, cells))
  const meant = fitting.length > 0 ? fitting : called
  const [known, another] = meant
  if (!known) return { number, name }
  if (!another) return { number: known.number, name: known.number ? '' : known.name, known }
  // A purchase would take the name for that of new goods, and others find whole names only: no T恤.
  const isFound =
    /\W{2}/.test(name) && called.every((each) => each.name.toUpperCase().includes(name))
  return isFound && !isNew ? { number, name } : askWhich(meant, wish)
}

/** With each colour and size that stands there, behind the name of the goods. */
export function askWhichCell({ cells = [], ...line }: Line, { of, from }: Place): Doubt {
  const words = cells.map(({ axis1Value = '', axis2Value = '' }) => axis1Value + axis2Value)
  return { question: `${nameLine(line)}有多个规格，请说颜色和尺码`, words, from: of?.to ?? from }
}

/** With each of the goods that may be meant in the place of the name that was said, or ahead of what was said without one. */
export function askWhich(meant: readonly (Line | ProductWords)[], { of, from }: Place): Doubt {
  const words = meant.map((each) => ('lineRef' in each ? nameLine(each) : each.number + each.name))
  return { question: '说的是哪款商品？', words, from: of?.from ?? from, to: of?.to ?? from }
}

type Place = Pick<GoodsWish, 'of' | 'from'>

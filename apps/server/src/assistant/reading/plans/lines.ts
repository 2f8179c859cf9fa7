/** The lines of the list that is shown, and which of them a part of a sentence speaks of. */

import type { GoodsBefore } from '../before'
import { activeList, type Page } from '../page'
import type { GoodsPart, NamedGoods, Place } from '../parts/parts'
import { isCalled, type ProductWords, readProductCode } from '../words/words'

export type ProductLine = NonNullable<Page['context']['productLines']>[number]

export function linesOf(page: Page): readonly ProductLine[] {
  const { productLines = [] } = page.context
  const list = activeList(page)
  return list ? productLines.filter(({ collectionRef }) => collectionRef === list) : productLines
}

/** Only goods of one colour and size stand there. */
export function isOneCell(page: Page): boolean {
  const [line, another] = linesOf(page)
  return !another && line?.cells?.length === 1
}

/** Where the page leaves some out, each of the others says which place it has before the user's eyes. */
function placeOf(line: ProductLine, lines: readonly ProductLine[]): number {
  const written = /^第(\d+)行/.exec(line.label ?? '')?.[1]
  return written ? Number(written) : lines.indexOf(line) + 1
}

/** A text says which is missing. */
export function findPlaces(places: readonly Place[], page: Page): readonly ProductLine[] | string {
  const lines = linesOf(page)
  const found: ProductLine[] = []
  for (const { place, text } of places) {
    const line = place < 0 ? lines.at(-1) : lines.find((each) => placeOf(each, lines) === place)
    if (!line) return `没有${text}`
    found.push(line)
  }
  return found
}

/** 2001 is a part of B2001, and 衬衫 of 条纹衬衫, but rather than of 衬衫裙; whose number or name it is as a whole comes first. */
export function findProduct(named: NamedGoods, page: Page): readonly ProductLine[] {
  const lines = linesOf(page)
  const whole = lines.filter((line) => isNamed(named, line, 'whole'))
  if (whole.length > 0) return whole
  const partly = lines.filter((line) => isNamed(named, line, 'partly'))
  const kind = kindOf(named.name ?? '')
  const ofKind = partly.filter((line) => kind && kindOf(readLabel(line).name) === kind)
  return ofKind.length > 0 ? ofKind : partly
}

export function readLabel({ label = '' }: ProductLine): ProductWords {
  return readProductCode(label.replace(/^第\d+行\s*/, '').toUpperCase())
}

function isNamed(
  { number, name = '' }: NamedGoods,
  line: ProductLine,
  how: 'whole' | 'partly',
): boolean {
  const known = readLabel(line)
  if (how === 'whole') return number ? known.number === number : known.name === name
  // "37那件"
  if (number?.length === 2) return known.number.length > 3 && known.number.endsWith(number)
  if (number) return number.length > 2 && known.number.includes(number)
  return isCalled(known.name, name)
}

export function nameOf({ number = '', name = '' }: Omit<NamedGoods, 'kind'>): string {
  return number + name
}

/** Whether a plan means the goods of this line by its code: their number, or their number and name. */
export function hasCode(line: ProductLine, code: unknown): boolean {
  const known = readLabel(line)
  const said = String(code).toUpperCase()
  return said === known.number || said === nameOf(known)
}

/** Whether the goods of the last sentence stand there. */
export function isOfLine({ lineRef, name = '' }: GoodsBefore, line: ProductLine): boolean {
  if (lineRef) return line.lineRef === lineRef
  const { number, name: title } = readProductCode(name)
  // Who was found by a part of its name was added so.
  const how = number ? 'whole' : 'partly'
  return name !== '' && isNamed({ kind: 'product', number, name: title }, line, how)
}

/** The control of a line: "/qty", "/price" or "/delete". */
export function findLineControl(lineRef: string, part: string, { operables }: Page) {
  return operables.find((each) => each.lineRef === lineRef && each.targetRef.endsWith(part))
}

/** Of all that stands on the screen, in any list. */
export function numbersOn({ context: { productLines = [] } }: Page): readonly string[] {
  return productLines.flatMap((line) => readLabel(line).number || [])
}

/** What is worn on top, by what nobody mixes up; each is sold under several names. */
const SORTS = [
  /衬[衫衣](?!裙)/,
  /毛衣|毛衫|针织衫|套头衫|开衫/,
  /T恤|短袖/i,
  /大衣|风衣|外套|西装(?!裤)|夹克|袄|羽绒/,
]
const sortOf = (name: string): number => SORTS.findIndex((sort) => sort.test(name))

/** "大衣四百二", of the only coat that stands there, whatever the shop calls it; but no shirt is a 毛衣. */
export function findKind(name: string, page: Page): readonly ProductLine[] {
  const alike = findAlike(name, page)
  const kind = kindOf(name)
  const lines = linesOf(page).filter((line) => {
    const { name: title } = readLabel(line)
    return kindOf(title) === kind && (sortOf(name) < 0 || sortOf(title) < 0)
  })
  return alike.length > 0 ? alike : kind && lines.length === 1 ? lines : []
}

/** "毛衣打八折", of the only 套头衫 */
function findAlike(name: string, page: Page): readonly ProductLine[] {
  const sort = sortOf(name)
  const lines = linesOf(page).filter((line) => sort >= 0 && sortOf(readLabel(line).name) === sort)
  return lines.length === 1 ? lines : []
}

/** What is said of goods by another name, where it wants no more of them: "外套打九折", beside a shirt, may be about one that isn't there yet. */
export function findOtherwiseCalled({ of, groups }: GoodsPart, page: Page): readonly ProductLine[] {
  const name = of?.kind === 'product' && !of.number ? of.name : undefined
  const isPriceOnly = groups.every(({ count, specs, prices, deed }) => {
    return !count && specs.length === 0 && deed === 'add' && prices.price
  })
  const isChange = groups.some(({ deed }) => ['set', 'remove', 'less'].includes(deed))
  if (!name || groups.length === 0 || !(isPriceOnly || isChange)) return []
  const isRelative = groups.some(({ deed, prices: { price } }) => {
    return deed === 'less' || (price && price.kind !== 'set')
  })
  return isRelative ? findAlike(name, page) : findKind(name, page)
}

/** Nothing for a name that may be of anything. */
export function kindOf(name: string): string | undefined {
  const [, kind] = /([裤裙包鞋靴袜帽衣衫恤服套褂袄])子?$/.exec(name) ?? []
  return kind && /[衣衫恤服套褂袄]/.test(kind) ? '衣' : kind
}

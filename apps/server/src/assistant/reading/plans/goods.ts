/** What is to be done with the goods of a sentence: they come in, change, or go. */

import type { GoodsBefore } from '../before'
import { isExchange, isForm, isSlip, isStocktake, type Page, showList } from '../page'
import type { GoodsPart, Group } from '../parts'
import { readProductCode } from '../words'
import { addGoods, addToLine } from './add'
import { type Answer, ask, hasTool } from './answer'
import { changeGoods, draftOf, type Target } from './change'
import { findPlaces, findProduct, linesOf, nameOf, type ProductLine } from './lines'
import { changePrices, removeLines, setQuantities } from './several'
import { changeRow } from './slip'
import { countByBooks } from './stock'

export interface Context {
  readonly page: Page
  /** The goods of the last sentence. */
  readonly before: GoodsBefore | undefined
  /** Of all goods in the sentence: one piece is meant where nobody says how many. */
  readonly isAlone: boolean
  /** The words of the part. */
  readonly said: string
}

export function planGoods(part: GoodsPart, context: Context): readonly Answer[] {
  const page = showList(context.page, part.list)
  if (isForm(page)) return changeGoods(part, draftOf(page), page)
  const { of } = part
  if (!of) return continueGoods(part, { ...context, page })
  if (of.kind === 'product') return planProduct(part, findProduct(of, page), { ...context, page })
  const lines = of.kind === 'all' ? undefined : findPlaces(of.places, page)
  if (typeof lines === 'string') return [ask(lines)]
  return planLines(part, lines, { ...context, page })
}

const ADDING: readonly Group['deed'][] = ['add', 'more']

/** Goods of their own come in by their name, also where a line has them already. */
function isAddition({ count, deed, specs, prices, isAdded }: Group): boolean {
  if (!ADDING.includes(deed)) return false
  const isPriced = Object.keys(prices).length > 0
  return count !== undefined || (specs.length > 0 && !isAdded && !isPriced)
}

function planProduct(
  part: GoodsPart,
  lines: readonly ProductLine[],
  context: Context,
): readonly Answer[] {
  const { page, said } = context
  const { of, groups } = part
  if (of?.kind !== 'product') return []
  const name = nameOf(of)
  const [line, another] = lines
  if (isSlip(page)) {
    return line && !another ? changeRow(part, line, page) : [ask(`“${name}”是第几行？`)]
  }
  const [whole, ...others] = groups
  const isRemoved = whole?.deed === 'remove' && whole.specs.length === 0 && others.length === 0
  if (isRemoved && !line) return [ask(`列表中没有“${name}”`)]
  if (isRemoved && another) return [ask(`有多行${name}，请说删掉第几行`)]
  if (isRemoved) return removeLines(lines, page)
  const byBooks = groups.find(({ deed }) => deed === 'restore' || deed === 'fill')
  if (byBooks && line) {
    return [another ? ask(`有多行“${name}”，请说第几行`) : countByBooks(byBooks, [line], page)]
  }
  const changed = groups.filter(
    ({ deed }) => deed === 'set' || deed === 'only' || deed === 'remove',
  )
  if (changed.length > 0 && linesOf(page).length === 0) return [ask(`列表中没有“${name}”`)]
  const isMore = groups.some(({ deed }) => deed === 'more')
  if (isMore && isStocktake(page)) return [ask('盘点请直接说一共有几件')]
  const isChanged = part.packs ?? part.countedBy ?? part.specMode
  const isAdded =
    groups.length === 0 ? of.number !== undefined && !isChanged : groups.some(isAddition)
  if (isAdded && changed.length > 0) {
    // "黑色L不要了，加一件杏色L"
    const added = { ...part, groups: groups.filter((group) => !changed.includes(group)) }
    const target = targetOf(name, lines)
    return [
      ...changeGoods({ ...part, groups: changed }, target, page),
      ...addAtPrice(added, context),
    ]
  }
  const isUncounted = !groups.some(({ count }) => count) && !context.isAlone && !isExchange(page)
  if (isAdded && isUncounted) return [ask(`“${name}”要几件？`)]
  if (isAdded || !hasTool(page, 'configureProductLine')) return addAtPrice(part, context)
  if (!line && groups.every(({ deed }) => deed === 'add')) return [ask(`“${said}”要几件？`)]
  return changeGoods(part, targetOf(name, lines), page)
}

/** New products are never found by name; of the others, the tool asks which is meant. */
function targetOf(name: string, [line, another]: readonly ProductLine[]): Target {
  const isNew = line?.isNewProductDraft && !another
  return { target: isNew ? { lineRef: line.lineRef } : { targetIdentity: name }, line }
}

function addAtPrice(part: GoodsPart, { page, said }: Context): readonly Answer[] {
  const name = part.of?.kind === 'product' ? nameOf(part.of) : ''
  const target = { target: { targetIdentity: name }, line: undefined }
  return lowerPrices(part, addGoods(part, page, said), target, page)
}

function addMore(part: GoodsPart, line: ProductLine, context: Context): readonly Answer[] {
  const { page } = context
  const target = { target: { lineRef: line.lineRef }, line }
  return lowerPrices(part, addToLine(part, line, context), target, page)
}

/** "2001两件八折": the price that is lowered comes with the goods. */
function lowerPrices(
  { kind, clauses, groups }: GoodsPart,
  added: readonly Answer[],
  target: Target,
  page: Page,
): readonly Answer[] {
  const lowered = groups.filter(({ prices }) => prices.price && prices.price.kind !== 'set')
  if (lowered.length === 0 || added.some((answer) => 'question' in answer)) return added
  const changes = lowered.map(({ prices, specs, deed }) => ({ deed, specs, prices }))
  return [...added, ...changeGoods({ kind, clauses, groups: changes }, target, page)]
}

function planLines(
  part: GoodsPart,
  lines: readonly ProductLine[] | undefined,
  context: Context,
): readonly Answer[] {
  const { page } = context
  const [line, another] = lines ?? []
  if (isSlip(page) && line && !another && !part.groups.some(isRemoval)) {
    return changeRow(part, line, page)
  }
  const isMore = part.groups.some(({ deed, isAdded }) => deed === 'more' || isAdded)
  if (line && !another && isMore && part.groups.every(({ deed }) => ADDING.includes(deed))) {
    return addMore(part, line, context)
  }
  const answers = part.groups.flatMap((group): readonly Answer[] => {
    const { deed, specs, prices, count } = group
    if (deed === 'restore' || deed === 'fill') return [countByBooks(group, lines, page)]
    if (isRemoval(group)) return removeLines(lines ?? linesOf(page), page)
    if (line && !another && (deed === 'more' || group.isAdded)) {
      return addMore({ ...part, groups: [group] }, line, context)
    }
    const isWhole = specs.length === 0 && group.figure === undefined
    const isPriced = Object.keys(prices).length > 0
    const wanted = [
      ...(count ? [setQuantities(group, lines, page)] : []),
      ...(isPriced ? [changePrices(group, lines, page)] : []),
    ]
    const changes = wanted.flatMap((change) => change ?? [])
    if (isWhole && changes.length > 0 && changes.length === wanted.length) return changes
    return line && !another ? changeOne({ ...part, groups: [group] }, line, page) : []
  })
  const whole = { ...part, groups: [] }
  return line && !another ? [...changeOne(whole, line, page), ...answers] : answers
}

function isRemoval({ deed, specs }: Group): boolean {
  return deed === 'remove' && specs.length === 0
}

function changeOne(part: GoodsPart, line: ProductLine, page: Page): readonly Answer[] {
  return changeGoods(part, { target: { lineRef: line.lineRef }, line }, page)
}

/** Goods that were scanned or picked since stand below: they may be meant. */
function continueGoods(part: GoodsPart, context: Context): readonly Answer[] {
  const { page, before } = context
  const lines = linesOf(page)
  const found = before?.lineRef
    ? lines.filter(({ lineRef }) => lineRef === before.lineRef)
    : before?.name
      ? findProduct({ kind: 'product', ...readProductCode(before.name) }, page)
      : []
  const [line, another] = found
  if (!before || !line || another || line !== lines.at(-1)) return askOfWhich(part, context)
  // "再来一件白色M八十": the one piece is the white one.
  const isCountedAhead = part.groups.some(({ specs, count }) => specs.length > 0 && !count)
  const groups = part.groups.map((group) =>
    group.specs.length === 0 && group.count && !isCountedAhead
      ? { ...group, specs: before.specs }
      : group,
  )
  const continued = { ...part, groups }
  if (isStocktake(page)) {
    const name = before.name ?? line.label ?? ''
    return planProduct(
      { ...continued, of: { kind: 'product', ...readProductCode(name) } },
      found,
      context,
    )
  }
  const isAdded = groups.some(isAddition) && groups.every(({ deed }) => ADDING.includes(deed))
  return isAdded ? addMore(continued, line, context) : planLines(continued, [line], context)
}

/** "八折" with one line is clear. */
function askOfWhich(part: GoodsPart, context: Context): readonly Answer[] {
  const { page, said } = context
  const { productLines: lines = [] } = page.context
  // "每个规格五件，还是合计五件？" "合计五件": nobody but the user knows how they divide.
  if (part.groups.some(({ isInAll }) => isInAll)) return [ask('请说每个颜色尺码各几件')]
  const isPriceOnly = part.groups.every(({ specs, count, prices }) => {
    return specs.length === 0 && !count && Object.keys(prices).length > 0
  })
  if (isPriceOnly && lines.length === 1) return planLines(part, undefined, context)
  return [ask(`“${said}”说的是${isPriceOnly ? '全部，还是' : ''}哪款商品？`)]
}

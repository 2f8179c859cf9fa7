/** The prices that a step would write, whatever its tool calls them. */

import { parseScreenAgentLineRef, type ScreenAgentStep } from '@corvane/shared/ai'
import { centsToYuan, toCents } from '@corvane/shared/money'
import { isPlainRecord, type PlainRecord } from '@corvane/shared/records'
import { type ProductWords, readProductCode } from '../../words/words'
import { findKnown, findLines, readLabel } from './lines'
import { piecesIn } from './packs'
import { FREE, usualPrice } from './prices'
import type { Screen } from './screen'

export interface WrittenPrice {
  readonly goods: Goods
  /** As it was said. */
  readonly value: number
  /** Yuan for a piece, from then on. */
  readonly each: number
}

interface Goods extends ProductWords {
  /** What it costs now. */
  readonly now: number
}

export function findPrices(step: ScreenAgentStep, screen: Screen): readonly WrittenPrice[] {
  const args = step.op === 'invoke' ? step.args : readField(step)
  const changes = readChanges(args)
  return (changes.length > 0 ? findGoods(args, screen) : []).flatMap((goods) =>
    changes.map(({ how, value, unit }) => {
      const said = value / piecesIn(unit, goods.packRatio)
      const changed = how === 'percent' ? goods.now * (1 + value / 100) : goods.now + said
      return { goods, value, each: centsToYuan(toCents(how === 'set' ? said : changed)) }
    }),
  )
}

/** A slip has a field for it. */
function readField(step: Exclude<ScreenAgentStep, { op: 'invoke' }>): PlainRecord {
  const lineRef = parseScreenAgentLineRef(step.targetRef)
  return step.op === 'setValue' && step.targetRef.endsWith('/price')
    ? { lineRef, unitPrice: Number(step.value) }
    : {}
}

interface Change {
  readonly how: unknown
  readonly value: number
  readonly unit: string
}

/** Of all colours and sizes, or of some. What goods are sold for is no price of the document that buys them. */
function readChanges(part: unknown, around = ''): readonly Change[] {
  if (Array.isArray(part)) return part.flatMap((each) => readChanges(each, around))
  if (!isPlainRecord(part) || part.role === 'archiveRetail') return []
  const { kind, operation: how = kind, value, unit: own } = part
  const unit = typeof own === 'string' ? own : around
  // A gift is as cheap as it was said.
  if (typeof value === 'number')
    return how === 'percent' && value === FREE ? [] : [{ how, value, unit }]
  return Object.entries(part).flatMap(([field, said]) =>
    typeof said === 'number' && /^(?:sale|unit|cost)Price$/.test(field)
      ? { how: 'set', value: said, unit }
      : readChanges(said, unit),
  )
}

/** Those of the lines that are meant, or what the step brings. */
function findGoods(args: PlainRecord, screen: Screen): readonly Goods[] {
  const { shop, page } = screen
  const { productCode, productName, targetIdentity = productCode ?? productName } = args
  if (typeof targetIdentity === 'string') {
    const isNamed = ({ number, name }: ProductWords) =>
      [number + name, number || name].includes(targetIdentity)
    const price = typeof args.retailPrice === 'number' ? args.retailPrice : undefined
    const goods = shop.products.find(isNamed) ?? { ...readProductCode(targetIdentity), price }
    return [{ ...goods, now: usualPrice(goods, screen) }]
  }
  const { lineRef, target, collectionRef } = args
  const refs = isPlainRecord(target) ? target.lineRefs : [lineRef]
  return findLines(undefined, page, undefined).flatMap((line) => {
    const goods = findKnown(line, shop) ?? readLabel(line)
    const isMeant = Array.isArray(refs)
      ? refs.includes(line.lineRef)
      : line.collectionRef === collectionRef
    return isMeant ? { ...goods, now: line.unitPrice ?? usualPrice(goods, screen) } : []
  })
}

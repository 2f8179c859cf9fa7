/** "王五 T1003 两件，微信", said at home: what is sold, to whom and how it is paid. */

import { type SalesResolveToolInput, SCREEN_TARGETS } from '@corvane/shared/ai'
import type { SaleWish } from '../../model'
import { countGoods } from '../cells'
import { findConflict } from '../conflicts'
import type { Page } from '../page'
import { askAboutRest, readClauses } from '../parts/clauses'
import type { GoodsPart, Part } from '../parts/parts'
import { readParts } from '../parts/readParts'
import type { CountedCell, Prices } from '../pieces'
import { readSentence } from '../words/sentence'
import type { ProductWords } from '../words/words'
import { settleAmounts } from './amountMeaning'
import { nameOf } from './lines'

/**
 * The itemId is left out here because readSpokenSale numbers the lines at the very end, as l1, l2
 * and so on across all goods.
 */
type Line = Omit<NonNullable<SalesResolveToolInput['lines']>[number], 'itemId'>
type Settlement = NonNullable<SalesResolveToolInput['settlement']>

/** Whoever packs the goods. */
const DOZEN = { unitName: '打', ratio: 12 }
/** An empty sale, as the words of a sentence see it. */
const HOME: Page = {
  context: {},
  operables: [{ targetRef: SCREEN_TARGETS.remark, type: 'input', label: '备注', value: '' }],
  toolNames: ['addSalesProduct', 'resolveSalesCustomer'],
}

/** A sale that lacks what wasn't understood would be short of goods, and nobody might notice: it isn't opened. */
export async function readSpokenSale({
  text,
  findWords,
}: SaleWish): Promise<SalesResolveToolInput> {
  const words = await findWords(text)
  const { products } = words
  const reading = readParts(readSentence(text, words, HOME), HOME)
  const { parts } = reading
  // Whatever is unclear ends the reading at once with a followUp and no lines, so the lines
  // gathered up to then are thrown away and never reach the sale.
  const conflict = findConflict(parts)
  if (conflict) return askBack(conflict)
  const clauses = readClauses(reading)
  const question = askAboutRest(clauses, parts)
  if (question) return askBack(question)
  const lines: Line[] = []
  let settlement: Settlement = {}
  for (const part of parts) {
    // A part keeps the indexes of its clauses; their texts are joined only to quote the speaker's
    // own words in a question.
    const said = [...part.clauses].map((clause) => clauses[clause]?.text).join('，')
    if (part.kind === 'goods') {
      const sold = readLines(part, said, products)
      if (typeof sold === 'string') return askBack(sold)
      lines.push(...sold)
    } else if (part.kind !== 'partner') {
      const settled = readSettlement(part)
      if (!settled) return askBack(`“${said}”没听懂，请换个说法`)
      // Different keys add up, so a paid amount and a remark both stay, while a key that is said
      // twice keeps its last value.
      settlement = { ...settlement, ...settled }
    }
  }
  if (parts.length === 0) return askBack(`“${text}”没听懂，请换个说法`)
  // The first partner counts, by name and else by phone. Without either the buyer key is left out
  // of the result altogether.
  const buyer = parts.find((part) => part.kind === 'partner')
  const keyword = buyer?.name ?? buyer?.phone
  return {
    lines: lines.map((line, index) => ({ ...line, itemId: `l${index + 1}` })),
    ...(keyword && { buyer: { keyword } }),
    settlement,
  }
}

function askBack(followUp: string): SalesResolveToolInput {
  return { lines: [], followUp }
}

/** A text asks what is left unclear. */
function readLines(
  spoken: GoodsPart,
  said: string,
  products: readonly ProductWords[],
): readonly Line[] | string {
  const { of } = spoken
  // Matched by number, so that the price and pack ratio of the right product help to settle what
  // an amount means.
  const known = products.find(({ number }) => of?.kind === 'product' && number === of.number)
  const part = settleAmounts(spoken, { price: known?.price, packRatio: known?.packRatio })
  if (typeof part === 'string') return part
  const { groups } = part
  if (of?.kind !== 'product') return `“${said}”说的是哪款商品？`
  const isSold = groups.every(({ deed }) => deed === 'add' || deed === 'more')
  // DOZEN stands before the spread, so packs that the part brings itself take its place.
  const goods = countGoods({ packs: DOZEN, ...part })
  if (typeof goods === 'string') return goods
  const { unit, prices, quantity } = goods
  // Where no colour or size was split off, a single cell carries the whole quantity and gives one
  // line without either.
  const cells: readonly CountedCell[] =
    goods.cells.length > 0 ? goods.cells : [{ quantity, prices }]
  // Goods said without a number pass only if a unit was said with them.
  const isNamed = of.number !== undefined || unit !== undefined
  // A cell's own prices go over the common ones. The unitPrice below merges them in the same
  // order; otherwise a price could be written that wasn't checked here.
  const isPriced = cells.every((cell) => isFixed({ ...prices, ...cell.prices }))
  // One cell of zero pieces or with an unfixed price turns back the whole part, not just that
  // cell.
  if (!isSold || !isNamed || !isPriced || cells.some((cell) => cell.quantity === 0)) {
    return `“${said}”没听懂，请换个说法`
  }
  return cells.map((cell) => ({
    keyword: nameOf(of),
    unit,
    quantity: cell.quantity,
    unitPrice: priceOf({ ...prices, ...cell.prices }),
    color: cell.axis1Value,
    size: cell.axis2Value,
  }))
}

/** What is taken off a price is said in the sale itself. */
function isFixed(prices: Prices): boolean {
  // No price at all passes too, since every holds for an empty list; the line then has no
  // unitPrice. A delta, a percent or any cost doesn't pass.
  return Object.values(prices).every(({ kind }) => kind === 'set') && !prices.cost
}

function priceOf({ price, retail, archive }: Prices): number | undefined {
  // The price said outright goes first, then retail, then archive.
  const named = price ?? retail ?? archive
  return named?.kind === 'set' ? named.value : undefined
}

/** What all comes to, the sale itself lowers once it has its goods. */
const SETTLED: Readonly<Partial<Record<string, (yuan: number) => Settlement>>> = {
  paid: (paidAmount) => ({ paidAmount }),
  discount: (discount) => ({ discount }),
}

/**
 * Undefined stands for what the settlement can't hold: the method 'other', a kind of sum that
 * SETTLED doesn't list, a field besides the remark. readSpokenSale then asks about it, so it isn't
 * dropped silently.
 */
function readSettlement(part: Part): Settlement | undefined {
  switch (part.kind) {
    case 'method':
      return part.method === 'other' ? undefined : { paymentMethod: part.method }
    case 'settles':
      return SETTLED[part.what]?.(part.yuan)
    case 'field':
      return part.field === SCREEN_TARGETS.remark ? { remark: part.value } : undefined
    default:
      return undefined
  }
}

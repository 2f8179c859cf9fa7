/** Goods that come into the document. */

import { countGoods } from '../cells'
import { isExchange, isStocktake, isTransfer, type Page } from '../page'
import type { GoodsPart } from '../parts/parts'
import type { CountedCell, CountedGoods, Prices } from '../pieces'
import type { PriceRole } from '../words/vocabulary'
import { readProductCode } from '../words/words'
import { type Answer, ask, given, hasTool, invoke, invokeOnList } from './answer'
import { findProduct, nameOf, type ProductLine } from './lines'
import { setQuantities } from './several'

/**
 * A field of the tool with the roles that may fill it, in order of preference: priceFields takes
 * the first that has a fixed price.
 */
type PriceFields = Readonly<Record<string, readonly PriceRole[]>>

/** Where a price goes that nobody gave a name, each tool says by the first role of a field. */
const SALE_PRICES: PriceFields = {
  salePrice: ['price', 'retail', 'archive'],
  catalogCostPrice: ['cost'],
}
/**
 * At a purchase a price without a name is a cost, so both roles lead to one field. If both are
 * said, only one fits, and refusePrices asks.
 */
const PURCHASE_PRICES: PriceFields = {
  costPrice: ['cost', 'price'],
  retailPrice: ['retail', 'archive'],
}
const LIST_PRICES: PriceFields = { unitPrice: ['price', 'cost', 'retail', 'archive'] }
/** A sale prices colours of its own without a cost. */
const SALE_CELL_PRICES: PriceFields = { salePrice: ['price', 'retail', 'archive'] }

/** "26011黑色M两件八十" */
export function addGoods(part: GoodsPart, page: Page, said: string): readonly Answer[] {
  const { of } = part
  if (of?.kind !== 'product') return [ask('请说是哪款商品')]
  const name = nameOf(of)
  const goods = countGoods(part)
  if (typeof goods === 'string') return [ask(goods)]
  // Both checks come before anything is planned, so planAddition can rely on counts and prices
  // that fit. The count is asked about first.
  const refusal = refuseCount(goods, said, page) ?? refusePrices(goods, said, page)
  if (refusal) return [ask(refusal)]
  // Only a stocktake looks for goods that stand there. Elsewhere line stays undefined, and the
  // goods go by their code or name.
  const [line, another] = isStocktake(page) ? findProduct(of, page) : []
  if (line?.specMode === 'multi' && !another && !part.isNewLine && goods.cells.length === 0) {
    // "26005没有了" is none of any; "没有了" alone, and five in all, may be of one colour and size.
    const isNamed = said.toUpperCase().includes(of.number || name)
    // The count is an object, so a quantity of 0 passes this test, as "26005没有了" needs.
    const none = part.groups.find(({ count, isEach }) => isNamed && count && isEach)
    return [(none && setQuantities(none, [line], page)) ?? ask('请说每个颜色尺码各几件')]
  }
  const named = of.number ? { productCode: name } : { productName: name }
  // What stands on the screen comes first.
  const identity = line && !another && !part.isNewLine ? { lineRef: line.lineRef } : named
  const isNew = part.isNew && { forceNew: true }
  return [planAddition(goods, part, { ...identity, ...isNew }, page)]
}

function planAddition(
  goods: CountedGoods,
  part: GoodsPart,
  identity: Readonly<Record<string, unknown>>,
  page: Page,
): Answer {
  // Whole goods and single cells may take prices from different tables; where only one is given,
  // it serves both.
  const args = (fields: PriceFields, cells = fields) => ({
    ...identity,
    ...countedIn(goods, part, cells, page),
    ...priceFields(goods.prices, fields),
  })
  // The tools are tried in the same order as in refusePrices. If one order changes, so must the
  // other, or prices are checked against one table and written with another.
  if (hasTool(page, 'addProduct')) {
    const split = goods.cells.length > 0 && { specMode: 'multi' }
    return invoke('addProduct', { ...args(PURCHASE_PRICES), ...split })
  }
  if (hasTool(page, 'addSalesProduct')) {
    return invoke('addSalesProduct', args(SALE_PRICES, SALE_CELL_PRICES))
  }
  const newLine = part.isNewLine && { forceNewLine: true }
  return invokeOnList(page, 'addExistingProduct', { ...args(LIST_PRICES), ...newLine })
}

function refuseCount(
  { cells, quantity }: CountedGoods,
  said: string,
  page: Page,
): string | undefined {
  const counts = cells.length > 0 ? cells.map((cell) => cell.quantity) : [quantity]
  // "黑色M两件，白色L" counts one cell and leaves the other open, so it is asked about. In an exchange
  // countedIn fills the gap. If no cell has a count, that passes here.
  const isPartly = counts.includes(undefined) && counts.some((count) => count !== undefined)
  if (!isStocktake(page)) {
    return counts.includes(0) || (isPartly && !isExchange(page)) ? `“${said}”要几件？` : undefined
  }
  // For a stocktake zero is a real result, and only a missing count is asked about.
  return counts.includes(undefined) ? `“${said}”盘到几件？` : undefined
}

/** Of two prices for one field, and of one that has none, nobody would notice that it was lost. */
function refusePrices(
  { cells, prices }: CountedGoods,
  said: string,
  page: Page,
): string | undefined {
  // The last case has no fields at all, so at a stocktake or a transfer a fixed price leads to the
  // question.
  const fields = hasTool(page, 'addProduct')
    ? PURCHASE_PRICES
    : hasTool(page, 'addSalesProduct')
      ? SALE_PRICES
      : isPriced(page)
        ? LIST_PRICES
        : {}
  // The prices of the whole are tested alone and then together with those of each cell, where a
  // cell's own price replaces one of the same role. At a purchase, cost 50 and price 80 are two
  // fixed prices for the one costPrice: 2 > 1, so it asks.
  const isLost = [prices, ...cells.map((cell) => ({ ...prices, ...cell.prices }))].some((named) => {
    const fixed = Object.values(named).filter(({ kind }) => kind === 'set')
    return fixed.length > Object.keys(priceFields(named, fields)).length
  })
  return isLost ? `“${said}”的价格没听懂，请换个说法` : undefined
}

/** "第二行再加三件", "再来一件": more of a line that is there. */
export function addToLine(
  part: GoodsPart,
  { lineRef, specMode, label = '', isNewProductDraft }: ProductLine,
  { page, said }: { readonly page: Page; readonly said: string },
): readonly Answer[] {
  if (isStocktake(page)) return [ask('盘点请直接说一共有几件')]
  const goods = countGoods(part)
  if (typeof goods === 'string') return [ask(goods)]
  // A line with several colours and sizes can't take a bare count, as nobody said which of them it
  // belongs to.
  if (specMode === 'multi' && goods.cells.length === 0) return [ask(`${label}有多个规格，请说规格`)]
  const refusal = refuseCount(goods, said, page) ?? refusePrices(goods, said, page)
  if (refusal) return [ask(refusal)]
  const isOfList = !hasTool(page, 'addProduct') && !hasTool(page, 'addSalesProduct')
  // A sale finds what is new to the shop by its name only.
  const isNewSale = isNewProductDraft && hasTool(page, 'addSalesProduct')
  // The two product tools also need to be told that the reference is a line to attach to; the tool
  // of a list gets the reference alone.
  const ofLine = { ...(!isOfList && { attach: 'line' }), lineRef }
  const identity = isNewSale ? { productCode: nameOf(readProductCode(label)) } : ofLine
  return [planAddition(goods, part, identity, page)]
}

function countedIn(
  { cells, quantity, unit }: CountedGoods,
  { insteadOf }: GoodsPart,
  fields: PriceFields,
  page: Page,
) {
  const counted = given('unit', unit)
  if (cells.length === 0) return { ...counted, ...given('quantity', quantity) }
  // Who swaps a size brings one and takes one.
  const brought = isExchange(page) ? countGivenBack(insteadOf) : undefined
  // "换粉色M和黑色M", of two: one of each
  const usual = brought === cells.length ? 1 : brought
  // A cell's own count goes before the usual one. Swapping two pieces for "粉色M和黑色M" gives one
  // each, while swapping three for a single cell gives it all three. Outside an exchange a missing
  // count is left out.
  return {
    ...counted,
    matrixQuantities: cells.map(({ prices, quantity: own = usual, ...name }: CountedCell) => ({
      ...name,
      ...given('quantity', own),
      ...priceFields(prices, fields),
    })),
  }
}

function isPriced(page: Page): boolean {
  return !isStocktake(page) && !isTransfer(page)
}

function countGivenBack(part: GoodsPart | undefined): number {
  const goods = part && countGoods(part)
  // The first cell's count is taken, then that of the whole. One piece is assumed if neither was
  // said, if nothing is given back, or if its goods can't be counted.
  return goods && typeof goods !== 'string' ? (goods.cells[0]?.quantity ?? goods.quantity ?? 1) : 1
}

function priceFields(prices: Prices, fields: PriceFields) {
  // A field without a fixed price is left out and not set to undefined. refusePrices counts the
  // keys, so an empty field would hide a price that was lost.
  const named = Object.entries(fields).map(([field, roles]) => {
    const price = roles.map((role) => prices[role]).find((each) => each?.kind === 'set')
    return given(field, price?.kind === 'set' ? price.value : undefined)
  })
  return Object.assign({}, ...named)
}

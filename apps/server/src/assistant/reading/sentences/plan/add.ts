/** Writes goods into the document, with the tool that its screen has for them. */

import type { ScreenAgentToolName } from '@corvane/shared/ai'
import type { GoodsWish } from '../wishes'
import type { PriceRole } from '../word'
import { configurePrice, nameCell } from './configure'
import type { CountedGoods } from './countGoods'
import type { Identity } from './identify'
import type { Line } from './lines'
import { listPrices, type Prices, percentOff } from './prices'
import { type Answer, hasTool, invoke, isDoubt, isPriced, type Screen } from './screen'

const TOOLS = ['addSalesProduct', 'addProduct', 'addExistingProduct'] as const
type AddingTool = Extract<ScreenAgentToolName, (typeof TOOLS)[number]>

/** Where each tool takes a price. */
const PRICE_FIELDS: Readonly<Record<AddingTool, Readonly<Partial<Record<PriceRole, string>>>>> = {
  addSalesProduct: { price: 'salePrice', retail: 'salePrice' },
  addProduct: { price: 'costPrice', cost: 'costPrice', retail: 'retailPrice' },
  addExistingProduct: { price: 'unitPrice', cost: 'unitPrice', retail: 'unitPrice' },
}

export interface Addition {
  readonly wish: GoodsWish
  readonly identity: Identity
  /** Where such goods stand there already. */
  readonly line: Line | undefined
  readonly goods: CountedGoods
  readonly collectionRef: string | undefined
}

export function addGoods(addition: Addition, screen: Screen): Answer {
  const { wish, identity, line, goods, collectionRef } = addition
  const { isNew, percent } = wish
  const { number, name } = identity
  const { quantity, unit, cells, prices } = goods
  const tool = TOOLS.find((each) => hasTool(screen, each)) ?? 'addExistingProduct'
  const fields = isPriced(screen) ? PRICE_FIELDS[tool] : {}
  const all = [prices, ...cells.map((cell) => cell.prices)].flatMap(listPrices)
  if (all.some(({ role }) => !fields[role])) return { question: '这里不填这个价格' }
  const isTwice = [{ prices: {} }, ...cells].some((cell) => {
    const written = [prices, cell.prices].flatMap(listPrices).map(({ role }) => fields[role])
    return new Set(written).size < written.length
  })
  if (isTwice) return { question: '价格请只说一个' }
  if (all.length > 0 && percent) return { question: '请直接说打折后的价格' }
  const write = (named: Prices) =>
    Object.fromEntries(listPrices(named).map(({ role, value }) => [fields[role], value]))
  // More of a product that is new to the shop goes by its number.
  const isListed = line && !(line.isNewProductDraft && tool === 'addSalesProduct')
  const ofLine = isListed && { lineRef: line.lineRef, ...(!collectionRef && { attach: 'line' }) }
  const named = number ? { productCode: number + name } : { productName: name }
  const matrixQuantities = cells.map(({ prices: own, quantity: pieces, ...cell }) => ({
    ...nameCell(cell),
    ...(pieces !== undefined && { quantity: pieces }),
    ...write(own),
  }))
  const step = invoke(tool, {
    collectionRef,
    ...(ofLine || named),
    forceNew: isNew || undefined,
    unit,
    ...write(prices),
    ...(cells.length === 0 ? { quantity } : { matrixQuantities }),
    ...(cells.length > 0 && tool === 'addProduct' && { specMode: 'multi' }),
  })
  if (!percent) return [step]
  // "26128袜子三双，送一双26128": one line has one price.
  const isOwn = wish.of?.kind === 'goods' && wish.of.number && wish.of.from >= wish.from
  if (cells.length === 0 && number && screen.text.split(number).length > (isOwn ? 2 : 1)) {
    return { question: '同款的价格不同，请分几句说' }
  }
  const target = { targetIdentity: number || name, collectionRef }
  const discount = configurePrice(target, cells, percentOff(percent), screen)
  return isDoubt(discount) ? discount : [step, ...discount]
}

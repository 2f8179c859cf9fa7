/** Goods that are added to the document. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import {
  isAnyWord,
  NEW_GOODS,
  readSpokenGoods,
  type SpokenGoods,
  withoutOccasion,
} from '../spokenGoods'
import { FIGURE, NUMBER, UNIT } from '../spokenNumbers'
import { collectionOf, given, invoke, type Rule } from './answer'
import { askWhetherEach } from './askedBefore'
import { isSpecs, putInOrder } from './saidInOrder'

/** "袜子再加两双": what is said in a stocktake replaces what was counted. */
const MORE_COUNTED = new RegExp(`.再?[加多]${FIGURE}${UNIT}$`)
/** "M三，L四": who counts a shelf leaves the unit out. */
const UNCOUNTED = new RegExp(`(?<=[SML码])(${NUMBER})(?=[，,。\\s]|$)`, 'gi')
const NONE_LEFT = new RegExp(`(?:(?:一${UNIT})?[都也]?没(?:有|货)?了?|零${UNIT})$`)

/** "款号2001，红色M，数量2", as on a form */
const ITEM_NUMBER = /^[款货]号[是为:：]?\s*(?=[a-z]{0,4}-?\d)/i
const QUANTITY = new RegExp(`数量[是为:：]?(${FIGURE})(?=[，,。\\s]|$)`)

export function readFormWords(said: string): string {
  return ITEM_NUMBER.test(said) ? said.replace(ITEM_NUMBER, '').replace(QUANTITY, '$1件') : said
}

export function countPieces(said: string, page: ScreenAgentPageSnapshot): string {
  // On the form of a product they name its fields.
  const addsGoods = page.toolNames.some((name) => /^add\w*Product$/.test(name))
  const text = addsGoods ? readFormWords(said) : said
  return isStocktake(page) ? text.replace(UNCOUNTED, '$1件') : text
}

function isStocktake({ context }: ScreenAgentPageSnapshot): boolean {
  return 'activeCollectionRef' in context && context.activeCollectionRef === 'inventoryCheck'
}

export const addGoods: Rule = (said, page, earlier) => {
  const isCount = isStocktake(page)
  if (isCount && MORE_COUNTED.test(said)) return { question: '盘点请直接说一共有几件' }
  const wish = isCount ? said.replace(NONE_LEFT, ' 0件') : said
  const text = putInOrder(withoutOccasion(wish), page, earlier)
  const goods = readSpokenGoods(text)
  if (!goods || isAnyWord(goods)) return undefined
  if (goods.productName && isSpecs(goods.productName, page)) {
    return { question: `“${wish}”说的是哪款商品？` }
  }
  const { cells, quantity, isEach, unit, prices } = goods
  if (!isCount && [quantity, ...cells.map((cell) => cell.quantity)].includes(0)) return undefined
  if (cells.length > 1 && quantity !== undefined && !isEach) {
    return { question: askWhetherEach(quantity) }
  }
  const isUncounted = cells.some((cell) => (cell.quantity ?? quantity) === undefined)
  if (isCount && isUncounted) {
    return { question: `“${text}”盘到几件？` }
  }
  const identity = goods.productCode
    ? { productCode: goods.productCode }
    : { productName: goods.productName }
  const common = { ...identity, ...(unit && { unit }) }
  const forceNew = NEW_GOODS.test(wish) && { forceNew: true }
  const { price, cost, retail } = prices
  if (page.toolNames.includes('addProduct')) {
    return invoke('addProduct', {
      ...common,
      ...forceNew,
      ...(cells.length > 0 && { specMode: 'multi' }),
      ...countedIn(goods),
      ...given('costPrice', cost ?? price),
      ...given('retailPrice', retail),
    })
  }
  if (page.toolNames.includes('addSalesProduct')) {
    return invoke('addSalesProduct', {
      ...common,
      ...forceNew,
      ...countedIn(goods),
      ...given('salePrice', price ?? retail),
      ...given('catalogCostPrice', cost),
    })
  }
  return page.toolNames.includes('addExistingProduct')
    ? invoke('addExistingProduct', {
        ...collectionOf(page, 'addExistingProduct'),
        ...common,
        ...countedIn(goods),
        ...given('unitPrice', price ?? cost ?? retail),
      })
    : undefined
}

function countedIn({ cells, quantity }: SpokenGoods) {
  const counted = quantity === undefined ? {} : { quantity }
  return cells.length === 0
    ? counted
    : { matrixQuantities: cells.map((cell) => ({ ...counted, ...cell })) }
}

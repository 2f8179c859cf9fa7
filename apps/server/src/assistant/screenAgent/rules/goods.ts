/** Goods that are added to the document. */

import { NEW_GOODS, readSpokenGoods, type SpokenGoods, withoutOccasion } from '../spokenGoods'
import { collectionOf, given, invoke, type Rule } from './answer'
import { isSpecs, putInOrder } from './saidInOrder'

export const addGoods: Rule = (wish, page, earlier) => {
  const text = putInOrder(withoutOccasion(wish), page, earlier)
  const goods = readSpokenGoods(text)
  // "付现金" is no product, though it could be the name of one.
  const isName = goods?.productName && !goods.unit && goods.cells.length === 0
  if (!goods || isName) return undefined
  if (goods.productName && isSpecs(goods.productName, page)) {
    return { question: `“${wish}”说的是哪款商品？` }
  }
  const { cells, quantity, isEach, unit, prices } = goods
  if (cells.length > 1 && quantity !== undefined && !isEach) {
    return { question: `每个规格${quantity}件，还是合计${quantity}件？` }
  }
  const isCount =
    'activeCollectionRef' in page.context && page.context.activeCollectionRef === 'inventoryCheck'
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

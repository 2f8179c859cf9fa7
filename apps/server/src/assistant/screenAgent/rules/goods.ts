/** Goods that are added to the document. */

import { readSpokenGoods, type SpokenGoods } from '../spokenGoods'
import { collectionOf, given, invoke, type Rule } from './answer'
import { isSpecs, putInOrder } from './saidInOrder'

/** Said of goods, not their names: nobody wants a new product that is called 袜子不要了. */
const NO_NAME = /不要|删|去掉|取消|改|换|便宜|折|价|多少|怎么/

export const addGoods: Rule = (wish, page, earlier) => {
  const text = putInOrder(wish, page, earlier)
  const goods = readSpokenGoods(text)
  if (!goods || NO_NAME.test(goods.productName ?? '')) return undefined
  if (goods.productName && isSpecs(goods.productName, page)) {
    return { question: `“${wish}”说的是哪款商品？` }
  }
  const { cells, quantity, isEach, unit, prices } = goods
  if (cells.length > 1 && quantity !== undefined && !isEach) {
    return { question: `每个规格${quantity}件，还是合计${quantity}件？` }
  }
  const isCount =
    'activeCollectionRef' in page.context && page.context.activeCollectionRef === 'inventoryCheck'
  if (isCount && cells.length > 0 && quantity === undefined) {
    return { question: `“${text}”盘到几件？` }
  }
  const identity = goods.productCode
    ? { productCode: goods.productCode }
    : { productName: goods.productName }
  const common = { ...identity, ...(unit && { unit }) }
  const { price, cost, retail } = prices
  if (page.toolNames.includes('addProduct')) {
    return invoke('addProduct', {
      ...common,
      ...(cells.length > 0 && { specMode: 'multi' }),
      ...countedIn(goods),
      ...given('costPrice', cost ?? price),
      ...given('retailPrice', retail),
    })
  }
  if (page.toolNames.includes('addSalesProduct')) {
    return invoke('addSalesProduct', {
      ...common,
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
    : { matrixQuantities: cells.map((cell) => ({ ...cell, ...counted })) }
}

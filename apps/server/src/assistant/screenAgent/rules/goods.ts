/** Goods that are added to the document. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { readSpokenGoods, type SpokenGoods } from '../spokenGoods'
import { type Answer, collectionOf, given, invoke } from './answer'

export function addGoods(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const goods = readSpokenGoods(text.replace(/^(?:再?加|再?来|添加|要|拿)/, ''))
  if (!goods) return undefined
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

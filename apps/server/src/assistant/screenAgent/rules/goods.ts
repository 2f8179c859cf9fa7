/** Goods that are added to the document. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { readSpokenGoods, type SpokenGoods } from '../spokenGoods'
import { type Answer, collectionOf, invoke } from './answer'

export function addGoods(text: string, page: ScreenAgentPageSnapshot): Answer | undefined {
  const goods = readSpokenGoods(text.replace(/^(?:再?加|再?来|添加|要|拿)/, ''))
  if (!goods) return undefined
  const { cells, quantity, isEach, unit } = goods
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
  if (page.toolNames.includes('addSalesProduct')) {
    return invoke('addSalesProduct', {
      ...common,
      ...countedIn(goods),
      ...(goods.price !== undefined && { salePrice: goods.price }),
    })
  }
  return page.toolNames.includes('addExistingProduct')
    ? invoke('addExistingProduct', {
        ...collectionOf(page, 'addExistingProduct'),
        ...common,
        ...countedIn(goods),
        ...(goods.price !== undefined && { unitPrice: goods.price }),
      })
    : undefined
}

function countedIn({ cells, quantity }: SpokenGoods) {
  const counted = quantity === undefined ? {} : { quantity }
  return cells.length === 0
    ? counted
    : { matrixQuantities: cells.map((cell) => ({ ...cell, ...counted })) }
}

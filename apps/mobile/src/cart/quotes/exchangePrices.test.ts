import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { expect, it } from 'vitest'
import { cellsOf, lineOf, skusOf } from '../testLines'
import { getCartSceneItems, useCartStore } from '../ui/stores/cartStore'
import { keepPricesPaid, listExchanged } from './exchangePrices'
import { applyCartLineQuoteResolution } from './lineQuotes'

it('knows the size that comes back, though its colour was deleted and made again since', () => {
  const skus = skusOf({ '黑/L': {}, '黑/XL': {} }).map((sku) => ({ ...sku, colorId: 'older' }))
  const skuState = matrixOf({ '黑/XL': { quantity: 1, history: 95 } })
  const back = lineOf({ scene: 'salesExchangeReturn', specMode: 'multi', skus, skuState })
  const taken = { ...back, scene: 'salesExchangeOut' } as const
  useCartStore.getState().replaceSceneItems(back.scene, [back])
  useCartStore.getState().replaceSceneItems(taken.scene, [taken])
  expect(listExchanged(taken)).toEqual([{ skuBusinessId: '黑/XL', unitPrice: 95, quantity: 1 }])
})

it('on a sale that is written anew another colour costs what the first does, also at a new price', () => {
  const skus = skusOf({ '黑/M': { retailPrice: 99 }, '白/M': { retailPrice: 99 } })
  const skuState = matrixOf({ '黑/M': { quantity: 1, entered: 80 }, '白/M': 0 })
  const { replaceSceneItems, setAllocationPrices } = useCartStore.getState()
  replaceSceneItems('sales', [lineOf({ specMode: 'multi', skus, skuState })])
  const readHistory = () => {
    const [line = lineOf()] = getCartSceneItems('sales')
    const quoted = { ...line }
    applyCartLineQuoteResolution(quoted, { status: 'none' })
    return cellsOf(quoted.skuState, 'history')
  }
  expect(readHistory()).toEqual({})
  keepPricesPaid('sales')
  expect(readHistory()).toMatchObject({ '白/M': 80 })
  const [black = ''] = Object.keys(skuState.allocations)
  setAllocationPrices('sales', 'line', { field: 'entered', pricesByAllocationKey: { [black]: 75 } })
  expect(readHistory()).toMatchObject({ '白/M': 75 })
})

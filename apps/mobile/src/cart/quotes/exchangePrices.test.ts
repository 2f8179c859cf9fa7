import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { expect, it } from 'vitest'
import { lineOf, skusOf } from '../testLines'
import { useCartStore } from '../ui/stores/cartStore'
import { listExchanged } from './exchangePrices'

it('knows the size that comes back, though its colour was deleted and made again since', () => {
  const skus = skusOf({ '黑/L': {}, '黑/XL': {} }).map((sku) => ({ ...sku, colorId: 'older' }))
  const skuState = matrixOf({ '黑/XL': { quantity: 1, history: 95 } })
  const back = lineOf({ scene: 'salesExchangeReturn', specMode: 'multi', skus, skuState })
  const taken = { ...back, scene: 'salesExchangeOut' } as const
  useCartStore.getState().replaceSceneItems(back.scene, [back])
  useCartStore.getState().replaceSceneItems(taken.scene, [taken])
  expect(listExchanged(taken)).toEqual([{ skuBusinessId: '黑/XL', unitPrice: 95, quantity: 1 }])
})

import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { expect, it } from 'vitest'
import { cellsOf, lineOf, skusOf } from '../testLines'
import { useCartStore } from '../ui/stores/cartStore'
import { listExchanged } from './exchangePrices'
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

it.each([
  ['sales', true, { '白/M': 90, '白/L': 95, '红/M': 90 }],
  ['purchase', true, { '白/M': 90, '白/L': 95, '白/XL': 90, '红/M': 90, '红/XL': 90 }],
  ['sales', false, {}],
  ['salesExchangeReturn', true, {}],
] as const)(
  'in a cart of %s, written anew: %s, another colour costs what the first does in its size, and no gift',
  (scene, wasTraded, offered) => {
    const retail = { '黑/M': 99, '黑/L': 99, '灰/M': 99, '白/M': 99, '白/L': 99, '白/XL': 109 }
    const prices = Object.entries(retail).map(([name, retailPrice]) => [name, { retailPrice }])
    const written = { '灰/M': { quantity: 1, entered: 0 }, '黑/M': { entered: 90 } }
    const skuState = matrixOf({
      ...written,
      '黑/L': { quantity: 2, entered: 95 },
      ...{ '白/M': 1, '白/L': 1, '白/XL': 1, '红/M': 1, '红/XL': 1 },
    })
    const line = lineOf({ scene, wasTraded, skuState, skus: skusOf(Object.fromEntries(prices)) })
    applyCartLineQuoteResolution(line, { status: 'none' })
    const { '灰/M': gift, '黑/M': M, '黑/L': L, ...others } = cellsOf(line.skuState, 'history')
    expect(others).toEqual(offered)
  },
)

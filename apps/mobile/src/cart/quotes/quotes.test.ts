import { expect, it } from 'vitest'
import { mergeSupplierHistoryLookup, selectPartnerIdForScene } from './quotes'

it.each([
  ['nothing was bought yet', {}, {}, 30, 28],
  ['the product was bought in another colour', {}, { coat: 25 }, null, 25],
  ['this very colour was bought', { red: 24 }, { coat: 25 }, 24, 25],
])(
  'a supplier asks what it took last, else what is registered: %s',
  (_, bySku, byProduct, red, coat) => {
    const registered = { bySku: { red: 30 }, byProduct: { coat: 28 } }
    const lines = [{ productBusinessId: 'coat', skuBusinessIds: ['red'] }]
    expect(mergeSupplierHistoryLookup({ bySku, byProduct }, registered, lines)).toEqual({
      bySku: { red },
      byProduct: { coat },
    })
  },
)

it('asks for the prices of the one with whom the document is made', () => {
  const partners = { customerId: 'li', supplierId: 'mill' }
  const scenes = ['sales', 'purchaseReturn', 'inventoryCheck'] as const
  expect(scenes.map((scene) => selectPartnerIdForScene(scene, partners))).toEqual([
    'li',
    'mill',
    undefined,
  ])
})

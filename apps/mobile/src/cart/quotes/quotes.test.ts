import { expect, it } from 'vitest'
import { selectPartnerIdForScene } from './quotes'

it('asks for the prices of the one with whom the document is made', () => {
  const partners = { customerId: 'li', supplierId: 'mill' }
  const scenes = ['sales', 'purchaseReturn', 'inventoryCheck'] as const
  expect(scenes.map((scene) => selectPartnerIdForScene(scene, partners))).toEqual([
    'li',
    'mill',
    undefined,
  ])
})

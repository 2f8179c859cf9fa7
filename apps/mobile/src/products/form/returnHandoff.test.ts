import { expect, it } from 'vitest'
import type { CartScene } from '../../cart/scenes'
import {
  usePurchaseHandoffStore,
  useSalesExchangeHandoffStore,
  useSalesHandoffStore,
} from '../../handoff/stores'
import { pushProductCreateReturnHandoff } from './returnHandoff'

const SHIRT = { productBusinessId: 'shirt' }

it.each<[CartScene, { readonly getState: () => { consumeAll(): readonly object[] } }, object]>([
  ['sales', useSalesHandoffStore, { items: [SHIRT] }],
  [
    'salesExchangeReturn',
    useSalesExchangeHandoffStore,
    { focusPane: 'return', returnItems: [SHIRT] },
  ],
  ['salesExchangeOut', useSalesExchangeHandoffStore, { focusPane: 'out', outItems: [SHIRT] }],
  ['purchase', usePurchaseHandoffStore, { items: [SHIRT] }],
])('hands a product that was created for %s back to it', (scene, store, handoff) => {
  pushProductCreateReturnHandoff(scene, SHIRT.productBusinessId)
  const waiting = store.getState().consumeAll()
  expect(waiting).toMatchObject([{ source: 'create', mode: 'append', ...handoff }])
})

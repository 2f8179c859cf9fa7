/** Hands a product that was created on the way to the document that waits for it. */

import type { CartScene } from '../../cart/scenes'
import { createSalesHandoff } from '../../handoff/salesHandoff'
import {
  usePurchaseHandoffStore,
  useSalesExchangeHandoffStore,
  useSalesHandoffStore,
} from '../../handoff/stores'

export function pushProductCreateReturnHandoff(scene: CartScene, productBusinessId: string): void {
  const items = [{ productBusinessId }]
  const common = { source: 'create', mode: 'append' } as const
  const handoffId = `${scene}-create-${Date.now()}`
  if (scene === 'salesExchangeReturn') {
    const { push } = useSalesExchangeHandoffStore.getState()
    push({ ...common, handoffId, focusPane: 'return', returnItems: items })
  } else if (scene === 'salesExchangeOut') {
    const { push } = useSalesExchangeHandoffStore.getState()
    push({ ...common, handoffId, focusPane: 'out', outItems: items })
  } else if (scene === 'sales') {
    useSalesHandoffStore.getState().push(createSalesHandoff({ ...common, items }))
  } else {
    const purchaseId = `purchase-create-${Date.now()}`
    usePurchaseHandoffStore.getState().push({ ...common, handoffId: purchaseId, items })
  }
}

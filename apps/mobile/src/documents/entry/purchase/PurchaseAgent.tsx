import { ScreenAgentHost } from '../../../agent/host/ScreenAgentHost'
import { useScreenAgentEnabled } from '../../../agent/host/useScreenAgentEnabled'
import { screenAgentDocumentResourceKey } from '../../../agent/run/conversationKeys'
import { useScreenAgentConversationStore } from '../../../agent/run/conversations'
import { ScreenAgentTelemetry } from '../../../agent/run/telemetry'
import { buildPurchaseSnapshot } from '../../../agent/snapshot/purchase'
import { useAttributeActions } from '../../../cart/ui/attributes/useAttributeActions'
import { useAddProductAction } from '../../../cart/ui/entry/useAddProductAction'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { useDatabase } from '../../../database/DatabaseProvider'
import { usePermission } from '../../../services/rights/rights'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import { useSessionShop } from '../../data/useSessionShop'
import { useWhenEmptied } from '../frame/useWhenEmptied'
import { createPurchaseAgentPorts, type PurchaseAgentScreen } from './agentPorts'
import {
  type PurchaseAgentHandles,
  usePurchaseScreenAgentContext,
} from './usePurchaseScreenAgentContext'

export type PurchaseAgentProps = PurchaseAgentHandles &
  Pick<PurchaseAgentScreen, 'scrollToNewItem' | 'onPhotographSlip' | 'onAddProduct'>

/** Fills the purchase from a sentence, once it is known who supplies it. */
export function PurchaseAgent({
  scrollToNewItem,
  onPhotographSlip,
  onAddProduct,
  ...handles
}: PurchaseAgentProps) {
  const database = useDatabase()
  const shop = useSessionShop()
  const canViewCosts = usePermission('sensitive.price.purchase')
  const { canAddProduct: canQuickAddProduct } = useAddProductAction()
  const { onCreateAttributes } = useAttributeActions()
  const screen = usePurchaseScreenAgentContext(handles)
  const enabled = useScreenAgentEnabled(screen.selectedSupplier !== null)
  const latest = useLatestRef<PurchaseAgentScreen>({
    ...shop,
    database,
    screen,
    canViewCosts,
    canQuickAddProduct,
    onCreateAttributes,
    scrollToNewItem,
    onPhotographSlip,
    onAddProduct,
  })
  const lineCount = useCartStore(({ carts }) => carts.purchase.ids.length)
  useWhenEmptied(lineCount, () => {
    useScreenAgentConversationStore.getState().resetPurchaseScreenAgentSessions()
    ScreenAgentTelemetry.emit('session_reset', { reason: 'cart_cleared' })
  })
  return (
    <ScreenAgentHost
      screenId="purchase"
      resourceKey={screenAgentDocumentResourceKey(shop)}
      enabled={enabled}
      getSnapshot={() => buildPurchaseSnapshot(createPurchaseAgentPorts(latest.current))}
    />
  )
}

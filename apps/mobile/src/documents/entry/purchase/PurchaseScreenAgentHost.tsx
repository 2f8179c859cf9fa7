import { ScreenAgentHost } from '../../../agent/host/ScreenAgentHost'
import { useScreenAgentEnabled } from '../../../agent/host/useScreenAgentEnabled'
import { screenAgentDocumentResourceKey } from '../../../agent/run/conversationKeys'
import { useScreenAgentConversationStore } from '../../../agent/run/conversations'
import { ScreenAgentTelemetry } from '../../../agent/run/telemetry'
import { buildPurchaseSnapshot } from '../../../agent/snapshot/purchase'
import type { InlineEditController } from '../../../cart/ui/edit/inlineEdits'
import { useAddProductAction } from '../../../cart/ui/entry/useAddProductAction'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { usePermission } from '../../../services/rights/rights'
import { useAgentShop } from '../agent/useAgentShop'
import { useDocumentKey } from '../agent/useDocumentKey'
import { useWhenEmptied } from '../frame/useWhenEmptied'
import { createPurchaseAgentPorts, type PurchaseAgentScreen } from './agentPorts'
import {
  type PurchaseAgentHandles,
  usePurchaseScreenAgentContext,
} from './usePurchaseScreenAgentContext'

export type PurchaseScreenAgentHostProps = PurchaseAgentHandles &
  Pick<PurchaseAgentScreen, 'onPhotographSlip' | 'onAddProduct'> & {
    readonly controller: InlineEditController
  }

const SCENES = ['purchase'] as const

/** Fills the purchase from a sentence, once it is known who supplies it. */
export function PurchaseScreenAgentHost({
  controller,
  onPhotographSlip,
  onAddProduct,
  ...handles
}: PurchaseScreenAgentHostProps) {
  const shop = useAgentShop()
  const canViewCosts = usePermission('sensitive.price.purchase')
  const { canAddProduct: canQuickAddProduct } = useAddProductAction()
  const screen = usePurchaseScreenAgentContext(handles)
  const enabled = useScreenAgentEnabled(screen.selectedSupplier !== null)
  const documentKey = useDocumentKey(SCENES)
  const lineCount = useCartStore(({ carts }) => carts.purchase.ids.length)
  useWhenEmptied(lineCount, () => {
    useScreenAgentConversationStore.getState().resetPurchaseScreenAgentSessions()
    ScreenAgentTelemetry.emit('session_reset', { reason: 'cart_cleared' })
  })
  return (
    <ScreenAgentHost
      screenId="purchase"
      resourceKey={screenAgentDocumentResourceKey({ ...shop, documentKey })}
      enabled={enabled}
      beforeTranscript={controller.finalizeAllEditors}
      getSnapshot={() =>
        buildPurchaseSnapshot(
          createPurchaseAgentPorts({
            ...shop,
            screen,
            canViewCosts,
            canQuickAddProduct,
            onPhotographSlip,
            onAddProduct,
          }),
        )
      }
    />
  )
}

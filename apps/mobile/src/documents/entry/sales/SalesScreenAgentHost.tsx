/*
 * Adapts the sales screen to the shared assistant host. Screen callbacks, shop data and
 * permissions become ports, and the ports become a snapshot whenever the host asks for one. The
 * caller's ref is passed through to the host, which is how the screen can carry out handoff steps.
 * Before a transcript is handled, the controller finalises open editors.
 */
import { ScreenAgentHost, type ScreenAgentHostProps } from '../../../agent/host/ScreenAgentHost'
import { useScreenAgentEnabled } from '../../../agent/host/useScreenAgentEnabled'
import { screenAgentDocumentResourceKey } from '../../../agent/run/conversationKeys'
import { buildSalesSnapshot } from '../../../agent/snapshot/sales'
import type { InlineEditController } from '../../../cart/ui/edit/inlineEdits'
import { usePermission } from '../../../services/rights/rights'
import { useAgentShop } from '../agent/useAgentShop'
import { useDocumentKey } from '../agent/useDocumentKey'
import { useCustomerRoutes } from '../frame/useCustomerRoutes'
import { createSalesAgentPorts, type SalesAgentScreen } from './agentPorts'
import { salesCheckout } from './checkout'

export interface SalesScreenAgentHostProps
  extends Pick<SalesAgentScreen, 'canCreateProduct' | 'onOpenSelection' | 'onAddProduct'> {
  /**
   * Taken out of the props before the rest is spread into the ports, as is the ref: neither
   * belongs to what the assistant works with.
   */
  readonly controller: InlineEditController
  readonly ref: ScreenAgentHostProps['ref']
}

/**
 * A constant at module level, so useDocumentKey receives the same array on each render.
 */
const SCENES = ['sales'] as const

/** Fills the sale from a sentence. */
export function SalesScreenAgentHost({ controller, ref, ...screen }: SalesScreenAgentHostProps) {
  const shop = useAgentShop()
  const { openCustomerPicker, openNewCustomer } = useCustomerRoutes('Sales')
  const canCreateCustomer = usePermission('customer.create')
  const enabled = useScreenAgentEnabled()
  // Becomes part of the resource key beside the shop, so a different document key leads to a
  // different conversation key within one shop.
  const documentKey = useDocumentKey(SCENES)
  const getSnapshot = () => {
    // Read at the moment of the call, so a customer chosen since the last render is included.
    const { selectedCustomer } = salesCheckout.read()
    return buildSalesSnapshot(
      createSalesAgentPorts({
        ...screen,
        ...shop,
        canCreateCustomer,
        // Bound to the customer just read; a later snapshot brings its own callback with its own
        // selection.
        onOpenCustomerPicker: () => openCustomerPicker(selectedCustomer),
        openNewCustomer,
      }),
    )
  }
  return (
    <ScreenAgentHost
      ref={ref}
      screenId="sales"
      resourceKey={screenAgentDocumentResourceKey({ ...shop, documentKey })}
      enabled={enabled}
      beforeTranscript={controller.finalizeAllEditors}
      getSnapshot={getSnapshot}
    />
  )
}

/*
 * Connects the sales checkout to the assistant host. It gathers the shop, the database, the
 * customer permission and the navigation callbacks into ports, from which buildSalesSnapshot makes
 * what the host works with. The conversation's resource key is derived from the shop.
 */
import { ScreenAgentHost } from '../../../agent/host/ScreenAgentHost'
import { useScreenAgentEnabled } from '../../../agent/host/useScreenAgentEnabled'
import { screenAgentDocumentResourceKey } from '../../../agent/run/conversationKeys'
import { buildSalesSnapshot } from '../../../agent/snapshot/sales'
import { useAttributeActions } from '../../../cart/ui/attributes/useAttributeActions'
import { useDatabase } from '../../../database/DatabaseProvider'
import { usePermission } from '../../../services/rights/rights'
import { useSessionShop } from '../../data/useSessionShop'
import { useCustomerRoutes } from '../agent/useCustomerRoutes'
import { createSalesAgentPorts, type SalesAgentScreen } from './agentPorts'
import { salesCheckout } from './checkout'

/**
 * Only the callbacks and the flag that the surrounding screen owns are asked of it; the remaining
 * ports are filled in by the component itself.
 */
export type SalesAgentProps = Pick<
  SalesAgentScreen,
  'canCreateProduct' | 'scrollToNewItem' | 'onOpenSelection' | 'onAddProduct'
>

/** Fills the sale from a sentence. */
export function SalesAgent(screen: SalesAgentProps) {
  const database = useDatabase()
  const shop = useSessionShop()
  const { openCustomerPicker, openNewCustomer } = useCustomerRoutes('Sales')
  const canCreateCustomer = usePermission('customer.create')
  const { onCreateAttributes } = useAttributeActions()
  const enabled = useScreenAgentEnabled()
  // The host gets a function, not a finished snapshot, so the form is read when the host calls it.
  // Reading through read instead of useForm also spares this component a render with each checkout
  // change.
  const getSnapshot = () => {
    const { selectedCustomer } = salesCheckout.read()
    return buildSalesSnapshot(
      createSalesAgentPorts({
        ...screen,
        ...shop,
        database,
        canCreateCustomer,
        onCreateAttributes,
        // Opens the picker on the customer who was selected when the snapshot was taken.
        onOpenCustomerPicker: () => openCustomerPicker(selectedCustomer),
        openNewCustomer,
      }),
    )
  }
  return (
    <ScreenAgentHost
      screenId="sales"
      resourceKey={screenAgentDocumentResourceKey(shop)}
      enabled={enabled}
      getSnapshot={getSnapshot}
    />
  )
}

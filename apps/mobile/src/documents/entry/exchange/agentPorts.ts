/*
 * Builds what the agent can see and do on the exchange screen. The shared list ports come from
 * listPortsOf; added to them are the active pane, the customer with its lock, and the settlement.
 * Values are read from exchangeForm when the ports are built, and actions write back through
 * exchangeForm.change, so fresh ports are needed to see their effect.
 */
import type { SalesReturnExchangePorts } from '../../../agent/snapshot/salesReturnExchange'
import type { CustomerIntent } from '../../../agent/tools/outcomes'
import { customerSearchOf } from '../../../agent/tools/salesCustomer'
import { hasGoods } from '../../../cart/ui/stores/cartStore'
import { type ListAgentScreen, listPortsOf } from '../agent/listPorts'
import { type ChosenCustomer, namedCustomerId } from '../frame/formFields'
import { EXCHANGE_SCENES, exchangeForm, OUT_SCENE, PANE_SCENES } from './form'
import { exchangeSettlement } from './settleDifference'
import { isCustomerLocked, paneFocus } from './state'

export interface ExchangeAgentScreen extends ListAgentScreen {
  readonly openCustomerPicker: (selected: ChosenCustomer | null) => void
  readonly openNewCustomer: (intent: CustomerIntent) => void
}

export function createExchangeAgentPorts(screen: ExchangeAgentScreen): SalesReturnExchangePorts {
  const { database, tenantId, checkPermission, openCustomerPicker, openNewCustomer } = screen
  const { selectedCustomer, customerLock, focus } = exchangeForm.read()
  return {
    ...listPortsOf(screen, exchangeForm, () =>
      namedCustomerId(exchangeForm.read().selectedCustomer),
    ),
    // Its prices are those of sales, which everybody knows who may take goods back.
    canViewPrice: true,
    active: PANE_SCENES[focus.active],
    // Any collection other than OUT_SCENE leads to the return pane.
    activate: (collection) =>
      exchangeForm.change({ focus: paneFocus(collection === OUT_SCENE ? 'out' : 'return') }),
    customer: selectedCustomer,
    customerLocked: isCustomerLocked(customerLock) && hasGoods(EXCHANGE_SCENES),
    canCreateCustomer: checkPermission('customer.create'),
    searchCustomers: customerSearchOf(database, tenantId),
    // A customer found without a phone is stored with an empty string, so the form gets a string
    // either way.
    selectCustomer: ({ id, name, phone = '' }) =>
      exchangeForm.change({ selectedCustomer: { id, name, phone } }),
    // In this form null means a walk-in customer, not a missing choice.
    selectWalkInCustomer: () => exchangeForm.change({ selectedCustomer: null }),
    openNewCustomer,
    settlement: exchangeSettlement(),
    // Marks the customer as of when the ports were built, unlike the id callback given to
    // listPortsOf, which reads the form anew at each call.
    onOpenCustomerPicker: () => openCustomerPicker(selectedCustomer),
  }
}

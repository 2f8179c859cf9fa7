/** Opens the entry screen of a document with work for it. The screen takes the work up when it is there. */

import type { PlainRouteName } from '../ui/navigation/routes'
import { nextHandoffId } from './handoffIds'
import type { DocumentHandoff, HandoffPayload, Workspace } from './payloads'
import { createSalesHandoff, type SalesHandoffPayload } from './salesHandoff'
import {
  type HandoffQueueStore,
  useExpenseHandoffStore,
  useInventoryCheckHandoffStore,
  useInventoryTransferHandoffStore,
  usePaymentHandoffStore,
  usePurchaseHandoffStore,
  usePurchaseReturnHandoffStore,
  useReceiptHandoffStore,
  useSalesAiContinueModeStore,
  useSalesExchangeHandoffStore,
  useSalesHandoffStore,
} from './stores'

/** `navigate` returns to a screen that is open: a second one would share its cart and take its work. */
export interface HandoffNavigation {
  readonly navigate: (route: PlainRouteName) => void
}

/** The customer of the handoff is chosen with its lines: the cart until then may be somebody else's. */
export function navigateToSalesWithHandoff(
  navigation: HandoffNavigation,
  payload: SalesHandoffPayload,
  workspace: Workspace,
): void {
  useSalesHandoffStore.getState().push(createSalesHandoff({ ...payload, workspace }))
  if (payload.source === 'ai') useSalesAiContinueModeStore.getState().setEnabled(true)
  navigation.navigate('Sales')
}

export const navigateToPurchaseWithHandoff = opener(
  usePurchaseHandoffStore,
  'Purchase',
  'purchase-handoff',
)
export const navigateToPurchaseReturnWithHandoff = opener(
  usePurchaseReturnHandoffStore,
  'PurchaseReturnCreate',
  'purchase-return-handoff',
)
export const navigateToSalesExchangeWithHandoff = opener(
  useSalesExchangeHandoffStore,
  'SalesReturnExchange',
  'sales-exchange-handoff',
)
export const navigateToReceiptWithHandoff = opener(
  useReceiptHandoffStore,
  'ReceiptCreate',
  'receipt-handoff',
)
export const navigateToPaymentWithHandoff = opener(
  usePaymentHandoffStore,
  'PaymentCreate',
  'payment-handoff',
)
export const navigateToExpenseWithHandoff = opener(
  useExpenseHandoffStore,
  'ExpenseCreate',
  'expense-handoff',
)
export const navigateToInventoryCheckWithHandoff = opener(
  useInventoryCheckHandoffStore,
  'InventoryCheckCreate',
  'inventory-check-handoff',
)
export const navigateToInventoryTransferWithHandoff = opener(
  useInventoryTransferHandoffStore,
  'InventoryTransferCreate',
  'inventory-transfer-handoff',
)

type Named = Pick<DocumentHandoff, 'handoffId' | 'source'>

function opener<Handoff extends Named>(
  useStore: HandoffQueueStore<Handoff>,
  route: PlainRouteName,
  idPrefix: string,
) {
  return (navigation: HandoffNavigation, payload: HandoffPayload<Handoff>): void => {
    useStore.getState().push(withName(payload, idPrefix))
    navigation.navigate(route)
  }
}

function withName<Handoff extends Named>(
  payload: HandoffPayload<Handoff>,
  idPrefix: string,
): Handoff
function withName({ handoffId, source, ...payload }: Partial<Named>, idPrefix: string): Named {
  return {
    ...payload,
    handoffId: handoffId ?? nextHandoffId(idPrefix),
    source: source ?? 'detail',
  }
}

/** The screens on which a receipt or payment finds the documents that it settles. */

import { pushSelectorResult, type SelectorResult } from '../../../services/selectorResults'
import type { PlainRouteName } from '../../../ui/navigation/routes'
import { useExitPolicy } from '../../../ui/navigation/useExitPolicy'
import { useMainNavigation, useRouteParams } from '../../../ui/navigation/useMainNavigation'
import {
  PurchaseOrderSelector,
  ReceivableDocumentSelector,
  SalesOrderSelector,
} from './orderSelectors'

/**
 * returnTo is kept for the way back and the other route params go to the picker. The key
 * salesOrders decides which handler gets the choice on the screen returned to.
 */
export function SalesOrderSelectScreen() {
  const { returnTo, ...params } = useRouteParams('SalesOrderSelect')
  const { close, confirm } = useWayBack(returnTo)
  return (
    <SalesOrderSelector
      {...params}
      visible
      onClose={close}
      onConfirm={(salesOrders) => confirm({ salesOrders })}
    />
  )
}

export function PurchaseOrderSelectScreen() {
  const { returnTo, ...params } = useRouteParams('PurchaseOrderSelect')
  const { close, confirm } = useWayBack(returnTo)
  return (
    <PurchaseOrderSelector
      {...params}
      visible
      onClose={close}
      onConfirm={(purchaseOrders) => confirm({ purchaseOrders })}
    />
  )
}

/**
 * Documents in the route params may lack a type, so each passes through withDocumentType before
 * the picker sees it.
 */
export function ReceivableDocumentSelectScreen() {
  const { returnTo, customerId, selectedDocuments } = useRouteParams('ReceivableDocumentSelect')
  const { close, confirm } = useWayBack(returnTo)
  return (
    <ReceivableDocumentSelector
      visible
      customerId={customerId}
      selectedDocuments={selectedDocuments.map(withDocumentType)}
      onClose={close}
      onConfirm={(receivableDocuments) => confirm({ receivableDocuments })}
    />
  )
}

/** Without a type it is a sales order. */
export function withDocumentType<Document extends { readonly documentType?: string | undefined }>(
  document: Document,
) {
  // Only the exact text sales_exchange makes an exchange; a missing type and any other text both
  // give sales_order.
  const isExchange = document.documentType === 'sales_exchange'
  return { ...document, documentType: isExchange ? 'sales_exchange' : 'sales_order' } as const
}

/**
 * Gives a select screen its two exits. close leaves without a result, while confirm stores one
 * under returnTo first.
 */
function useWayBack(returnTo: PlainRouteName) {
  const navigation = useMainNavigation()
  const { requestExit: close } = useExitPolicy(navigation, { fallbackRoute: returnTo })
  return {
    close,
    confirm: (result: SelectorResult) => {
      // The result has to be stored before closing, because the other screen collects results when
      // it gets the focus. An empty choice is stored as well, and so differs from closing.
      pushSelectorResult(returnTo, result)
      close()
    },
  }
}

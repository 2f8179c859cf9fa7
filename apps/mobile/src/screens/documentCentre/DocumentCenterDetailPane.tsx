/*
 * Fills the detail side of the split layout with the document chosen in the list, or with a hint
 * while nothing is chosen. A selection carries the type, the id and the bill number, and
 * DocumentView uses the type to pick the detail view and the identifier that view is opened by.
 * The views are wrapped in a provider that tells them they are shown as a pane.
 */
import { StyleSheet, View } from 'react-native'
import { FinancialDocumentDetailView } from '../../documents/detail/kinds/FinancialDocumentDetailView'
import { InventoryCheckDetailView } from '../../documents/detail/kinds/InventoryCheckDetailView'
import { InventoryTransferDetailView } from '../../documents/detail/kinds/InventoryTransferDetailView'
import { PurchaseOrderDetailView } from '../../documents/detail/kinds/PurchaseOrderDetailView'
import { PurchaseReturnDetailView } from '../../documents/detail/kinds/PurchaseReturnDetailView'
import { SalesExchangeDetailView } from '../../documents/detail/kinds/SalesExchangeDetailView'
import { SalesOrderDetailView } from '../../documents/detail/kinds/SalesOrderDetailView'
import { DetailPresentationProvider, MasterDetailEmptyPane } from '../../ui/layout'
import { Colors } from '../../ui/tokens'
import type { DocumentCenterSelection } from './selection'

interface DocumentCenterDetailPaneProps {
  readonly selection: DocumentCenterSelection | undefined
  /** Another document is drawn anew, with nothing of the last one. */
  readonly selectionKey: string | undefined
}

export function DocumentCenterDetailPane({
  selection,
  selectionKey,
}: DocumentCenterDetailPaneProps) {
  // Narrows selection for the code below, which spreads it into DocumentView.
  if (!selection) {
    return (
      <MasterDetailEmptyPane
        title="选择一张单据"
        hint="在左侧列表点击单据查看详情"
        testID="document-center-detail-empty"
      />
    )
  }
  // The key sits on the View inside the provider. When it changes, React discards that subtree and
  // mounts a new one, so local state such as scroll position does not carry over to the next
  // document, even if both use the same detail view.
  return (
    <DetailPresentationProvider presentation="pane">
      <View key={selectionKey} testID="document-center-detail-pane" style={styles.pane}>
        <DocumentView {...selection} />
      </View>
    </DetailPresentationProvider>
  )
}

/**
 * Some kinds are opened by id and others by bill number, and the two are not interchangeable: a
 * sales order takes the id, while a sales return takes billNo.
 */
function DocumentView({ documentType, id, billNo }: DocumentCenterSelection) {
  switch (documentType) {
    case 'sales':
      return <SalesOrderDetailView orderId={id} />
    case 'purchase':
      return <PurchaseOrderDetailView orderId={id} />
    case 'salesReturn':
      return <SalesExchangeDetailView billNo={billNo} />
    case 'purchaseReturn':
      return <PurchaseReturnDetailView billNo={billNo} />
    case 'inventoryCheck':
      return <InventoryCheckDetailView checkId={id} />
    case 'inventoryTransfer':
      return <InventoryTransferDetailView transferId={id} />
    // Takes whatever type has no case above and passes it on, so a newly added document type lands
    // here until it gets its own case.
    default:
      return <FinancialDocumentDetailView type={documentType} billNo={billNo} />
  }
}

const styles = StyleSheet.create({
  pane: { flex: 1, backgroundColor: Colors.background.primary },
})

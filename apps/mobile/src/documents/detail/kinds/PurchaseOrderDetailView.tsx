/*
 * Shows one purchase order and offers to print, share, copy or void it. The order is read by
 * orderId and may be missing while the hooks run, so they receive optional values or empty strings
 * in its place. Sharing, copying, rights and voiding meet in useDocumentActions, which returns the
 * header action, the action list and the props of the void dialog. That dialog's visibility then
 * drives the lookup of later settlements, whose embedded amount feeds the dialog's money text. One
 * purchase price permission governs the card, the lines and the amounts in the dialog.
 */
import { usePurchaseOrderActions } from '../../../screenData/actions/useOrderActions'
import { usePurchaseOrder } from '../../../screenData/details/useDocumentDetails'
import { usePermission } from '../../../services/rights/rights'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { useCopyPurchaseOrder } from '../copy/useCopyDocument'
import { billedSection } from '../page/billedSection'
import { DocumentDetailPage } from '../page/DocumentDetailPage'
import { OrderDetailCard } from '../page/OrderDetailCard'
import { RelatedDocuments } from '../page/RelatedDocuments'
import { useProductImageMapForLines } from '../page/useProductImageMap'
import { useSharePurchase } from '../share/useSharePurchase'
import { DocumentVoidDialog } from '../void/DocumentVoidDialog'
import { NoteOfVoid } from '../void/NoteOfVoid'
import { SettlementsOfVoid } from '../void/SettlementsOfVoid'
import { moneyToNameAgain } from '../void/texts'
import { useDocumentVoidDialog } from '../void/useDocumentVoidDialog'
import { useLaterSettlements } from '../void/useLaterSettlements'
import { useMissingGoodsQuestion } from '../void/useMissingGoodsQuestion'
import { useDocumentActions, useDocumentRights } from './useDocumentActions'
import { useOperatorName } from './useOperatorName'
import { useIsPartnerDeleted } from './usePartnerAvailability'

export interface PurchaseOrderDetailViewProps {
  readonly orderId: string
}

export function PurchaseOrderDetailView({ orderId }: PurchaseOrderDetailViewProps) {
  const navigation = useMainNavigation()
  const canViewPrices = usePermission('sensitive.price.purchase')
  // Everything the read returns besides these three stays together in reading and goes to
  // DocumentDetailPage as it is.
  const { order, details, recreatedOrders, ...reading } = usePurchaseOrder(orderId)
  const images = useProductImageMapForLines(details)
  const partnerDeleted = useIsPartnerDeleted('purchase_orders', order?.supplierId)
  const operatorName = useOperatorName(order)
  const { cancelOrder } = usePurchaseOrderActions()
  const { print, share, ticketElement } = useSharePurchase({
    type: 'purchase_orders',
    document: order,
    details,
    partnerDeleted,
    operatorName,
  })
  // The hooks inside this argument run on each render in the order written, so none of them may
  // move behind a condition.
  const { headerAction, actions, voidDialog } = useDocumentActions({
    print,
    share,
    dialog: useDocumentVoidDialog(),
    mayVoid: useMissingGoodsQuestion('purchase_orders', order?.billNo ?? ''),
    table: 'purchase_orders',
    rights: useDocumentRights('purchase_orders', order),
    billNo: order?.billNo,
    copy: useCopyPurchaseOrder(orderId),
    // Voiding goes by the order's bill number, not by the orderId the view was opened with.
    voidDocument: (reason) => cancelOrder(order?.billNo ?? '', reason),
  })
  // Has to follow useDocumentActions, because the visible flag comes from the dialog state that
  // call returns.
  const settlements = useLaterSettlements({
    table: 'purchase_orders',
    billNo: order?.billNo ?? '',
    visible: voidDialog.dialog.showVoidDialog,
  })
  // Without the price permission money is undefined, so the dialog gets no amounts at all. With a
  // deleted supplier, deletedPartner is the quoted name; otherwise it stays falsy.
  return (
    <DocumentDetailPage
      reading={reading}
      document={order}
      header={
        order && (
          <>
            <OrderDetailCard
              type="purchase"
              canViewAmounts={canViewPrices}
              order={order}
              partnerName={order.supplierName}
              partnerDeleted={partnerDeleted}
              operatorName={operatorName}
              headerAction={headerAction}
            />
            <RelatedDocuments
              documents={recreatedOrders.map(({ id, billNo }) => ({
                relation: '重开单',
                billNo,
                // A recreated order opens in this same view under its own id, pushed on top of the
                // current one.
                open: () => navigation.push('PurchaseOrderDetail', { orderId: id }),
              }))}
            />
          </>
        )
      }
      sections={[
        billedSection({
          title: '进货明细',
          lines: details,
          images,
          totalAmount: order?.totalAmount ?? 0,
          canViewPrices,
        }),
      ]}
      actions={actions}
    >
      <DocumentVoidDialog
        {...voidDialog}
        deletedPartner={partnerDeleted && `供应商「${order?.supplierName}」`}
        money={
          canViewPrices
            ? moneyToNameAgain(order, {
                embeddedAmount: settlements.embeddedAmount,
                paidWord: '实付',
              })
            : undefined
        }
      >
        <NoteOfVoid about="returned" billNo={order?.billNo ?? ''} />
        <SettlementsOfVoid settlements={settlements} canViewAmounts={canViewPrices} />
      </DocumentVoidDialog>
      {ticketElement}
    </DocumentDetailPage>
  )
}

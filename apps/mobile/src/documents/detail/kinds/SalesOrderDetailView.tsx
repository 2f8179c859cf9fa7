/*
 * Shows one sales order with links to its original order and its exchanges, and offers to print,
 * share, copy, return or void it. Voiding takes the longest path: the dialog hook gets a check
 * against returned goods, the visible dialog triggers the lookup of linked receipts, and the
 * execution receives those receipts and answers with a result that becomes the success message.
 * The dialog is therefore created before useDocumentActions instead of inside its argument. A user
 * limited to their own sales gets a refusal in place of the page.
 */
import { DOCUMENT_NAMES } from '@corvane/shared/ledger'
import { permissionDeniedMessage } from '@corvane/shared/records'
import { assertNothingReturned } from '../../../bookkeeping/exchangesOfSale'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useSalesOrder } from '../../../screenData/details/useDocumentDetails'
import { useVisibleSalesCreator } from '../../../screenData/lists/useVisibleSalesCreator'
import { usePermission } from '../../../services/rights/rights'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { NoAccessState } from '../../../ui/permissions/NoAccessState'
import { useCopyOrder } from '../copy/useCopyDocument'
import { useReturnFromOrder } from '../copy/useReturnFromOrder'
import { billedSection } from '../page/billedSection'
import { DocumentDetailPage } from '../page/DocumentDetailPage'
import { OrderDetailCard } from '../page/OrderDetailCard'
import { RelatedDocuments } from '../page/RelatedDocuments'
import { useProductImageMapForLines } from '../page/useProductImageMap'
import { useSalesOrderTicketShare } from '../share/useSalesOrderTicketShare'
import { useShareSalesOrder } from '../share/useShareSalesOrder'
import { DocumentVoidDialog } from '../void/DocumentVoidDialog'
import { LinkedReceiptsOfVoid } from '../void/LinkedReceiptsOfVoid'
import { NoteOfVoid } from '../void/NoteOfVoid'
import { buildSalesOrderVoidSuccessMessage, moneyToNameAgain } from '../void/texts'
import { useDocumentVoidDialog } from '../void/useDocumentVoidDialog'
import { useSalesOrderVoidExecution } from '../void/useSalesOrderVoidExecution'
import { useSalesOrderVoidLinkedReceipts } from '../void/useSalesOrderVoidLinkedReceipts'
import { useDocumentActions, useDocumentRights } from './useDocumentActions'
import { useOperatorName } from './useOperatorName'
import { useIsPartnerDeleted, useIsWalkIn } from './usePartnerAvailability'

export function SalesOrderDetailView({ orderId }: { readonly orderId: string }) {
  const database = useDatabase()
  const navigation = useMainNavigation()
  const { order, details, originalOrderBillNo, exchangeBillNos, ...reading } =
    useSalesOrder(orderId)
  const images = useProductImageMapForLines(details)
  const partnerDeleted = useIsPartnerDeleted('sales_orders', order?.customerId)
  const isWalkIn = useIsWalkIn(order?.customerId)
  const operatorName = useOperatorName(order)

  // The check runs against the database when the hook calls it, not on render. If
  // assertNothingReturned rejects, the error passes on to the dialog hook; without a loaded order
  // nothing is checked.
  const dialog = useDocumentVoidDialog(async () => {
    if (order) await assertNothingReturned(database, order)
  })
  const billNo = order?.billNo ?? ''
  // Depends on dialog.showVoidDialog, so the dialog must exist first. The context it returns stays
  // undefined until there is something to work with, and the dialog is disabled for that time.
  const linkedReceipts = useSalesOrderVoidLinkedReceipts({ visible: dialog.showVoidDialog, billNo })
  const { context, voidLinkedReceiptDisabledReason } = linkedReceipts
  const executeVoid = useSalesOrderVoidExecution()
  const { print, share, ticketElement } = useShareSalesOrder(order, operatorName)
  const { shareTicket, isSharingTicket } = useSalesOrderTicketShare(order)
  const { headerAction, actions, voidDialog } = useDocumentActions({
    dialog,
    print,
    share,
    more: [
      {
        key: 'ticket',
        icon: 'ReceiptText',
        label: '电子小票',
        onPress: shareTicket,
        loading: isSharingTicket,
      },
    ],
    table: 'sales_orders',
    rights: useDocumentRights('sales_orders', order),
    billNo,
    copy: useCopyOrder(orderId),
    // A linked receipt may be voided only if no reason against it was given, which is tested
    // against undefined, so even an empty reason would count as one. The result of executeVoid is
    // turned into text here, because the outcome for the receipts is known only after it has run.
    voidDocument: async (reason) =>
      buildSalesOrderVoidSuccessMessage(
        await executeVoid({
          billNo,
          reason,
          canVoidLinkedReceipt: voidLinkedReceiptDisabledReason === undefined,
          linkedReceipts: context?.items ?? [],
        }),
      ),
  })

  // Links to exchanges need the return permission. With two exchange numbers the user sees two
  // links, or none without the permission; the link to the original order does not depend on it.
  const canExchange = usePermission('sales.return')
  // Without an original bill number this is a falsy value and not an object, which is why the
  // header tests it before putting it into the list.
  const original = originalOrderBillNo && {
    relation: '原单',
    billNo: originalOrderBillNo,
    // The label uses the bill number, but the route needs the original order's id.
    open: () => navigation.push('SalesOrderDetail', { orderId: order?.originalOrderId ?? '' }),
  }
  const exchanges = (canExchange ? exchangeBillNos : []).map((exchangeBillNo) => ({
    relation: DOCUMENT_NAMES.sales_exchanges,
    billNo: exchangeBillNo,
    // Exchanges are opened by bill number, unlike orders, which are opened by id.
    open: () => navigation.push('SalesExchangeDetail', { billNo: exchangeBillNo }),
  }))
  // Gives the page its primary action, and chooser, an element that has to be rendered below for
  // that action to work with.
  const { primaryAction, chooser } = useReturnFromOrder(order, details)

  // Receipts and exchanges lead here from sales that no list shows the user.
  const seenSeller = useVisibleSalesCreator()
  // Stands after the last hook, because returning earlier would change the number of hooks between
  // renders. An empty seenSeller means no limit. If seenSeller is 'u1', an order created by 'u2'
  // is refused and one by 'u1' is shown; while the order is still missing, the page appears with
  // its reading state.
  if (seenSeller && order?.createdBy && order.createdBy !== seenSeller) {
    return <NoAccessState message={permissionDeniedMessage('sensitive.order.view_others')} />
  }
  // Sale prices need no permission here, so the card and the lines get a fixed true. The embedded
  // amount may be undefined until the receipts' context is there.
  return (
    <DocumentDetailPage
      reading={reading}
      document={order}
      header={
        order && (
          <>
            <OrderDetailCard
              type="sales"
              canViewAmounts
              order={order}
              partnerName={order.customerName}
              partnerDeleted={partnerDeleted}
              operatorName={operatorName}
              headerAction={headerAction}
            />
            <RelatedDocuments documents={[...(original ? [original] : []), ...exchanges]} />
          </>
        )
      }
      sections={[
        billedSection({
          title: '订单明细',
          lines: details,
          images,
          totalAmount: order?.totalAmount ?? 0,
          canViewPrices: true,
        }),
      ]}
      actions={actions}
      primaryAction={primaryAction}
    >
      <DocumentVoidDialog
        {...voidDialog}
        deletedPartner={partnerDeleted && `客户「${order?.customerName}」`}
        isDisabled={context === undefined}
        money={moneyToNameAgain(order, {
          embeddedAmount: context?.embeddedPaidAmount,
          paidWord: '实收',
          isWalkIn,
        })}
      >
        <NoteOfVoid about="returned" billNo={billNo} />
        <LinkedReceiptsOfVoid
          {...linkedReceipts}
          isReopening={dialog.voidIntent === 'voidAndReopen'}
        />
      </DocumentVoidDialog>
      {chooser}
      {ticketElement}
    </DocumentDetailPage>
  )
}

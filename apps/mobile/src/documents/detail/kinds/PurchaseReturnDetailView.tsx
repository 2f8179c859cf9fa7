/*
 * Shows one purchase return, found by its bill number, and offers to print, share, copy or void
 * it. The record read from the bill number supplies the supplier, the operator, the rights and the
 * id for copying, so these all work with missing values until it is there. useDocumentActions
 * joins the actions and hands back the props for the void dialog, which is rendered here without
 * further notes or settlements.
 */
import { resolvePartnerDisplayName } from '@corvane/shared/ledger'
import { usePurchaseReturnActions } from '../../../screenData/actions/useReturnActions'
import { usePurchaseReturnDetails } from '../../../screenData/details/useDocumentDetails'
import { usePermission } from '../../../services/rights/rights'
import { useAppSession } from '../../../services/session/useAppSession'
import { useCopyPurchaseReturn } from '../copy/useCopyDocument'
import { billedSection } from '../page/billedSection'
import { DocumentDetailPage } from '../page/DocumentDetailPage'
import { DocumentHeaderCards } from '../page/DocumentHeaderCards'
import { buildPurchaseReturnHeaderMetrics } from '../page/metrics'
import { useProductImageMapForLines } from '../page/useProductImageMap'
import { useSharePurchase } from '../share/useSharePurchase'
import { DocumentVoidDialog } from '../void/DocumentVoidDialog'
import { useDocumentVoidDialog } from '../void/useDocumentVoidDialog'
import { useDocumentActions, useDocumentRights } from './useDocumentActions'
import { useOperatorName } from './useOperatorName'
import { useIsPartnerDeleted } from './usePartnerAvailability'

export interface PurchaseReturnDetailViewProps {
  readonly billNo: string
}

export function PurchaseReturnDetailView({ billNo }: PurchaseReturnDetailViewProps) {
  // The session's userId is renamed to operatedBy because cancelPurchaseReturn expects it under
  // that key.
  const { tenantId, shopId, userId: operatedBy } = useAppSession()
  const canViewPrices = usePermission('sensitive.price.purchase')
  const { purchaseReturn, details, ...reading } = usePurchaseReturnDetails(billNo)
  const images = useProductImageMapForLines(details)
  // The supplier is known only from the loaded return, so the first argument says which table the
  // possibly missing id belongs to.
  const partnerDeleted = useIsPartnerDeleted('purchase_returns', purchaseReturn?.supplierId)
  const operatorName = useOperatorName(purchaseReturn)
  const { cancelPurchaseReturn } = usePurchaseReturnActions()
  const { print, share, ticketElement } = useSharePurchase({
    type: 'purchase_returns',
    document: purchaseReturn,
    details,
    partnerDeleted,
    operatorName,
  })
  // Copying needs the record's id, while the other steps use the billNo prop. The id is an empty
  // string until the return has been read, whereas billNo is there from the first render.
  const { headerAction, actions, voidDialog } = useDocumentActions({
    print,
    share,
    dialog: useDocumentVoidDialog(),
    table: 'purchase_returns',
    rights: useDocumentRights('purchase_returns', purchaseReturn),
    billNo,
    copy: useCopyPurchaseReturn(purchaseReturn?.id ?? ''),
    // Unlike the cancelling of a purchase order, this call takes one object that also names the
    // tenant, the shop and the user.
    voidDocument: (reason) =>
      cancelPurchaseReturn({ tenantId, shopId, operatedBy, billNo, reason }),
  })
  // The same permission travels under two names: canViewAmounts for the header metrics and
  // canViewPrices for the lines. Both must keep the same source, or a total hidden in one place
  // would show in the other.
  return (
    <DocumentDetailPage
      reading={reading}
      document={purchaseReturn}
      header={
        purchaseReturn && (
          <DocumentHeaderCards
            document={purchaseReturn}
            {...buildPurchaseReturnHeaderMetrics({
              totalAmount: purchaseReturn.totalAmount,
              totalQuantity: purchaseReturn.totalQuantity,
              canViewAmounts: canViewPrices,
            })}
            subject={resolvePartnerDisplayName('supplier', purchaseReturn.supplierName)}
            partnerDeleted={partnerDeleted}
            billDate={purchaseReturn.billDate}
            operatorName={operatorName}
            headerAction={headerAction}
          />
        )
      }
      sections={[
        billedSection({
          title: '退货明细',
          lines: details,
          images,
          totalAmount: purchaseReturn?.totalAmount ?? 0,
          canViewPrices,
        }),
      ]}
      actions={actions}
    >
      <DocumentVoidDialog
        {...voidDialog}
        deletedPartner={partnerDeleted && `供应商「${purchaseReturn?.supplierName}」`}
      />
      {ticketElement}
    </DocumentDetailPage>
  )
}

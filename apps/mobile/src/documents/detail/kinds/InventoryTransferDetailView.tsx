/*
 * Shows a transfer of goods between two shops, with its lines and actions. The transfer names its
 * shops by id only, so the names are looked up in the tenant's list and then shared by the
 * heading, the ticket and the copy. Line quantities are shown without their sign, so -3 appears as
 * 3, and the heading tells the direction. The hooks run before the transfer is loaded and work
 * with empty values until then.
 */
import { packedQuantity } from '../../../printing/formatters/stock'
import { useInventoryActions } from '../../../screenData/actions/useInventoryActions'
import { useInventoryTransferDetails } from '../../../screenData/details/useDocumentDetails'
import { useAppSession } from '../../../services/session/useAppSession'
import { useCopyInventoryTransfer } from '../copy/useCopyDocument'
import { DocumentDetailPage } from '../page/DocumentDetailPage'
import { DocumentHeaderCards } from '../page/DocumentHeaderCards'
import { DocumentLineItemRow, DocumentLineMetricText } from '../page/DocumentLineItemRow'
import { buildTransferOutcome, formatTransferSubject, shopNameOf } from '../page/metrics'
import { useProductImageMapForLines } from '../page/useProductImageMap'
import { useShareInventoryTransfer } from '../share/useShareStock'
import { DocumentVoidDialog } from '../void/DocumentVoidDialog'
import { useDocumentVoidDialog } from '../void/useDocumentVoidDialog'
import { useMissingGoodsQuestion } from '../void/useMissingGoodsQuestion'
import { useDocumentActions, useDocumentRights } from './useDocumentActions'
import { useInventoryTransferShops } from './useInventoryTransferShops'
import { useOperatorName } from './useOperatorName'

export interface InventoryTransferDetailViewProps {
  readonly transferId: string
}

/**
 * The screen is the same from either shop. What differs is the copy, which asks first when the
 * user works in the receiving shop.
 */
export function InventoryTransferDetailView({ transferId }: InventoryTransferDetailViewProps) {
  const { tenantId, shopId, userId: operatedBy } = useAppSession()
  // The rest of the result goes to the page as its reading state. transfer stays undefined until
  // then, and the header is left out for that long.
  const { transfer, details, ...reading } = useInventoryTransferDetails(transferId)
  const images = useProductImageMapForLines(details)
  const shops = useInventoryTransferShops(tenantId)
  // An id that is not in the list, or a list still loading, gives ''. shopNameOf then decides what
  // stands in for an empty name.
  const nameOf = (id: string) => shops.find((shop) => shop.id === id)?.name ?? ''
  const operatorName = useOperatorName(transfer)
  const { cancelInventoryTransfer } = useInventoryActions()
  // '' until the transfer is read. Both the question about missing goods and the cancellation
  // identify the transfer by this number.
  const billNo = transfer?.billNo ?? ''
  // Resolved once, so the heading, the ticket and the question about a reversed copy cannot name
  // the same shop differently.
  const shopNames = {
    sourceShopName: shopNameOf(nameOf(transfer?.sourceShopId ?? '')),
    targetShopName: shopNameOf(nameOf(transfer?.targetShopId ?? '')),
  }
  // The names are passed in ready to print, as the transfer itself holds only ids.
  const { print, share, ticketElement } = useShareInventoryTransfer({
    transfer,
    details,
    ...shopNames,
    operatorName,
  })
  // The hooks called inside this object run at each render and must stay unconditional. The copy
  // needs the name of the source shop because its warning tells the user where the goods once came
  // from.
  const { headerAction, actions, voidDialog } = useDocumentActions({
    print,
    share,
    dialog: useDocumentVoidDialog(),
    mayVoid: useMissingGoodsQuestion('inventory_transfers', billNo),
    table: 'inventory_transfers',
    rights: useDocumentRights('inventory_transfers', transfer),
    billNo,
    copy: useCopyInventoryTransfer(transfer, details, shopNames.sourceShopName),
    // shopId is the shop of the session, which may be either end of the transfer. The returned
    // promise is passed through, so the caller can wait for the voiding and see it fail.
    voidDocument: (reason) =>
      cancelInventoryTransfer({ tenantId, shopId, operatedBy, billNo, reason }),
  })
  return (
    <DocumentDetailPage
      reading={reading}
      document={transfer}
      header={
        transfer && (
          <DocumentHeaderCards
            document={transfer}
            outcome={buildTransferOutcome(transfer.totalQuantity)}
            secondary={[]}
            extras={[]}
            subject={formatTransferSubject(shopNames.sourceShopName, shopNames.targetShopName)}
            billDate={transfer.billDate}
            operatorName={operatorName}
            headerAction={headerAction}
          />
        )
      }
      sections={[
        {
          title: `调拨明细 (共 ${details.length} 项)`,
          lines: details.map((detail) => (
            <DocumentLineItemRow
              key={detail.id}
              product={detail}
              image={images.get(detail.productBusinessId)}
            >
              <DocumentLineMetricText
                label="数量"
                value={packedQuantity(detail, Math.abs(detail.quantity))}
              />
            </DocumentLineItemRow>
          )),
        },
      ]}
      actions={actions}
    >
      <DocumentVoidDialog {...voidDialog} />
      {ticketElement}
    </DocumentDetailPage>
  )
}

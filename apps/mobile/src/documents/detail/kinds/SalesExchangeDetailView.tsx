/*
 * Shows one sales exchange, found by its bill number, with the goods that came back and the goods
 * that went out as two separate sections. The header combines the stored exchange with its open
 * amount to work out a settled status, and can lead to the original order. Print, share, copy and
 * void come together in useDocumentActions. Once its void dialog is visible, the later settlements
 * are looked up for the amounts and the list inside that dialog.
 */
import { resolvePartnerDisplayName, resolveSettledStatus } from '@corvane/shared/ledger'
import { useSalesExchangeActions } from '../../../screenData/actions/useReturnActions'
import { useSalesExchangeDetails } from '../../../screenData/details/useDocumentDetails'
import { useOpenAmounts } from '../../../screenData/lists/useOpenAmounts'
import { useAppSession } from '../../../services/session/useAppSession'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { useCopySalesExchange } from '../copy/useCopyDocument'
import { billedSection } from '../page/billedSection'
import { DocumentDetailPage } from '../page/DocumentDetailPage'
import { DocumentHeaderCards } from '../page/DocumentHeaderCards'
import { buildSalesExchangeHeaderMetrics } from '../page/metrics'
import { useProductImageMapForLines } from '../page/useProductImageMap'
import { useShareSalesExchange } from '../share/useShareSalesExchange'
import { DocumentVoidDialog } from '../void/DocumentVoidDialog'
import { SettlementsOfVoid } from '../void/SettlementsOfVoid'
import { moneyToNameAgain } from '../void/texts'
import { useDocumentVoidDialog } from '../void/useDocumentVoidDialog'
import { useLaterSettlements } from '../void/useLaterSettlements'
import { useMissingGoodsQuestion } from '../void/useMissingGoodsQuestion'
import { useDocumentActions, useDocumentRights } from './useDocumentActions'
import { useOperatorName } from './useOperatorName'
import { useIsPartnerDeleted, useIsWalkIn } from './usePartnerAvailability'

export interface SalesExchangeDetailViewProps {
  readonly billNo: string
}

export function SalesExchangeDetailView({ billNo }: SalesExchangeDetailViewProps) {
  const { tenantId, shopId, userId: operatedBy } = useAppSession()
  const navigation = useMainNavigation()
  const { exchange, returnDetails, outDetails, originalOrderBillNo, ...reading } =
    useSalesExchangeDetails(billNo)
  // The hook takes a list of documents, so this single exchange is passed as a list of one and
  // picked out again by billNo in the header.
  const { openAmounts } = useOpenAmounts('customer', [{ billNo }])
  // Both sides share one image map, so a product that was returned and also handed out needs no
  // second lookup.
  const images = useProductImageMapForLines([...returnDetails, ...outDetails])
  const partnerDeleted = useIsPartnerDeleted('sales_exchanges', exchange?.customerId)
  const isWalkIn = useIsWalkIn(exchange?.customerId)
  const operatorName = useOperatorName(exchange)
  const { cancelSalesExchange } = useSalesExchangeActions()
  const { print, share, ticketElement } = useShareSalesExchange(exchange, operatorName)
  const { headerAction, actions, voidDialog } = useDocumentActions({
    print,
    share,
    dialog: useDocumentVoidDialog(),
    mayVoid: useMissingGoodsQuestion('sales_exchanges', billNo),
    table: 'sales_exchanges',
    rights: useDocumentRights('sales_exchanges', exchange),
    billNo,
    copy: useCopySalesExchange(exchange?.id ?? ''),
    // The billNo prop is used rather than the loaded record, so the number is known even before
    // the exchange has been read.
    voidDocument: (reason) => cancelSalesExchange({ tenantId, shopId, operatedBy, billNo, reason }),
  })
  // The header metrics get the original's bill number together with this callback, since the route
  // needs the order's id and not its number.
  const openOriginalOrder = () =>
    navigation.push('SalesOrderDetail', { orderId: exchange?.originalOrderId ?? '' })
  // A side without lines gets no section: with no returned lines and two handed out, the filter
  // below leaves just the second pane. Each pane carries its own total, so the sections do not
  // show the net amount.
  const panes = [
    { title: '退回', lines: returnDetails, totalAmount: exchange?.returnTotalAmount ?? 0 },
    { title: '换出', lines: outDetails, totalAmount: exchange?.outTotalAmount ?? 0 },
  ]
  // The visible flag is read from the result of useDocumentActions, so this call cannot move above
  // it.
  const settlements = useLaterSettlements({
    table: 'sales_exchanges',
    billNo,
    visible: voidDialog.dialog.showVoidDialog,
  })
  // The status in the header is derived, not the stored one. resolveSettledStatus reads
  // finalAmount, which is filled from netAmount here: an exchange with a netAmount of 80 goes in
  // with a finalAmount of 80, next to the open amount for this billNo, or undefined if there is
  // none. The override has to stand after the spread of exchange, or the stored status would win.
  return (
    <DocumentDetailPage
      reading={reading}
      document={exchange}
      header={
        exchange ? (
          <DocumentHeaderCards
            document={{
              ...exchange,
              status: resolveSettledStatus(
                { ...exchange, finalAmount: exchange.netAmount },
                openAmounts?.get(billNo),
              ),
            }}
            {...buildSalesExchangeHeaderMetrics({
              netAmount: exchange.netAmount,
              paidAmount: exchange.paidAmount,
              returnTotalAmount: exchange.returnTotalAmount,
              outTotalAmount: exchange.outTotalAmount,
              discountAmount: exchange.discountAmount ?? 0,
              originalOrderBillNo,
              openOriginalOrder,
            })}
            subject={resolvePartnerDisplayName('customer', exchange.customerName)}
            partnerDeleted={partnerDeleted}
            billDate={exchange.billDate}
            operatorName={operatorName}
            headerAction={headerAction}
          />
        ) : undefined
      }
      sections={panes
        .filter(({ lines }) => lines.length > 0)
        .map((pane) => billedSection({ ...pane, images, canViewPrices: true }))}
      actions={actions}
    >
      <DocumentVoidDialog
        {...voidDialog}
        deletedPartner={partnerDeleted && `客户「${exchange?.customerName}」`}
        money={moneyToNameAgain(exchange, {
          embeddedAmount: settlements.embeddedAmount,
          paidWord: '实收',
          isWalkIn,
        })}
      >
        <SettlementsOfVoid settlements={settlements} />
      </DocumentVoidDialog>
      {ticketElement}
    </DocumentDetailPage>
  )
}

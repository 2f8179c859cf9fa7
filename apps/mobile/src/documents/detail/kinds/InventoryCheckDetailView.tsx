/*
 * Shows a stock check with its totals, its lines and its actions. The check and its lines come
 * from one hook, and images, names, rights and the question of emptied products are looked up
 * beside them. Two rights govern what is seen: one for stock quantities, one for purchase costs.
 * Voiding has more conditions than the user's right alone, since it would bring back the stock
 * from before the count.
 */
import { safeAdd } from '@corvane/shared/money'
import { from } from 'rxjs'
import { hasEmptiedRemoved } from '../../../bookkeeping/check/emptied'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useObservable } from '../../../queries/useObservable'
import { useInventoryActions } from '../../../screenData/actions/useInventoryActions'
import { useInventoryCheckDetails } from '../../../screenData/details/useDocumentDetails'
import { usePermission } from '../../../services/rights/rights'
import { useAppSession } from '../../../services/session/useAppSession'
import { useShopDisplayName } from '../../../services/shops/useShopDisplayName'
import { useCopyInventoryCheck } from '../copy/useCopyDocument'
import { DocumentDetailPage } from '../page/DocumentDetailPage'
import { DocumentHeaderCards } from '../page/DocumentHeaderCards'
import { buildCheckHeaderMetrics, shopNameOf } from '../page/metrics'
import { useProductImageMapForLines } from '../page/useProductImageMap'
import { useShareInventoryCheck } from '../share/useShareStock'
import { DocumentVoidDialog } from '../void/DocumentVoidDialog'
import { NoteOfVoid } from '../void/NoteOfVoid'
import { useDocumentVoidDialog } from '../void/useDocumentVoidDialog'
import { useMissingGoodsQuestion } from '../void/useMissingGoodsQuestion'
import { CheckDetailLineRow } from './CheckDetailLineRow'
import { useDocumentActions, useDocumentRights } from './useDocumentActions'
import { useOperatorName } from './useOperatorName'

export interface InventoryCheckDetailViewProps {
  readonly checkId: string
}

export function InventoryCheckDetailView({ checkId }: InventoryCheckDetailViewProps) {
  // Tenant, shop and user of the session are what the cancellation is written with, not fields of
  // the check shown.
  const { tenantId, shopId, userId: operatedBy } = useAppSession()
  // Stock and cost are separate rights. The header gets both, the lines and the shared ticket only
  // the one for stock.
  const canViewStock = usePermission('sensitive.inventory.view')
  const canViewCosts = usePermission('sensitive.price.purchase')
  // check is undefined until it is read, while the rest of the result tells the page how the
  // reading stands. The lookups below therefore start with '' for a missing shop or bill number.
  const { check, details, ...reading } = useInventoryCheckDetails(checkId)
  const images = useProductImageMapForLines(details)
  // The shop of the check itself, which need not be the one the user works in.
  const shopName = useShopDisplayName(check?.shopId ?? '')
  const operatorName = useOperatorName(check)
  const { cancelInventoryCheck } = useInventoryActions()
  const billNo = check?.billNo ?? ''
  const { canCreate, canVoid } = useDocumentRights('inventory_checks', check)
  const { print, share, ticketElement } = useShareInventoryCheck({
    check,
    details,
    canViewStock,
    operatorName,
  })
  const database = useDatabase()
  // Starts from true, so voiding stays off until the query has answered. The bill number is among
  // the dependencies because it is '' at first and the question must be asked again once it is
  // known. The answer concerns this check alone, found by tenant and bill number.
  const { value: hasEmptied } = useObservable(
    () => from(hasEmptiedRemoved(database, { tenantId, billNo })),
    [database, tenantId, billNo],
    true,
  )
  // Several hooks are called inside this object. They run at each render in the order written, so
  // none of them may be moved behind a condition. mayVoid is a question put before the voiding,
  // while rights.canVoid settles whether it is offered at all.
  const { headerAction, actions, voidDialog } = useDocumentActions({
    print,
    share,
    dialog: useDocumentVoidDialog(),
    mayVoid: useMissingGoodsQuestion('inventory_checks', billNo),
    table: 'inventory_checks',
    rights: {
      canCreate,
      // It took a deleted product's stock to 0, which must not come back.
      canVoid: canVoid && !hasEmptied,
    },
    copy: useCopyInventoryCheck(check, details),
    isCopyWhole: false,
    // The reason is handed in when the voiding is confirmed; the other fields are those of the
    // current render. The check is named by its bill number, not by checkId.
    voidDocument: (reason) =>
      cancelInventoryCheck({ tenantId, shopId, operatedBy, billNo, reason }),
  })
  return (
    <DocumentDetailPage
      reading={reading}
      document={check}
      header={
        check && (
          <DocumentHeaderCards
            document={check}
            {...buildCheckHeaderMetrics({
              diffQuantity: check.diffQuantity,
              diffAmount: check.diffAmount,
              totalBookQuantity: safeAdd(...details.map(({ bookQuantity }) => bookQuantity)),
              totalActualQuantity: safeAdd(...details.map(({ actualQuantity }) => actualQuantity)),
              canViewStock,
              canViewCosts,
            })}
            subject={shopNameOf(shopName)}
            billDate={check.checkDate}
            operatorName={operatorName}
            headerAction={headerAction}
            testID="inventory-check-detail-header"
          />
        )
      }
      sections={[
        {
          title: `盘点明细 (共 ${details.length} 项)`,
          lines: details.map((detail) => (
            <CheckDetailLineRow
              key={detail.id}
              detail={detail}
              image={images.get(detail.productBusinessId)}
              canViewStock={canViewStock}
            />
          )),
        },
      ]}
      actions={actions}
    >
      <DocumentVoidDialog {...voidDialog}>
        <NoteOfVoid about="recounted" billNo={billNo} />
      </DocumentVoidDialog>
      {ticketElement}
    </DocumentDetailPage>
  )
}

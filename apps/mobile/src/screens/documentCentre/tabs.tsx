/** One list for each kind of document. */

import { type ComponentType, useCallback, useMemo } from 'react'
import type { OrderFilters } from '../../screenData/filters/activeFilters'
import {
  useExpenses,
  useInventoryChecks,
  useInventoryTransfers,
  usePayments,
  usePurchaseOrders,
  usePurchaseReturns,
  useReceipts,
  useSalesExchanges,
  useSalesOrders,
} from '../../screenData/lists/useDocumentLists'
import type { DocumentPageWindowResult } from '../../screenData/lists/useDocumentPageWindow'
import { useSalesExchangePieceCountsByBillNo } from '../../screenData/lists/useExchangePieceCounts'
import { isVoidedOriginal } from '../../screenData/lists/voidedOriginals'
import { formatExchangePieceCountValue } from './cardContent'
import type { DocumentType } from './categories'
import { DocumentCenterCard } from './DocumentCenterCard'
import { DocumentList } from './DocumentList'
import type { ListedDocument, PressedDocument } from './selection'
import { useCardContext } from './useCardContext'

/**
 * Each tab spreads these props whole into its `TypeList`. The first five also make up the query of
 * its list, by way of `queryOf`.
 */
export interface DocumentTabProps {
  readonly tenantId: string
  readonly shopId: string
  readonly searchQuery: string
  readonly filters: OrderFilters
  readonly hideVoided: boolean
  readonly onItemPress: (item: PressedDocument & ListedDocument) => void
  readonly isRowSelected: (row: ListedDocument) => boolean
  readonly refreshing: boolean
  readonly onRefresh: () => void
}

/**
 * Each entry is a component and not a plain render function, because it calls hooks. It asks the
 * list hook of its kind for `queryOf(tab)`, takes the records out of the result under the name the
 * hook gives them, and passes whatever is left on as `page`. A new kind of document needs an entry
 * here, or the `Record` type does not compile.
 */
export const DOCUMENT_TABS: Readonly<Record<DocumentType, ComponentType<DocumentTabProps>>> = {
  sales: (tab) => {
    const { orders, ...page } = useSalesOrders(queryOf(tab))
    return <TypeList {...tab} documentType="sales" documents={orders} page={page} />
  },
  purchase: (tab) => {
    const { orders, ...page } = usePurchaseOrders(queryOf(tab))
    return <TypeList {...tab} documentType="purchase" documents={orders} page={page} />
  },
  purchaseReturn: (tab) => {
    const { returns, ...page } = usePurchaseReturns(queryOf(tab))
    return <TypeList {...tab} documentType="purchaseReturn" documents={returns} page={page} />
  },
  salesReturn: SalesReturns,
  receipt: (tab) => {
    const { receipts, voidedOriginalBillNos, ...page } = useReceipts(queryOf(tab))
    // The function stays the same until the set of voided bill numbers changes. `renderRow` in
    // `TypeList` depends on it, so a new one at each render would renew the row renderer each
    // time.
    const isVoided = useCallback(
      (billNo: string) => isVoidedOriginal('receipts', billNo, voidedOriginalBillNos),
      [voidedOriginalBillNos],
    )
    const list = { documents: receipts, page, isVoided }
    return <TypeList {...tab} {...list} documentType="receipt" />
  },
  payment: (tab) => {
    const { payments, voidedOriginalBillNos, ...page } = usePayments(queryOf(tab))
    const isVoided = useCallback(
      (billNo: string) => isVoidedOriginal('payments', billNo, voidedOriginalBillNos),
      [voidedOriginalBillNos],
    )
    const list = { documents: payments, page, isVoided }
    return <TypeList {...tab} {...list} documentType="payment" />
  },
  expense: (tab) => {
    const { expenses, ...page } = useExpenses(queryOf(tab))
    return <TypeList {...tab} documentType="expense" documents={expenses} page={page} />
  },
  inventoryCheck: (tab) => {
    const { checks, ...page } = useInventoryChecks(queryOf(tab))
    return <TypeList {...tab} documentType="inventoryCheck" documents={checks} page={page} />
  },
  inventoryTransfer: (tab) => {
    // A transfer has two shops, so the one `shopId` is taken out of the query and put at both
    // ends, with `direction` set to `all`.
    const { shopId, ...query } = queryOf(tab)
    const route = { direction: 'all', fromShopId: shopId, toShopId: shopId } as const
    // `status` comes last so that it overrides a status among the spread filters: transfers are
    // listed whatever their status.
    const { transfers, ...page } = useInventoryTransfers({ ...query, ...route, status: undefined })
    return <TypeList {...tab} documentType="inventoryTransfer" documents={transfers} page={page} />
  },
}

/**
 * Needs a second lookup, since the piece counts do not come with the exchanges. It goes by the
 * bill numbers that are loaded so far.
 */
function SalesReturns(tab: DocumentTabProps) {
  const { exchanges, ...page } = useSalesExchanges(queryOf(tab))
  // Keeps the same array while `exchanges` is the same, so that the count hook does not get a new
  // argument at every render.
  const billNos = useMemo(() => exchanges.map(({ billNo }) => billNo), [exchanges])
  const { pieceCountsByBillNo, loading, error } = useSalesExchangePieceCountsByBillNo(billNos)
  // A failed lookup counts as pending too, so that a missing count is not formatted as if it were
  // known.
  const isPending = loading || error !== undefined
  const countPieces = useCallback(
    (billNo: string) => formatExchangePieceCountValue(pieceCountsByBillNo.get(billNo), isPending),
    [pieceCountsByBillNo, isPending],
  )
  const list = { documents: exchanges, page, countPieces }
  return <TypeList {...tab} {...list} documentType="salesReturn" />
}

/**
 * The filters are spread first: a field of the same name among them cannot replace the tenant, the
 * shop, the search or `hideVoided`.
 */
function queryOf({ tenantId, shopId, searchQuery, hideVoided, filters }: DocumentTabProps) {
  return { ...filters, tenantId, shopId, searchQuery, hideVoided }
}

interface ListedRecord {
  readonly id: string
  readonly billNo: string | null
}

/**
 * `isVoided` is given for receipts and payments, `countPieces` for sales returns. Other kinds
 * leave both out, and their cards get `undefined` and the plain context.
 */
interface TypeListProps<Row> extends DocumentTabProps {
  readonly documentType: DocumentType
  readonly documents: readonly Row[]
  readonly page: Omit<DocumentPageWindowResult<never>, 'data'>
  readonly isVoided?: ((billNo: string) => boolean) | undefined
  readonly countPieces?: ((billNo: string) => string) | undefined
}

function TypeList<Row extends ListedRecord>({
  documentType,
  documents,
  page,
  isVoided,
  countPieces,
  onItemPress,
  isRowSelected,
  refreshing,
  onRefresh,
}: TypeListProps<Row>) {
  const context = useCardContext(documents)
  // The list gets a new row renderer only when something that a card shows or does has changed.
  // Whatever is used inside must be among the dependencies, or cards would go on showing an old
  // selection or old counts.
  const renderRow = useCallback(
    (document: Row) => {
      // A record may have no bill number yet. The empty string stands in for it in the selection,
      // voiding and piece count calls, while `onItemPress` gets the document as it is.
      const billNo = document.billNo ?? ''
      return (
        <DocumentCenterCard
          documentType={documentType}
          document={document}
          context={countPieces ? { ...context, pieces: countPieces(billNo) } : context}
          selected={isRowSelected({ billNo })}
          isVoidedOriginal={isVoided?.(billNo)}
          onPress={() => onItemPress(document)}
        />
      )
    },
    [documentType, context, countPieces, isRowSelected, isVoided, onItemPress],
  )
  const list = { page, refreshing, onRefresh, renderRow }
  return <DocumentList {...list} rows={documents} />
}

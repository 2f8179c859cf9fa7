/** The document that stands beside the list, or opens as a screen of its own. */

import type { RouteTarget } from '../../ui/navigation/routes'
import type { DocumentTab, DocumentType } from './categories'

/** What a list hands over when a document is pressed. */
export interface PressedDocument {
  readonly id: string
  readonly billNo: string | null | undefined
}

/** Of the timeline, where documents of two kinds may have the same number. */
export interface ListedDocument {
  readonly billNo?: string | null | undefined
  readonly documentType?: DocumentType | undefined
}

export interface DocumentCenterSelection {
  readonly documentType: DocumentType
  readonly id: string
  readonly billNo: string
}

export function documentCenterSelectionKey({
  documentType,
  billNo,
}: DocumentCenterSelection): string {
  return `${documentType}:${billNo}`
}

export function isDocumentCenterRowSelected(
  selection: DocumentCenterSelection | undefined,
  { billNo, documentType }: ListedDocument,
): boolean {
  if (!selection || !billNo || billNo !== selection.billNo) return false
  return documentType === undefined || documentType === selection.documentType
}

export function selectionFromDocumentListItem(
  documentType: DocumentTab,
  { id, billNo }: PressedDocument,
): DocumentCenterSelection | undefined {
  if (documentType === 'all' || !billNo || !id) return undefined
  return { documentType, id, billNo }
}

/** None when the document lacks what its screen is opened with. Old receipts have no number. */
export function documentDetailTarget(
  documentType: DocumentType,
  { id, billNo }: PressedDocument,
): RouteTarget | undefined {
  switch (documentType) {
    case 'sales':
      return id ? ['SalesOrderDetail', { orderId: id }] : undefined
    case 'purchase':
      return id ? ['PurchaseOrderDetail', { orderId: id }] : undefined
    case 'inventoryCheck':
      return id ? ['InventoryCheckDetail', { checkId: id }] : undefined
    case 'inventoryTransfer':
      return id ? ['InventoryTransferDetail', { transferId: id }] : undefined
    case 'salesReturn':
      return billNo ? ['SalesExchangeDetail', { billNo }] : undefined
    case 'purchaseReturn':
      return billNo ? ['PurchaseReturnDetail', { billNo }] : undefined
    default:
      return [
        'FinancialDocumentDetail',
        { type: documentType, ...(billNo ? { billNo } : { document: JSON.stringify({ id }) }) },
      ]
  }
}

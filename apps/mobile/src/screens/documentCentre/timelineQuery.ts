/** Which documents the timeline shows: of each kind that the user may see, what its own list would. */

import {
  type DocumentListQuery,
  documentListDependencyTables,
} from '../../queries/documents/listQuery'
import type { DocumentListFilters } from '../../screenData/lists/listFilters'
import {
  buildBaseOrderListQuery,
  buildExpenseListQuery,
  buildInventoryCheckListQuery,
  buildInventoryTransferListQuery,
  buildPaymentListQuery,
  buildPurchaseReturnListQuery,
  buildReceiptListQuery,
  buildSalesExchangeListQuery,
  visibleSalesCreator,
} from '../../screenData/lists/querySpecs'
import { type DocumentType, permittedDocumentCategories } from './categories'

/**
 * The filters apply to all kinds alike. The user and the permissions decide which kinds are read
 * and whose sales are among them.
 */
export interface DocumentTimelineInput extends DocumentListFilters {
  readonly tenantId: string
  readonly userId: string
  readonly permissions: readonly string[]
}

export interface DocumentTimelineSource {
  readonly documentType: DocumentType
  readonly query: DocumentListQuery
}

export interface DocumentTimelineQuery {
  readonly tenantId: string
  readonly sources: readonly DocumentTimelineSource[]
}

/**
 * Gives `undefined` when there is nothing to read, for want of a tenant or of a permitted kind, so
 * callers must check before they fetch.
 */
export function buildDocumentTimelineQuery(
  input: DocumentTimelineInput,
): DocumentTimelineQuery | undefined {
  const { tenantId, permissions } = input
  const categories = permittedDocumentCategories(permissions)
  if (tenantId === '' || categories.length === 0) return undefined
  const sources = categories.map(({ id: documentType }) => {
    const query = QUERIES[documentType](input)
    // A builder may give no query. Leaving that kind out would make the timeline look complete
    // when it is not, so this fails instead.
    if (!query) throw new Error(`Missing timeline query for ${documentType}`)
    return { documentType, query }
  })
  return { tenantId, sources }
}

/**
 * The tables on which the result depends, each named once even if several kinds read it.
 */
export function documentTimelineDependencyTables({
  sources,
}: DocumentTimelineQuery): readonly string[] {
  return [...new Set(sources.flatMap(({ query }) => documentListDependencyTables(query)))]
}

/**
 * The `Record` type asks for a builder for each `DocumentType`, so a new kind cannot be forgotten
 * here.
 */
const QUERIES: Readonly<
  Record<DocumentType, (input: DocumentTimelineInput) => DocumentListQuery | undefined>
> = {
  // The user and the permissions are taken out of the filters and come back as `createdBy`, which
  // narrows the orders to those of the creator whom this user may see.
  sales: ({ userId, permissions, ...input }) =>
    buildBaseOrderListQuery('sales_orders', {
      ...input,
      createdBy: visibleSalesCreator(permissions, userId),
    }),
  purchase: (input) => buildBaseOrderListQuery('purchase_orders', input),
  salesReturn: (input) => buildSalesExchangeListQuery(input.tenantId, input),
  purchaseReturn: (input) => buildPurchaseReturnListQuery(input.tenantId, input),
  inventoryCheck: (input) => buildInventoryCheckListQuery(input.tenantId, input),
  // The shop goes in at both ends, so a transfer is found whether it leaves the shop or arrives
  // there.
  inventoryTransfer: ({ shopId, ...input }) =>
    buildInventoryTransferListQuery({ ...input, fromShopId: shopId, toShopId: shopId }),
  receipt: (input) => buildReceiptListQuery(input.tenantId, input),
  payment: (input) => buildPaymentListQuery(input.tenantId, input),
  expense: (input) => buildExpenseListQuery(input.tenantId, input),
}

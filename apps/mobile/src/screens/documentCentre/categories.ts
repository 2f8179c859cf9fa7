/** The kinds of documents in the document centre, and who may see them. */

import { hasAnyPermission, type Permission } from '@corvane/shared/records'
import { FINANCIAL_VIEWERS } from '../../documents/detail/kinds/financialViewers'
import type { DocumentListTable } from '../../queries/documents/listQuery'

/**
 * Used only to check the list below. Its entries keep their own literal ids, which DocumentType
 * needs.
 */
interface Category {
  readonly id: string
  readonly name: string
  /** One of them suffices. */
  readonly permissions: readonly Permission[]
}

/** In the order of the list beside the documents. */
export const DOCUMENT_CATEGORIES = [
  { id: 'sales', name: '销售', permissions: ['sales.view'] },
  { id: 'purchase', name: '进货', permissions: ['goods.purchase.view'] },
  { id: 'salesReturn', name: '销退', permissions: ['sales.return'] },
  { id: 'purchaseReturn', name: '采退', permissions: ['goods.purchase.view'] },
  { id: 'inventoryCheck', name: '盘点', permissions: ['goods.inventory_check.view'] },
  { id: 'inventoryTransfer', name: '调拨', permissions: ['goods.inventory_transfer.view'] },
  { id: 'receipt', name: '收款', permissions: FINANCIAL_VIEWERS.receipt },
  { id: 'payment', name: '付款', permissions: FINANCIAL_VIEWERS.payment },
  { id: 'expense', name: '费用', permissions: FINANCIAL_VIEWERS.expense },
] as const satisfies readonly Category[]

export type DocumentCategory = (typeof DOCUMENT_CATEGORIES)[number]
/**
 * Derived from the list, so a category added there makes the Records by kind, such as
 * DOCUMENT_TABLES and DATE_FIELDS, fail to compile until they have an entry for it.
 */
export type DocumentType = DocumentCategory['id']

/** One kind, or all of them by date. */
export type DocumentTab = DocumentType | 'all'

/**
 * The table can't be derived from the id: sales returns, for one, live in sales_exchanges.
 */
export const DOCUMENT_TABLES: Readonly<Record<DocumentType, DocumentListTable>> = {
  sales: 'sales_orders',
  purchase: 'purchase_orders',
  salesReturn: 'sales_exchanges',
  purchaseReturn: 'purchase_returns',
  inventoryCheck: 'inventory_checks',
  inventoryTransfer: 'inventory_transfers',
  receipt: 'receipts',
  payment: 'payments',
  expense: 'expenses',
}

/**
 * Only the text of the hints. Naming a field here doesn't make a list search it, so the two have
 * to be kept in step by hand.
 */
export const DOC_SEARCH_HINTS: Readonly<Record<DocumentTab, string>> = {
  all: '单号/往来单位/商品/备注',
  sales: '单号/客户/商品/备注',
  purchase: '单号/供应商/商品/备注',
  purchaseReturn: '单号/供应商/商品/备注',
  salesReturn: '单号/客户/商品/备注',
  receipt: '单号/客户/备注',
  payment: '单号/供应商/备注',
  expense: '单号/费用类型/说明',
  inventoryCheck: '单号/商品/备注',
  inventoryTransfer: '单号/商品/备注',
}

export function documentTypeLabel(id: DocumentTab): string {
  // 'all' is a tab but no category, so the search finds nothing and the label falls back to 全部.
  return DOCUMENT_CATEGORIES.find((category) => category.id === id)?.name ?? '全部'
}

/**
 * Holding '*' gives all nine kinds, and goods.purchase.view alone gives purchases, purchase
 * returns and payments.
 */
export function permittedDocumentCategories(
  permissions: readonly string[],
): readonly DocumentCategory[] {
  // Filtering keeps the order of the list, whatever the order of the permissions. Somebody without
  // a fitting one gets an empty list.
  return DOCUMENT_CATEGORIES.filter((category) =>
    hasAnyPermission(permissions, category.permissions),
  )
}

import type { DocumentHeaderTable } from '../sync/tables/manifest'
import type { MoneyTable } from './financeBillNos'

/** What the shop calls a document of each kind. */
export const DOCUMENT_NAMES = {
  sales_orders: '销售单',
  sales_exchanges: '退换货单',
  purchase_orders: '进货单',
  purchase_returns: '采购退货单',
  inventory_checks: '盘点单',
  inventory_transfers: '调拨单',
  receipts: '收款单',
  payments: '付款单',
  expenses: '费用单',
} as const satisfies Readonly<Record<DocumentHeaderTable | MoneyTable | 'expenses', string>>

/** With what the number of each begins. Money of its own has others: no number is taken twice. */
export const DOCUMENT_NUMBER_PREFIXES = {
  sales_orders: 'SO',
  purchase_orders: 'PO',
  sales_exchanges: 'EX',
  purchase_returns: 'PR',
  inventory_checks: 'IC',
  inventory_transfers: 'TRF',
} as const satisfies Readonly<Record<DocumentHeaderTable, string>>

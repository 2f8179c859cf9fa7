/** What a shop does less often than selling and buying. */

import {
  EXPENSE_CREATE_PERMISSIONS,
  PAYMENT_CREATE_PERMISSIONS,
  STANDALONE_RECEIPT_PERMISSIONS,
} from '../../services/rights/writePermissions'
import type { RouteTarget } from '../../ui/navigation/routes'
import type { PermissionEntry } from '../../ui/permissions/filterByPermission'

/**
 * The inherited `permission` and `anyPermissions` exclude each other. An entry may also set
 * neither, as 'business-analysis' does, and then no key holds it back.
 */
export interface MoreMenuEntry extends PermissionEntry {
  readonly id: string
  readonly label: string
  readonly icon: string
  /**
   * Plays no part in forming rows: row 1 holds both 'money' entries and one of 'reports'.
   */
  readonly group: 'goods' | 'money' | 'reports'
  /**
   * A whole number from 0. It only orders the rows, so gaps are allowed.
   */
  readonly rowIndex: number
  /** Asks for the analytics assistant instead of a key. */
  readonly requiresBusinessAnalysis?: boolean
  readonly target: RouteTarget
}

export interface MoreMenuRow {
  readonly items: readonly MoreMenuEntry[]
}

export const MORE_MENU_COLUMN_COUNT = 4

/**
 * The check runs while the module loads, so a mistake stops the import itself. `checkMoreMenu`
 * stands further down and can be called here only because function declarations are hoisted; as a
 * `const` it would not be ready yet. Within a row, entries appear in the order of this table.
 */
export const MORE_MENU_DEFINITIONS = checkMoreMenu([
  {
    id: 'sales-exchange',
    label: '销售退换货',
    icon: 'SalesExchangeOrder',
    group: 'goods',
    rowIndex: 0,
    permission: 'sales.return',
    target: ['SalesReturnExchange'],
  },
  {
    id: 'purchase-return',
    label: '采购退货',
    icon: 'PurchaseReturn',
    group: 'goods',
    rowIndex: 0,
    permission: 'goods.purchase.void',
    target: ['PurchaseReturnCreate'],
  },
  {
    id: 'inventory-check',
    label: '库存盘点',
    icon: 'InventoryCheck',
    group: 'goods',
    rowIndex: 0,
    permission: 'goods.inventory_check.create',
    target: ['InventoryCheckCreate'],
  },
  {
    id: 'inventory-transfer',
    label: '库存调拨',
    icon: 'InventoryTransfer',
    group: 'goods',
    rowIndex: 0,
    permission: 'goods.inventory_transfer.create',
    target: ['InventoryTransferCreate'],
  },
  {
    id: 'receipt',
    label: '收款',
    icon: 'cash-plus',
    group: 'money',
    rowIndex: 1,
    anyPermissions: STANDALONE_RECEIPT_PERMISSIONS,
    target: ['ReceiptCreate'],
  },
  {
    id: 'payment',
    label: '付款',
    icon: 'Payment',
    group: 'money',
    rowIndex: 1,
    anyPermissions: PAYMENT_CREATE_PERMISSIONS,
    target: ['PaymentCreate'],
  },
  {
    id: 'expense',
    label: '费用',
    icon: 'Accounts',
    group: 'money',
    rowIndex: 1,
    anyPermissions: EXPENSE_CREATE_PERMISSIONS,
    target: ['ExpenseCreate'],
  },
  {
    id: 'topseller-slow-seller',
    label: '畅销滞销',
    icon: 'TrendingUp',
    group: 'reports',
    rowIndex: 1,
    permission: 'reports.product.view',
    target: ['TopsellerSlowSeller'],
  },
  {
    id: 'reports',
    label: '经营报表',
    icon: 'Reports',
    group: 'reports',
    rowIndex: 2,
    permission: 'reports.sales.view',
    target: ['UnifiedReport'],
  },
  {
    id: 'business-analysis',
    label: '经营分析',
    icon: 'BusinessAnalysis',
    group: 'reports',
    rowIndex: 2,
    requiresBusinessAnalysis: true,
    target: ['AiChat'],
  },
])

/** The entries in the rows where they stand, from the top. */
export function formMoreMenuRows(entries: readonly MoreMenuEntry[]): readonly MoreMenuRow[] {
  // Takes the indexes from the entries given, so a row that lost all its entries to a filter
  // vanishes instead of staying empty: indexes 2, 0, 2 become [0, 2] and give two rows. The
  // comparison is needed because a plain sort compares as text and would put 10 before 2.
  const rowIndexes = [...new Set(entries.map(({ rowIndex }) => rowIndex))].sort((a, b) => a - b)
  return rowIndexes.map((rowIndex) => ({
    items: entries.filter((entry) => entry.rowIndex === rowIndex),
  }))
}

/** Keeps a table with a mistake from being shown at all. */
export function checkMoreMenu(entries: readonly MoreMenuEntry[]): readonly MoreMenuEntry[] {
  // Ids are compared across the whole table, not within a row.
  const seen = new Set<string>()
  // Stops at the first mistake, and for one entry the duplicate id is reported before its other
  // mistakes.
  for (const { id, rowIndex, permission, anyPermissions } of entries) {
    if (seen.has(id)) throw new Error(`Duplicate more menu id: ${id}`)
    seen.add(id)
    // Refuses 1.5, -1 and NaN, but accepts 0.
    if (!Number.isInteger(rowIndex) || rowIndex < 0) {
      throw new Error(`Invalid rowIndex for more menu item: ${id}`)
    }
    // An empty `anyPermissions` counts as set too, since only `undefined` means absent.
    if (permission !== undefined && anyPermissions !== undefined) {
      throw new Error(`More menu item must not set both permission and anyPermissions: ${id}`)
    }
  }
  // Hands back the same array, so the check can wrap the table where it is defined.
  return entries
}

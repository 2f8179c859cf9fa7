/** The words that ledger rows are stored with, and how the shop reads them. */

export const PRODUCT_STATUS = {
  ACTIVE: 'active',
  INACTIVE: 'inactive',
  DISCONTINUED: 'discontinued',
} as const
/**
 * Derived from the object's values, which `as const` keeps as literals. A status added above
 * widens this union, and the label table below then fails to compile until it has an entry for it.
 */
export type ProductStatus = (typeof PRODUCT_STATUS)[keyof typeof PRODUCT_STATUS]

export const PRODUCT_STATUS_LABELS: Readonly<Record<ProductStatus, string>> = {
  active: '启用',
  inactive: '停用',
  discontinued: '作废',
}

export const ORDER_STATUS = {
  DRAFT: 'draft',
  CONFIRMED: 'confirmed',
  COMPLETED: 'completed',
  CANCELLED: 'cancelled',
} as const
export type OrderStatus = (typeof ORDER_STATUS)[keyof typeof ORDER_STATUS]

export const ORDER_STATUS_LABELS: Readonly<Record<OrderStatus, string>> = {
  draft: '草稿',
  confirmed: '已确认',
  completed: '已完成',
  cancelled: '已取消',
}

export const STOCK_MOVEMENT_TYPES = {
  PURCHASE: 'purchase',
  SALE_RETURN: 'sale_return',
  TRANSFER_IN: 'transfer_in',
  CHECK_GAIN: 'check_gain',
  INIT: 'init',
  SALE: 'sale',
  PURCHASE_RETURN: 'purchase_return',
  TRANSFER_OUT: 'transfer_out',
  CHECK_LOSS: 'check_loss',
} as const
export type StockMovementType = (typeof STOCK_MOVEMENT_TYPES)[keyof typeof STOCK_MOVEMENT_TYPES]

export const STOCK_MOVEMENT_LABELS: Readonly<Record<StockMovementType, string>> = {
  purchase: '进货入库',
  sale_return: '销售退货',
  transfer_in: '调拨入库',
  check_gain: '盘点盈余',
  init: '建档期初',
  sale: '销售出库',
  purchase_return: '采购退货',
  transfer_out: '调拨出库',
  check_loss: '盘点损耗',
}

/**
 * With OUTBOUND_TYPES this splits the nine movement types without overlap, five here and four
 * there. The compiler rejects a word that is no movement type, but it doesn't notice a type that
 * is in neither list, so a new one has to be placed by hand.
 */
export const INBOUND_TYPES = [
  'purchase',
  'sale_return',
  'transfer_in',
  'check_gain',
  'init',
] as const satisfies readonly StockMovementType[]

/**
 * `satisfies` checks the words and still keeps their literal types; an annotation would widen the
 * entries to any StockMovementType.
 */
export const OUTBOUND_TYPES = [
  'sale',
  'purchase_return',
  'transfer_out',
  'check_loss',
] as const satisfies readonly StockMovementType[]

/** The most usual first: people choose from them in this order. */
export const PAYMENT_METHODS = {
  WECHAT: 'wechat',
  ALIPAY: 'alipay',
  CASH: 'cash',
  OTHER: 'other',
} as const
export type PaymentMethod = (typeof PAYMENT_METHODS)[keyof typeof PAYMENT_METHODS]

/**
 * Object.values follows the order in which the keys are written, so this is wechat, alipay, cash,
 * other, and moving a key above moves the choice.
 */
export const PAYMENT_METHOD_PICKER_VALUES: readonly PaymentMethod[] = Object.values(PAYMENT_METHODS)

/**
 * The order here has no effect on the picker, which takes its values from PAYMENT_METHODS.
 */
export const PAYMENT_METHOD_LABELS: Readonly<Record<PaymentMethod, string>> = {
  cash: '现金',
  wechat: '微信',
  alipay: '支付宝',
  other: '其他',
}

/** Also names money taken from the customer's stored balance, which nobody can choose as a payment method. */
export const PAYMENT_METHOD_DISPLAY_LABELS: Readonly<Record<PaymentMethod | 'balance', string>> = {
  ...PAYMENT_METHOD_LABELS,
  balance: '余额',
}

/**
 * Rows hold the values, not the keys, and the two can differ: CHECK is stored as
 * 'inventory_check'.
 */
export const REFERENCE_TYPES = {
  PURCHASE: 'purchase',
  PURCHASE_RETURN: 'purchase_return',
  PURCHASE_CANCELLATION: 'purchase_cancellation',
  PURCHASE_RETURN_CANCELLATION: 'purchase_return_cancellation',
  MANUAL_PAYMENT: 'manual_payment',
  MANUAL_PAYMENT_CANCELLATION: 'manual_payment_cancellation',
  SALES: 'sales',
  SALES_RETURN: 'sales_return',
  SALES_EXCHANGE_IN: 'sales_exchange_in',
  SALES_EXCHANGE_OUT: 'sales_exchange_out',
  SALES_CANCELLATION: 'sales_cancellation',
  SALES_EXCHANGE_IN_CANCEL: 'sales_exchange_in_cancel',
  SALES_EXCHANGE_OUT_CANCEL: 'sales_exchange_out_cancel',
  MANUAL_RECEIPT: 'manual_receipt',
  MANUAL_RECEIPT_CANCELLATION: 'manual_receipt_cancellation',
  DEPOSIT: 'deposit',
  DEPOSIT_CANCELLATION: 'deposit_cancellation',
  WITHDRAW: 'withdraw',
  BALANCE_ADJUST: 'balance_adjust',
  ADJUSTMENT: 'adjustment',
  CHECK: 'inventory_check',
  CHECK_CANCELLATION: 'inventory_check_cancellation',
  TRANSFER: 'transfer',
  TRANSFER_CANCELLATION: 'transfer_cancellation',
} as const
export type ReferenceType = (typeof REFERENCE_TYPES)[keyof typeof REFERENCE_TYPES]

/**
 * 'expense' and 'other' can be labelled here without being a ReferenceType, so typed code can't
 * use them as one.
 */
export const REFERENCE_TYPE_LABELS: Readonly<Record<ReferenceType | 'expense' | 'other', string>> =
  {
    purchase: '采购付款',
    purchase_return: '采购退货',
    purchase_cancellation: '采购付款作废',
    purchase_return_cancellation: '采购退货作废',
    manual_payment: '付款',
    manual_payment_cancellation: '付款作废',
    sales: '销售收款',
    sales_return: '销售退款',
    sales_exchange_in: '退换货(退回)',
    sales_exchange_out: '退换货(换出)',
    sales_cancellation: '销售单作废',
    sales_exchange_in_cancel: '退换货(退回)作废',
    sales_exchange_out_cancel: '退换货(换出)作废',
    manual_receipt: '收尾款',
    manual_receipt_cancellation: '收尾款作废',
    deposit: '储值/预付',
    deposit_cancellation: '储值/预付作废',
    withdraw: '提现',
    balance_adjust: '余额调整',
    adjustment: '账务调整',
    inventory_check: '盘点',
    inventory_check_cancellation: '盘点作废',
    transfer: '调拨',
    transfer_cancellation: '调拨作废',
    expense: '日常支出',
    other: '其他',
  }

/** Rows are written once, and again with the opposite effect when their document is voided. */
export type LedgerAction = 'create' | 'cancel'

/**
 * ExpenseType is built from this list, so a word added here also needs an entry in
 * EXPENSE_TYPE_LABELS before the code compiles.
 */
export const EXPENSE_TYPE_PICKER_VALUES = [
  'rent',
  'utilities',
  'salary',
  'marketing',
  'office',
  'maintenance',
  'transportation',
  'other',
] as const

/** Stored logistics expenses keep their label though nobody can pick it any more. */
export type ExpenseType = (typeof EXPENSE_TYPE_PICKER_VALUES)[number] | 'logistics'

export const EXPENSE_TYPE_LABELS: Readonly<Record<ExpenseType, string>> = {
  rent: '租金',
  utilities: '水电费',
  salary: '工资',
  marketing: '营销推广',
  office: '办公用品',
  maintenance: '维修维护',
  transportation: '交通运输',
  logistics: '物流费',
  other: '其他',
}

export const BUSINESS_CONFIG = {
  DEFAULT_RETAIL_PRICE_MARKUP: 1.5,
} as const

export function formatExpenseTypeLabel(expenseType: string | null | undefined): string {
  // An unknown or absent type reads the same as a stored 'other', so the label alone can't tell
  // them apart.
  return resolveDisplayLabel(expenseType, EXPENSE_TYPE_LABELS, '其他')
}

export function formatPaymentMethodLabel(paymentMethod: string | null | undefined): string {
  // The display table is needed here: with PAYMENT_METHOD_LABELS a stored 'balance' would read 其他
  // instead of 余额.
  return resolveDisplayLabel(paymentMethod, PAYMENT_METHOD_DISPLAY_LABELS, '其他')
}

export function formatReferenceTypeLabel(referenceType: string | null | undefined): string {
  return resolveDisplayLabel(referenceType, REFERENCE_TYPE_LABELS, '其他')
}

/**
 * The reference type matters only for the two cancelled exchange words; with any other, the
 * movement type alone decides, so 'sale' with 'sales' reads 销售出库.
 */
export function formatStockMovementLabel(
  movementType: string | null | undefined,
  referenceType?: string | null | undefined,
): string {
  // This has to come before the lookup, since 'sale' has a label of its own that would hide the
  // cancellation. The comparison is exact: unlike the movement type, the reference type isn't
  // trimmed.
  if (
    referenceType === 'sales_exchange_in_cancel' ||
    referenceType === 'sales_exchange_out_cancel'
  ) {
    return '退换货作废'
  }
  return resolveDisplayLabel(movementType, STOCK_MOVEMENT_LABELS, '库存变动')
}

/** A stored value's label; a value that is itself Chinese was typed for people and is shown as it stands. */
export function resolveDisplayLabel(
  value: string | null | undefined,
  labels: Readonly<Record<string, string>>,
  fallback: string,
): string {
  // Trimming lets ' wechat ' find its label. null and undefined become an empty text, which has no
  // Chinese character and so ends at the fallback unless the table has such a key.
  const stored = value?.trim() ?? ''
  // Only the table's own keys count. A plain `labels[stored]` would find the function that objects
  // inherit as 'constructor' and return it as a label.
  if (Object.hasOwn(labels, stored)) return labels[stored] ?? fallback
  // One ideograph anywhere is enough to show the whole text, trimmed; a code in Latin letters
  // without a label, such as 'Cash', gives the fallback.
  return CJK_IDEOGRAPH.test(stored) ? stored : fallback
}

/**
 * Covers the basic block of Chinese characters; Chinese punctuation alone doesn't match. Without
 * the `g` flag `test` keeps no position between calls, so one shared pattern is fine. It may stand
 * below its user because it is read only when the function runs.
 */
const CJK_IDEOGRAPH = /[\u4e00-\u9fff]/

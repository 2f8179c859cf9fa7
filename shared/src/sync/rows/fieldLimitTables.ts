/** The text lengths and decimals that the server's columns hold, by table and field. */

import type { SyncTableName } from '../tables/manifest'

export interface DecimalLimit {
  readonly precision: number
  readonly scale: number
}

type FieldsByTable<Limit> = Readonly<
  Partial<Record<SyncTableName, Readonly<Record<string, Limit>>>>
>

const DOCUMENT_LINE = {
  billNo: 50,
  eventType: 20,
  productCode: 500,
  sku: 500,
  colorName: 500,
  sizeName: 500,
  packUnitName: 50,
} as const

/** In UTF-16 code units. */
export const SYNC_FIELD_MAX_LENGTHS = {
  tenants: { name: 500, status: 20 },
  shops: { code: 500, name: 500, phone: 20, mobile: 20, status: 20 },
  users: {
    username: 500,
    password: 255,
    name: 500,
    email: 500,
    phone: 20,
    inviterPhone: 20,
    status: 20,
    lastLoginIp: 50,
    passwordHash: 255,
  },
  roles: { code: 50, name: 500 },
  warehouse_locations: { name: 500, type: 20, status: 20 },
  brands: { name: 500, pinyin: 500 },
  product_categories: { name: 500 },
  colors: { name: 500, hexCode: 7 },
  sizes: { name: 500 },
  product_unit_conversions: { packUnitName: 50 },
  member_levels: { name: 500 },
  suppliers: {
    name: 500,
    pinyin: 500,
    contact: 500,
    phone: 20,
    mobile: 20,
    email: 500,
    bankName: 500,
    bankAccount: 500,
  },
  customers: {
    name: 500,
    phone: 20,
    email: 500,
    memberNo: 500,
    gender: 10,
    mobile: 20,
    pinyin: 500,
    overCreditAction: 20,
  },
  products: {
    code: 500,
    eventType: 20,
    pinyin: 500,
    barcode: 500,
    status: 20,
    specMode: 10,
    originBillNo: 50,
  },
  product_skus: { sku: 500, eventType: 20, barcode: 500, originBillNo: 50 },
  product_suppliers: { eventType: 20, supplierProductCode: 500, packUnitName: 50 },
  product_sku_suppliers: { eventType: 20, supplierProductCode: 500, packUnitName: 50 },
  purchase_orders: { billNo: 50, eventType: 20, supplierName: 500, status: 20 },
  purchase_order_details: { ...DOCUMENT_LINE, barcode: 500 },
  sales_orders: {
    billNo: 50,
    eventType: 20,
    customerName: 500,
    status: 20,
    paymentType: 20,
    paymentMethod: 20,
  },
  sales_order_details: DOCUMENT_LINE,
  purchase_returns: { billNo: 50, eventType: 20, supplierName: 500, status: 20 },
  purchase_return_details: DOCUMENT_LINE,
  sales_exchanges: { billNo: 50, eventType: 20, customerName: 500, status: 20 },
  sales_exchange_return_details: DOCUMENT_LINE,
  sales_exchange_out_details: DOCUMENT_LINE,
  inventory_checks: { billNo: 50, eventType: 20, status: 20 },
  inventory_check_details: DOCUMENT_LINE,
  inventory_transfers: { billNo: 50, eventType: 20, status: 20 },
  inventory_transfer_details: DOCUMENT_LINE,
  stock_movements: { sku: 500, type: 50, referenceType: 50, referenceNo: 500, packUnitName: 50 },
  payments: {
    billNo: 50,
    supplierName: 500,
    paymentMethod: 20,
    referenceType: 50,
    referenceNo: 500,
  },
  receipts: {
    billNo: 50,
    customerName: 500,
    paymentMethod: 20,
    referenceType: 50,
    referenceNo: 500,
  },
  expenses: { billNo: 50, expenseType: 500, paymentMethod: 20, payee: 500 },
  partner_ar_flows: { partnerType: 20, flowType: 20, referenceType: 50, referenceNo: 500 },
  settlement_allocations: {
    direction: 10,
    sourceBillNo: 50,
    orderTable: 40,
    orderBillNo: 50,
    action: 10,
    origin: 20,
  },
  partner_wallet_flows: { partnerType: 20, flowType: 20, referenceType: 50, referenceNo: 500 },
  stock_alerts: { alertType: 20, status: 20 },
  operation_logs: { operationType: 50, module: 50, action: 50, resourceType: 50 },
  customer_tags: { name: 500, color: 20 },
  print_templates: { name: 500, templateType: 50, paperSize: 20 },
  sales_drafts: { status: 20 },
} as const satisfies FieldsByTable<number>

const AMOUNT = { precision: 15, scale: 2 } as const
const UNIT_PRICE = { precision: 19, scale: 8 } as const
const QUANTITY_3 = { precision: 15, scale: 3 } as const
const QUANTITY_4 = { precision: 15, scale: 4 } as const

/** Line quantities differ on purpose: purchases allow three decimals, sales and movements four. */
export const SYNC_FIELD_DECIMAL_LIMITS = {
  member_levels: {
    discount: { precision: 5, scale: 4 },
    minAmount: AMOUNT,
    pointsRate: { precision: 5, scale: 2 },
  },
  customers: { creditLimit: { precision: 12, scale: 2 } },
  products: {
    costPrice: UNIT_PRICE,
    retailPrice: UNIT_PRICE,
    price1: AMOUNT,
    price2: AMOUNT,
    price3: AMOUNT,
  },
  product_skus: { costPrice: UNIT_PRICE, retailPrice: UNIT_PRICE },
  product_suppliers: { supplierPrice: UNIT_PRICE },
  product_sku_suppliers: { supplierPrice: UNIT_PRICE },
  purchase_orders: {
    totalQuantity: QUANTITY_3,
    totalAmount: AMOUNT,
    paidAmount: AMOUNT,
    discountAmount: AMOUNT,
    finalAmount: AMOUNT,
  },
  purchase_order_details: { quantity: QUANTITY_3, unitPrice: UNIT_PRICE, amount: AMOUNT },
  sales_orders: {
    totalAmount: AMOUNT,
    totalQuantity: QUANTITY_3,
    discountAmount: AMOUNT,
    finalAmount: AMOUNT,
    paidAmount: AMOUNT,
  },
  sales_order_details: {
    quantity: QUANTITY_4,
    unitPrice: UNIT_PRICE,
    amount: AMOUNT,
    finalAmount: AMOUNT,
    unitCostSnapshot: UNIT_PRICE,
    totalCost: AMOUNT,
  },
  purchase_returns: { totalQuantity: QUANTITY_3, totalAmount: AMOUNT },
  purchase_return_details: {
    quantity: QUANTITY_3,
    unitPrice: UNIT_PRICE,
    unitCostSnapshot: UNIT_PRICE,
    totalCost: AMOUNT,
    amount: AMOUNT,
  },
  sales_exchanges: {
    returnTotalAmount: AMOUNT,
    outTotalAmount: AMOUNT,
    netAmount: AMOUNT,
    discountAmount: AMOUNT,
    totalQuantity: QUANTITY_3,
    paidAmount: AMOUNT,
  },
  sales_exchange_return_details: {
    quantity: QUANTITY_4,
    unitPrice: UNIT_PRICE,
    amount: AMOUNT,
    unitCostSnapshot: UNIT_PRICE,
    totalCost: AMOUNT,
  },
  sales_exchange_out_details: {
    quantity: QUANTITY_4,
    unitPrice: UNIT_PRICE,
    amount: AMOUNT,
    unitCostSnapshot: UNIT_PRICE,
    totalCost: AMOUNT,
  },
  inventory_checks: { totalQuantity: QUANTITY_3, diffQuantity: QUANTITY_3, diffAmount: AMOUNT },
  inventory_check_details: {
    bookQuantity: QUANTITY_3,
    actualQuantity: QUANTITY_3,
    costPrice: UNIT_PRICE,
  },
  inventory_transfers: { totalQuantity: QUANTITY_3 },
  inventory_transfer_details: {
    quantity: QUANTITY_4,
    unitCostSnapshot: UNIT_PRICE,
    totalCost: AMOUNT,
  },
  stock_movements: {
    quantity: QUANTITY_4,
    unitCost: UNIT_PRICE,
    totalCost: AMOUNT,
    unitPrice: UNIT_PRICE,
  },
  payments: { amount: AMOUNT },
  receipts: { amount: AMOUNT },
  expenses: { amount: AMOUNT },
  partner_ar_flows: { amount: AMOUNT },
  settlement_allocations: { amount: AMOUNT },
  partner_wallet_flows: { amount: AMOUNT, depositAmount: AMOUNT, creditAmount: AMOUNT },
  stock_alerts: { currentQuantity: QUANTITY_3, deficit: QUANTITY_3 },
} as const satisfies FieldsByTable<DecimalLimit>

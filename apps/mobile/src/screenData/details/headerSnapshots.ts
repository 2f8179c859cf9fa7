/** What the detail of each kind of document shows of its header. */

import type { RecordOf } from '../../database/recordClass'
import { defineRecordSnapshot } from './recordSnapshot'

/**
 * Each key is a record field to copy, each value the column to watch for it. The id has no column
 * because it stays the same for a given row, yet it is still copied. The compiler checks the keys
 * against the record class, but a column name is any string to it, so a mistyped one goes
 * unnoticed.
 */
const COMMON = {
  id: undefined,
  tenantId: 'tenant_id',
  shopId: 'shop_id',
  billNo: 'bill_no',
  sequence: 'sequence',
  eventType: 'event_type',
  isLatest: 'is_latest',
  eventId: 'event_id',
  prevEventId: 'prev_event_id',
  status: 'status',
  totalQuantity: 'total_quantity',
  isDeleted: 'is_deleted',
  remark: 'remark',
  operatedBy: 'operated_by',
  createdBy: 'created_by',
  cancelledAt: 'cancelled_at',
  cancelledBy: 'cancelled_by',
  cancelledReason: 'cancelled_reason',
  createdAt: 'created_at',
  lastModified: 'last_modified',
} as const

/**
 * For the two kinds of order only; exchanges and returns name their own amounts below.
 */
const ORDER_AMOUNTS = {
  totalAmount: 'total_amount',
  discountAmount: 'discount_amount',
  finalAmount: 'final_amount',
  paidAmount: 'paid_amount',
} as const

const CUSTOMER = { customerId: 'customer_id', customerName: 'customer_name' } as const
const SUPPLIER = { supplierId: 'supplier_id', supplierName: 'supplier_name' } as const

/**
 * Screens can read only the fields named here, as the type of the copy follows from these keys.
 * useSalesOrder needs tenantId, billNo and originalOrderId for its further reads.
 */
export const salesOrderHeaderSnapshot = defineRecordSnapshot<RecordOf<'sales_orders'>>()({
  ...COMMON,
  ...ORDER_AMOUNTS,
  billDate: 'bill_date',
  ...CUSTOMER,
  paymentType: 'payment_type',
  paymentMethod: 'payment_method',
  originalOrderId: 'original_order_id',
})

export const purchaseOrderHeaderSnapshot = defineRecordSnapshot<RecordOf<'purchase_orders'>>()({
  ...COMMON,
  ...ORDER_AMOUNTS,
  billDate: 'bill_date',
  ...SUPPLIER,
  originalOrderId: 'original_order_id',
})

/**
 * The goods that come back and those that go out have separate totals, so ORDER_AMOUNTS isn't
 * used.
 */
export const salesExchangeHeaderSnapshot = defineRecordSnapshot<RecordOf<'sales_exchanges'>>()({
  ...COMMON,
  billDate: 'bill_date',
  ...CUSTOMER,
  returnTotalAmount: 'return_total_amount',
  outTotalAmount: 'out_total_amount',
  netAmount: 'net_amount',
  discountAmount: 'discount_amount',
  paidAmount: 'paid_amount',
  originalOrderId: 'original_order_id',
})

export const purchaseReturnHeaderSnapshot = defineRecordSnapshot<RecordOf<'purchase_returns'>>()({
  ...COMMON,
  billDate: 'bill_date',
  ...SUPPLIER,
  totalAmount: 'total_amount',
  originalOrderId: 'original_order_id',
})

/**
 * Has a checkDate where the other kinds have a billDate.
 */
export const inventoryCheckHeaderSnapshot = defineRecordSnapshot<RecordOf<'inventory_checks'>>()({
  ...COMMON,
  checkDate: 'check_date',
  diffQuantity: 'diff_quantity',
  diffAmount: 'diff_amount',
  completedAt: 'completed_at',
  completedBy: 'completed_by',
})

export const inventoryTransferHeaderSnapshot = defineRecordSnapshot<
  RecordOf<'inventory_transfers'>
>()({
  ...COMMON,
  billDate: 'bill_date',
  sourceShopId: 'source_shop_id',
  targetShopId: 'target_shop_id',
  totalLines: 'total_lines',
})

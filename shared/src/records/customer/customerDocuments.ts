/** A customer's own documents, as a list and one by one. */

import { z } from 'zod'
import { createApiSuccessSchema } from '../envelope'
import {
  count,
  dateTime,
  optionalPeriod,
  packFields,
  pageNumber,
  pageSize,
  wechatMiniProductImageFieldsSchema,
} from './contractFields'

export const customerDocumentTypeSchema = z.enum(['sales_order', 'sales_exchange', 'receipt'])
export const customerDocumentTableSchema = z.enum(['sales_orders', 'sales_exchanges', 'receipts'])

export const CUSTOMER_DOCUMENT_TYPE_TO_TABLE = {
  sales_order: 'sales_orders',
  sales_exchange: 'sales_exchanges',
  receipt: 'receipts',
} as const

export const CUSTOMER_DOCUMENT_TABLE_TO_TYPE = {
  sales_orders: 'sales_order',
  sales_exchanges: 'sales_exchange',
  receipts: 'receipt',
} as const

export const CUSTOMER_DOCUMENT_LIST_THUMBNAIL_LIMIT = 4

const billNo = z.string().min(1)
const number = z.number()
const text = z.string()

export const customerDocumentListItemSchema = z.object({
  documentType: customerDocumentTypeSchema,
  billNo,
  billDate: dateTime,
  amount: number,
  quantity: number.optional(),
  shopName: text.optional(),
  thumbnails: z
    .array(wechatMiniProductImageFieldsSchema)
    .max(CUSTOMER_DOCUMENT_LIST_THUMBNAIL_LIMIT)
    .optional(),
  ...wechatMiniProductImageFieldsSchema.shape,
})

export const customerMeDocumentListItemSchema = customerDocumentListItemSchema.extend({
  tenantId: z.guid(),
  tenantName: z.string().min(1),
})

export const customerDocumentLineSchema = z.object({
  productCode: text,
  productBusinessId: z.guid().optional(),
  sku: text.optional(),
  colorName: text.optional(),
  sizeName: text.optional(),
  quantity: number,
  unitPrice: number,
  amount: number,
  ...packFields,
  quantityText: text.optional(),
  unitPriceText: text.optional(),
  lineText: text.optional(),
  ...wechatMiniProductImageFieldsSchema.shape,
})

export const customerDocumentDebtSchema = z.object({
  previousDebt: number,
  totalDebt: number,
  currentBalance: number.optional(),
})

const documentHead = {
  billNo,
  billDate: dateTime,
  shopName: text.optional(),
  customerName: text,
  remark: text.optional(),
  debt: customerDocumentDebtSchema.optional(),
}

export const customerSalesOrderDetailSchema = z.object({
  documentType: z.literal('sales_order'),
  ...documentHead,
  totalQuantity: number,
  totalAmount: number,
  discountAmount: number,
  finalAmount: number,
  paidAmount: number,
  debtAmount: number.optional(),
  changeDue: number.optional(),
  lines: z.array(customerDocumentLineSchema),
})

export const customerSalesExchangeDetailSchema = z.object({
  documentType: z.literal('sales_exchange'),
  ...documentHead,
  returnTotal: number,
  outTotal: number,
  netAmount: number,
  paidAmount: number,
  additionalPayment: number.optional(),
  refundAmount: number.optional(),
  returnLines: z.array(customerDocumentLineSchema),
  outLines: z.array(customerDocumentLineSchema),
  originalOrderBillNo: text.optional(),
})

export const customerReceiptDetailSchema = z.object({
  documentType: z.literal('receipt'),
  ...documentHead,
  amount: number,
  paymentMethod: text,
  relatedBillNos: z.array(text),
  currentReceipt: number.optional(),
  embeddedSource: z
    .object({
      documentType: z.enum(['sales_order', 'sales_exchange']),
      billNo: text,
      opening: z.object({ billDate: dateTime, amount: number, balance: number }).optional(),
    })
    .optional(),
})

export const customerDocumentDetailSchema = z.discriminatedUnion('documentType', [
  customerSalesOrderDetailSchema,
  customerSalesExchangeDetailSchema,
  customerReceiptDetailSchema,
])

export const customerDocumentListQuerySchema = z.object({
  type: customerDocumentTypeSchema,
  ...optionalPeriod,
  page: pageNumber,
  limit: pageSize,
})
export const customerDocumentDetailQuerySchema = z.object({ table: customerDocumentTableSchema })
export const customerMeDocumentsQuerySchema = z.object({
  type: customerDocumentTypeSchema.optional(),
  tenantId: z.guid().optional(),
  ...optionalPeriod,
  page: pageNumber,
  limit: pageSize,
})

export const customerDocumentListDataSchema = z.object({
  list: z.array(customerDocumentListItemSchema),
  total: count,
})
export const customerMeDocumentsSummarySchema = z.object({
  merchantCount: count,
  documentCount: count,
  totalAmount: number,
})
export const customerMeDocumentsDataSchema = z.object({
  list: z.array(customerMeDocumentListItemSchema),
  total: count,
  summary: customerMeDocumentsSummarySchema,
})

export const customerDocumentListResponseSchema = createApiSuccessSchema(
  customerDocumentListDataSchema,
)
export const customerDocumentDetailResponseSchema = createApiSuccessSchema(
  customerDocumentDetailSchema,
)
export const customerMeDocumentsResponseSchema = createApiSuccessSchema(
  customerMeDocumentsDataSchema,
)

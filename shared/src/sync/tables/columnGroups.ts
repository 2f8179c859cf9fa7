import type { Columns } from './columns'

/** Rows that replace each other: the versions of documents, lines, products and supplier prices. */
export const VERSION = {
  sequence: 'number indexed',
  event_type: 'text',
  is_latest: 'boolean indexed',
  event_id: 'text indexed',
  prev_event_id: 'text optional indexed',
} as const satisfies Columns

/** They say which version a row is, and nothing about the thing itself. */
export const VERSION_COLUMNS: readonly string[] = Object.keys(VERSION)

/** The pack that a price was entered for. */
export const PACK = {
  is_pack_price: 'boolean',
  pack_ratio: 'number optional',
  pack_unit_name: 'text optional',
} as const satisfies Columns

export const CANCELLATION = {
  cancelled_at: 'time optional',
  cancelled_by: 'text optional',
  cancelled_reason: 'text optional',
} as const satisfies Columns

export const DOCUMENT_LINE = {
  tenant_id: 'text indexed',
  shop_id: 'text indexed',
  bill_no: 'text indexed',
  line_business_id: 'text indexed',
  ...VERSION,
  product_business_id: 'text indexed',
  product_code: 'text',
  sku: 'text',
  color_name: 'text',
  size_name: 'text',
  ...PACK,
  sort_order: 'number indexed',
  created_at: 'time',
  last_modified: 'time indexed',
  is_deleted: 'boolean',
} as const satisfies Columns

/** Saved work that was given up for the server's, and why. */

import { SYNC_ERROR_CODES, type SyncConflict, type SyncErrorCode } from '@corvane/shared/sync'

export interface WithdrawalReason {
  /** `stock_moved`: goods went in or out that a stocktake had not seen. */
  readonly code: SyncErrorCode | 'stock_moved'
  /** Whose value is wrong or taken. */
  readonly field?: string | undefined
  /** Of the document that another device had written before. */
  readonly standingBillNo?: string | undefined
}

export interface DiscardedWork {
  readonly what:
    | 'entry'
    | 'change'
    | 'removal'
    | 'cancellation'
    | 'number'
    | 'merged'
    | 'returned'
    | 'sold_twice'
    | 'recount'
  readonly table: string
  /** A bill number, or several of a parked sale, or what a partner or product is called. */
  readonly name: string
  /** Unless the user has given it up. */
  readonly reason?: WithdrawalReason | undefined
  /** Of a document that lives on under another number. */
  readonly newName?: string | undefined
  readonly customerId?: string | undefined
  /** What the till got with it; below 0 when the shop has paid. It is off by as much until the work is entered again. */
  readonly cash?: number | undefined
  /** Where a stocktake was made whose goods are counted again, as far as its counts don't hold. */
  readonly shopId?: string | undefined
  readonly lines?: readonly DiscardedLine[] | undefined
  /** Of a thing that two devices have entered, where they differed. */
  readonly replaced?: readonly ReplacedValue[] | undefined
}

export interface ReplacedValue {
  /** A column that is filled in by hand; `opening`: what was there before the first document. */
  readonly field:
    | 'name'
    | 'phone'
    | 'address'
    | 'remark'
    | 'tags'
    | 'category_id'
    | 'brand_id'
    | 'barcode'
    | 'cost_price'
    | 'retail_price'
    | 'images'
    | 'description'
    | 'supplier_price'
    | 'supplier_product_code'
    | 'pack_ratio'
    | 'pack_unit_name'
    | 'opening'
  readonly own: string | number
  /** Missing when the other device had left it empty. */
  readonly kept?: string | number | undefined
}

export interface DiscardedLine {
  readonly productBusinessId: string
  readonly skuBusinessId: string
  /** Of an exchange: whether the goods came back or left. */
  readonly way?: 'back' | 'out' | undefined
  /** For a stocktake what was counted. */
  readonly quantity: number
  /** What a stocktake found more than the books said; missing when the goods moved meanwhile. */
  readonly difference?: number | undefined
  readonly unitPrice: number
}

export function reasonOfConflict(conflict: SyncConflict): WithdrawalReason {
  switch (conflict.type) {
    case 'rejected_mutation': {
      const { code, field, context } = conflict
      const standingBillNo = context?.standingBillNo
      return { code, field, ...(typeof standingBillNo === 'string' && { standingBillNo }) }
    }
    case 'unique_constraint_merge':
    case 'identity_conflict':
      return { code: SYNC_ERROR_CODES.UNIQUE_VIOLATION, field: conflict.conflictField }
    case 'init_conflict':
    case 'sequence_conflict':
      return { code: SYNC_ERROR_CODES.SEQUENCE_CONFLICT }
    default:
      return { code: SYNC_ERROR_CODES.CAUSALITY_CONFLICT }
  }
}

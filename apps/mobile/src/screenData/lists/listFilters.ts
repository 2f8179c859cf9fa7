/** What the user can narrow the list of each kind of document by. An empty text filters nothing. */

export interface DocumentListFilters {
  readonly shopId?: string | undefined
  readonly searchQuery?: string | undefined
  readonly startDate?: Date | undefined
  readonly endDate?: Date | undefined
  readonly hideVoided?: boolean | undefined
}

export interface OrderListFilters extends DocumentListFilters {
  readonly tenantId: string
  readonly status?: string | undefined
  readonly partnerId?: string | undefined
  readonly productBusinessId?: string | undefined
  /** Everybody's unless given. Nobody has an empty id, so then there is nothing to ask. */
  readonly createdBy?: string | undefined
}

export interface SalesExchangeListFilters extends DocumentListFilters {
  readonly customerId?: string | undefined
  readonly status?: string | undefined
  readonly productBusinessId?: string | undefined
  /** "return_only", "exchange" or "out_only". */
  readonly exchangeType?: string | undefined
}

export interface PurchaseReturnListFilters extends DocumentListFilters {
  readonly supplierId?: string | undefined
  readonly status?: string | undefined
  readonly productBusinessId?: string | undefined
}

export interface ReceiptListFilters extends DocumentListFilters {
  readonly customerId?: string | undefined
}

export interface PaymentListFilters extends DocumentListFilters {
  readonly supplierId?: string | undefined
}

export interface ExpenseListFilters extends DocumentListFilters {
  readonly expenseType?: string | undefined
}

export interface InventoryCheckListFilters extends DocumentListFilters {
  readonly status?: string | undefined
}

/** Transfers belong to two shops. The same one on both sides: whatever leaves or enters it. */
export interface InventoryTransferListFilters extends Omit<DocumentListFilters, 'shopId'> {
  readonly tenantId: string
  readonly direction?: 'in' | 'out' | 'all' | undefined
  readonly fromShopId?: string | undefined
  readonly toShopId?: string | undefined
  readonly status?: string | undefined
  readonly productBusinessId?: string | undefined
}

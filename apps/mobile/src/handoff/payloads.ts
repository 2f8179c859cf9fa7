/** What one place of the application asks the entry screen of a document to begin with. */

import type { PaymentMethod } from '@corvane/shared/ledger'
import type { PrefillItem } from '../cart/prefill'
import type { UnsettledPurchaseOrder, UnsettledSalesOrder } from './unsettledOrder'

export interface DocumentHandoff {
  /** Names it in the run log. */
  readonly handoffId: string
  readonly source: HandoffSource
  /** With "replace", the screen first empties its lines and fields. */
  readonly mode: 'append' | 'replace'
  /** It takes the place of a voided document, and keeps its goods. */
  readonly isReopened?: boolean | undefined
  readonly original?: OriginalDocument | undefined
}

/** The document whose place another one takes. */
export interface OriginalDocument {
  readonly table: string
  readonly billNo: string
  /** Missing once it is void. False when that can't be, which the user has been told. */
  readonly makeVoid?: (() => Promise<boolean>) | undefined
}

/**
 * "ai": resolved by the assistant; "copy": of an older document; "create": a product that was just created;
 * "conflict": an order that the server refused, to be tried again; "detail": a follow-up of what was on the screen.
 */
export type HandoffSource = 'ai' | 'copy' | 'create' | 'conflict' | 'detail'

/** As a writer hands it over: what it leaves out is added on the way. */
export type HandoffPayload<Handoff extends Pick<DocumentHandoff, 'handoffId' | 'source'>> = Omit<
  Handoff,
  'handoffId' | 'source'
> &
  Partial<Pick<Handoff, 'handoffId' | 'source'>>

export interface HandoffCustomer {
  readonly id: string
  readonly name?: string | undefined
  readonly phone?: string | undefined
}

/** Amounts are in yuan. */
export interface SalesHandoffSettlement {
  readonly paymentMethod?: PaymentMethod | undefined
  readonly remark?: string | undefined
  readonly discount?: number | undefined
  /** Of the goods that are handed over. */
  readonly total?: number | undefined
  /** Of which `paidAmount` was reckoned. */
  readonly due?: number | undefined
  readonly paidAmount?: number | undefined
}

/** A new product that was only spoken of: the sales screen drafts it. */
export interface PendingProductItem extends Omit<PrefillItem, 'productBusinessId'> {
  readonly pendingProductCode: string
  readonly productBusinessId?: undefined
}

/** Of a document that is written anew. */
interface Reopening {
  /** The voided order, whose place this one takes. */
  readonly originalOrderId?: string | undefined
}

export interface SalesHandoff extends DocumentHandoff, Reopening {
  readonly items: readonly (PrefillItem | PendingProductItem)[]
  readonly settlement?: SalesHandoffSettlement | undefined
  readonly customer?: HandoffCustomer | undefined
  /** As it was said: nobody on file is called so. */
  readonly unknownCustomerName?: string | undefined
  /** Where it was made. Another shop has other goods and customers. */
  readonly workspace?: Workspace | undefined
}

export interface Workspace {
  readonly tenantId: string
  readonly shopId: string
}

interface OriginalOrder extends Pick<UnsettledSalesOrder, 'id' | 'billNo' | 'unpaidAmount'> {
  readonly discountAmount: number
  /** Of what is unpaid: its customer has been deleted. The prices of the goods don't hold it any more. */
  readonly lostAmount: number
}

export interface SalesExchangeHandoff extends DocumentHandoff {
  readonly returnItems?: readonly PrefillItem[] | undefined
  readonly outItems?: readonly PrefillItem[] | undefined
  readonly remark?: string | undefined
  readonly customer?: HandoffCustomer | undefined
  readonly lockCustomer?: boolean | undefined
  /** The order whose goods come back. Its debt is lowered before money is paid out. */
  readonly originalOrder?: OriginalOrder | undefined
  /** Money goes back the way it came. */
  readonly paymentMethod?: PaymentMethod | undefined
  readonly focusPane?: 'return' | 'out' | undefined
}

interface SupplierHandoff {
  readonly items: readonly PrefillItem[]
  readonly remark?: string | undefined
  readonly supplierId?: string | undefined
  readonly supplierName?: string | undefined
}

export interface PurchaseHandoff extends DocumentHandoff, SupplierHandoff, Reopening {}

export interface PurchaseReturnHandoff extends Omit<DocumentHandoff, 'mode'>, SupplierHandoff {
  readonly lockSupplier?: boolean | undefined
  /** "initialize" leaves lines alone that are there already, and the supplier with them. */
  readonly mode?: DocumentHandoff['mode'] | 'initialize' | undefined
}

/** Amounts are in yuan. */
interface MoneyHandoff extends DocumentHandoff {
  readonly amount?: number | undefined
  readonly remark?: string | undefined
}

export interface ReceiptHandoff extends MoneyHandoff {
  readonly customer?: HandoffCustomer | undefined
  /** What the money is for; without a type it is a sales order. */
  readonly documents?:
    | readonly (UnsettledSalesOrder & { readonly documentType?: string | undefined })[]
    | undefined
}

export interface PaymentHandoff extends MoneyHandoff {
  readonly supplierId?: string | undefined
  readonly supplierName?: string | undefined
  readonly orders?: readonly UnsettledPurchaseOrder[] | undefined
}

export interface ExpenseHandoff extends MoneyHandoff {
  readonly expenseType?: string | undefined
  readonly payee?: string | undefined
}

export interface InventoryCheckHandoff extends DocumentHandoff {
  readonly items: readonly PrefillItem[]
  readonly remark?: string | undefined
}

export interface InventoryTransferHandoff extends DocumentHandoff {
  readonly items: readonly PrefillItem[]
  readonly remark?: string | undefined
  readonly targetShopId?: string | undefined
}

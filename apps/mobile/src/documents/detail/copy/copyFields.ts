/** What a new document takes over from an older one. */

import type { ReturnedSale } from '../../../bookkeeping/services/salesOrder'
import {
  type DocumentDetailRow,
  projectDocumentDetailForPrefill,
  type SnapshotPrefillItem,
} from '../../../cart/prefill'
import type { HandoffCustomer, SalesExchangeHandoff } from '../../../handoff/payloads'

/**
 * customerPhone may be missing altogether, null or empty, and all three count as no phone.
 */
export interface CopiedSale {
  readonly customerId: string | null
  readonly customerName: string | null
  readonly customerPhone?: string | null | undefined
}

/**
 * The id decides alone: with customerId null the result is {} even when a name was noted, so no
 * customer without an id is handed over. An empty name or phone is left out, not passed on as ''.
 */
export function buildCopyCustomerHandoffFields({
  customerId,
  customerName,
  customerPhone,
}: CopiedSale): { readonly customer?: HandoffCustomer } {
  if (!customerId) return {}
  return {
    customer: {
      id: customerId,
      ...(customerName && { name: customerName }),
      ...(customerPhone && { phone: customerPhone }),
    },
  }
}

/** Goods of a sale come back from whom they were sold to. */
export function buildReturnHandoffFields(sale: ReturnedSale): Partial<SalesExchangeHandoff> {
  const { id, billNo, unpaidAmount, discountAmount, lostAmount, paymentMethod } = sale
  // Without a customer this is {}, so the spread below adds no key at all and lockCustomer is
  // false. A sale with a customer id gives both the customer and lockCustomer true.
  const customer = buildCopyCustomerHandoffFields(sale)
  return {
    originalOrder: { id, billNo, unpaidAmount, discountAmount, lostAmount },
    paymentMethod,
    ...customer,
    lockCustomer: customer.customer !== undefined,
  }
}

/**
 * Keyed by the id like the customer above, but a missing name becomes '' here, so id and name come
 * together or not at all.
 */
export function buildCopySupplierHandoffFields({
  supplierId,
  supplierName,
}: {
  readonly supplierId: string | null
  readonly supplierName: string | null
}): { readonly supplierId?: string; readonly supplierName?: string } {
  return supplierId ? { supplierId, supplierName: supplierName ?? '' } : {}
}

interface StockLine extends DocumentDetailRow {
  readonly productCode: string
  readonly skuBusinessId: string
}

export interface CheckLineToCopy extends StockLine {
  readonly actualQuantity: number
}

export interface MovedLine extends StockLine {
  readonly quantity: number
}

/** Of goods that nobody pays for. A count may be 0. */
export function stockItemOf(line: StockLine, quantity: number): SnapshotPrefillItem {
  const { productCode, skuBusinessId } = line
  // The quantity stands last, so it wins over one that the projection may bring. The caller
  // decides which number of the line counts, and it is passed on unchanged, 0 included.
  return { ...projectDocumentDetailForPrefill(line), productCode, skuBusinessId, quantity }
}

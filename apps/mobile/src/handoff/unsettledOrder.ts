/** An order with money still to come or to pay, as a receipt or a payment offers it. Amounts are in yuan. */
interface UnsettledOrder {
  readonly id: string
  readonly billNo: string
  readonly billDate: string
  readonly finalAmount: number
  readonly paidAmount: number
  readonly unpaidAmount: number
}

export interface UnsettledSalesOrder extends UnsettledOrder {
  readonly customerName: string | null
}

export interface UnsettledPurchaseOrder extends UnsettledOrder {
  readonly supplierName: string
}

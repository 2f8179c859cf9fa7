/*
 * Shows a line with its quantity, unit price and amount. billingOf hands the line's numbers and
 * pack fields to the shared resolver and gets back three texts. The row component then places the
 * amount at the right of the name and the other two below.
 */
import { type PackFields, resolveDetailBillingDisplay } from '@corvane/shared/catalog'
import { HIDDEN_AMOUNT } from '@corvane/shared/records'
import type { ImageFields } from '../../../queries/products/images'
import {
  DocumentLineAmountText,
  DocumentLineItemRow,
  DocumentLineMetricText,
  type LineProduct,
} from './DocumentLineItemRow'

export interface BilledLine extends LineProduct, PackFields {
  readonly quantity: number
  /** Yuan a piece. */
  readonly unitPrice: number
  readonly amount: number
  /** Of a sale, what is left of the amount. */
  readonly finalAmount?: number | undefined
}

/**
 * A final amount takes precedence even when it is 0, because ?? falls back on null and undefined
 * alone: amount 100 with finalAmount 0 bills 0, without one it bills 100.
 */
export function billingOf(line: BilledLine) {
  const { quantity, unitPrice, amount, finalAmount, isPackPrice, packRatio, packUnitName } = line
  const pack = { isPackPrice, packRatio, packUnitName }
  return resolveDetailBillingDisplay({
    quantity,
    unitPrice,
    amount: finalAmount ?? amount,
    ...pack,
  })
}

export interface DocumentQuantityPriceLineRowProps {
  readonly line: BilledLine
  readonly image: ImageFields | undefined
  /** What the shop pays for its goods is not for everybody. */
  readonly canViewPrices: boolean
}

export function DocumentQuantityPriceLineRow({
  line,
  image,
  canViewPrices,
}: DocumentQuantityPriceLineRowProps) {
  const { quantityText, unitPriceText, amountText } = billingOf(line)
  // Replaces the whole finished text. The quantity doesn't pass through here and stays readable
  // without the right to see prices.
  const yen = (text: string) => (canViewPrices ? text : HIDDEN_AMOUNT)
  return (
    <DocumentLineItemRow
      product={line}
      image={image}
      trailing={<DocumentLineAmountText>{yen(amountText)}</DocumentLineAmountText>}
    >
      <DocumentLineMetricText label="数量" value={quantityText} />
      <DocumentLineMetricText label="单价" value={yen(unitPriceText)} />
    </DocumentLineItemRow>
  )
}

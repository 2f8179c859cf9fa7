/*
 * Shows one line of a stock check as booked, counted and differing quantity, all written in the
 * same unit. Who may not see stock still gets the counted number, while the other two pass through
 * the formatter for sensitive stock.
 */
import { isPrintedInPacks, type PackFields } from '@corvane/shared/catalog'
import { formatSensitiveInventory } from '@corvane/shared/records'
import { packedQuantity } from '../../../printing/formatters/stock'
import type { ImageFields } from '../../../queries/products/images'
import {
  DocumentLineItemRow,
  DocumentLineMetricText,
  type LineProduct,
} from '../page/DocumentLineItemRow'
import { signedDiffColor } from '../page/metrics'

export interface CheckedLine extends LineProduct, PackFields {
  readonly bookQuantity: number
  readonly actualQuantity: number
}

export interface CheckDetailLineRowProps {
  readonly detail: CheckedLine
  readonly image: ImageFields | undefined
  readonly canViewStock: boolean
}

/** What the books said of a product, and what was counted. */
export function CheckDetailLineRow({ detail, image, canViewStock }: CheckDetailLineRowProps) {
  const { bookQuantity, actualQuantity } = detail
  // Counted minus booked: 10 in the books and 8 counted give -2, a shortage.
  const difference = actualQuantity - bookQuantity
  // The choice between packs and pieces rests only on numbers this user gets to see, so the unit
  // does not hint at a hidden book quantity.
  const shown = canViewStock ? [bookQuantity, actualQuantity] : [actualQuantity]
  const line = { ...detail, isPackPrice: isPrintedInPacks(detail, shown) }
  // Only a surplus needs its sign added, as in +2. A shortage brings its own minus, and 0 stays
  // bare.
  const differenceText = (difference > 0 ? '+' : '') + packedQuantity(line, difference)
  // The difference is masked together with the book quantity, since either one and the counted
  // number would give the other. Its colour is withheld below for the same reason.
  const stock = (text: string) => formatSensitiveInventory(text, canViewStock)
  return (
    <DocumentLineItemRow product={detail} image={image}>
      <DocumentLineMetricText label="账面" value={stock(packedQuantity(line, bookQuantity))} />
      <DocumentLineMetricText label="实际" value={packedQuantity(line, actualQuantity)} />
      <DocumentLineMetricText
        label="差异"
        value={stock(differenceText)}
        color={canViewStock ? signedDiffColor(difference) : undefined}
      />
    </DocumentLineItemRow>
  )
}

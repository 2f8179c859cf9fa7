import type { DetailSection } from './DocumentDetailPage'
import { type BilledLine, DocumentQuantityPriceLineRow } from './DocumentQuantityPriceLineRow'
import { formatYen } from './metrics'
import type { ProductImageMap } from './useProductImageMap'

interface ShownLine extends BilledLine {
  readonly id: string
  readonly productBusinessId: string
}

export interface BilledSection {
  readonly title: string
  readonly lines: readonly ShownLine[]
  readonly images: ProductImageMap
  readonly totalAmount: number
  /** What the shop pays for its goods is not for everybody. */
  readonly canViewPrices: boolean
}

/** Goods with their quantities and prices, and what they come to. */
export function billedSection({
  title,
  lines,
  images,
  totalAmount,
  canViewPrices,
}: BilledSection): DetailSection {
  const pieces = lines.reduce((sum, { quantity }) => sum + quantity, 0)
  return {
    title,
    lines: lines.map((line) => (
      <DocumentQuantityPriceLineRow
        key={line.id}
        line={line}
        image={images.get(line.productBusinessId)}
        canViewPrices={canViewPrices}
      />
    )),
    total: `${pieces}件 ${formatYen(totalAmount, canViewPrices)}`,
  }
}

/** Documents have a row for each colour and size; a cart has one line for the product. */

import {
  buildPrefillMatrixCell,
  calculateSkuStateQuantity,
  type MatrixSkuState,
  mapCells,
  mergePrefillMatrixSkuStates,
  withLayer,
} from '@corvane/shared/catalog'
import { groupBy } from '@corvane/shared/records'
import { resolvePrefillPiecePrice, type SnapshotPrefillItem } from '../../../cart/prefill'

export interface SnapshotLine extends Omit<SnapshotPrefillItem, 'skuBusinessId'> {
  /** Missing when the catalogue doesn't have it: then the names of colour and size count. */
  readonly skuBusinessId?: string | undefined
  /** All colours and sizes of the product at once. */
  readonly skuState?: MatrixSkuState | undefined
}

export function collapsePrefillItemsToCartLines(
  items: readonly SnapshotLine[],
  { shouldCollapseProduct }: { readonly shouldCollapseProduct: (productId: string) => boolean },
): readonly SnapshotLine[] {
  const byProduct = groupBy(items, ({ productBusinessId }) => productBusinessId)
  return [...byProduct].flatMap(([productId, ofProduct]) =>
    shouldCollapseProduct(productId)
      ? splitByPrice(ofProduct).flatMap((rows) => fold(rows) ?? rows)
      : ofProduct,
  )
}

/** A purchase may have bought one colour and size at two prices. A cell holds one, so that makes two lines. */
function splitByPrice(items: readonly SnapshotLine[]): readonly (readonly SnapshotLine[])[] {
  const lines: SnapshotLine[][] = []
  for (const item of items) {
    const line = lines.find((rows) => rows.every((row) => !isDearerOrCheaper(row, item)))
    if (line) line.push(item)
    else lines.push([item])
  }
  return lines
}

function isDearerOrCheaper(one: SnapshotLine, other: SnapshotLine): boolean {
  const isSameCell = one.colorName === other.colorName && one.sizeName === other.sizeName
  return isSameCell && resolvePrefillPiecePrice(one) !== resolvePrefillPiecePrice(other)
}

/** Nothing when a row lacks its colour or size, or has half a piece. */
function fold(items: readonly SnapshotLine[]): SnapshotLine | undefined {
  const skuState = mergePrefillMatrixSkuStates(
    items.map((item) => {
      const { colorName = '', sizeName = '', quantity = 1 } = item
      return buildPrefillMatrixCell(colorName, sizeName, quantity, resolvePrefillPiecePrice(item))
    }),
  )
  const [first] = items
  if (!first || !skuState) return undefined
  const { productBusinessId, productCode, isPackPrice, packRatio, packUnitName } = first
  return {
    productBusinessId,
    productCode,
    isPackPrice,
    packRatio,
    packUnitName,
    quantity: calculateSkuStateQuantity(skuState),
    skuState: mapCells(skuState, (cell) => withLayer(cell, 'history', cell.entered)),
  }
}

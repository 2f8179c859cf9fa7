/** Rows of an older document, made ready for the cart of a new one. */

import {
  type CartLinePricing,
  type PackFields,
  resolvePrefillExplicitUnitPrice,
  type SkuHint,
} from '@corvane/shared/catalog'
import { isExplicitFiniteUnitPrice, type StoredPrice } from '@corvane/shared/money'
import { BusinessValidationError } from '@corvane/shared/records'

/** A row as its document shows it; figures may still be texts. */
export interface DocumentDetailRow extends PackFields {
  readonly id?: string | number | null | undefined
  readonly productBusinessId?: string | null | undefined
  readonly productCode?: string | null | undefined
  readonly skuBusinessId?: string | null | undefined
  readonly colorName?: string | null | undefined
  readonly sizeName?: string | null | undefined
  readonly quantity?: string | number | null | undefined
  readonly unitPrice?: string | number | null | undefined
  readonly linePricing?: CartLinePricing | null | undefined
  readonly is_pack_price?: boolean | null | undefined
  readonly pack_ratio?: number | null | undefined
  readonly pack_unit_name?: string | null | undefined
}

/** Pieces, and yuan a piece. */
export interface ProjectedDetail extends SkuHint, PackFields {
  readonly productBusinessId: string
  readonly productCode?: string | undefined
  readonly skuBusinessId?: string | undefined
  readonly quantity?: number | undefined
  readonly unitPrice?: number | undefined
}

export interface PrefillItem extends ProjectedDetail {
  readonly linePricing?: CartLinePricing | undefined
  /** As it was spoken; only the assistant's items have it. */
  readonly unit?: string | undefined
}

/** Names its SKU exactly; other items name a product, and perhaps a colour and a size. */
export interface SnapshotPrefillItem extends PrefillItem {
  readonly productCode: string
  readonly skuBusinessId: string
}

export const resolvePrefillPiecePrice = resolvePrefillExplicitUnitPrice

/** All rows or none: an order that arrives in part would be written in part. */
export function buildPrefillItems(rows: readonly DocumentDetailRow[]): SnapshotPrefillItem[] {
  return rows
    .filter((row) => row.productBusinessId)
    .map((row) => {
      const { quantity, ...detail } = projectDocumentDetailForPrefill(row)
      const { productCode, skuBusinessId } = detail
      if (!productCode || !skuBusinessId) {
        throw new BusinessValidationError('复制/重开失败：原单明细缺少完整商品快照，请先处理主数据')
      }
      const linePricing = row.linePricing ?? undefined
      const unitPrice = resolvePrefillPiecePrice({ unitPrice: detail.unitPrice, linePricing })
      return {
        ...detail,
        productCode,
        skuBusinessId,
        quantity: quantity || 1,
        unitPrice,
        // What the goods cost then is what the copy says they cost, wherever that price came from.
        linePricing: isExplicitFiniteUnitPrice(linePricing?.entered)
          ? linePricing
          : buildPrefillLinePricingFromDetail(unitPrice),
      }
    })
}

export function projectDocumentDetailForPrefill(row: DocumentDetailRow): ProjectedDetail {
  return {
    productBusinessId: row.productBusinessId ?? '',
    productCode: row.productCode || undefined,
    skuBusinessId: row.skuBusinessId || undefined,
    colorName: row.colorName || undefined,
    sizeName: row.sizeName || undefined,
    quantity: readFigure(row.quantity),
    unitPrice: readFigure(row.unitPrice),
    ...readPrefillPackFields(row),
  }
}

export function projectDocumentDetailForCopy(
  row: DocumentDetailRow,
): ProjectedDetail & Pick<DocumentDetailRow, 'id'> {
  const detail = projectDocumentDetailForPrefill(row)
  const { quantity = 0, unitPrice = 0 } = detail
  return { id: row.id, ...detail, quantity, unitPrice }
}

export function readPrefillPackFields(row: DocumentDetailRow): PackFields {
  const isPackPrice = row.isPackPrice ?? row.is_pack_price
  const packRatio = row.packRatio ?? row.pack_ratio
  const packUnitName = row.packUnitName ?? row.pack_unit_name
  return {
    ...(typeof isPackPrice === 'boolean' && { isPackPrice }),
    ...(typeof packRatio === 'number' && { packRatio }),
    ...(packUnitName?.trim() && { packUnitName }),
  }
}

export function buildPrefillLinePricingFromDetail(price: StoredPrice): CartLinePricing | undefined {
  return isExplicitFiniteUnitPrice(price) ? { entered: price } : undefined
}

export function isSnapshotPrefillItem(item: PrefillItem): item is SnapshotPrefillItem {
  return typeof item.productCode === 'string' && typeof item.skuBusinessId === 'string'
}

export function isAiPrefillItem(item: PrefillItem): boolean {
  return !isSnapshotPrefillItem(item)
}

function readFigure(figure: string | number | null | undefined): number | undefined {
  if (figure === null || figure === undefined || figure === '') return undefined
  const value = Number(figure)
  return Number.isFinite(value) ? value : undefined
}

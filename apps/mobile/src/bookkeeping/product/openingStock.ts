/** The pieces that a new product already has when it enters the catalogue. */

import { resolveWriteBoundaryTotalCost } from '@corvane/shared/ledger'
import { firstExplicitCatalogPrice, type StoredPrice } from '@corvane/shared/money'
import type { Database, Model } from '@nozbe/watermelondb'
import { type PackFieldSource, prepareStockMovementOp } from '../../database/stockMovement'
import { createLogger } from '../../log/logger'
import { DEFAULT_COLOR, DEFAULT_SIZE } from '../lineSnapshots'
import { buildSkuMaterializationKey, type RegisteredSku } from '../skuRegistry'

export interface NewSkuInput {
  /** Empty for a product that isn't split. */
  readonly colorName?: string | null | undefined
  readonly sizeName?: string | null | undefined
  /** They say which ones are meant; the names count for what the catalogue doesn't have yet. */
  readonly colorId?: string | null | undefined
  readonly sizeId?: string | null | undefined
  readonly costPrice?: StoredPrice
  readonly retailPrice?: StoredPrice
  /** Pieces. */
  readonly initialQty?: number | null | undefined
}

export interface OpeningStock {
  readonly database: Database
  readonly tenantId: string
  readonly shopId: string
  readonly userId: string
  readonly productBusinessId: string
  readonly skus: readonly NewSkuInput[]
  /** By materialisation key. */
  readonly skuMap: ReadonlyMap<string, RegisteredSku>
  readonly spu: {
    readonly costPrice?: StoredPrice
    readonly retailPrice?: StoredPrice
    readonly isPackPrice?: boolean | undefined
  }
  readonly packConversion?: Omit<PackFieldSource, 'isPackPrice'> | null | undefined
}

const log = createLogger('ProductEditCommandService')

export function buildInitStockMovementOps(stock: OpeningStock): readonly Model[] {
  const { productBusinessId, skus, skuMap } = stock
  const occurredAt = new Date()
  return skus.flatMap((input) => {
    if (!((input.initialQty ?? 0) > 0)) return []
    const colorName = input.colorName || DEFAULT_COLOR
    const sizeName = input.sizeName || DEFAULT_SIZE
    const sku = skuMap.get(buildSkuMaterializationKey(productBusinessId, colorName, sizeName))
    if (sku) return prepareMovement(stock, input, sku, occurredAt)
    log.warn('[InitStock] 跳过未找到的 SKU', { productBusinessId, colorName, sizeName })
    return []
  })
}

function prepareMovement(
  { database, tenantId, shopId, userId, productBusinessId, spu, packConversion }: OpeningStock,
  { costPrice, retailPrice, initialQty }: NewSkuInput,
  sku: RegisteredSku,
  occurredAt: Date,
): Model {
  const quantity = initialQty ?? 0
  const unitCost = firstExplicitCatalogPrice(costPrice, sku.costPrice, spu.costPrice)
  return prepareStockMovementOp(database, {
    ...packConversion,
    isPackPrice: spu.isPackPrice,
    tenantId,
    shopId,
    skuBusinessId: sku.businessId,
    sku: sku.sku,
    type: 'init',
    quantity,
    unitCost,
    totalCost:
      unitCost === null
        ? null
        : resolveWriteBoundaryTotalCost({ baseQty: quantity, pieceCost: unitCost }),
    unitPrice: firstExplicitCatalogPrice(retailPrice, sku.retailPrice, spu.retailPrice),
    referenceType: 'product_init',
    referenceNo: productBusinessId,
    operatedBy: userId,
    occurredAt,
  })
}

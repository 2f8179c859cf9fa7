/** The one way in which goods come into a shop or leave it. */

import { movedGoods, type StockMovementType, validateStockMovement } from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { recordsOf, type StockMovement } from './models'
import { setFields } from './recordClass'

export interface PackDetailFields {
  readonly isPackPrice: boolean
  readonly packRatio: number | null
  readonly packUnitName: string | null
}

/**
 * Looser than the stored form: each field may be missing, undefined or null, and
 * buildPackDetailFields settles all three alike.
 */
export type PackFieldSource = {
  readonly [Field in keyof PackDetailFields]?: PackDetailFields[Field] | null | undefined
}

/**
 * Only null and undefined are replaced, so a ratio of 0 or an empty name passes through. A source
 * with just packRatio 12 gives isPackPrice false, packRatio 12 and packUnitName null.
 */
export function buildPackDetailFields(source: PackFieldSource): PackDetailFields {
  const { isPackPrice, packRatio, packUnitName } = source
  return {
    isPackPrice: isPackPrice ?? false,
    packRatio: packRatio ?? null,
    packUnitName: packUnitName ?? null,
  }
}

export interface StockMovementInput extends PackFieldSource {
  readonly tenantId: string
  readonly shopId: string
  readonly skuBusinessId: string
  readonly sku: string
  readonly type: StockMovementType
  /** Pieces and their cost; the type says whether they come or go, the sign nothing. */
  readonly quantity: number
  readonly totalCost?: number | null | undefined
  readonly unitCost?: number | null | undefined
  readonly unitPrice?: number | null | undefined
  readonly referenceType: string
  readonly referenceNo: string
  readonly remark?: string | null | undefined
  readonly operatedBy: string
  readonly occurredAt?: Date | undefined
}

/**
 * Nothing is stored yet: the record is only prepared, and the caller has to hand it to a batch
 * inside a database write. That lets the movement be saved in one transaction with whatever caused
 * it.
 */
export function prepareStockMovementOp(
  database: Database,
  input: StockMovementInput,
): StockMovement {
  // Checked before anything is prepared, so bad input throws and leaves no half-made record
  // behind.
  const check = validateStockMovement(input)
  if (!check.valid) throw new Error(`[SideEffects] 无效的库存变动数据: ${check.error}`)
  // The default is taken once and fills both occurredAt and operatedAt, so the two hold the same
  // instant.
  const { type, quantity, totalCost, occurredAt = new Date() } = input
  return recordsOf(database, 'stock_movements').prepareCreate((row) => {
    setFields(row, {
      tenantId: input.tenantId,
      shopId: input.shopId,
      skuBusinessId: input.skuBusinessId,
      sku: input.sku,
      ...movedGoods(type, quantity, totalCost),
      unitCost: input.unitCost,
      unitPrice: input.unitPrice,
      referenceType: input.referenceType,
      referenceNo: input.referenceNo,
      remark: input.remark,
      ...buildPackDetailFields(input),
      operatedBy: input.operatedBy,
      occurredAt,
      operatedAt: occurredAt,
      isDeleted: false,
    })
  })
}

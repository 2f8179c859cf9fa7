/** What takes goods back that a document has moved. */

import { type MovedGoods, moveAgain, reversalOf } from '@corvane/shared/ledger'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import type { StockMovement } from '../models'
import {
  buildPackDetailFields,
  prepareStockMovementOp,
  type StockMovementInput,
} from '../stockMovement'
import { fetchByTenantAndFieldChunks, type ListedValues } from './chunks'
import { listOutdated, readStockCounts } from './stockCounts'
import { type BillKey, listLatestDetailsByBillNo } from './versionedRows'

export interface StockBack extends MovedGoods {
  readonly movement: StockMovement
}

export function takeBack(movement: StockMovement, pieces: number): StockBack {
  return { movement, ...moveAgain(movement, pieces) }
}

type Voiding = Pick<StockMovementInput, 'referenceNo' | 'operatedBy' | 'remark' | 'occurredAt'>

export function prepareStockBack(
  database: Database,
  { movement, ...goods }: StockBack,
  voiding: Voiding,
): StockMovement {
  const { tenantId, shopId, skuBusinessId, sku, unitPrice } = movement
  return prepareStockMovementOp(database, {
    ...buildPackDetailFields(movement),
    ...goods,
    ...voiding,
    tenantId,
    shopId,
    skuBusinessId,
    sku: sku ?? '',
    unitPrice,
    referenceType: reversalOf(movement.referenceType),
  })
}

/**
 * The pieces that come back when a stocktake is voided, or came back, each with a movement of these goods. Those that were
 * counted since are missing. Where it agreed with the books it may take back what an earlier one, voided since, has moved.
 */
export async function readPiecesBack(
  database: Database,
  check: BillKey,
): Promise<ReadonlyMap<StockMovement, number>> {
  const { tenantId, billNo } = check
  const lines = await listLatestDetailsByBillNo(database, 'inventory_check_details', check)
  const goods = new Map(lines.map((line) => [line.skuBusinessId, line]))
  const skus = [...goods.keys()]
  const countsOf = await readStockCounts(database, tenantId, skus)
  const movementsOf = await readMovements(database, tenantId, skus)
  return new Map(
    [...goods.values()].flatMap((row) => {
      const outdated = listOutdated(countsOf(row), billNo)
      const moved = (movementsOf.get(row.skuBusinessId) ?? []).filter(
        (one) => one.shopId === row.shopId && !(isReturn(one) && one.referenceNo === billNo),
      )
      const movement = moved.find(({ referenceNo }) => referenceNo === billNo) ?? moved.at(-1)
      if (!movement || outdated.has(billNo)) return []
      const since = moved.filter(({ referenceNo }) => !outdated.has(referenceNo ?? ''))
      return [[movement, safeSubtract(0, safeAdd(...since.map(({ quantity }) => quantity)))]]
    }),
  )
}

/** What stocktakes have moved, and given back when they were voided. */
async function readMovements(
  database: Database,
  tenantId: string,
  skus: ListedValues,
): Promise<ReadonlyMap<string, readonly StockMovement[]>> {
  const ofSkus = [tenantId, 'sku_business_id', skus] as const
  const movements = await fetchByTenantAndFieldChunks(database, 'stock_movements', ...ofSkus, [
    Q.where('reference_type', Q.oneOf(['inventory_check', 'inventory_check_cancellation'])),
    Q.where('is_deleted', false),
  ])
  return groupBy(movements, ({ skuBusinessId }) => skuBusinessId)
}

function isReturn({ referenceType }: StockMovement): boolean {
  return referenceType === 'inventory_check_cancellation'
}

/**
 * What a voided stocktake gives back follows from the counts that hold. A pull may bring or void some, and one that was
 * made here may be given up: what a void that was not sent yet gives back is then worked out anew.
 */

import { generateId } from '@corvane/shared/catalog'
import { safeAdd } from '@corvane/shared/money'
import { type Database, Q } from '@nozbe/watermelondb'
import { type InventoryCheck, recordsOf } from '../../../database/models'
import { readPiecesBack, type StockBack, takeBack } from '../../../database/queries/stockBack'
import { findLastCount, readStockCounts } from '../../../database/queries/stockCounts'
import { latest } from '../../../database/queries/versionedRows'
import { applyDbMutationPlan } from '../mutations/commit'
import { type DbMutationPlan, emptyDbMutationPlan } from '../mutations/plan'
import { runSyncMutationWrite } from '../mutations/writer'

/** After a pull and before the push. One after another, as they were voided: each finds what those before gave back. */
export async function recountUnsentVoids(database: Database): Promise<void> {
  const unsent = [Q.where('status', 'cancelled'), Q.where('_status', 'created')]
  const inOrder = Q.sortBy('created_at', Q.asc)
  const voids = await latest(database, 'inventory_checks', ...unsent, inOrder).fetch()
  for (const voided of voids) {
    await runSyncMutationWrite(database, async () => {
      await applyDbMutationPlan(database, await planReturns(database, voided))
    })
  }
}

async function planReturns(database: Database, voided: InventoryCheck): Promise<DbMutationPlan> {
  const { tenantId, billNo } = voided
  const returned = await recordsOf(database, 'stock_movements')
    .query(
      Q.where('tenant_id', tenantId),
      Q.where('reference_no', billNo),
      Q.where('reference_type', RETURN),
      Q.where('is_deleted', false),
    )
    .fetch()
  const pieces = await readPiecesBack(database, voided)
  const due = new Map([...pieces].map(([row, back]) => [row.skuBusinessId, takeBack(row, back)]))
  const skus = [...new Set([...returned.map((row) => row.skuBusinessId), ...due.keys()])]
  const countsOf = await readStockCounts(database, tenantId, skus)
  const changed = skus.filter((skuBusinessId) => {
    const last = findLastCount(countsOf({ shopId: voided.shopId, skuBusinessId }))
    // Whoever has counted here since found in the books what came back.
    if (last?.isUnsent && last.countedAt > voided.createdAt.getTime()) return false
    const given = returned.filter((row) => row.skuBusinessId === skuBusinessId)
    return (
      safeAdd(...given.map(({ quantity }) => quantity)) !== (due.get(skuBusinessId)?.pieces ?? 0)
    )
  })
  return {
    ...emptyDbMutationPlan(),
    destroyRecords: returned.filter((row) => changed.includes(row.skuBusinessId)),
    restoreRaws: changed.flatMap((sku) => {
      const back = due.get(sku)
      return back?.pieces ? [writeReturn(voided, back)] : []
    }),
  }
}

const RETURN = 'inventory_check_cancellation'

function writeReturn(
  voided: InventoryCheck,
  { movement, type, pieces, totalCost }: StockBack,
): DbMutationPlan['restoreRaws'][number] {
  const voidedAt = voided.createdAt.getTime()
  return {
    collection: movement.collection,
    raw: {
      ...movement._raw,
      id: generateId(),
      _status: 'created',
      _changed: '',
      type,
      quantity: pieces,
      total_cost: totalCost && (pieces < 0 ? 0 - totalCost : totalCost),
      reference_type: RETURN,
      reference_no: voided.billNo,
      remark: voided.cancelledReason,
      operated_by: voided.operatedBy,
      occurred_at: voidedAt,
      operated_at: voidedAt,
      created_at: voidedAt,
      last_modified: Date.now(),
    },
  }
}

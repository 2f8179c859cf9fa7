/**
 * What a voided stocktake gives back follows from the counts that hold. A pull may bring or void some, and one that was
 * made here may be given up: what a void that was not sent yet gives back is then worked out anew.
 */

import { safeAdd } from '@corvane/shared/money'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { type InventoryCheck, recordsOf } from '../../../database/models'
import { prepareStockBack, readPiecesBack, takeBack } from '../../../database/queries/stockBack'
import { findLastCount, readStockCounts } from '../../../database/queries/stockCounts'
import { latest } from '../../../database/queries/versionedRows'
import { commitPreparedMutationBatch } from '../mutations/commit'
import { runSyncMutationWrite } from '../mutations/writer'

/** After a pull and before the push. One after another, as they were voided: each finds what those before gave back. */
export async function recountUnsentVoids(database: Database): Promise<void> {
  const unsent = [Q.where('status', 'cancelled'), Q.where('_status', 'created')]
  const inOrder = Q.sortBy('created_at', Q.asc)
  const voids = await latest(database, 'inventory_checks', ...unsent, inOrder).fetch()
  for (const voided of voids) {
    await runSyncMutationWrite(database, async () => {
      const operations = await recount(database, voided)
      if (operations.length > 0) await commitPreparedMutationBatch(database, operations)
    })
  }
}

async function recount(database: Database, voided: InventoryCheck): Promise<readonly Model[]> {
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
      safeAdd(...given.map(({ quantity }) => quantity)) !== (due.get(skuBusinessId)?.quantity ?? 0)
    )
  })
  const { operatedBy, cancelledReason: remark, createdAt: occurredAt } = voided
  const given = returned.filter((row) => changed.includes(row.skuBusinessId))
  return [
    ...given.map((row) => row.prepareDestroyPermanently()),
    ...changed.flatMap((sku) => {
      const back = due.get(sku)
      if (!back?.quantity) return []
      const voiding = { referenceNo: billNo, operatedBy, remark, occurredAt }
      const movement = prepareStockBack(database, back, voiding)
      // A count that was made since found these goods in the books.
      Object.assign(movement._raw, { created_at: occurredAt.getTime() })
      return movement
    }),
  ]
}

const RETURN = 'inventory_check_cancellation'

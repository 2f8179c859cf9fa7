/** An opening balance or opening stock that another device had entered already: the first figure stands. */

import { describeOpeningBalance, inPartnerTerms } from '@corvane/shared/ledger'
import type { RejectedMutationConflict } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { findLatestByBusinessId, findOptionalById } from '../../../database/queries/versionedRows'
import { rememberDiscardedWork } from '../discardedWork'
import { applyDbMutationPlan } from '../mutations/commit'
import { emptyDbMutationPlan } from '../mutations/plan'
import { runSyncMutationWrite } from '../mutations/writer'
import { readColumn } from '../orders/keys'

export function isSecondOpening({ context }: RejectedMutationConflict): boolean {
  return typeof context?.standing === 'number'
}

export async function withdrawSecondOpening(
  database: Database,
  { table, recordId, context }: RejectedMutationConflict,
): Promise<void> {
  await runSyncMutationWrite(database, async () => {
    const entry = await findOptionalById(database.get(table), recordId)
    if (!entry) return
    const own = describeFigure(entry, readFigure(entry))
    const kept = describeFigure(entry, Number(context?.standing))
    // Who has copied the same book has nothing to be told.
    if (own !== kept) {
      const name = await readOwnerName(database, entry)
      const replaced = [{ field: 'opening', own, kept }] as const
      await rememberDiscardedWork(database, [{ what: 'merged', table, name, replaced }])
    }
    await applyDbMutationPlan(database, { ...emptyDbMutationPlan(), destroyRecords: [entry] })
  })
}

function readFigure(entry: Model): number {
  return entry.table === 'stock_movements'
    ? Number(entry._getRaw('quantity'))
    : inPartnerTerms(readColumn(entry, 'partner_type'), Number(entry._getRaw('amount')))
}

function describeFigure(entry: Model, figure: number): string | number {
  if (entry.table === 'stock_movements') return figure
  const isSupplier = readColumn(entry, 'partner_type') === 'supplier'
  return describeOpeningBalance(isSupplier ? 'supplier' : 'customer', figure)
}

async function readOwnerName(database: Database, entry: Model): Promise<string> {
  if (entry.table === 'stock_movements') {
    const [tenantId, skuId] = ['tenant_id', 'sku_business_id'].map((column) =>
      readColumn(entry, column),
    )
    const sku = await findLatestByBusinessId(database, 'product_skus', tenantId ?? '', skuId ?? '')
    return sku?.sku ?? ''
  }
  const partners = readColumn(entry, 'partner_type') === 'supplier' ? 'suppliers' : 'customers'
  const partner = await findOptionalById(database.get(partners), readColumn(entry, 'partner_id'))
  return partner ? readColumn(partner, 'name') : ''
}

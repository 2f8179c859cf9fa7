import { groupBy } from '@corvane/shared/records'
import type { Database, Model } from '@nozbe/watermelondb'
import { insertManyRows } from '../../../database/objectLayer/manyRows'
import { requireProjectionWriteContext } from '../../../database/projections/engine/writeContext'
import { uniqueStrings } from '../../../database/projections/unique'
import type { DbMutationPlan } from '../mutations/plan'
import { readColumn } from '../orders/keys'

type NewRows = DbMutationPlan['restoreRaws']

/**
 * Stores a page of the first pull, in the tick in which its operations were prepared. Stock and balances are built
 * once everything is here. They count as outdated from the first of the two steps on, so that an application that
 * dies in between doesn't take old stock for current; the page comes again.
 */
export async function commitFirstPage(
  database: Database,
  operations: readonly Model[],
  newRows: NewRows,
): Promise<void> {
  const tenantIds = uniqueStrings([
    ...operations.map((record) => readColumn(record, 'tenant_id')),
    ...newRows.map(({ raw }) => String(raw.tenant_id ?? '')),
  ])
  const rebuilds = tenantIds.filter(Boolean).flatMap((tenantId) =>
    (['inventory', 'partnerAccount'] as const).map((kind) => ({
      kind,
      tenantId,
      scopes: [],
      fullRebuild: true,
    })),
  )
  const context = requireProjectionWriteContext(database)
  await context.commit(operations, rebuilds, { publishHints: false })
  const byTable = groupBy(newRows, ({ collection }) => collection.table)
  await insertManyRows(
    database,
    new Map([...byTable].map(([table, rows]) => [table, rows.map(({ raw }) => raw)])),
  )
}

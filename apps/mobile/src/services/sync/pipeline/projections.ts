import type { Model } from '@nozbe/watermelondb'
import type { ProjectionWriteContext } from '../../../database/projections/engine/writeContext'
import { uniqueStrings } from '../../../database/projections/unique'
import { readColumn } from '../orders/keys'

/**
 * Stores a pulled page, in the write that `context` was loaded for and in the tick in which its operations were
 * prepared. Rows and what they make wrong go into one batch: old stock is never taken for current.
 */
export async function commitPulledPage(
  context: ProjectionWriteContext,
  operations: readonly Model[],
  { isInitialPull }: { readonly isInitialPull: boolean },
): Promise<void> {
  if (operations.length === 0) return
  if (!isInitialPull) return context.commit(operations)
  // Built once, when everything is here, and not page by page.
  const tenantIds = uniqueStrings(operations.map((row) => readColumn(row, 'tenant_id')))
  const rebuilds = tenantIds.filter(Boolean).flatMap((tenantId) =>
    (['inventory', 'partnerAccount'] as const).map((kind) => ({
      kind,
      tenantId,
      scopes: [],
      fullRebuild: true,
    })),
  )
  await context.commit(operations, rebuilds, { publishHints: false })
}

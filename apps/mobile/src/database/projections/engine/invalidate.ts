import type { Database } from '@nozbe/watermelondb'
import type { ProjectionKind } from './types'
import { writeWithProjections } from './writeContext'

/** The projection is not ready until it has been built anew as a whole. */
export function invalidateProjection(
  database: Database,
  kind: ProjectionKind,
  tenantId: string,
): Promise<void> {
  return writeWithProjections(database, 'build a projection anew', (context) =>
    context.commit([], [{ kind, tenantId, scopes: [], fullRebuild: true }]),
  )
}

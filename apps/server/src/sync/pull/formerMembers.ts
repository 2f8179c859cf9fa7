import type { SyncRecord } from '@corvane/shared/sync'
import type { Sql } from '../../database/database'

/**
 * People who work elsewhere now and whom old documents still name. Where they went is nobody's business here, so
 * they are shown as the tenant's own.
 */
export function readFormerMembers(sql: Sql, tenantId: string): Promise<readonly SyncRecord[]> {
  return sql.query(
    `select id, $1::text as "tenantId", name, status, is_deleted as "isDeleted", last_modified as "lastModified"
     from users
     where tenant_id <> $1 and id in (select user_id from user_shops where tenant_id = $1)`,
    [tenantId],
  )
}

/** The rows that a business has, of tables that keep no versions. */

import { type Database, Q, type Query } from '@nozbe/watermelondb'
import type { RecordOf } from '../recordClass'
import type { TableName } from '../schema/tables'

export function liveByTenant<Table extends TableName>(
  database: Database,
  table: Table,
  tenantId: string,
  ...clauses: readonly Q.Clause[]
): Query<RecordOf<Table>> {
  const live = [Q.where('tenant_id', tenantId), Q.where('is_deleted', false)]
  return database.get<RecordOf<Table>>(table).query(...live, ...clauses)
}

/** Of every shop where none is given. */
export function ofShop(shopId: string | undefined): readonly Q.Where[] {
  return shopId ? [Q.where('shop_id', shopId)] : []
}

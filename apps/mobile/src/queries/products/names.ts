import { isDeletedSupplierName } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import type { ListedValues } from '../../database/queries/chunks'
import { fetchFields, isAnyOf } from '../../database/queries/fields'

/**
 * By id. Deleted ones have a name too unless a clause leaves them out: goods that bear it are still there. Only
 * deleted suppliers have given theirs up.
 */
export async function fetchNames(
  database: Database,
  table: 'colors' | 'sizes' | 'product_categories' | 'suppliers',
  tenantId: string,
  ids: ListedValues,
  ...clauses: readonly Q.Clause[]
): Promise<ReadonlyMap<string, string>> {
  const query = recordsOf(database, table).query(
    Q.where('tenant_id', tenantId),
    isAnyOf(table, 'id', ids),
    ...clauses,
  )
  const rows = await fetchFields(query, ['id', 'name'])
  return new Map(
    rows.filter(({ name }) => !isDeletedSupplierName(name)).map(({ id, name }) => [id, name]),
  )
}

import { isDeletedSupplierName } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import type { ListedValues } from '../../database/queries/chunks'
import { fetchFields, isAnyOf } from '../../database/queries/fields'

interface SpecIds {
  readonly colorId?: string | null | undefined
  readonly sizeId?: string | null | undefined
}

/** Tells what the colours and sizes of the SKUs are called; empty where there is none, or its row is missing. */
export async function fetchSpecNames(
  database: Database,
  tenantId: string,
  skus: readonly SpecIds[],
  ...clauses: readonly Q.Clause[]
) {
  const colorIds = skus.map(({ colorId }) => colorId)
  const sizeIds = skus.map(({ sizeId }) => sizeId)
  const [colors, sizes] = await Promise.all([
    fetchNames(database, 'colors', tenantId, colorIds, ...clauses),
    fetchNames(database, 'sizes', tenantId, sizeIds, ...clauses),
  ])
  return ({ colorId, sizeId }: SpecIds) => ({
    colorName: colors.get(colorId ?? '') ?? '',
    sizeName: sizes.get(sizeId ?? '') ?? '',
  })
}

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

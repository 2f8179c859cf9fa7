/** Colours and sizes by their names. One that the shop doesn't have yet is created with what needs it. */

import { cleanAttributeName } from '@corvane/shared/catalog'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { setFields } from '../../database/recordClass'
import { nextPlace } from './masterData'

export interface Attributes {
  /** Deleted rows keep their names: SKUs may still have them. */
  nameOf(id: string | null): string | undefined
  /** The same row for all ways to write a name. */
  idOf(name: string): string
  /** What `idOf` had to create until now. */
  readonly ops: readonly Model[]
}

export async function readAttributes(
  database: Database,
  table: 'colors' | 'sizes',
  tenantId: string,
): Promise<Attributes> {
  const rows = await recordsOf(database, table).query(Q.where('tenant_id', tenantId)).fetch()
  const names = new Map(rows.map(({ id, name }) => [id, name]))
  const live = rows.filter(({ isDeleted }) => !isDeleted)
  const ids = new Map(live.map(({ id, name }) => [cleanAttributeName(name), id]))
  const ops: Model[] = []
  return {
    ops,
    nameOf: (id) => names.get(id ?? ''),
    idOf(name) {
      const cleaned = cleanAttributeName(name)
      const known = ids.get(cleaned)
      if (known !== undefined) return known
      const sortOrder = nextPlace(live) + ops.length
      const created = recordsOf(database, table).prepareCreate((row) => {
        setFields(row, { tenantId, name: cleaned, sortOrder, isDeleted: false })
      })
      ops.push(created)
      ids.set(cleaned, created.id)
      return created.id
    },
  }
}

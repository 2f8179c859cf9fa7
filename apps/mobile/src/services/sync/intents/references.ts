/** Where rows name a partner or an entry of a dictionary by its id. */

import { snakeToCamel } from '@corvane/shared/records'
import { PARENT_COLUMN, PARTNERS, REFERENCES, SYNCED_TABLES } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'

interface ReferenceColumn {
  readonly table: string
  readonly column: string
  readonly partnerType?: 'customer' | 'supplier' | undefined
}

export interface Reference {
  readonly record: Model
  /** In camelCase. */
  readonly field: string
}

export async function fetchReferences(
  database: Database,
  table: string,
  id: string,
): Promise<readonly Reference[]> {
  const found = await Promise.all(
    columnsNaming(table).map(async ({ table: source, column, partnerType }) => {
      const ofType = partnerType ? [Q.where('partner_type', partnerType)] : []
      const records = await database
        .get(source)
        .query(Q.where(column, id), ...ofType)
        .fetch()
      return records.map((record) => ({ record, field: snakeToCamel(column) }))
    }),
  )
  return found.flat()
}

function columnsNaming(table: string): readonly ReferenceColumn[] {
  return [
    ...REFERENCES.flatMap(([column, named]) => (named === table ? everywhere(column) : [])),
    ...PARTNERS.flatMap(([partners, kind]) =>
      partners === table ? everywhere('partner_id', kind) : [],
    ),
    ...everywhere(PARENT_COLUMN).filter((one) => one.table === table),
  ]
}

/** In every shared table that has the column: a row that is left out would name somebody who is gone. */
function everywhere(
  column: string,
  partnerType?: ReferenceColumn['partnerType'],
): readonly ReferenceColumn[] {
  return Object.entries(SYNCED_TABLES)
    .filter(([, columns]) => column in columns)
    .map(([table]) => ({ table, column, partnerType }))
}

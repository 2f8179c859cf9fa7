/** Where rows name a partner or an entry of a dictionary by its id. */

import { snakeToCamel } from '@corvane/shared/records'
import { NAMING_COLUMNS } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'

export interface Reference {
  readonly record: Model
  /** In camelCase. */
  readonly field: string
}

/**
 * Asks every place in NAMING_COLUMNS that can name a row of this table, all at once, and flattens
 * the answers. A row that names the id in two such columns comes back twice, once for each field.
 */
export async function fetchReferences(
  database: Database,
  table: string,
  id: string,
): Promise<readonly Reference[]> {
  const found = await Promise.all(
    NAMING_COLUMNS.filter(({ named }) => named === table).map(
      async ({ table: source, column, partnerType }) => {
        // Partners of different types can share one column, so the type has to match as well as
        // the id.
        const ofType = partnerType ? [Q.where('partner_type', partnerType)] : []
        const records = await database
          .get(source)
          .query(Q.where(column, id), ...ofType)
          .fetch()
        return records.map((record) => ({ record, field: snakeToCamel(column) }))
      },
    ),
  )
  return found.flat()
}

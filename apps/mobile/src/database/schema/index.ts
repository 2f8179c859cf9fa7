import { type Columns, MOBILE_DB_SCHEMA_VERSION } from '@corvane/shared/sync'
import { type AppSchema, appSchema, tableSchema } from '@nozbe/watermelondb'
import { columnSchemas } from './columns'
import { mobileSchemaUnsafeSql } from './indexes'
import { TABLES } from './tables'

export { MOBILE_DB_SCHEMA_VERSION }

/** The local database as a new device creates it; older files get there by the migrations. */
export const schema: AppSchema = appSchema({
  version: MOBILE_DB_SCHEMA_VERSION,
  tables: Object.entries<Columns>(TABLES).map(([name, columns]) =>
    tableSchema({ name, columns: columnSchemas(columns) }),
  ),
  unsafeSql: mobileSchemaUnsafeSql,
})

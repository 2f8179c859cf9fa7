import type { Database } from '@nozbe/watermelondb'
import { databaseSupportsUnsafeSqlQuery } from '../database/instance'

/** Lets SQLite choose or add up. Should that fail, the rows are read and the same is done here. */
export async function sqlFirst<Answer>(
  database: Database,
  {
    inSql,
    inMemory,
    onFailure,
  }: {
    readonly inSql: () => Promise<Answer>
    readonly inMemory: () => Promise<Answer>
    readonly onFailure: (error: unknown) => void
  },
): Promise<Answer> {
  if (databaseSupportsUnsafeSqlQuery(database)) {
    try {
      return await inSql()
    } catch (error) {
      onFailure(error)
    }
  }
  return inMemory()
}

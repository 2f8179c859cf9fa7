// The object layer's own SQL texts: it ships these files without types.

declare module '@nozbe/watermelondb/adapters/sqlite/encodeQuery' {
  import type { SerializedQuery } from '@nozbe/watermelondb/Query'

  export default function encodeQuery(
    query: SerializedQuery,
    countMode?: boolean,
  ): [sql: string, values: (string | number | boolean | null)[]]
}

declare module '@nozbe/watermelondb/adapters/sqlite/encodeSchema' {
  import type { AppSchema } from '@nozbe/watermelondb'
  import type { MigrationStep } from '@nozbe/watermelondb/Schema/migrations'

  export function encodeSchema(schema: AppSchema): string
  export function encodeMigrationSteps(steps: readonly MigrationStep[]): string
}

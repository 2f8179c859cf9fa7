import { Database, type Model } from '@nozbe/watermelondb'

const inOwnBatch = new WeakSet<Database>()

/** For those who see to it that balances and stock follow the rows. */
export function storeBatch(database: Database, records: readonly Model[]): Promise<void> {
  inOwnBatch.add(database)
  try {
    return database.batch([...records])
  } finally {
    inOwnBatch.delete(database)
  }
}

/** A database in which nobody adds or removes certain rows without those who compute figures from them. */
export class GuardedDatabase extends Database {
  readonly #guardedTables: ReadonlySet<string>

  constructor(
    options: ConstructorParameters<typeof Database>[0],
    guardedTables: ReadonlySet<string>,
  ) {
    super(options)
    this.#guardedTables = guardedTables
  }

  override batch(...records: Parameters<Database['batch']>): Promise<void> {
    if (!inOwnBatch.has(this)) {
      const stray = records.flat().find((record) => record && this.#isGuarded(record))
      if (stray) throw new Error(`${stray.table} is written through writeWithProjections only`)
    }
    return super.batch(...records)
  }

  #isGuarded({ table, _preparedState: state }: Model): boolean {
    return (state === 'create' || state === 'destroyPermanently') && this.#guardedTables.has(table)
  }
}

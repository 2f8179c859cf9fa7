import { Database, type Model } from '@nozbe/watermelondb'
import { SqliteAdapter } from './adapter'

const inOwnBatch = new WeakSet<Database>()

export interface BatchOptions {
  /** Its rows can be computed anew, so nobody waits until the disk has them. */
  readonly isRecomputable?: boolean
}

/** For those who see to it that balances and stock follow the rows. */
export function storeBatch(
  database: Database,
  records: readonly Model[],
  { isRecomputable = false }: BatchOptions = {},
): Promise<void> {
  const { underlyingAdapter } = database.adapter
  inOwnBatch.add(database)
  try {
    const start = () => database.batch([...records])
    return isRecomputable && underlyingAdapter instanceof SqliteAdapter
      ? underlyingAdapter.storeRecomputable(start)
      : start()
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

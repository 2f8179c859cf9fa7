/** Opens the shop's database when the application starts. */

import type { Database } from '@nozbe/watermelondb'
import type { KeyValueStore } from '../platform/keyValue'
import type { DeleteSqlite, OpenSqlite } from '../platform/sqlite/connection'
import { classifyBootstrapError } from './bootstrapError'
import { createMissingIndexes } from './heldIndexes'
import { migrations } from './migrations'
import { MOBILE_MODEL_CLASSES } from './models'
import { normalizeError } from './normalizeError'
import { closeDatabase, openDatabase } from './openDatabase'
import { ensurePlannerStats } from './plannerStats'
import { schema } from './schema'

export interface BootstrapOptions {
  readonly openSqlite: OpenSqlite
  readonly keyValue: Pick<KeyValueStore, 'removeMany'>
  /** Makes the services that work on the database available to everyone. */
  readonly registerServices: (database: Database) => void
  readonly log: Pick<Console, 'info' | 'warn' | 'error'>
  /** The database answers; what follows may take a moment. */
  readonly onMaintenanceStart?: (() => void) | undefined
}

const DATABASE_NAME = 'corvane'

/** Which projections are out of date stands in the database now. */
const RETIRED_KEYS = [
  'inventory_projection_pending_rebuild_scopes_v1',
  'partner_account_projection_pending_rebuild_scopes_v1',
]

const TELEMETRY = {
  dbName: DATABASE_NAME,
  schemaVersion: schema.version,
  migrationsCount: migrations.sortedMigrations.length,
}

/** Fails with a `DatabaseBootstrapError`, and leaves the file as it was. */
export async function bootstrapDatabase(
  options: BootstrapOptions,
): Promise<{ readonly database: Database }> {
  const { log } = options
  log.info('bootstrap_started', TELEMETRY)
  try {
    const database = await openShop(options)
    options.keyValue
      .removeMany(RETIRED_KEYS)
      .catch((error) => log.warn('Failed to remove retired projection queues', error))
    log.info('bootstrap_succeeded', TELEMETRY)
    return { database }
  } catch (error) {
    const failure = classifyBootstrapError(error)
    const event = failure.code === 'MISSING_MIGRATION' ? 'migration_blocked' : 'bootstrap_failed'
    const errorMessage = normalizeError(error).message
    log.error(event, { ...TELEMETRY, reason: failure.message, errorMessage })
    throw failure
  }
}

/**
 * Deletes everything on this device, unsent sales included, also where the file is damaged or this version
 * of the application refuses it. Only on the user's explicit word; the next start creates a new file.
 */
export function unsafeResetDatabaseFile(deleteSqlite: DeleteSqlite): Promise<void> {
  return deleteSqlite(DATABASE_NAME)
}

async function openShop(options: BootstrapOptions): Promise<Database> {
  const database = await openDatabase({
    name: DATABASE_NAME,
    schema,
    migrations,
    modelClasses: MOBILE_MODEL_CLASSES,
    openSqlite: options.openSqlite,
  })
  try {
    await prepareShop(database, options)
    return database
  } catch (error) {
    // The user may try again or have the file deleted.
    await closeDatabase(database)
    throw error
  }
}

async function prepareShop(
  database: Database,
  { log, onMaintenanceStart, registerServices }: BootstrapOptions,
): Promise<void> {
  // A file may open and still be damaged: it has to answer before anyone sells.
  await database.get('inventory_projection_meta').query().fetchCount()
  onMaintenanceStart?.()
  await createMissingIndexes(database, log)
  await ensurePlannerStats(database, { reason: 'bootstrap', log })
  registerServices(database)
}

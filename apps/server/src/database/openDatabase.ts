import type { Database } from './database'
import { makeWritable, openEmbedded } from './embedded'
import { openPostgres } from './postgres'

export interface DatabasePlace {
  /** Holds the embedded database, unless `databaseUrl` names another. */
  readonly dataFolder: string
  readonly databaseUrl?: string | undefined
}

/** The stocktake of a large shop takes a few seconds, on a busy machine. */
const EMBEDDED_PATIENCE = 15_000

export async function openDatabase({ dataFolder, databaseUrl }: DatabasePlace): Promise<Database> {
  if (databaseUrl) {
    // Pictures and keys stay there.
    await makeWritable(dataFolder)
    return openPostgres(databaseUrl)
  }
  return { ...(await openEmbedded(dataFolder)), patience: EMBEDDED_PATIENCE }
}

import type { Database } from './database'
import { openEmbedded } from './embedded'
import { openPostgres } from './postgres'

export interface DatabasePlace {
  /** Holds the embedded database, unless `databaseUrl` names another. */
  readonly dataFolder: string
  readonly databaseUrl?: string | undefined
}

export function openDatabase({ dataFolder, databaseUrl }: DatabasePlace): Promise<Database> {
  return databaseUrl ? openPostgres(databaseUrl) : openEmbedded(dataFolder)
}

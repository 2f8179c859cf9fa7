import type { Database } from '@nozbe/watermelondb'
import { createContext, type ReactNode, use } from 'react'
import { type DatabaseStart, type DatabaseStartOptions, useDatabaseStart } from './useDatabaseStart'

interface DatabaseProviderProps extends DatabaseStartOptions {
  /** Draws the time until the database is ready, or why it can't be. */
  readonly renderStart: (start: Exclude<DatabaseStart, { readonly kind: 'ready' }>) => ReactNode
  /** Drawn once the database and its services are ready. */
  readonly children: ReactNode
}

const DatabaseContext = createContext<Database | undefined>(undefined)

export function DatabaseProvider({ renderStart, children, ...options }: DatabaseProviderProps) {
  const start = useDatabaseStart(options)
  if (start.kind !== 'ready') return renderStart(start)
  return <DatabaseContext value={start.database}>{children}</DatabaseContext>
}

export function useDatabase(): Database {
  const database = use(DatabaseContext)
  if (database) return database
  throw new Error('useDatabase works below the DatabaseProvider only')
}
